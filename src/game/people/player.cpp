#include "game/people/player.h"

#include "game/models/models.h"
#include "game/people/stack_carrier.h"
#include "game/stations/money_stack.h"
#include "game/world/wardrobe.h"
#include "game/world/world.h"
#include "support/joints.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kHalfColumn = 0.31f; // of a stack
constexpr float kElbowRoom = 0.35f; // that the farmer keeps from buildings
constexpr float kRoamBlockerReach = 40;
constexpr float kHipHeight = 0.72f;
constexpr float kOverCount = 0.85f; // "MAX!" above the stack's number: the camera looks down, which shortens the gap

// Its edges count.
bool lies_in(const Rect2 &area, const Vector3 &p) {
	const Vector2 end = area.get_end();
	return area.size.x > 0 && p.x >= area.position.x && p.x <= end.x && p.z >= area.position.y && p.z <= end.y;
}

Vector3 clamped_into(const Rect2 &area, const Vector3 &p) {
	return on_ground(from_above(p).clamp(area.position, area.get_end()), p.y);
}

// By the shortest way; of two as short: left, right, near, far.
Vector3 pushed_out_of(const Rect2 &building, Vector3 p) {
	const Rect2 area = building.grow(kElbowRoom);
	if (!area.has_point(from_above(p)))
		return p;
	const Vector2 start = area.position, end = area.get_end();
	const float left = p.x - start.x, right = end.x - p.x, near = p.z - start.y, far = end.y - p.z;
	if (std::min(left, right) <= std::min(near, far))
		p.x = left <= right ? start.x : end.x;
	else
		p.z = near <= far ? start.y : end.y;
	return p;
}

void bend_forward(const Variant &joint, float angle, float part) {
	bend(Object::cast_to<Node3D>(joint), Vector3::AXIS_X, angle, part);
}

} // namespace

void Player::_bind_methods() {
	ClassDB::bind_method(D_METHOD("sit_on", "chair", "seat_y"), &Player::sit_on);
	ClassDB::bind_method(D_METHOD("at_home", "p"), &Player::at_home, DEFVAL(nowhere()));
	ClassDB::bind_method(D_METHOD("home_point"), &Player::home_point);
	ClassDB::bind_method(D_METHOD("set_look", "cfg"), &Player::set_look);
	ClassDB::bind_method(D_METHOD("wear_boosts", "ids"), &Player::wear_boosts);
}

void Player::_ready() {
	build(Wardrobe::look("farmer"));
	speed = 6;
	stack->capacity = 14;
	stack->max_shown = 8;
	money_stack = memnew(MoneyStack);
	model->add_child(money_stack);
	max_label = Models::label("MAX!", 60, "ff5252"_c, Vector3(), this, true, 16);
	max_label->set_as_top_level(true);
	max_label->hide();
}

void Player::set_look(const Dictionary &cfg) {
	const bool turbo = bool(gear.trail), bag = bool(gear.bag), cash = bool(gear.coin), animals = bool(gear.heart);
	wear(false, false, false, false);

	Node3D *old_model = model;
	model = Models::person_rig(cfg);
	add_child(model);
	model->set_rotation(old_model->get_rotation());
	stack->reparent(model, false);
	money_stack->reparent(model, false);
	_grab_parts(model);
	old_model->queue_free();

	wear(turbo, bag, cash, animals);
}

void Player::_process(double delta) {
	const float dt = delta;
	move_gear(dt);
	arrange_load(dt);
	if (chair.id()) {
		const Node3D *seat = chair.get();
		if (seat && move_input.length() <= 0.2f) {
			stay_seated(seat, dt);
			return;
		}
		stand_up(seat);
	}
	walk(dt);
	show_when_full(dt);
}

// --- The load

// Goods and money share the back side by side.
void Player::arrange_load(float dt) {
	const bool both = !money_stack->items.is_empty() && stack->has_goods();
	const float side = both ? -kHalfColumn : 0;
	if (stack->base.x != side) {
		stack->set_side(side);
		stack->changed(); // its number goes along
	}
	const Vector3 place(both ? stack->cols() * kHalfColumn : 0, 0.98f, 0);
	money_stack->base = money_stack->base.lerp(place, eased(12, dt));
	money_stack->base.z = stack->base.z;
}

void Player::show_when_full(float dt) {
	const bool full = stack->is_full() && World::visited_peer == 0;
	max_label->set_visible(full);
	full_s = full ? full_s + dt : 0;
	if (!full)
		return;
	Vector3 at = get_global_position();
	at.y = std::max(stack->top_global().y, money_stack->top_pos().y) + 0.5f;
	if (const Label3D *count = stack->count_label; count && count->is_visible()) {
		const Vector3 clear = count->get_global_position() + Vector3(0, kOverCount, 0);
		at = Vector3(clear.x, std::max(at.y, clear.y), clear.z);
	}
	max_label->set_global_position(at + Vector3(0, 0.08f * std::sin(6 * full_s), 0));
}

// --- Sitting. A chair's front is its +z side, a person's the -z side.

void Player::sit_on(Node3D *p_chair, float p_seat_y) {
	chair = p_chair;
	seat_y = p_seat_y;
	velocity = Vector3();
}

void Player::stay_seated(const Node3D *seat, float dt) {
	const float part = eased(10, dt);
	const Transform3D at = seat->get_global_transform();
	set_global_position(on_ground(from_above(at.origin)));
	Models::set_yaw(model, turned(model->get_rotation().y, yaw_of(at.basis) + Math_PI, part));
	model->set_position(model->get_position().lerp(Vector3(0, at.origin.y + seat_y - kHipHeight, 0), part));
	parts[BODY]->set_position(parts[BODY]->get_position() * Vector3(1, 1 - part, 1));
	parts[BODY]->set_rotation(parts[BODY]->get_rotation() * (1 - part));
	for (int side = 0; side < 2; side++) {
		bend_forward(limbs[LEG_L + side], 1.5f, part);
		bend_forward(limbs[ARM_L + side], 0.55f, part);
		if (has_joints()) {
			bend_forward(knees[side], -1.5f, part);
			bend_forward(elbows[side], 0.7f, part);
		}
	}
	max_label->hide();
}

// `seat`: null when it was taken away.
void Player::stand_up(const Node3D *seat) {
	if (seat) {
		const Transform3D at = seat->get_global_transform();
		set_global_position(on_ground(from_above(at.origin) + from_above(at.basis.get_column(2)).normalized() * 0.7f));
	}
	chair = {};
	model->set_position(Vector3());
	Models::set_pitch(model, 0);
}

// --- Walking

void Player::walk(float dt) {
	velocity = velocity.lerp(on_ground(move_input) * speed * speed_factor, eased(16, dt));
	const Vector3 from = get_position();
	const Vector3 to = kept_on_land(from, from + velocity * dt);
	if (at_home(from))
		last_home = to;
	set_position(kept_out_of_buildings(to));
	face(velocity, dt);
	animate(dt);
}

bool Player::at_home(const Vector3 &p) const {
	const Vector3 point = p == nowhere() ? get_position() : p;
	return lies_in(home_area, point) || lies_in(second_home_area, point);
}

Vector3 Player::home_point() const {
	return at_home() || !last_home.is_finite() ? get_position() : last_home;
}

bool Player::may_roam_to(const Vector3 &p) const {
	return at_home(p) || (lies_in(roam_area, p) && (!lies_in(roam_hole, p) || p.z >= home_area.get_end().y));
}

Vector3 Player::kept_on_land(const Vector3 &from, const Vector3 &to) const {
	if (roam_area.size.x <= 0) {
		const bool beyond_home = from.x < home_area.position.x - 1 || from.x > home_area.get_end().x + 1;
		return clamped_into(beyond_home && second_home_area.size.x > 0 ? second_home_area : home_area, to);
	}
	for (const Vector3 &p : { to, Vector3(to.x, to.y, from.z), Vector3(from.x, to.y, to.z), from }) // slides along borders
		if (may_roam_to(p))
			return p;
	return clamped_into(home_area, to);
}

Vector3 Player::kept_out_of_buildings(Vector3 p) const {
	for (const Rect2 &building : blockers)
		if (std::abs(building.get_center().x - p.x) < building.size.x / 2 + 2 * kElbowRoom) // few of them
			p = pushed_out_of(building, p);
	if (roam_area.size.x <= 0 || at_home(p))
		return p;
	for (const Rect2 &building : roam_blockers)
		if (std::abs(building.position.x - p.x) <= kRoamBlockerReach && std::abs(building.position.y - p.z) <= kRoamBlockerReach)
			p = pushed_out_of(building, p);
	return p;
}

} // namespace godot
