#include "game/management/water_worker.h"

#include "game/people/stack_carrier.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "support/countdown.h"
#include "support/joints.h"
#include "support/lanes.h"
#include "support/lasting.h"
#include "support/maths.h"

#include <algorithm>
#include <utility>

namespace godot {

namespace {

constexpr float kNextDoor = 12; // metres along the farm; from farther on they come along the shore
constexpr float kLakesideZ = -32; // beyond it they walk sideways only along the shore's lane
constexpr float kIdleThink_s = 2, kFill_s = 0.22f, kPour_s = 0.18f;
constexpr float kStoop = -0.5f; // radians

} // namespace

void WaterWorker::_ready() {
	build(FarmWater::worker_look());
	make_staff(3.7f, 4);
}

void WaterWorker::_process(double delta) {
	const float dt = lod(delta);
	if (dt == 0 || !farm)
		return;
	_keep_footing(); // a break may begin on the jetty
	if (rest_tick(dt))
		return;
	switch (state) {
		case State::IDLE:
			if ((_step_s -= dt) <= 0)
				_next_job();
			break;
		case State::TO_LAKE:
			if (arrived())
				_enter(State::FILLING);
			break;
		case State::FILLING:
			_fill(dt);
			break;
		case State::TO_TANK:
			_carry(dt);
			break;
		case State::POURING:
			if ((_step_s -= dt) <= 0)
				_pour();
			break;
	}
	step_path(dt);
}

// --- A trip

void WaterWorker::_next_job() {
	target = farm->best_tank(get_position());
	if (!target)
		return _wait_by_the_lake();
	const int carried = _carried();
	reserved = std::max(1, std::min(carried > 0 ? carried : int(stack->capacity), int(target->free_space())));
	target->reserved += reserved;
	_enter(carried > 0 ? State::TO_TANK : State::TO_LAKE);
}

void WaterWorker::_wait_by_the_lake() {
	_step_s = kIdleThink_s;
	const Vector3 spot = farm->idle_spot(index);
	if (arrived() && get_position().distance_to(spot) > 3)
		_walk(spot);
}

void WaterWorker::_fill(float dt) {
	_bend_over(kStoop, eased(10, dt));
	if ((_step_s -= dt) > 0)
		return;
	_step_s = kFill_s;
	if (stack->is_full()) {
		_bend_over(0, 1);
		return _enter(target->node ? State::TO_TANK : State::IDLE);
	}
	stack->add(Item::spawn(WORD("water"), get_global_position() + Vector3(0, 0.3f, -0.6f)));
	Sfx::instance->play_at(WORD("worker_pick"), get_global_position(), get_instance_id());
}

void WaterWorker::_carry(float dt) {
	if (runs_out(_check_s, dt, 1) && !target->node)
		_enter(State::IDLE);
	else if (arrived())
		_enter(State::POURING);
}

// As long as there is room, even beyond what it has reserved. The rest is for the next tank.
void WaterWorker::_pour() {
	if (target->cap - target->level() < 0.5 || _carried() == 0 || !target->node)
		return _enter(State::IDLE);
	_step_s = kPour_s;
	Object::cast_to<Item>(stack->take(WORD("water")))->vanish_at(target->barrel_pos() + Vector3(0, 0.9f, 0), 0.2f);
	target->set_level(target->level() + 1);
	target->refresh_label();
	if (reserved > 0) {
		reserved--;
		target->reserved--;
	}
	work_done(1);
	Sfx::instance->play_at(WORD("worker_drop"), get_global_position(), get_instance_id());
}

// Sent on a break in the middle of a trip, it leaves the tank to the others.
void WaterWorker::release_claims() {
	if (state == State::IDLE)
		return;
	_bend_over(0, 1);
	_enter(State::IDLE);
	path.clear();
}

// --- Steps

void WaterWorker::_enter(State next) {
	state = next;
	_step_s = next == State::IDLE ? 0.1f : 0;
	if (next == State::IDLE)
		_release();
	else if (next == State::TO_LAKE)
		_walk(farm->fill_spot(target->at.x));
	else if (next == State::TO_TANK)
		_walk(target->at);
}

void WaterWorker::_release() {
	if (target)
		target->reserved -= reserved;
	target.reset();
	reserved = 0;
	state = State::IDLE;
}

void WaterWorker::_walk(const Vector3 &dest) {
	const Vector3 at = get_position();
	const auto is_by_lake = [](const Vector3 &place) { return place.z < kLakesideZ; };
	const auto on_shore = [](const Vector3 &place) { return Vector3(place.x, 0, kShoreLaneZ); };
	path.clear();
	if (!is_by_lake(at) && !is_by_lake(dest) && std::abs(at.x - dest.x) < kNextDoor) {
		path.append_array(farm->corners_between(at, dest));
	} else {
		if (!is_by_lake(at))
			path.append_array(farm->corners_between(at, on_shore(at)));
		path.append(on_shore(at));
		path.append(on_shore(dest));
		if (!is_by_lake(dest))
			path.append_array(farm->corners_between(on_shore(dest), dest));
	}
	path.append(on_ground(from_above(dest)));
}

void WaterWorker::_keep_footing() {
	const float height = FarmWater::footing(get_position().z);
	if (height == std::exchange(_footing, height))
		return;
	lift(model, height);
}

void WaterWorker::_bend_over(float radians, float part) {
	bend(parts[BODY], Vector3::AXIS_X, radians, part);
}

int WaterWorker::_carried() const {
	return stack->count_kind(WORD("water"));
}

} // namespace godot
