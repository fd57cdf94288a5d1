// Everything in the farm's picture that isn't a building, a person or a good: light, ground, grass, trees, marks on the floor.

#include "game/world/world_own.h"

#include "cores/quorvel.h"
#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/map/shared_map.h"
#include "game/models/flat_mesh.h"
#include "game/models/in_pieces.h"
#include "game/sky/auto_quality.h"
#include "game/sky/shadow_cull.h"
#include "support/maths.h"
#include "support/random.h"

#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/environment.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/world_environment.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kHorizon = 160; // metres
constexpr uint32_t kGroundLayer = 2; // as a mask
constexpr float kBareAround = 4.3f; // metres without tufts on each side of what can be built
constexpr float kBaleReach = 0.8f; // metres from its middle
constexpr float kGateGap = 2.4f; // in the trees, on each side of a region's middle

// Flat, with its tip at -z; `rim` widens it on all sides. It shows through whatever is in front of it.
void flat_arrow(float rim, const Color &color, int priority, Node3D *parent) {
	constexpr float kTail = 0.6f, kNeck = -0.05f, kTip = -0.75f, kShaft = 0.15f, kHead = 0.48f; // along and across
	const Vector3 up(0, 1, 0), tip(0, 0, kTip - 2 * rim);
	const Vector3 neck(0, 0, kNeck + rim), head(kHead + 2 * rim, 0, 0), tail(0, 0, kTail + rim), shaft(kShaft + rim, 0, 0);
	FlatMesh faces;
	faces.add(tip, neck - head, neck + head, up);
	faces.add(neck - shaft, tail - shaft, tail + shaft, up);
	faces.add(neck - shaft, tail + shaft, neck + shaft, up);

	Ref<StandardMaterial3D> paint;
	paint.instantiate();
	paint->set_albedo(color);
	paint->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	paint->set_flag(BaseMaterial3D::FLAG_DISABLE_DEPTH_TEST, true);
	paint->set_transparency(BaseMaterial3D::TRANSPARENCY_ALPHA); // only blended surfaces have a priority
	paint->set_render_priority(priority);
	Models::part(faces.mesh(), color, Vector3(), parent, false)->set_material_override(paint);
}

Color grass_color() {
	return "5fb043"_c;
}

bool before_a_gate(float x) {
	return std::ranges::any_of(Region::all(), [x](const Region &region) { return std::abs(region.x - x) < kGateGap; });
}

// The ground that buildings and fields take, or will
struct BareGround {
	std::vector<Vector2> places; // from west to east
	std::vector<Rect2> blocks;

	BareGround() {
		for (const Entry &entry : Entry::all()) {
			places.push_back(entry.pos());
			if (entry.block().has_area())
				blocks.push_back(entry.block());
		}
		std::ranges::sort(places, {}, [](const Vector2 &place) { return place.x; });
	}

	bool holds(const Vector2 &p) const {
		auto place = std::ranges::partition_point(places, [&](const Vector2 &other) { return other.x <= p.x - kBareAround; });
		for (; place != places.end() && place->x < p.x + kBareAround; ++place)
			if (std::abs(place->y - p.y) < kBareAround)
				return true;
		return std::ranges::any_of(blocks, [&](const Rect2 &block) { return block.has_point(p); });
	}
};

} // namespace

void World::_build_env() {
	Quorvel::forget_unseen(); // of the previous farm
	own->build_light();
	const float min_x = farm_min_x() - 2, max_x = farm_max_x() + 2;
	own->build_ground(min_x, max_x);
	own->plant_tree_belts(min_x, max_x);
	own->scatter_props(min_x, max_x);
}

void World::Own::build_light() {
	world->env.instantiate();
	world->env->set_background(Environment::BG_COLOR);
	world->env->set_bg_color("9fd8f5"_c);
	world->env->set_ambient_source(Environment::AMBIENT_SOURCE_COLOR);
	world->env->set_ambient_light_color("e8f1ff"_c);
	world->env->set_ambient_light_energy(0.3f);
	world->env->set_tonemapper(Environment::TONE_MAPPER_LINEAR);
	WorldEnvironment *surroundings = memnew(WorldEnvironment);
	surroundings->set_environment(world->env);
	world->add_child(surroundings);

	world->sun = memnew(DirectionalLight3D);
	world->sun->set_rotation_degrees(Vector3(-46, -32, 0));
	world->sun->set_param(Light3D::PARAM_ENERGY, 0.92f);
	world->sun->set_color("ffe9c8"_c);
	world->sun->set_param(Light3D::PARAM_SHADOW_OPACITY, 0.62f);
	world->sun->set_param(Light3D::PARAM_SHADOW_MAX_DISTANCE, 30);
	world->sun->set_shadow_mode(DirectionalLight3D::SHADOW_ORTHOGONAL);
	world->add_child(world->sun);

	shadow_cull = memnew(ShadowCull);
	shadow_cull->scene_root = world;
	shadow_cull->max_dist = world->sun->get_param(Light3D::PARAM_SHADOW_MAX_DISTANCE);
	world->add_child(shadow_cull);

	AutoQuality *quality = memnew(AutoQuality);
	quality->sun = world->sun;
	world->add_child(quality);
}

// --- The ground

void World::Own::build_ground(float min_x, float max_x) {
	const auto lay_grass = [this](const Rect2 &area, float height) -> Node * {
		Ref<PlaneMesh> plane;
		plane.instantiate();
		plane->set_size(area.size);
		MeshInstance3D *grass = Models::part(plane, grass_color(), on_ground(area.get_center(), height), world, false);
		grass->set_material_override(ground_material(grass_color(), false));
		grass->set_layer_mask(kGroundLayer);
		return grass;
	};
	const Rect2 lawn(min_x - 15, -55, max_x - min_x + 30, 90);
	SharedMap::in_two_at_plots_end(lawn.position.x, lawn.get_end().x, [&](float from, float to) { return lay_grass(Rect2(from, lawn.position.y, to - from, lawn.size.y), 0); });
	// Behind and beside it, as far as the camera sees. Lower, so that whatever else is laid there covers it.
	const Rect2 rim = lawn.grow(-1);
	lay_grass(Rect2(rim.position - Vector2(kHorizon, kHorizon), Vector2(rim.size.x + 2 * kHorizon, kHorizon)), -0.1f);
	for (const float west : { rim.position.x - kHorizon, rim.get_end().x })
		lay_grass(Rect2(west, rim.position.y, kHorizon, rim.size.y), -0.1f);
	world->_build_tufts(min_x, max_x, grass_color());

	const struct {
		float overhang, width, height, z;
		Color color;
		bool dirt;
	} roads[] = {
		{ -1, 2.2f, 0.02f,  FarmData::kRoadZ, dirt_color(),                  true },
		{ -1, 1.4f, 0.018f, 4.6f,             dirt_color().lightened(0.05f), true }, // behind the stalls
		{ 6,  2.6f, 0.03f,  21,               "9e9e9e"_c,                    false }, // the customers', over the ends of their paths
	};
	for (const auto &road : roads)
		SharedMap::in_two_at_plots_end(min_x - road.overhang, max_x + road.overhang, [&](float from, float to) {
			Node3D *strip = Models::box({ to - from, 0.04f, road.width }, road.color, { (from + to) / 2, road.height, road.z }, world, false);
			if (road.dirt)
				world->_ground_skin(strip);
			return strip;
		});
}

void World::_ground_skin(Node3D *node) {
	GeometryInstance3D *surface = Object::cast_to<GeometryInstance3D>(node);
	for (int i = node->get_child_count() - 1; i >= 0 && !surface; i--)
		surface = Object::cast_to<GeometryInstance3D>(node->get_child(i));
	if (!surface)
		return;
	Ref<StandardMaterial3D> paint;
	if (MeshInstance3D *part = Object::cast_to<MeshInstance3D>(surface))
		paint = part->get_active_material(0);
	surface->set_material_override(ground_material(paint.is_valid() ? paint->get_albedo() : dirt_color(), true));
	surface->set_layer_mask(kGroundLayer);
}

void World::Own::lay_road(float x, float width, const Color &color) {
	world->_ground_skin(Models::box({ width, 0.04f, 15 }, color, { x, 0.022f, 13.85f }, world, false));
	for (Node3D *flower : flowers)
		if (std::abs(flower->get_position().x - x) < width / 2 + 0.1f)
			flower->queue_free();
	world->clear_lane(x, width);
}

void World::clear_lane(float x, float width) {
	for (Node3D *bale : own->hay_bales) // every load puts them elsewhere
		if (std::abs(bale->get_position().x - x) < width / 2 + kBaleReach)
			bale->queue_free();
	own->move_decor_off_lanes();
}

// --- What grows on it

void World::_build_tufts(float min_x, float max_x, const Color &color) {
	const BareGround bare;
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(7);
	std::vector<Transform3D> places;
	int tries = int((max_x - min_x) * 40);
	places.reserve(tries);
	for (; tries > 0; tries--) {
		const float x = rng->randf_range(min_x - 6, max_x + 6), z = rng->randf_range(-37, -0.7f);
		const float yaw = rng->randf() * float(Math_TAU), size = rng->randf_range(0.7f, 1.35f);
		if (!bare.holds({ x, z }))
			places.emplace_back(Basis(Vector3(0, 1, 0), yaw).scaled(Vector3(size, size, size)), Vector3(x, 0, z));
	}
	const Ref<Mesh> tuft = tuft_mesh(color);
	const Ref<ShaderMaterial> look = Models::shader_material("res://shaders/tuft.gdshader");
	tuft_materials.append(look);
	SharedMap::in_two_at_plots_end(min_x - 6, max_x + 6, [&](float from, float to) {
		std::vector<Transform3D> here;
		std::ranges::copy_if(places, std::back_inserter(here), [&](const Transform3D &place) { return place.origin.x >= from && place.origin.x < to; });
		Node3D *lawn = memnew(Node3D);
		in_pieces(here, [&](const std::vector<Transform3D> &piece) {
			MultiMeshInstance3D *tufts = copies(tuft, look, piece);
			tufts->set_layer_mask(kGroundLayer);
			lawn->add_child(tufts);
		});
		add_child(lawn);
		return lawn;
	});
}

Node3D *World::_random_tree(float scale) {
	Node3D *tree = Models::any_tree(random_between(0, 1));
	tree->set_scale(Vector3(scale, scale, scale));
	Models::set_yaw(tree, random_angle());
	return tree;
}

void World::Own::plant_tree_belts(float min_x, float max_x) {
	const auto plant = [this](float scale, float x, float z) {
		Node3D *tree = _random_tree(scale);
		tree->set_position(Vector3(x, 0, z));
		SharedMap::hide_beyond_plots_end(tree, x);
		world->add_child(tree);
	};
	for (float x = min_x; x <= max_x; x += 3.1f)
		if (!before_a_gate(x))
			plant(random_between(0.95f, 1.4f), x + random_between(-0.6f, 0.6f), random_between(-0.8f, 0.8f) - 35);
	for (int z = -34; z <= 14; z += 3) {
		plant(random_between(1, 1.35f), min_x - random_between(0.5f, 2.5f), z);
		plant(random_between(1, 1.35f), max_x + random_between(0.5f, 2.5f), z);
	}
}

void World::Own::scatter_props(float min_x, float max_x) {
	const auto put = [this](MeshInstance3D *prop, float x, float z) {
		prop->set_position(Vector3(x, 0, z));
		SharedMap::hide_beyond_plots_end(prop, x);
		world->add_child(prop);
		return prop;
	};
	const float width = max_x - min_x;
	const Color blossoms[] = { "ff7043"_c, "ffee58"_c, "f06292"_c, "ffffff"_c, "ab47bc"_c };
	for (int i = 0; i < int(width * 0.45f); i++) {
		const Color blossom = blossoms[i % std::size(blossoms)];
		const Callable flower = Models::builder([blossom] { return Models::flower(blossom); });
		flowers.add(put(Models::baked_mesh("flower" + blossom.to_html(), flower, false, false), random_between(min_x, max_x), random_between(9, 19)));
	}
	for (int i = 0; i < int(width / 15); i++) {
		MeshInstance3D *bale = put(Models::baked_mesh("hay", Models::fn_node(Models::hay_bale), true, false), random_between(min_x, max_x), random_between(10, 18));
		Models::set_yaw(bale, random_angle());
		hay_bales.add(bale);
	}
	put(Models::baked_mesh("scarecrow", Models::fn_node(Models::scarecrow), true, true), -7.75f, -19);
	put(Models::baked_mesh("barrel", Models::fn_node(Models::barrel), true, true), -11.5f, -11.8f); // beside the way to the tile behind it
}

// --- Marks

Node3D *World::_plate_model(const Vector2 &size) {
	Node3D *plate = memnew(Node3D);
	const float w = size.x, d = size.y;
	const Color white(1, 1, 1);
	Models::box({ w, 0.05f, d }, Color(1, 0.93f, 0.82f), { 0, 0.03f, 0 }, plate, false)->set_material_override(Models::material(Color(1, 0.92f, 0.8f), 0.9f, false));
	for (float side : { -0.5f, 0.5f }) { // the dashed border
		for (int i = 0; i < 8; i++)
			Models::box({ w / 8 * 0.55f, 0.06f, 0.09f }, white, { -w / 2 + (i + 0.5f) * w / 8, 0.035f, side * d }, plate, false);
		for (int i = 0; i < 4; i++)
			Models::box({ 0.09f, 0.06f, d / 4 * 0.55f }, white, { side * w, 0.035f, -d / 2 + (i + 0.5f) * d / 4 }, plate, false);
	}
	return plate;
}

void World::_zone_plate(const Vector3 &pos, const Vector2 &size, const String &label, const Vector3 &label_aside) {
	MeshInstance3D *plate = Models::baked_mesh(vformat("zone_plate_%s", size), Models::builder([size] { return _plate_model(size); }), false, true);
	plate->set_position(pos);
	add_child(plate);
	if (label.is_empty())
		return;
	Label3D *text = Models::label(label, 80, Color(1, 1, 1), pos + label_aside + Vector3(0, 0.08f, 0), this, false, 18);
	text->set_modulate("e3f2fd"_c);
	text->set_outline_modulate("1565c0"_c);
	if (label_aside.x > 0)
		text->set_horizontal_alignment(HORIZONTAL_ALIGNMENT_LEFT); // it starts there in every language
	Models::show_when_near(text, "pad_label");
}

void World::_build_guide() {
	guide_arrow = memnew(Node3D);
	guide_arrow->set_scale(Vector3(1.5f, 1.5f, 1.5f));
	MeshInstance3D *point = Models::cylinder(0, 0.42f, 0.55f, "29b6f6"_c, { 0, 0.28f, 0 }, guide_arrow, 4);
	point->set_rotation_degrees(Vector3(180, 45, 0));
	MeshInstance3D *shaft = Models::box({ 0.32f, 0.6f, 0.32f }, "29b6f6"_c, { 0, 0.82f, 0 }, guide_arrow, true);
	shaft->set_rotation_degrees(Vector3(0, 45, 0));
	for (MeshInstance3D *part : { point, shaft })
		part->set_material_override(Models::material("4fc3f7"_c, 0.9f, false)); // dull, or its sides would flash in the sun as it turns

	guide_mark = memnew(Node3D);
	flat_arrow(0.06f, "01579b"_c, 1, guide_mark);
	flat_arrow(0, "4fc3f7"_c, 2, guide_mark);

	for (Node3D *marker : { guide_arrow, guide_mark }) {
		marker->hide(); // until there is a target; on a friend's farm for good
		add_child(marker);
	}
}

} // namespace godot
