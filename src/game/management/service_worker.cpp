#include "game/management/service_worker.h"

#include "game/management/farm_services.h"
#include "game/models/fittings.h"
#include "game/models/particles.h"
#include "game/models/service_models.h"
#include "game/models/signs.h"
#include "game/people/player.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/joints.h"
#include "support/lanes.h"
#include "support/maths.h"
#include "support/random.h"

#include <godot_cpp/classes/sphere_mesh.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kSpeed = 7.5f;
constexpr float kRoad_z = 1.8f;
constexpr float kLinesAt = 2.65f; // metres: how long his work still takes, and his level
constexpr int kWaiting = -1; // instead of a count, until the medicine is bought
constexpr double kQuarterTurn = Math_PI / 2;

// One frame of work at the time `t`; `ease` is the part of the way that the limbs move. True when the tool strikes.
using WorkPose = bool (*)(Node3D *const limbs[], double t, float ease);

void pitch(Node3D *limb, float angle, float ease) {
	bend(limb, Vector3::AXIS_X, angle, ease);
}

bool hammer(Node3D *const limbs[], double t, float ease) {
	const float swing = std::abs(wave(6 * t));
	pitch(limbs[Walker::ARM_R], 1.2f + 1.3f * swing, 0.5f);
	pitch(limbs[Walker::ARM_L], 1, ease);
	return swing < 0.1f;
}

bool wire_overhead(Node3D *const limbs[], double t, float ease) {
	pitch(limbs[Walker::ARM_R], 2.6f + 0.15f * wave(3 * t), ease);
	pitch(limbs[Walker::ARM_L], 2.4f + 0.15f * wave(2.6 * t + kQuarterTurn), ease);
	return false;
}

bool crouch_and_stroke(Node3D *const limbs[], double t, float ease) {
	lift(limbs[Walker::BODY], -0.18f, ease);
	pitch(limbs[Walker::ARM_R], 1.1f + 0.25f * wave(2 * t), ease);
	pitch(limbs[Walker::ARM_L], 0.9f, ease);
	return false;
}

bool kneel_and_wrench(Node3D *const limbs[], double t, float ease) {
	const float turn = wave(4 * t);
	lift(limbs[Walker::BODY], -0.28f, ease);
	pitch(limbs[Walker::LEG_L], 1.4f, ease);
	pitch(limbs[Walker::ARM_R], 1 + 0.45f * turn, ease);
	pitch(limbs[Walker::ARM_L], 1.1f, ease);
	return turn > 0.97f;
}

bool stoop_and_tinker(Node3D *const limbs[], double t, float ease) {
	pitch(limbs[Walker::BODY], -0.3f, ease);
	pitch(limbs[Walker::ARM_R], 1.4f + 0.15f * wave(2.5 * t), ease);
	pitch(limbs[Walker::ARM_L], 1.2f + 0.15f * wave(3.1 * t + kQuarterTurn), ease);
	return false;
}

} // namespace

struct ServiceWorker::Craft {
	const char *trade, *spark_color;
	bool sparks_shine;
	WorkPose pose;
};

const ServiceWorker::Craft &ServiceWorker::_craft_of(const String &trade) {
	// clang-format off
	static constexpr Craft kCrafts[] = {
		{ "carpenter", "d7b98a", false, hammer },
		{ "electric",  "fff176", true,  wire_overhead },
		{ "vet",       "a5d6a7", false, crouch_and_stroke },
		{ "plumber",   "81d4fa", false, kneel_and_wrench },
		{ "appliance", "fff176", true,  stoop_and_tinker },
	};
	// clang-format on
	static constexpr Craft kOther = { "", "ffffff", false, nullptr };
	for (const Craft &craft : kCrafts)
		if (trade == craft.trade)
			return craft;
	return kOther;
}

void ServiceWorker::_bind_methods() {
	ClassDB::bind_method(D_METHOD("refresh_badge"), &ServiceWorker::refresh_badge);
	ClassDB::bind_method(D_METHOD("busy"), &ServiceWorker::busy);
	ClassDB::bind_method(D_METHOD("go_fix", "b", "secs"), &ServiceWorker::go_fix);
	ClassDB::bind_method(D_METHOD("treat", "secs"), &ServiceWorker::treat);
	ClassDB::bind_method(D_METHOD("cancel"), &ServiceWorker::cancel);
}

void ServiceWorker::_ready() {
	_craft = &_craft_of(trade);
	build(ServiceModels::look(trade));
	speed = kSpeed;

	const auto baked = [this](const char *what, Node3D *(*build)(const String &trade)) {
		return Models::baked_mesh(vformat("%s_%s", what, trade), Models::builder([trade = trade, build] { return build(trade); }), true, true);
	};
	Node3D *kit = baked("kit", ServiceModels::kit), *tool = baked("tool", ServiceModels::tool);
	kit->set_position({ 0, 0.98f, 0.25f }); // on his back
	parts[BODY]->add_child(kit);
	tool->set_position({ 0, -0.42f, 0 });
	parts[ARM_R]->add_child(tool);

	level_label = add_line_overhead("", 30, "fff59d"_c, 8, kLinesAt, false, this);
	refresh_badge();
	count_label = add_line_overhead("", 34, "ffffff"_c, 10, kLinesAt, true, this);
	count_label->hide();

	const Ref<SphereMesh> chip = Particles::ball(0.04f, 4);
	chip->set_rings(2);
	sparks = Particles{
		.amount = 16, .lifetime_s = 0.5f, .explosiveness = 0.3f, .spread = 60, .speed = { 1.2f, 2.4f }, .scale = { 0.5f, 1 }, .gravity = { 0, -6, 0 },
		.mesh = chip, .material = Models::material(Color(_craft->spark_color), 0.5f, _craft->sparks_shine)
	}.emitter({ 0, 1.2f, -0.5f }, this);
}

void ServiceWorker::refresh_badge() {
	if (level_label && services)
		level_label->set_text(vformat("LV%d", services->shop_level(shop_id)));
}

// --- Orders

void ServiceWorker::go_fix(Object *b, float secs) {
	Node3D *station = Object::cast_to<Node3D>(b);
	target = station;
	work_left = secs;
	state = State::GOING;
	if (station)
		_walk_by_road(FarmServices::work_spot(station));
}

void ServiceWorker::treat(float secs) {
	work_left = std::min(work_left, secs);
}

void ServiceWorker::cancel() {
	if (busy())
		_go_home();
}

// --- The day

void ServiceWorker::_process(double delta) {
	const float dt = lod(float(delta));
	if (dt <= 0)
		return;
	if (busy() && !target) {
		_go_home();
		return;
	}
	switch (state) {
		case State::IDLE:
			_stroll(dt);
			break;
		case State::GOING:
			step_path(dt);
			if (arrived())
				_start_work();
			break;
		case State::WORKING:
			_work(target.get(), dt);
			break;
		case State::GOING_HOME:
			step_path(dt);
			if (arrived()) {
				state = State::IDLE;
				_idle_s = 2;
			}
			break;
	}
}

void ServiceWorker::_stroll(float dt) {
	_idle_s -= dt;
	if (_idle_s <= 0) {
		_idle_s = random_between(3, 6);
		walk_by({ home + Vector3(random_between(-1.2f, 1.2f), 0, random_between(-0.4f, 0.6f)) });
	}
	step_path(dt);
}

void ServiceWorker::_start_work() {
	state = State::WORKING;
	velocity = Vector3();
	get_up(); // or he would work in mid-stride
	sparks->set_emitting(true);
	count_label->show();
}

void ServiceWorker::_work(Node3D *station, float dt) {
	face({ 0, 0, -1 }, dt);
	if (services->needs_med(station)) {
		_show_count(kWaiting);
		services->med_notice(station);
		return;
	}
	work_left -= dt;
	if (_craft->pose && _craft->pose(parts, clock_s(), eased(12, dt)))
		sparks->restart();
	_show_count(std::max(0, int(std::ceil(work_left))));
	if (work_left <= 0) {
		_go_home(); // first: he must be free when he reports
		services->job_done(station);
	}
}

void ServiceWorker::_show_count(int seconds) {
	if (seconds == _count_shown)
		return;
	_count_shown = seconds;
	write_sign(count_label, seconds == kWaiting ? String("?") : itos(seconds));
}

void ServiceWorker::_go_home() {
	state = State::GOING_HOME;
	target = {};
	sparks->set_emitting(false);
	count_label->hide();
	pitch_limb(BODY, 0);
	lift(parts[BODY], 0);
	_walk_by_road(home);
}

void ServiceWorker::_walk_by_road(const Vector3 &to) {
	const std::vector<Rect2> &buildings = services->world->player->blockers;
	const Vector3 from = get_position(), turning(to.x, 0, kRoad_z);
	Array way = way_round(from, { from.x, 0, kRoad_z }, buildings);
	way.append(turning);
	way.append_array(way_round(turning, to, buildings));
	walk_to(way);
}

} // namespace godot
