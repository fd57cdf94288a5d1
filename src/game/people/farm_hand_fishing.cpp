#include "game/people/farm_hand.h"

#include "game/models/fittings.h"
#include "game/models/parts.h"
#include "game/stations/producer.h"
#include "game/stations/yard.h"
#include "support/clock.h"
#include "support/joints.h"
#include "support/motion.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

namespace {

using namespace parts;

constexpr float kJettyX = Producer::fish_spot_x, kJettyFootZ = 2.15f;
constexpr float kThrow_s = 0.45f, kBite_s = 0.9f; // the last part of a cast, and of a wait

} // namespace

void FarmHand::_gear() {
	speed = 2.1f;
	set_position({ kJettyX, 0, 2.3f });

	Node3D *rod = _tackle.rod = Models::pivot(parts[ARM_R], { 0, -0.41f, 0 }, { -0.29f, 0, 0 });
	cylinder(0.03f, 0.03f, 0.22f, "3e2723"_c, { 0, 0, -0.05f }, rod, 6)->set_rotation({ kRightAngle, 0, 0 });
	cylinder(0.012f, 0.022f, 1.6f, "a1887f"_c, { 0, 0, -0.95f }, rod, 5)->set_rotation({ -kRightAngle, 0, 0 }); // thin at the tip
	cylinder(0.04f, 0.04f, 0.06f, "90a4ae"_c, { 0.05f, -0.02f, -0.12f }, rod, 8)->set_rotation({ 0, 0, kRightAngle }); // reel
	_tackle.tip = Models::pivot(rod, { 0, 0, -1.75f }, {});

	_tackle.bobber = Models::pivot(producer, {}, {});
	ball(0.05f, "e53935"_c, { 0, 0.02f, 0 }, _tackle.bobber, 8);
	sphere(0.05f, "fafafa"_c, { 0, 0.055f, 0 }, _tackle.bobber, { 1, 0.5f, 1 }, 8);
	_tackle.bobber->hide();

	_tackle.fish = Yard::fish(0);
	_tackle.fish->set_scale({ 0.75f, 0.75f, 0.75f });
	_tackle.fish->hide();
	producer->add_child(_tackle.fish);

	_tackle.line = add_cord(0.006f, 3, Models::material("eceff1"_c, 0.5f, true), producer);
}

// A path has no height: this lifts him onto the jetty.
void FarmHand::_follow_jetty(float dt) {
	const Vector3 at = get_position();
	const float ground = std::abs(at.x - kJettyX) < 0.42f && at.z < 1.95f ? 0.3f : 0;
	if (at.y != ground)
		set_position({ at.x, Math::move_toward(at.y, ground, 1.6f * dt), at.z });
}

void FarmHand::_walk_out() {
	_state = TO_WORK;
	walk_by({ { kJettyX, 0, kJettyFootZ }, { kJettyX, 0, 0.2f } });
}

void FarmHand::_cast() {
	path.clear();
	_enter(CAST, 0.8f);
	_tackle.rod->show();
	const Vector3 in_disc = on_ring(random_between(1.15f, 1.6f) * float(Math_PI), random_between(0.6f, 1.35f), Producer::kWaterLevel);
	_tackle.cast_at = Models::pond_center() + in_disc * Vector3(1.05f, 1, 0.78f);
	_face_point(_tackle.cast_at);
}

void FarmHand::_fish_step(float dt) {
	const float part = eased(12, dt);
	_settle_into({}, part);
	if (_state == CAST)
		_swing_rod(part);
	else if (_state == AWAIT_BITE)
		_await_bite(part);
	else
		_reel_in(part);
	_line_step();
}

Vector3 FarmHand::_rod_tip() const {
	return producer->to_local(_tackle.tip->get_global_position());
}

void FarmHand::_swing_rod(float part) {
	const bool thrown = _t <= kThrow_s;
	bend(parts[ARM_R], Vector3::AXIS_X, thrown ? 0.95f : -0.7f, part);
	bend(parts[ARM_L], Vector3::AXIS_X, 0.5f, part);
	if (!thrown)
		return;
	_tackle.bobber->show();
	_tackle.bobber->set_position(on_arc(_rod_tip(), _tackle.cast_at, 0.6f, std::min(1 - _t / kThrow_s, 1.0f)));
	if (_t > 0)
		return;
	producer->splash(_tackle.cast_at, 0.35f);
	_enter(AWAIT_BITE, random_between(2.2f, 4.8f));
}

void FarmHand::_await_bite(float part) {
	bend(parts[ARM_R], Vector3::AXIS_X, 0.85f, part);
	if (producer->catch_pending > 9)
		_t = std::min(_t, kBite_s); // the catch is piling up
	const bool bites = _t < kBite_s;
	if (bites && !_tackle.bitten)
		producer->splash(_tackle.cast_at, 0.3f);
	_tackle.bitten = bites;
	const float bob = bites ? -0.07f * std::abs(wave(14 * clock_s())) : 0.012f * wave(3 * clock_s());
	_tackle.bobber->set_position(_tackle.cast_at + Vector3(0, bob, 0));
	if (_t > 0)
		return;
	_tackle.bitten = false;
	producer->splash(_tackle.cast_at, 0.7f);
	_enter(REEL_IN, 1);
}

void FarmHand::_reel_in(float part) {
	bend(parts[ARM_R], Vector3::AXIS_X, 0.05f, part);
	const Vector3 at = on_arc(_tackle.cast_at, _rod_tip() - Vector3(0, 0.35f, 0), 0.4f, std::min(1 - _t, 1.0f));
	_tackle.bobber->set_position(at);
	_tackle.fish->set_position(at - Vector3(0, 0.12f, 0));
	_tackle.fish->set_rotation({ kRightAngle, 0, 0.5f * wave(clock_s() / 0.06) });
	_tackle.fish->set_visible(_t > 0);
	if (_t > 0)
		return;
	_tackle.bobber->hide();
	_tackle.catches++;
	_after_catch();
}

void FarmHand::_after_catch() {
	const int waiting = producer->catch_pending;
	if (waiting == 0 || (waiting < 4 && _tackle.catches < 2)) {
		_cast();
		return;
	}
	_tackle.catches = 0;
	_straighten_up();
	_tackle.rod->hide();
	_carry({ kJettyX, 0, kJettyFootZ }, kTraySide);
}

void FarmHand::_line_step() {
	const Vector3 tip = _rod_tip(), knot = _tackle.bobber->get_position() + Vector3(0, 0.06f, 0);
	const bool taut = _tackle.bobber->is_visible() && tip.distance_to(knot) >= 0.01f;
	_tackle.line->set_visible(taut);
	if (taut)
		_tackle.line->set_transform(spanning(tip, knot));
}

} // namespace godot
