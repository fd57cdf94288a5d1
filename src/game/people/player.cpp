#include "game/people/player.h"

#include "cores/vehicle.h"
#include "game/models/models.h"
#include "game/people/stack_carrier.h"
#include "game/stations/money_stack.h"
#include "game/world/farm_now.h"
#include "game/world/wardrobe.h"
#include "support/joints.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kHalfColumn = 0.31f; // of a stack, and a bill's width
constexpr float kElbowRoom = 0.35f; // metres that the farmer keeps away from buildings
constexpr float kHipHeight = 0.72f;
constexpr float kOverCount = 0.85f; // "MAX!" above the stack's number: the camera looks down, which shortens the gap

// Its edges count.
bool lies_in(const Rect2 &area, const Vector3 &p) {
	const Vector2 end = area.get_end();
	return area.size.x > 0 && p.x >= area.position.x && p.x <= end.x && p.z >= area.position.y && p.z <= end.y;
}

// Along the farm; negative inside
float metres_beside(const Rect2 &area, const Vector3 &p) {
	return std::max(area.position.x - p.x, p.x - area.get_end().x);
}

Vector3 clamped_into(const Rect2 &area, const Vector3 &p) {
	return on_ground(from_above(p).clamp(area.position, area.get_end()), p.y);
}

// Its edges don't count.
bool lies_within(const Rect2 &area, const Vector3 &p) {
	const Vector2 start = area.position, end = area.get_end();
	return p.x > start.x && p.x < end.x && p.z > start.y && p.z < end.y;
}

// By the shortest way; if two are equal, in this order: left, right, near, far.
Vector3 pushed_out_of(const Rect2 &area, Vector3 p) {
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
	stack->max_shown = StackCarrier::kShownOnAFarmer;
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
		stand_at(feet());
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
		stack->changed(); // moves its number along
	}
	const Vector3 place(both ? (stack->cols() + money_stack->across / 2.0f - 1) * kHalfColumn : 0, 0.98f, 0);
	money_stack->base = money_stack->base.lerp(place, eased(12, dt));
	money_stack->base.z = stack->base.z;
}

void Player::show_when_full(float dt) {
	const bool full = stack->is_full() && FarmNow::visited_peer == 0;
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
	pace = 0;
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

// Where his feet are on the ground, or will be when he gets up.
Vector3 Player::feet() const {
	const Node3D *seat = chair.get();
	if (!seat)
		return get_position();
	const Transform3D at = Models::place_in(get_parent(), seat); // at the last save this is no longer in the tree
	return on_ground(from_above(at.origin) + from_above(at.basis.get_column(2)).normalized() * 0.7f);
}

void Player::stand_at(const Vector3 &place) {
	if (chair.id()) {
		chair = {};
		model->set_position(Vector3());
		Models::set_pitch(model, 0);
	}
	set_position(open_place(place));
}

// In front of a building, because nobody would see him behind it. Behind it only where the land ends before its front.
Vector3 Player::open_place(const Vector3 &wanted) const {
	const Vector3 on_land = kept_on_land(wanted, wanted);
	Vector3 front = on_land, back = on_land;
	while (const std::optional<Rect2> building = building_at(front))
		front.z = building->get_end().y;
	if (kept_on_land(front, front) == front)
		return front;
	while (const std::optional<Rect2> building = building_at(back))
		back.z = building->position.y;
	return back;
}

// --- Walking

void Player::walk(float dt) {
	velocity = velocity.lerp(on_ground(move_input) * speed * speed_factor, eased(16, dt));
	const Vector3 from = get_position();
	Vector3 at = from;
	const int strides = int(velocity.length() * dt / kElbowRoom) + 1; // in a long frame a single one would take him through a fence
	const float stride_s = dt / strides;
	for (int i = 0; i < strides; i++) {
		const Vector3 next = kept_on_land(at, at + velocity * stride_s);
		if (!building_at(next)) {
			at = next;
		} else if (!building_at(at)) {
			at = kept_out_of_buildings(at, next);
		} else { // it was just built over him
			const Vector3 way_out = open_place(at) - at;
			velocity = way_out.normalized() * speed * speed_factor;
			at += way_out.limit_length(velocity.length() * stride_s);
		}
	}
	at = kept_out_of_traffic(from, at);
	set_position(at);
	pace = ground_distance(from, at) / std::max(dt, 0.001f);
	if (at_home(from))
		last_home = get_position();
	face(velocity, dt);
	animate(dt);
}

// Along a van he can walk on, as along a wall.
Vector3 Player::kept_out_of_traffic(const Vector3 &from, const Vector3 &to) const {
	if (!Vehicle::all.empty())
		for (const Vector3 &p : { to, Vector3(to.x, to.y, from.z), Vector3(from.x, to.y, to.z), from })
			if (!Vehicle::comes_by(from, p - from, true) && !building_at(p))
				return p;
	return to;
}

bool Player::at_home(const Vector3 &p) const {
	const Vector3 point = p == nowhere() ? get_position() : p;
	return lies_in(home_area, point) || lies_in(second_home_area, point);
}

const Rect2 &Player::own_land() const {
	return lies_in(second_home_area, get_position()) ? second_home_area : home_area;
}

Vector3 Player::home_point() const {
	const Vector3 here = feet();
	return at_home(here) || !last_home.is_finite() ? open_place(here) : last_home;
}

bool Player::may_roam_to(const Vector3 &p) const {
	return at_home(p) || (lies_in(roam_area, p) && (!lies_in(roam_hole, p) || p.z >= home_area.get_end().y));
}

// Of his two areas, when they lie apart, the one that is nearer along the farm
const Rect2 &Player::land_near(const Vector3 &p) const {
	return second_home_area.size.x > 0 && metres_beside(second_home_area, p) < metres_beside(home_area, p) ? second_home_area : home_area;
}

// The closed land round his own lets him in only by the front: the way leads round its nearer back corner, along its side
// and its front. What he has bought beyond it is open on all sides.
Vector3 Player::turn_towards(const Vector3 &home) const {
	constexpr float kClear = 3; // metres, from corners and edges
	const Vector3 here = get_position();
	if (roam_area.size.x <= 0 || at_home(here))
		return home;
	const Rect2 &land = land_near(home);
	const float before_it = land.get_end().y + kClear;
	const Vector3 entrance = clamped_into(land.grow(-kClear), here);
	if (here.z >= land.get_end().y && metres_beside(land, here) <= 0)
		return clamped_into(roam_area.grow(-kClear), home); // his land may go on beyond the map's edge
	if (here.z >= land.get_end().y) // first away from the services, which may lie on his way
		return Vector3(here.z < before_it - 1 ? here.x : entrance.x, 0, before_it);
	const Rect2 corners = roam_hole.grow(kClear);
	const float west = corners.position.x, east = corners.get_end().x;
	if (metres_beside(roam_hole, here) < 0)
		return Vector3(here.x + home.x < west + east ? west : east, 0, corners.position.y);
	if (metres_beside(roam_hole, entrance) > 0)
		return entrance;
	return Vector3(here.x < roam_hole.get_center().x ? west : east, 0, before_it);
}

Vector3 Player::reachable(const Vector3 &p) const {
	if (roam_area.size.x <= 0 || may_roam_to(p))
		return p;
	if (!lies_in(roam_area, p))
		return clamped_into(roam_area, p);
	const Rect2 outside = roam_hole.grow(kElbowRoom);
	const float front = home_area.get_end().y, back = outside.position.y, west = outside.position.x, east = outside.get_end().x;
	Vector3 nearest = clamped_into(land_near(p), p);
	for (const Vector3 &edge : { Vector3(p.x, p.y, front), Vector3(p.x, p.y, back), Vector3(west, p.y, p.z), Vector3(east, p.y, p.z) })
		if (ground_distance(p, edge) < ground_distance(p, nearest))
			nearest = edge;
	return nearest;
}

Vector3 Player::kept_on_land(const Vector3 &from, const Vector3 &to) const {
	if (roam_area.size.x <= 0)
		return clamped_into(land_near(from), to);
	for (const Vector3 &p : { to, Vector3(to.x, to.y, from.z), Vector3(from.x, to.y, to.z), from }) // slides along borders
		if (may_roam_to(p))
			return p;
	return clamped_into(home_area, to);
}

// Includes the room that his elbows need
std::optional<Rect2> Player::building_at(const Vector3 &p) const {
	for (const Rect2 &building : blockers)
		if (const Rect2 area = building.grow(kElbowRoom); lies_within(area, p))
			return area;
	if (roam_area.size.x > 0 && !at_home(p))
		for (const Rect2 &building : roam_blockers)
			if (const Rect2 area = building.grow(kElbowRoom); lies_within(area, p))
				return area;
	return std::nullopt;
}

Vector3 Player::kept_out_of_buildings(const Vector3 &from, Vector3 to) const {
	for (int wall = 0; wall < 2; wall++) // two meet in a corner
		if (const std::optional<Rect2> building = building_at(to))
			to = pushed_out_of(*building, to);
	return building_at(to) ? from : to;
}

} // namespace godot
