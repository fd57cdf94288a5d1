// What the hour, the season and the weather look and sound like.

#include "game/sky/farm_sky.h"

#include "game/management/farm_services.h"
#include "game/map/shared_map.h"
#include "game/models/in_pieces.h"
#include "game/models/models.h"
#include "game/models/particles.h"
#include "game/people/player.h"
#include "game/sky/night_fx.h"
#include "game/sound/sfx.h"
#include "game/sound/sound_table.h"
#include "game/stations/customer.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/random.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/gradient.hpp>
#include <godot_cpp/classes/omni_light3d.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/shader.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>

#include <algorithm>
#include <iterator>
#include <utility>

namespace godot {

namespace {

const Color kSkyDay = "9fd8f5"_c, kSkyStorm = "8496ab"_c, kSkyNight = "101a3a"_c;

// Of the faces that the sun shines on, and of the others
struct Tints {
	Vector3 key, shade;
};
// clang-format off
const Tints kSeasonTints[FarmSky::SEASON_COUNT] = {
	{ { 1.0f,  0.97f, 0.9f },  { 0.62f, 0.6f,  0.95f } },
	{ { 1.04f, 0.98f, 0.85f }, { 0.58f, 0.56f, 0.95f } },
	{ { 1.06f, 0.92f, 0.76f }, { 0.72f, 0.52f, 0.85f } },
	{ { 0.93f, 0.97f, 1.05f }, { 0.5f,  0.6f,  1.0f } },
};
// clang-format on
const Tints kDuskTints = { { 1.08f, 0.86f, 0.68f }, { 0.75f, 0.45f, 0.9f } };
const Tints kNightTints = { { 0.8f, 0.88f, 1.1f }, { 0.4f, 0.45f, 0.9f } };

// Too faint to see: the farm behind the title shares the materials, and can be seen meanwhile.
constexpr float kGlimmer = 0.02f, kFirstLamps = 0.36f; // of the stars; the darkness in which lamps begin to glow
// The last one is the present look: a software driver compiles some shaders again when they are next drawn.
constexpr struct {
	bool wet, dark, lit; // lit: by a lamp that reaches everything
} kRehearsed[] = { { true, false, false }, { false, true, false }, { false, true, true }, { true, true, false }, { false, false, false } };

constexpr float kGroundEvery_s = 0.15f;
constexpr float kLampSpacing = 7, kLamps_z = 19.4f;

float within_one(float value) {
	return std::clamp(value, 0.0f, 1.0f);
}

// 1 half way between day and night
float twilight(float darkness) {
	return within_one(1 - 2 * std::abs(darkness - 0.5f));
}

Vector3 rgb(const Color &color) {
	return Vector3(color.r, color.g, color.b);
}

void send_tints(const Tints &tints, const Vector3 &rim) {
	RenderingServer *renderer = RenderingServer::get_singleton();
	renderer->global_shader_parameter_set(INTERNED("farm_key"), tints.key);
	renderer->global_shader_parameter_set(INTERNED("farm_shade"), tints.shade);
	renderer->global_shader_parameter_set(INTERNED("farm_rim"), rim);
}

// Looks at each material, not at a flag: they outlive the farm, and a purchase in the snow makes new ones.
void use_ground_shader(bool covered) { // by water or by snow
	const String &path = covered ? WORD("res://shaders/ground_wet.gdshader") : WORD("res://shaders/ground.gdshader");
	const Array materials = Models::ground_materials().values();
	Ref<Shader> wanted;
	for (int i = 0; i < materials.size(); i++) {
		const Ref<ShaderMaterial> material = materials[i];
		if (material.is_null() || material->get_shader().is_null() || material->get_shader()->get_path() == path)
			continue;
		if (wanted.is_null() && !ResourceLoader::get_singleton()->exists(path))
			return;
		wanted = Models::shader_material(path)->get_shader();
		material->set_shader(wanted);
	}
}

void send_ground(float wet, const float (&seasons)[FarmSky::SEASON_COUNT]) {
	RenderingServer *renderer = RenderingServer::get_singleton();
	renderer->global_shader_parameter_set(INTERNED("farm_wet"), wet);
	renderer->global_shader_parameter_set(INTERNED("farm_spring"), seasons[FarmSky::SPRING]);
	renderer->global_shader_parameter_set(INTERNED("farm_summer"), seasons[FarmSky::SUMMER]);
	renderer->global_shader_parameter_set(INTERNED("farm_autumn"), seasons[FarmSky::AUTUMN]);
	renderer->global_shader_parameter_set(INTERNED("farm_snow"), seasons[FarmSky::WINTER]);
	use_ground_shader(wet > 0 || seasons[FarmSky::WINTER] > 0);
}

Ref<Mesh> box_mesh(const Vector3 &size) {
	Ref<BoxMesh> box;
	box.instantiate();
	box->set_size(size);
	return box;
}

Ref<SphereMesh> sphere_mesh(float radius, float height) {
	Ref<SphereMesh> sphere;
	sphere.instantiate();
	sphere->set_radius(radius);
	sphere->set_height(height);
	return sphere;
}

// Moves it first: what begins to fall can be seen at once.
void let_fall(CPUParticles3D *emitter, const Vector3 &from, bool falls) {
	if (falls)
		emitter->set_position(from);
	if (falls != emitter->is_emitting())
		emitter->set_emitting(falls);
}

// What a new farm hasn't drawn yet: a customer with an order, and a hen
Node3D *first_comers() {
	Node3D *comers = memnew(Node3D);
	Customer *customer = memnew(Customer);
	customer->setup("egg", 1);
	customer->show_bubble(true);
	comers->add_child(customer);
	comers->add_child(Models::animal_crowd("rig_egg", Producer::animal_builder("egg")));
	return comers;
}

void call_now_and_then(const String &sound, float &left_s, float dt, float least_s, float most_s) {
	left_s -= dt;
	if (left_s > 0)
		return;
	left_s = random_between(least_s, most_s);
	Sfx::instance->play(sound);
}

} // namespace

void FarmSky::show_fair_day() {
	send_tints(kSeasonTints[SPRING], rgb(kSkyDay));
	send_ground(0, { 1, 0, 0, 0 });
}

// --- Building

void FarmSky::build_looks() {
	if (!world)
		return;
	build_rain();
	build_snow_and_leaves();
	build_lamps();
	add_child(night_fx = memnew(NightFx));
}

void FarmSky::build_rain() {
	rain_fx = Particles{
		.amount = 420, .lifetime_s = 0.55f, .direction = { 0.12f, -1, 0 }, .spread = 2, .speed = { 20, 24 }, .gravity = { 0, -10, 0 }, .box = { 15, 0.5f, 13 },
		.mesh = box_mesh({ 0.025f, 0.55f, 0.025f }), .material = Models::material(Color(0.78f, 0.86f, 1, 0.5f), 0.5f, true)
	}.emitter(Vector3(), this);
}

void FarmSky::build_snow_and_leaves() {
	const Ref<SphereMesh> flake = sphere_mesh(0.045f, 0.09f);
	flake->set_radial_segments(4);
	flake->set_rings(2);
	snow_fx = Particles{
		.amount = 260, .lifetime_s = 4, .direction = { 0.2f, -1, 0 }, .spread = 15, .speed = { 1.6f, 2.4f }, .gravity = { 0, -0.4f, 0 }, .box = { 15, 0.5f, 13 },
		.mesh = flake, .material = Models::material(Color(1, 1, 1), 0.5f, true)
	}.emitter(Vector3(), this);
	snow_fx->set_pre_process_time(2);

	Ref<StandardMaterial3D> leaf;
	leaf.instantiate();
	leaf->set_roughness(0.8f);
	leaf->set_flag(BaseMaterial3D::FLAG_ALBEDO_FROM_VERTEX_COLOR, true);
	leaf->set_flag(BaseMaterial3D::FLAG_SRGB_VERTEX_COLOR, true);
	leaf->set_cull_mode(BaseMaterial3D::CULL_DISABLED);
	Ref<Gradient> colors;
	colors.instantiate();
	colors->set_color(0, "f49900"_c);
	colors->set_color(1, "e07f3d"_c);
	colors->add_point(0.5f, "fcd46a"_c);
	leaf_fx = Particles{
		.amount = 36, .lifetime_s = 6, .direction = { 0.6f, -1, 0.1f }, .spread = 35, .speed = { 0.6f, 1.2f }, .scale = { 0.7f, 1.3f }, .spin = { -220, 220 },
		.gravity = { 0.2f, -0.35f, 0 }, .box = { 13, 0.5f, 11 }, .mesh = box_mesh({ 0.16f, 0.01f, 0.11f }), .material = leaf
	}.emitter(Vector3(), this);
	leaf_fx->set_pre_process_time(3);
	leaf_fx->set_particle_flag(CPUParticles3D::PARTICLE_FLAG_ROTATE_Y, true);
	leaf_fx->set_color_initial_ramp(colors);
}

// Along the customers' road
void FarmSky::build_lamps() {
	Ref<CylinderMesh> pole;
	pole.instantiate();
	pole->set_top_radius(0.06f);
	pole->set_bottom_radius(0.09f);
	pole->set_height(2.6f);
	const Ref<Material> iron = Models::material("37474f"_c, 0.85f, false);
	const struct {
		Ref<Mesh> mesh;
		Vector3 at;
		Ref<Material> material;
	// clang-format off
	} parts[] = {
		{ pole,                             { 0, 1.3f, 0 },      iron },
		{ box_mesh({ 0.5f, 0.08f, 0.08f }), { 0.22f, 2.55f, 0 }, iron },
		{ sphere_mesh(0.2f, 0.34f),         { 0.42f, 2.42f, 0 }, lamp_glow },
	};
	// clang-format on
	const float first_x = World::farm_min_x() + 3;
	for (const auto &part : parts)
		SharedMap::in_two_at_plots_end(first_x, World::farm_max_x() - 2, [&](float from, float to) {
			const int first = int(std::ceil((from - first_x) / kLampSpacing)), end = int(std::ceil((to - first_x) / kLampSpacing));
			std::vector<Transform3D> places;
			for (int i = first; i < end; i++)
				places.emplace_back(Basis(), part.at + Vector3(first_x + i * kLampSpacing, 0, kLamps_z));
			Node3D *row = memnew(Node3D);
			in_pieces(places, [&](const std::vector<Transform3D> &piece) { row->add_child(copies(part.mesh, part.material, piece)); });
			add_child(row);
			return row;
		});
}

// --- Other hours and weathers, for a frame each

void FarmSky::rehearse(size_t scene) {
	if (scene == std::size(kRehearsed)) {
		rehearsed = true; // not earlier: a farm may be left or reloaded meanwhile
		return;
	}
	const auto look = kRehearsed[scene];
	Node3D *comers = first_comers();
	comers->set_position(world->player->get_position()); // in sight
	add_child(comers);
	OmniLight3D *lamp = memnew(OmniLight3D);
	lamp->set_param(Light3D::PARAM_ENERGY, 0); // only its shader program counts
	lamp->set_param(Light3D::PARAM_RANGE, 1000);
	lamp->set_visible(look.lit);
	add_child(lamp);

	RenderingServer *renderer = RenderingServer::get_singleton();
	renderer->connect("frame_pre_draw", fn(this, [=, this] {
		use_ground_shader(look.wet);
		const float present = std::exchange(night_amount, look.dark ? kFirstLamps : 0);
		world->services->light_up();
		night_amount = present;
		for (NightFx::Layer *lights : { &night_fx->stars, &night_fx->flies })
			lights->set_amount(look.dark ? kGlimmer : 0);
	}), CONNECT_ONE_SHOT);
	renderer->connect("frame_post_draw", fn(this, [=, this] {
		send_ground(wet, season_w);
		world->services->light_up();
		night_fx->_process(0);
		lamp->queue_free();
		comers->queue_free();
		rehearse(scene + 1);
	}), CONNECT_ONE_SHOT);
}

// --- The light

void FarmSky::apply_light() {
	const float dark = night_amount;
	const float lit = within_one(1.5f * dark - 0.3f);
	lamp_glow->set_albedo(dim("fff3c4"_c.lerp("ffe082"_c, lit), Math::lerp(0.75f, 1.0f, lit)));
	if (!world)
		return;
	const Color sky = kSkyDay.lerp(kSkyStorm, 0.8f * intensity).lerp(kSkyNight, dark);
	env->set_bg_color(sky);
	env->set_ambient_light_color("a3a6e6"_c.lerp("5a64b0"_c, dark));
	env->set_ambient_light_energy(0.4f + 1.6f * flash);
	sun->set_param(Light3D::PARAM_ENERGY, Math::lerp(0.92f, 0.13f, dark) * Math::lerp(1.0f, 0.6f, intensity) + 1.4f * flash);
	sun->set_color("ffe9c8"_c.lerp("ffa86e"_c, 0.6f * twilight(dark)).lerp("a9c1ff"_c, within_one(1.4f * dark - 0.4f)));
	sun->set_param(Light3D::PARAM_SHADOW_OPACITY, Math::lerp(0.62f, 0.25f, std::max(dark, intensity)));
	set_light_params(sky);
}

void FarmSky::set_light_params(const Color &sky) {
	Tints sum;
	float weight = 0;
	for (int i = 0; i < SEASON_COUNT; i++) {
		sum.key += kSeasonTints[i].key * season_w[i];
		sum.shade += kSeasonTints[i].shade * season_w[i];
		weight += season_w[i];
	}
	const Tints day = weight > 0.01f ? Tints{ sum.key / weight, sum.shade / weight } : kSeasonTints[SPRING];
	const float dusk = twilight(night_amount);
	const Tints now = {
		day.key.lerp(kDuskTints.key, 0.5f * dusk).lerp(kNightTints.key, night_amount),
		day.shade.lerp(kDuskTints.shade, 0.6f * dusk).lerp(kNightTints.shade, night_amount),
	};
	const Vector3 rim = rgb(sky) * Math::lerp(1.0f, 0.5f, night_amount);

	const Vector3 signature(now.key.x + 3 * now.shade.y, rim.z + 3 * now.key.z, now.shade.x + 3 * rim.x);
	if (signature.distance_squared_to(light_sig) < 0.00001f)
		return;
	light_sig = signature;
	send_tints(now, rim);
}

// --- Ground, air and sound

void FarmSky::step_looks(float dt) {
	if (!world)
		return;
	step_ground(dt);
	step_particles();
	pick_ambience(dt);
}

void FarmSky::step_ground(float dt) {
	ground_left -= dt;
	if (ground_left > 0)
		return;
	ground_left = kGroundEvery_s;
	send_ground(wet, season_w);
}

void FarmSky::step_particles() {
	const Vector3 &seen = world->cam_at;
	const bool last_drops = weather == Weather::CLEAR && intensity > 0 && rain_fx->is_emitting();
	let_fall(rain_fx, seen + Vector3(0, 9, -3), is_wet() || last_drops);
	let_fall(snow_fx, seen + Vector3(0, 8, -3), weather == Weather::SNOW);
	let_fall(leaf_fx, seen + Vector3(0, 6, -3), season_w[AUTUMN] > 0.5f);
}

void FarmSky::pick_ambience(float dt) {
	const float dark = within_one(2 * (night_amount - 0.4f)), winter = season_w[WINTER];
	const float rain = rain_fx->is_emitting() ? intensity : 0, snow = weather == Weather::SNOW ? intensity : 0;
	const float day = (1 - dark) * (1 - 0.8f * rain) * (1 - 0.6f * snow);
	const struct {
		const String &id;
		float level;
	// clang-format off
	} beds[] = {
		{ WORD("amb_spring_day"),   season_w[SPRING] * day },
		{ WORD("amb_summer_day"),   season_w[SUMMER] * day },
		{ WORD("amb_autumn_day"),   season_w[AUTUMN] * day },
		{ WORD("amb_winter_day"),   winter * day },
		{ WORD("amb_night"),        (1 - winter) * dark * (1 - rain) },
		{ WORD("amb_winter_night"), winter * dark * (1 - 0.5f * snow) },
		{ WORD("rain"),             0.9f * rain },
		{ WORD("storm_layer"),      weather == Weather::STORM ? 0.8f * rain : 0 },
		{ WORD("snow"),             0.9f * snow },
	};
	// clang-format on
	for (const auto &bed : beds)
		Sfx::instance->ambient(bed.id, bed.level);

	if (rain >= 0.3f) // no bird calls
		return;
	const float real_dt = dt / float(std::max(Engine::get_singleton()->get_time_scale(), 0.001));
	if (dark > 0.8f)
		call_now_and_then(WORD("owl"), owl_left, real_dt, 25, 50);
	else if (dark < 0.3f && season_w[AUTUMN] + winter > 0.5f)
		call_now_and_then(WORD("crow_far"), crow_left, real_dt, 35, 80);
}

// The ambient sounds keep their levels until they get others: it would go on raining behind the title.
void FarmSky::_exit_tree() {
	if (!Sfx::instance)
		return;
	for (const char *bed : ambience_beds)
		Sfx::instance->ambient(bed, 0);
}

} // namespace godot
