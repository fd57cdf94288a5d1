#include "game/screens/title_scene.h"

#include "game/models/parts.h"
#include "game/sky/auto_quality.h"
#include "game/sky/farm_sky.h"
#include "game/stations/producer.h"
#include "support/joints.h"
#include "support/motion.h"
#include "support/records.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>
#include <godot_cpp/classes/plane_mesh.hpp>
#include <godot_cpp/classes/procedural_sky_material.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/sky.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/classes/world_environment.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>

#include <iterator>

namespace godot {

namespace {

using namespace parts;

const Color kGrass = "5fb043"_c;
const Vector3 kUp(0, 1, 0);
constexpr int kLongestSide = 1700; // pixels
constexpr float kCrossing = 0.6f; // x and z of the two paths
constexpr float kCloudsTurnAt = 30; // x, on both sides
constexpr int kChickens = 5;

struct Spot {
	Vector3 at;
	float yaw;
};
const Spot kCows[] = { { { -1.6f, 0, -1 }, 0.9f }, { { -6.4f, 0, -1.2f }, -0.6f }, { { -3.4f, 0, -0.6f }, 2.4f } };
const Spot kBales[] = { { { -1.6f, 0, -2.4f }, 0.4f }, { { -1, 0, -2.9f }, 1.3f } };
const Vector3 kFramingTrees[] = { { -10.5f, 0, 2 }, { 10.5f, 0, 1 }, { -12.5f, 0, 6 }, { 12, 0, 5 } };

// Uses the farm's own keys: what is baked here needn't be baked again there.
Node3D *baked(const String &key, const Callable &build) {
	return Models::baked_mesh(key, build, true, false);
}

Node3D *sized(Node3D *model, float scale) {
	model->set_scale(Vector3(scale, scale, scale));
	return model;
}

Node3D *pond() {
	Node3D *all = memnew(Node3D);
	Ref<TorusMesh> bank;
	bank.instantiate();
	bank->set_inner_radius(1.25f);
	bank->set_outer_radius(1.65f);
	bank->set_rings(28);
	bank->set_ring_segments(6);
	Models::part(bank, "7d6a4c"_c, { 0, 0.07f, 0 }, all, false)->set_scale({ 1.2f, 0.55f, 0.85f });
	const Vector3 oval(1.2f, 1, 0.85f);
	cylinder(1.35f, 1.35f, 0.02f, "2f4f3f"_c, { 0, 0.01f, 0 }, all, 20)->set_scale(oval); // its bed

	const Ref<ShaderMaterial> ripples = Models::shader_material("res://shaders/water.gdshader");
	ripples->set_shader_parameter("radius", 1.32);
	MeshInstance3D *water = cylinder(1.32f, 1.32f, 0.02f, Color(1, 1, 1), { 0, 0.15f, 0 }, all, 32);
	water->set_scale(oval);
	water->set_material_override(ripples);
	water->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);

	for (int i = 0; i < 9; i++) { // stones
		const float angle = kFullTurn * i / 9 + 0.3f;
		sphere(0.13f + 0.05f * (i % 3), dim("8f8a80"_c, 1 - 0.08f * (i % 3)), { 1.75f * std::cos(angle), 0.12f, 1.3f * std::sin(angle) }, all, { 1.3f, 0.65f, 1.1f }, 6);
	}
	for (const Vector3 &at : { Vector3(-0.5f, 0.165f, 0.2f), Vector3(0.6f, 0.165f, -0.3f) })
		cylinder(0.18f, 0.18f, 0.015f, "3f8f3a"_c, at, all, 10); // lily pads
	return all;
}

void wave_arm(Node *arm) {
	const Ref<Tween> waving = arm->create_tween()->set_loops();
	for (const double angle : { 2.6, 2.1, 2.6 })
		waving->tween_property(arm, "rotation:z", angle, 0.35);
	waving->tween_property(arm, "rotation:z", 0.0, 0.4);
	waving->tween_interval(2);
}

} // namespace

WeakNode<TitleScene> TitleScene::instance;

TitleScene *TitleScene::shared(Node *parent) {
	if (instance)
		return instance.get();
	TitleScene *scene = memnew(TitleScene);
	instance = scene;
	scene->set_use_own_world_3d(true);
	scene->set_process_mode(PROCESS_MODE_ALWAYS);
	scene->set_update_mode(UPDATE_ALWAYS);
	parent->add_child(scene);
	return scene;
}

TextureRect *TitleScene::backdrop(Node *parent) {
	TextureRect *picture = memnew(TextureRect);
	picture->set_expand_mode(TextureRect::EXPAND_IGNORE_SIZE);
	picture->set_stretch_mode(TextureRect::STRETCH_SCALE);
	picture->set_texture(shared(parent)->get_texture());
	picture->set_anchors_preset(Control::PRESET_FULL_RECT);
	picture->set_mouse_filter(Control::MOUSE_FILTER_IGNORE);
	return picture;
}

void TitleScene::release() {
	if (instance)
		instance->queue_free();
	instance = {};
}

// --- The stage

void TitleScene::_ready() {
	_fit();
	get_tree()->get_root()->connect("size_changed", callable_mp(this, &TitleScene::_fit)); // a desktop maximizes it at once
	FarmSky::show_fair_day();
	root = memnew(Node3D);
	add_child(root);
	_environment();
	camera = memnew(Camera3D);
	camera->set_fov(58);
	camera->set_keep_aspect_mode(Camera3D::KEEP_WIDTH);
	root->add_child(camera);
	camera->make_current();
	_place_camera();
	_ground();
	_tufts();
	_queue_pieces();
}

// Its picture has the resolution of the screen that shows it, up to a limit.
void TitleScene::_fit() {
	const Viewport *screen = get_parent()->get_viewport();
	const SubViewport *off_screen = Object::cast_to<SubViewport>(screen);
	const Vector2i pixels = off_screen ? off_screen->get_size() : get_tree()->get_root()->get_size();
	const int longest = MAX(pixels.x, pixels.y);
	set_size(longest > kLongestSide ? pixels * kLongestSide / longest : pixels);
}

void TitleScene::_environment() {
	Ref<ProceduralSkyMaterial> colors;
	colors.instantiate();
	colors->set_sky_top_color("3d8fd6"_c);
	colors->set_sky_horizon_color("f9d9a8"_c);
	colors->set_ground_horizon_color("cfe3a0"_c);
	colors->set_ground_bottom_color("5c8f3a"_c);
	colors->set_sun_angle_max(20);
	Ref<Sky> sky;
	sky.instantiate();
	sky->set_material(colors);
	Ref<Environment> air;
	air.instantiate();
	air->set_background(Environment::BG_SKY);
	air->set_sky(sky);
	air->set_ambient_source(Environment::AMBIENT_SOURCE_COLOR);
	air->set_ambient_light_color("f3e9da"_c);
	air->set_ambient_light_energy(0.38f);
	air->set_tonemapper(Environment::TONE_MAPPER_LINEAR);
	WorldEnvironment *surroundings = memnew(WorldEnvironment);
	surroundings->set_environment(air);
	root->add_child(surroundings);

	DirectionalLight3D *sun = memnew(DirectionalLight3D);
	sun->set_rotation_degrees({ -32, -128, 0 });
	sun->set_color("ffe0b0"_c);
	sun->set_param(Light3D::PARAM_ENERGY, 1.05f);
	AutoQuality::show_in(this, sun);
	sun->set_param(Light3D::PARAM_SHADOW_OPACITY, 0.6f);
	sun->set_param(Light3D::PARAM_SHADOW_MAX_DISTANCE, 45);
	sun->set_shadow_mode(DirectionalLight3D::SHADOW_ORTHOGONAL);
	root->add_child(sun);
}

void TitleScene::_ground() {
	Ref<PlaneMesh> lawn;
	lawn.instantiate();
	lawn->set_size(Vector2(90, 90));
	Models::part(lawn, kGrass, Vector3(), root, false)->set_material_override(Models::ground_material(kGrass, false));
	const Color dirt = Models::dirt_color();
	shadowless_box({ 2, 0.03f, 26 }, dirt, { kCrossing, 0.016f, 6 }, root)->set_material_override(Models::ground_material(dirt, true));
	shadowless_box({ 12, 0.03f, 1.8f }, dirt, { -1, 0.017f, kCrossing }, root)->set_material_override(Models::ground_material(dirt, true));
}

void TitleScene::_tufts() {
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(3);
	std::vector<Transform3D> places;
	for (int i = 0; i < 900; i++) {
		const float x = rng->randf_range(-22, 22), z = rng->randf_range(-22, 16);
		if (std::abs(x - kCrossing) < 1.4f || std::abs(z - kCrossing) < 1.2f)
			continue;
		const float yaw = rng->randf() * kFullTurn, size = rng->randf_range(0.8f, 1.5f);
		places.emplace_back(Basis(kUp, yaw).scaled(Vector3(size, size, size)), Vector3(x, 0, z));
	}
	root->add_child(Models::meadow(places, kGrass));
}

// --- What stands on it

void TitleScene::_queue_pieces() {
	build_queue.push_back([this] { _place(baked("house_milk", Producer::house_builder("milk")), { -3.6f, 0, -4.2f }, 0.2f); });
	build_queue.push_back([this] { _mill(); });
	build_queue.push_back([this] { _place(baked("house_egg", Producer::house_builder("egg")), { 5.2f, 0, -0.4f }, -0.95f); });
	build_queue.push_back([this] { _place(pond(), { -4.8f, 0, 2.4f }, 0); });
	for (int i = 0; i < int(std::size(kCows)); i++)
		build_queue.push_back([this, i] { _cow(i); });
	for (int i = 0; i < kChickens; i++)
		build_queue.push_back([this, i] { _chicken(i); });
	build_queue.push_back([this] { _props(); });
	build_queue.push_back([this] { _trees(); });
	build_queue.push_back([this] { _clouds(); });
}

Node3D *TitleScene::_place(Node3D *model, const Vector3 &position, float yaw) {
	model->set_position(position);
	Models::set_yaw(model, yaw);
	root->add_child(model);
	const Vector3 full = model->get_scale();
	rescale(model, full * 0.05f, full, 0.45, Tween::TRANS_BACK);
	return model;
}

void TitleScene::_mill() {
	Node3D *mill = Models::bake_children(Models::building("8d6e63"_c, "FLOUR MILL", "flour"), "machine_flour", true, false);
	Node3D *sails = Buildings::anim("flour");
	mill->add_child(sails);
	_place(mill, { 3.6f, 0, -6.2f }, -0.25f);
	sails->create_tween()->set_loops()->tween_property(sails, "rotation:z", -Math_TAU, 7)->as_relative();
}

void TitleScene::_cow(int i) {
	Node3D *cow = _place(sized(Models::animal_rig("rig_milk", Producer::animal_builder("milk")), 0.62f), kCows[i].at, kCows[i].yaw);
	cows.push_back({ Object::cast_to<Node3D>(cow->get_node_or_null("Head")), 2.1f * i });
}

void TitleScene::_chicken(int i) {
	const Vector3 home(i % 3 * 0.7f + 2.6f, 0, i / 3 * 0.6f + 1.6f);
	chickens.push_back({ _place(baked("animal_egg", Producer::animal_builder("egg")), home, 0), home, 1.3f * i });
}

void TitleScene::_props() {
	for (const Spot &bale : kBales)
		_place(baked("hay", Models::fn_node(Models::hay_bale)), bale.at, bale.yaw);
	_place(baked("supply_van", Models::builder([] { return Models::truck("43a047"_c); })), { 7.4f, 0, -4.4f }, 1.09956f);
	const Dictionary look = dictionary_of({ { "shirt", "e53935"_c }, { "pants", "1565c0"_c }, { "hat", "f2c14e"_c }, { "overalls", "1565c0"_c } });
	const Node3D *farmer = _place(Models::person_rig(look), { 0.8f, 0, 3 }, 3.39159f);
	if (Node *arm = farmer->get_node_or_null("Body/ArmR"))
		wave_arm(arm);
	_place(Models::fence(10, true), { -8, 0, -2 }, 0);
	_place(Models::fence(10, false), { -2.5f, 0, -8.6f }, 0);
	_place(Models::fence(10, true), { 9, 0, -3 }, 0);
}

void TitleScene::_trees() {
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(9);
	for (int i = 0; i < 22; i++) { // round the far side
		const float angle = rng->randf_range(2.98451f, 6.44026f), distance = rng->randf_range(11, 17);
		const float kind = rng->randf(), size = rng->randf_range(1, 1.6f), yaw = rng->randf() * kFullTurn;
		_place(sized(Models::any_tree(kind), size), { distance * std::cos(angle), 0, 0.8f * distance * std::sin(angle) - 2 }, yaw);
	}
	for (const Vector3 &at : kFramingTrees)
		_place(sized(Models::any_tree(0.3f), 1.3f), at, 0);
}

void TitleScene::_clouds() {
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(5);
	const Color white(1, 1, 1);
	for (int i = 0; i < 6; i++) {
		Node3D *cloud = memnew(Node3D);
		for (const float x : { 0.0f, 1.4f, 2.8f, 4.2f }) {
			const float radius = rng->randf_range(1, 1.8f), y = rng->randf_range(-0.2f, 0.4f), z = rng->randf_range(-0.4f, 0.4f);
			MeshInstance3D *puff = sphere(radius, white, { x, y, z }, cloud, { 1.3f, 0.7f, 1 }, 8);
			puff->set_material_override(Models::material(white, 1, true)); // seen from below and against the sun it would be grey
			puff->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
		}
		const float x = rng->randf_range(-kCloudsTurnAt, kCloudsTurnAt), y = rng->randf_range(13, 17), z = rng->randf_range(-34, -22);
		clouds.push_back(placed(cloud, { x, y, z }, root));
	}
}

// --- Life

void TitleScene::_process(double delta) {
	t += delta;
	_place_camera();
	if (!build_queue.empty()) {
		build_queue.front()();
		build_queue.pop_front();
	}
	for (const Cow &cow : cows) {
		const float appetite = wave(0.6 * t + cow.phase);
		bend(cow.head, Vector3::AXIS_X, appetite > 0 ? -0.45f - 0.3f * appetite : 0.15f * appetite);
	}
	for (const Chicken &chicken : chickens) {
		const double u = 1.3 * t + chicken.phase;
		chicken.node->set_position(chicken.home + Vector3(0.6f * wave(0.5 * u), 0.03f * std::abs(wave(6 * u)), 0.4f * float(std::cos(0.37 * u))));
		chicken.node->set_rotation({ -0.4f * MAX(0.0f, wave(3 * u)), float(0.5 * u) + kRightAngle, 0 });
	}
	for (Node3D *cloud : clouds) {
		Vector3 at = cloud->get_position() + Vector3(0.35f * float(delta), 0, 0);
		if (at.x > kCloudsTurnAt)
			at.x = -kCloudsTurnAt;
		cloud->set_position(at);
	}
}

void TitleScene::_place_camera() {
	const float angle = 0.12f + 0.4f * wave(0.06 * t), distance = 12.5f + 0.8f * wave(0.05 * t);
	camera->look_at_from_position({ distance * std::sin(angle), 5.2f + 0.3f * wave(0.09 * t), distance * std::cos(angle) }, { 0, 0.6f, -1.6f }, kUp);
}

} // namespace godot
