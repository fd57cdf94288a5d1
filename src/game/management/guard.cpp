#include "game/management/guard.h"

#include "game/management/farm_security.h"
#include "game/management/farm_wolves.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/world/world.h"
#include "support/lanes.h"
#include "support/lasting.h"
#include "support/random.h"

namespace godot {

namespace {

constexpr float kWalk = 4, kAfterWolf = 7.5f, kAfterThief = 8; // metres a second
constexpr float kStickReach = 1.6f, kThere = 0.3f;

} // namespace

void Guard::_ready() {
	build(look());
	speed = kWalk;
	parts[ARM_R]->add_child(stick_model());
}

bool Guard::on_duty() const {
	return night == security->world->sky->is_night();
}

void Guard::_process(double delta) {
	const float dt = lod(delta);
	if (dt <= 0 || !security || post >= int(security->posts.size()) || _hunt_wolf(dt))
		return;
	if (!on_duty()) {
		_go_to_bed(dt);
		return;
	}
	_wake_up();
	speed = kWalk;
	if (_hunt_thief(dt))
		return;
	if (night)
		_keep_watch(dt);
	else
		_patrol(dt);
}

Vector3 Guard::_by_post(float dx, float z) const {
	return Vector3(security->posts[post].x() + dx, 0, z);
}

Vector3 Guard::home() const {
	return _by_post(0, -31);
}

void Guard::_walk_round(const Vector3 &to) {
	walk_to(way_round(get_position(), to, security->world->player->blockers));
}

void Guard::_wake_up() {
	if (!asleep)
		return;
	asleep = false;
	set_position(home());
	show();
}

// --- Intruders

bool Guard::_hunt_wolf(float dt) {
	FarmWolves *pack = security->world->wolves;
	FarmWolves::Wolf *wolf = pack && pack->raid_on() ? pack->guard_target(this) : nullptr;
	if (!wolf)
		return false;
	_wake_up();
	speed = kAfterWolf;
	const Vector3 at = wolf->node->get_position();
	_chase(at, dt);
	if (get_position().distance_to(at) < kStickReach)
		pack->chase_off(*wolf, WORD("guard"));
	return true;
}

bool Guard::_hunt_thief(float dt) {
	const Vector3 at = security->thief_at(post);
	if (!at.is_finite())
		return false;
	speed = kAfterThief;
	_chase(at, dt);
	if (get_position().distance_to(at) < kStickReach)
		security->chase_thief(WORD("guard"));
	return true;
}

void Guard::_chase(const Vector3 &intruder, float dt) {
	if (arrived() || intruder.distance_to(path.back()) > 1)
		_walk_round(intruder);
	step_path(dt);
}

// --- Quiet hours

void Guard::_patrol(float dt) {
	if ((wander_t -= dt) <= 0 && arrived()) {
		wander_t = random_between(2, 5);
		const float aside = random_between(-7, 7);
		_walk_round(_by_post(aside, FarmSecurity::kBooth_z + random_between(0.8f, 2)));
	}
	step_path(dt);
}

void Guard::_keep_watch(float dt) {
	_head_for(_by_post(0.6f, FarmSecurity::kFire_z), dt);
	if (arrived())
		face({ 1, 0, 0 }, dt); // the fire
}

void Guard::_go_to_bed(float dt) {
	if (asleep)
		return;
	_head_for(home(), dt);
	if (get_position().distance_to(home()) <= kThere) {
		asleep = true;
		hide();
	}
}

// A walk that he has begun is finished first.
void Guard::_head_for(const Vector3 &spot, float dt) {
	if (arrived() && get_position().distance_to(spot) > kThere)
		_walk_round(spot);
	step_path(dt);
}

} // namespace godot
