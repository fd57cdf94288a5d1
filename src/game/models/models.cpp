#include "game/models/models.h"

#include "game/data/goods.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/capsule_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/method_tweener.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/variant/typed_array.hpp>

#include <algorithm>
#include <cstring>
#include <vector>

namespace godot {

namespace {

constexpr float kLabelSeenTo = 24, kLabelMargin = 1.5f; // metres
constexpr float kFade_s = 0.15f; // over before the nearest are looked for again

// What stands in for a shader file that isn't there: colours in plain light.
constexpr const char *kPlainShader = R"(shader_type spatial;
void fragment() {
	ALBEDO = OUTPUT_IS_SRGB ? COLOR.rgb : pow(COLOR.rgb, vec3(2.2));
})";

// By its colours: the engine's own fading by distance needs forward_plus.
void fade(Label3D *label, bool in) {
	const auto step = [=](float k) {
		const float alpha = in ? k : 1 - k;
		label->set_modulate(Color(label->get_modulate(), alpha));
		label->set_outline_modulate(Color(label->get_outline_modulate(), alpha));
		label->set_visible(in || k < 1);
	};
	step(0.1f);
	const Callable on_step = fn_call(label, [step](const Variant **progress, int) {
		step(float(*progress[0]));
		return Variant();
	});
	label->get_tree()->create_tween()->tween_method(on_step, 0.1, 1.0, kFade_s); // not the label's own: in a mortgaged region that would stand still
}

} // namespace

Models::Caches &Models::caches() {
	static Caches &kept = lasting<Caches>();
	return kept;
}

void Models::reset_statics() {
	caches() = Caches();
}

// --- Tables ---

const Dictionary &Models::item_heights() {
	static const Dictionary &table = lasting([] {
		Dictionary heights;
		for (const Good &good : Good::all())
			heights[good.id] = good.height;
		return heights;
	}());
	return table;
}

const Dictionary &Models::money_heights() {
	static const Dictionary &table = lasting(dictionary_of({ { "bill", 0.07 }, { "gold", 0.1 }, { "case", 0.16 } }));
	return table;
}

const Array &Models::fish_colors() {
	static const Array &colors = lasting(Array::make("7f9254"_c, "ff8a50"_c, "9fb3c2"_c));
	return colors;
}

Vector3 Models::pond_center() {
	return Vector3(0, 0, -0.6f);
}

const Array &Models::snowy_prefixes() {
	static const Array &prefixes = lasting(Array::make("house_", "machine_", "depot", "table_", "trade_box", "service_", "pharmacy", "guard_", "diner_table"));
	return prefixes;
}

// --- Builders as callables, random numbers ---

Callable Models::fn_node(Node3D *(*build)()) {
	return fn_call(nullptr, [build](const Variant **, int) -> Variant { return build(); });
}

Callable Models::builder(std::function<Node3D *()> build) {
	return fn_call(nullptr, [build = std::move(build)](const Variant **, int) -> Variant { return build(); });
}

Ref<RandomNumberGenerator> Models::seeded_rng(uint64_t seed) {
	Ref<RandomNumberGenerator> rng;
	rng.instantiate();
	rng->set_seed(seed);
	return rng;
}

// --- Materials and font ---

Color Models::hex_color(const String &text) {
	return Color::html(text);
}

Ref<StandardMaterial3D> Models::material(const Color &color, float roughness, bool unshaded) {
	uint32_t roughness_bits;
	std::memcpy(&roughness_bits, &roughness, sizeof roughness_bits);
	Ref<StandardMaterial3D> &kept = caches().materials[unshaded][uint64_t(color.to_rgba32()) << 32 | roughness_bits];
	if (kept.is_valid())
		return kept;
	kept.instantiate();
	kept->set_albedo(color);
	kept->set_roughness(roughness);
	if (unshaded)
		kept->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	if (color.a < 1)
		kept->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA);
	return kept;
}

Ref<ShaderMaterial> Models::shader_material(const String &path) {
	// Each is kept for the whole run: the engine drops a shader that nobody holds, and rebuilds it when the weather or
	// a visit brings it back.
	static Dictionary &held = lasting<Dictionary>();
	Ref<Shader> shader = ResourceLoader::get_singleton()->load(path, "Shader");
	if (shader.is_valid()) {
		held[path] = shader;
	} else {
		shader.instantiate();
		shader->set_code(kPlainShader);
	}
	Ref<ShaderMaterial> material;
	material.instantiate();
	material->set_shader(shader);
	return material;
}

Array Models::shared_materials() {
	const Caches &kit = caches();
	Array made;
	for (const Ref<ShaderMaterial> &material : { kit.farm, kit.snowy_farm, kit.roofless_farm, kit.person_crowd, kit.animal_crowd })
		if (material.is_valid())
			made.push_back(material);
	return made;
}

Ref<Font> Models::font() {
	Ref<FontFile> &latin = caches().font;
	if (caches().font_tried)
		return latin;
	caches().font_tried = true;
	latin = ResourceLoader::get_singleton()->load("res://assets/fonts/NotoSans-Black.ttf", "FontFile");
	if (latin.is_null())
		return latin;
	latin->set_generate_mipmaps(true);
	const Ref<FontFile> arabic = ResourceLoader::get_singleton()->load("res://assets/fonts/NotoSansArabic-Black.ttf", "FontFile");
	if (arabic.is_null())
		return latin;
	arabic->set_generate_mipmaps(true);
	TypedArray<Font> fallbacks;
	fallbacks.push_back(arabic);
	latin->set_fallbacks(fallbacks);
	return latin;
}

// --- Parts ---

MeshInstance3D *Models::part(const Ref<Mesh> &mesh, const Color &color, const Vector3 &position, Node *parent, bool cast_shadows) {
	MeshInstance3D *part = memnew(MeshInstance3D);
	part->set_mesh(mesh);
	part->set_position(position);
	part->set_material_override(material(color, 0.85f, false));
	if (!cast_shadows)
		part->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	if (parent)
		parent->add_child(part);
	return part;
}

MeshInstance3D *Models::box(const Vector3 &size, const Color &color, const Vector3 &position, Node *parent, bool cast_shadows) {
	Ref<BoxMesh> mesh;
	mesh.instantiate();
	mesh->set_size(size);
	return part(mesh, color, position, parent, cast_shadows);
}

MeshInstance3D *Models::sphere(float radius, const Color &color, const Vector3 &position, Node *parent, const Vector3 &scale, int segments) {
	const int radial = low_detail ? MAX(5, segments / 2) : segments;
	Ref<SphereMesh> mesh;
	mesh.instantiate();
	mesh->set_radius(radius);
	mesh->set_height(radius * 2);
	mesh->set_radial_segments(radial);
	mesh->set_rings(MAX(4, radial / 2));
	MeshInstance3D *ball = part(mesh, color, position, parent, true);
	ball->set_scale(scale);
	return ball;
}

MeshInstance3D *Models::cylinder(float top_radius, float bottom_radius, float height, const Color &color, const Vector3 &position, Node *parent, int segments) {
	Ref<CylinderMesh> mesh;
	mesh.instantiate();
	mesh->set_top_radius(top_radius);
	mesh->set_bottom_radius(bottom_radius);
	mesh->set_height(height);
	mesh->set_radial_segments(low_detail && segments >= 7 ? MAX(5, segments / 2) : segments);
	mesh->set_rings(1);
	return part(mesh, color, position, parent, true);
}

MeshInstance3D *Models::capsule(float radius, float height, const Color &color, const Vector3 &position, Node *parent) {
	Ref<CapsuleMesh> mesh;
	mesh.instantiate();
	mesh->set_radius(radius); // first: a capsule is never lower than it is wide
	mesh->set_height(height);
	mesh->set_radial_segments(low_detail ? 7 : 12);
	mesh->set_rings(low_detail ? 2 : 4);
	return part(mesh, color, position, parent, true);
}

Node3D *Models::pivot(const String &name, const Vector3 &position, Node3D *parent) {
	Node3D *joint = memnew(Node3D);
	joint->set_name(name);
	joint->set_position(position);
	parent->add_child(joint);
	return joint;
}

Node3D *Models::pivot(Node3D *parent, const Vector3 &position, const Vector3 &rotation) {
	Node3D *joint = memnew(Node3D);
	joint->set_position(position);
	joint->set_rotation(rotation);
	parent->add_child(joint);
	return joint;
}

void Models::set_yaw(Node3D *node, float radians) {
	const Vector3 r = node->get_rotation();
	node->set_rotation(Vector3(r.x, radians, r.z));
}

void Models::set_pitch(Node3D *node, float radians) {
	const Vector3 r = node->get_rotation();
	node->set_rotation(Vector3(radians, r.y, r.z));
}

void Models::set_roll(Node3D *node, float radians) {
	const Vector3 r = node->get_rotation();
	node->set_rotation(Vector3(r.x, r.y, radians));
}

void Models::set_yaw_deg(Node3D *node, double degrees) {
	const Vector3 r = node->get_rotation_degrees();
	node->set_rotation_degrees(Vector3(r.x, float(degrees), r.z));
}

void Models::set_pitch_deg(Node3D *node, double degrees) {
	const Vector3 r = node->get_rotation_degrees();
	node->set_rotation_degrees(Vector3(float(degrees), r.y, r.z));
}

void Models::set_roll_deg(Node3D *node, double degrees) {
	const Vector3 r = node->get_rotation_degrees();
	node->set_rotation_degrees(Vector3(r.x, r.y, float(degrees)));
}

// --- Labels ---

Label3D *Models::label(const String &text, int font_size, const Color &color, const Vector3 &position, Node *parent, bool billboard, int outline_size) {
	Label3D *label = memnew(Label3D);
	label->set_text(text);
	label->set_font(font());
	label->set_font_size(font_size);
	label->set_outline_size(outline_size);
	label->set_modulate(color);
	label->set_outline_modulate(Color(0.1f, 0.12f, 0.2f));
	label->set_pixel_size(0.01f);
	label->set_position(position);
	label->set_draw_flag(Label3D::FLAG_DOUBLE_SIDED, true);
	label->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	label->set_visibility_range_end(kLabelSeenTo);
	label->set_visibility_range_end_margin(kLabelMargin);
	if (billboard) {
		label->set_billboard_mode(BaseMaterial3D::BILLBOARD_ENABLED);
		label->set_draw_flag(Label3D::FLAG_DISABLE_DEPTH_TEST, true);
	} else {
		label->set_render_priority(kFlatLayer);
		label->set_outline_render_priority(kFlatLayer - 1);
		set_pitch_deg(label, -90);
	}
	parent->add_child(label);
	return label;
}

void Models::show_when_near(Label3D *label, const StringName &group) {
	label->set_visibility_range_end(0);
	label->hide();
	label->add_to_group(group);
}

void Models::show_nearest(const Array &nodes, const Vector3 &point, float radius, int max_count, bool use_parent) {
	struct Near {
		float distance_squared;
		int index;
	};
	std::vector<Near> near;
	std::vector<Node3D *> all(size_t(nodes.size()));
	for (int i = 0; i < int(nodes.size()); i++) {
		all[i] = Object::cast_to<Node3D>(nodes[i]);
		const Node3D *place = use_parent && all[i] ? Object::cast_to<Node3D>(all[i]->get_parent()) : all[i];
		if (!place)
			continue;
		const float d = place->get_global_position().distance_squared_to(point);
		if (d <= radius * radius)
			near.push_back({ d, i });
	}
	std::stable_sort(near.begin(), near.end(), [](const Near &a, const Near &b) { return a.distance_squared < b.distance_squared; });
	std::vector<bool> shown(all.size());
	for (int i = 0; i < MIN(max_count, int(near.size())); i++)
		shown[near[i].index] = true;
	for (size_t i = 0; i < all.size(); i++) {
		if (!all[i] || all[i]->is_visible() == shown[i])
			continue;
		Label3D *label = Object::cast_to<Label3D>(all[i]);
		if (!label || !label->is_inside_tree())
			all[i]->set_visible(shown[i]);
		else if (shown[i] || label->get_modulate().a >= 1) // else it is fading already, or will when the pause is over
			fade(label, shown[i]);
	}
}

} // namespace godot
