// Reports on the whole scene, for finding what makes a frame slow. Each walks all of it in one frame.

#include "game/screens/main.h"

#include "cores/quorvel.h"
#include "game/people/walker.h"
#include "game/screens/tally.h"
#include "game/stations/item_batch.h"
#include "support/fn_callable.h"
#include "support/maths.h"

#include <godot_cpp/classes/array_mesh.hpp>
#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/class_db_singleton.hpp>
#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/light3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/shader_material.hpp>
#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <memory>
#include <optional>

namespace godot {

namespace {

constexpr int kLabelFrames = 30;
constexpr float kSeenFromAfar_m = 30; // something this large counts even when its middle is off the screen

// --- whose a node is ---

bool is_ours(const Node *node) {
	return ClassDBSingleton::get_singleton()->class_get_api_type(node->get_class()) == ClassDBSingleton::API_EXTENSION;
}

// FarmSky is listed as "farm_sky.gd".
String label_of(const Node *node) {
	const String name = node->get_class(), lower = name.to_lower();
	String label;
	for (int i = 0; i < name.length(); i++)
		label += (i > 0 && name[i] != lower[i] ? String("_") : String()) + String::chr(lower[i]);
	return label + ".gd";
}

String owner_label(const Node *node, const char *of_none = "?") {
	while (node && !is_ours(node))
		node = node->get_parent();
	return node ? label_of(node) : String(of_none);
}

bool is_any_of(const Node *node, std::initializer_list<const char *> classes) {
	return std::ranges::any_of(classes, [node](const char *name) { return node->is_class(name); });
}

// --- geometry ---

std::vector<GeometryInstance3D *> visible_geometry(Node *root) {
	std::vector<GeometryInstance3D *> found;
	for (Node *node : all_nodes(root))
		if (auto *geometry = Object::cast_to<GeometryInstance3D>(node); geometry && geometry->is_visible_in_tree())
			found.push_back(geometry);
	return found;
}

AABB world_box(const GeometryInstance3D *geometry) {
	return geometry->get_global_transform().xform(geometry->get_aabb());
}

bool overlaps_view(const GeometryInstance3D *geometry, float margin) {
	const AABB box = world_box(geometry);
	return Quorvel::view_rect().grow(margin).intersects(Rect2(from_above(box.position), from_above(box.size)), true);
}

bool is_drawn(const GeometryInstance3D *geometry, const Camera3D *camera) {
	if (!camera)
		return true;
	const AABB box = world_box(geometry);
	const TypedArray<Plane> planes = camera->get_frustum();
	for (int i = 0; i < planes.size(); i++) {
		const Plane plane = planes[i];
		Vector3 innermost;
		for (int axis = 0; axis < 3; axis++)
			innermost[axis] = plane.normal[axis] < 0 ? box.get_end()[axis] : box.position[axis];
		if (plane.normal.dot(innermost) > plane.d)
			return false;
	}
	const float range = geometry->get_visibility_range_end();
	return range <= 0 || camera->get_global_position().distance_to(box.get_center()) <= range + geometry->get_visibility_range_end_margin();
}

int64_t triangles_of(const Ref<Mesh> &mesh) {
	if (mesh.is_null() || mesh->get_surface_count() == 0)
		return 0;
	const auto triangles = [](int64_t indices, int64_t vertices) { return (indices > 0 ? indices : vertices) / 3; };
	const auto *surfaces = Object::cast_to<ArrayMesh>(mesh.ptr());
	if (!surfaces) {
		const Array arrays = mesh->surface_get_arrays(0);
		return triangles(PackedInt32Array(arrays[Mesh::ARRAY_INDEX]).size(), PackedVector3Array(arrays[Mesh::ARRAY_VERTEX]).size());
	}
	int64_t sum = 0;
	for (int i = 0; i < surfaces->get_surface_count(); i++)
		sum += triangles(surfaces->surface_get_array_index_len(i), surfaces->surface_get_array_len(i));
	return sum;
}

String mesh_text(const Ref<Mesh> &mesh) {
	const String name = mesh.is_null() ? String() : mesh->get_name().is_empty() ? mesh->get_class() : mesh->get_name();
	return vformat("%s/%d", name, triangles_of(mesh));
}

void count_triangles(const GeometryInstance3D *geometry, Tally &tally) {
	if (const auto *one = Object::cast_to<MeshInstance3D>(geometry))
		return tally.add(owner_label(one) + ":" + mesh_text(one->get_mesh()), triangles_of(one->get_mesh()));
	const auto *batch = Object::cast_to<MultiMeshInstance3D>(geometry);
	const Ref<MultiMesh> many = batch ? batch->get_multimesh() : Ref<MultiMesh>();
	if (many.is_null())
		return;
	const int n = many->get_visible_instance_count() < 0 ? many->get_instance_count() : many->get_visible_instance_count();
	tally.add(vformat("%s:mm %sx%d", owner_label(batch), mesh_text(many->get_mesh()), n), triangles_of(many->get_mesh()) * n);
}

std::optional<String> shader_path(const GeometryInstance3D *geometry) {
	const Ref<ShaderMaterial> material = geometry->get_material_override();
	if (material.is_null() || material->get_shader().is_null())
		return std::nullopt;
	return material->get_shader()->get_path();
}

// --- labels ---

void next_frame(Node *main, std::function<void()> then) {
	main->get_tree()->connect("process_frame", fn(main, std::move(then)), Object::CONNECT_ONE_SHOT);
}

struct LabelScan {
	Dictionary looks; // instance id: as last seen
	Tally changes;

	void look_at(const Node *label) {
		Array now = Array::make(label->get("text"), label->get("modulate"), label->get("visible"));
		now.append_array(label->is_class("Label3D") ? Array::make(label->get("outline_modulate"), label->get("font_size")) : Array::make(label->get("size")));
		const uint64_t id = label->get_instance_id();
		if (looks.has(id) && Array(looks[id]) != now)
			changes.add(owner_label(label) + ":" + String(label->get_name()));
		looks[id] = now;
	}
};

void scan_labels(Node *main, const std::shared_ptr<LabelScan> &scan, int frame) {
	if (frame > kLabelFrames) {
		UtilityFunctions::print("LABELS changes/frame over 30 frames, labels=", scan->looks.size());
		for (const Tally::Row &row : scan->changes.largest(20))
			UtilityFunctions::print(vformat("LABELS %5.1f %s", row.count / double(kLabelFrames), row.key));
		return;
	}
	for (const Node *node : all_nodes(main->get_tree()->get_root()))
		if (is_any_of(node, { "Label3D", "Label", "RichTextLabel" }))
			scan->look_at(node);
	next_frame(main, [=] { scan_labels(main, scan, frame + 1); });
}

// --- the census ---

void print_processing(Node *root) {
	Tally busy;
	for (const Node *node : all_nodes(root))
		if (node->is_processing() || node->is_physics_processing())
			busy.add(is_ours(node) ? label_of(node) : node->get_class());
	UtilityFunctions::print("KESTOVA census ", busy.counts);
}

void print_meshes_in_view(Node *root, const Camera3D *camera) {
	Tally drawn;
	int casters = 0;
	for (const GeometryInstance3D *geometry : visible_geometry(root)) {
		if (!is_drawn(geometry, camera))
			continue;
		drawn.add(owner_label(geometry, "-") + "/" + geometry->get_class().trim_suffix("Instance3D"));
		casters += geometry->get_cast_shadows_setting() != GeometryInstance3D::SHADOW_CASTING_SETTING_OFF;
	}
	UtilityFunctions::print("KESTOVA meshes in view ", drawn.total, " casters=", casters, " ", drawn.counts);
}

void print_costly_classes(Node *root) {
	Tally classes;
	for (const Node *node : all_nodes(root)) {
		if (!is_any_of(node, { "CPUParticles3D", "GPUParticles3D", "AnimationPlayer", "Label3D", "OmniLight3D", "SpotLight3D", "MultiMeshInstance3D", "Timer", "AudioStreamPlayer3D", "AudioStreamPlayer" }))
			continue;
		const auto *particles = Object::cast_to<CPUParticles3D>(node);
		classes.add(node->get_class() + (particles && !particles->is_emitting() ? "-off" : ""));
	}
	UtilityFunctions::print("KESTOVA classes ", classes.counts, " tweens=", root->get_tree()->get_processed_tweens().size());
}

// --- experiments: what does a frame cost without this? ---

struct Experiment {
	PackedStringArray options;
	Tally tally{}; // of the classes, and of what "ground" and "offbox" hid
	std::vector<Array> big{}; // the area comes first in each

	void try_on_window(Window *root) const {
		if (options.has("pause"))
			root->get_tree()->set_pause(true);
		if (options.has("hardsh"))
			RenderingServer::get_singleton()->directional_soft_shadow_filter_set_quality(RenderingServer::SHADOW_QUALITY_HARD);
		for (const String &option : options)
			if (option.begins_with("s3d"))
				root->set_scaling_3d_scale(option.substr(3).to_float());
	}

	void try_on(Node *node) {
		if (auto *layer = Object::cast_to<CanvasLayer>(node); layer && options.has("hud"))
			layer->set_visible(false);
		if (auto *viewport = Object::cast_to<SubViewport>(node); viewport && options.has("subv"))
			viewport->set_update_mode(SubViewport::UPDATE_DISABLED);
		if (auto *light = Object::cast_to<Light3D>(node); light && options.has("shadow"))
			light->set_shadow(false);
		if (auto *walker = Object::cast_to<Walker>(node); walker && options.has("people"))
			walker->hide();
		if (auto *geometry = Object::cast_to<GeometryInstance3D>(node))
			try_on_geometry(geometry);
		tally.add(node->get_class());
	}

	void try_on_geometry(GeometryInstance3D *geometry) {
		const bool goods = geometry->is_class("MultiMeshInstance3D") && Object::cast_to<ItemBatch>(geometry->get_parent());
		const auto hides = [&](const char *option, bool applies) {
			if (!applies || !options.has(option))
				return false;
			geometry->hide();
			return true;
		};
		if (hides("ground", shader_path(geometry).value_or(String()).ends_with("ground.gdshader")))
			tally.add("ground");
		if (hides("particles", is_any_of(geometry, { "CPUParticles3D", "GPUParticles3D" })))
			geometry->set("emitting", false);
		hides("labels", geometry->is_class("Label3D"));
		hides("items", goods);
		hides("offview", !goods && !Quorvel::in_view(geometry->get_global_position(), 16));
		if (hides("offbox", !goods && !overlaps_view(geometry, 6)))
			tally.add("hidden");
		hides("meshes", geometry->is_class("MeshInstance3D"));
		hides("mm", geometry->is_class("MultiMeshInstance3D"));
		if (options.has("big") && geometry->is_visible_in_tree() && overlaps_view(geometry, 2))
			list_as_big(geometry);
	}

	void list_as_big(const GeometryInstance3D *geometry) {
		const Vector3 size = world_box(geometry).size;
		const Ref<Material> material = geometry->get_material_override();
		const String material_text = material.is_null() ? String("-") : material->get_class() + ":" + shader_path(geometry).value_or(String()).get_file();
		big.push_back(Array::make(size.x * size.z, geometry->get_class(), geometry->get_name(), geometry->get_parent()->get_name(), material_text, int(geometry->get_cast_shadows_setting()), size));
	}

	void print_big() {
		std::ranges::stable_sort(big, std::greater(), [](const Array &entry) { return double(entry[0]); });
		UtilityFunctions::print("PERFX big n=", int(big.size()));
		for (size_t i = 0; i < big.size() && i < 22; i++)
			UtilityFunctions::print("PERFX big ", big[i]);
	}
};

} // namespace

void Main::_labelscan() {
	scan_labels(this, std::make_shared<LabelScan>(), 0);
}

void Main::_moves() {
	std::vector<std::pair<WeakNode<Node3D>, Transform3D>> places;
	for (Node *node : all_nodes(get_tree()->get_root()))
		if (const auto *visual = Object::cast_to<VisualInstance3D>(node))
			places.emplace_back(visual, visual->get_global_transform());
	next_frame(this, [places = std::move(places)] {
		Tally moved;
		for (const auto &[node, place] : places)
			if (node && node->is_inside_tree() && !node->get_global_transform().is_equal_approx(place))
				moved.add(owner_label(node.get()) + ":" + node->get_class());
		UtilityFunctions::print(vformat("MOVES total %d of %d", moved.total, int(places.size())));
		for (const Tally::Row &row : moved.largest(25))
			UtilityFunctions::print(vformat("MOVES %5d %s", row.count, row.key));
	});
}

void Main::_tris() {
	const Camera3D *camera = screen_parent->get_viewport()->get_camera_3d();
	Tally triangles;
	for (const GeometryInstance3D *geometry : visible_geometry(get_tree()->get_root())) {
		const AABB box = world_box(geometry);
		if (!camera || camera->is_position_in_frustum(box.get_center()) || box.size.length() >= kSeenFromAfar_m)
			count_triangles(geometry, triangles);
	}
	UtilityFunctions::print(vformat("TRIS total %dk", triangles.total / 1000));
	for (const Tally::Row &row : triangles.largest(40))
		UtilityFunctions::print(vformat("TRIS %7d %s", row.count, row.key));
}

void Main::_census() {
	Node *root = get_tree()->get_root();
	print_processing(root);
	print_meshes_in_view(root, screen_parent->get_viewport()->get_camera_3d());
	print_costly_classes(root);
}

void Main::_perfx(const PackedStringArray &options) {
	Experiment experiment{ options };
	experiment.try_on_window(get_tree()->get_root());
	for (Node *node : all_nodes(get_tree()->get_root()))
		experiment.try_on(node);
	UtilityFunctions::print("PERFX off ", options, " classes ", experiment.tally.counts);
	if (options.has("big"))
		experiment.print_big();
}

} // namespace godot
