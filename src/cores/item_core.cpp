#include "cores/farm_items.h"

#include "cores/quorvel.h"

#include <numbers>

namespace godot {

namespace {

constexpr float kUnseen = 3; // metres outside the view; beyond that a good moves at once
constexpr float kLegsSeen = 6; // metres outside the view within which an animal moves its legs
constexpr float kJump = 3; // metres: a holder that moves this far at once was put elsewhere, and takes its goods along

} // namespace

void ItemCore::_bind_methods() {
	ClassDB::bind_method(D_METHOD("wake"), &ItemCore::wake);
	ClassDB::bind_method(D_METHOD("place", "pos"), &ItemCore::place);
	ClassDB::bind_method(D_METHOD("fly_to", "pos", "dur"), &ItemCore::fly_to, DEFVAL(0.3));
	ClassDB::bind_method(D_METHOD("is_flying"), &ItemCore::is_flying);
	ClassDB::bind_method(D_METHOD("is_batched"), &ItemCore::is_batched);
	ClassDB::bind_method(D_METHOD("core_gait", "speed", "rate", "swing"), &ItemCore::core_gait);
	ClassDB::bind_method(D_METHOD("core_legs", "legs"), &ItemCore::core_legs);
	ClassDB::bind_method(D_METHOD("rig_shown", "on"), &ItemCore::rig_shown);

	ClassDB::bind_method(D_METHOD("set_mesh_node", "v"), &ItemCore::set_mesh_node);
	ClassDB::bind_method(D_METHOD("get_mesh_node"), &ItemCore::get_mesh_node);

	BIND_PROPERTY(STRING, kind);
	BIND_PROPERTY(INT, value);
	BIND_PROPERTY(FLOAT, height);
	BIND_PROPERTY(VECTOR3, target);
	BIND_PROPERTY(FLOAT, target_yaw);
	BIND_PROPERTY(FLOAT, follow_speed);
	BIND_PROPERTY(BOOL, animal);
	ADD_PROPERTY(PropertyInfo(Variant::OBJECT, "mesh_node", PROPERTY_HINT_NODE_TYPE, "MeshInstance3D"), "set_mesh_node", "get_mesh_node");
}

void ItemCore::_notification(int what) {
	switch (what) {
		case NOTIFICATION_EXIT_TREE:
			_leave_rest_batch();
			_leave_move_batch();
			break;
		case NOTIFICATION_PREDELETE:
			if (_holder_node)
				_holder->forget(this);
			break;
		case NOTIFICATION_VISIBILITY_CHANGED:
			if (!is_inside_tree())
				break;
			if (is_visible_in_tree()) {
				wake(); // settles again, into a bucket
			} else {
				_leave_rest_batch();
				_leave_move_batch();
			}
			break;
	}
}

// --- Steering

void ItemCore::wake() {
	_leave_rest_batch();
	set_process(true);
}

void ItemCore::set_target(const Vector3 &v) {
	const bool asleep = !is_processing();
	if (asleep && v.is_equal_approx(target))
		return;
	if (v.distance_squared_to(target) > kJump * kJump)
		return place(v);
	target = v;
	if (asleep && !_follow_asleep())
		wake();
}

void ItemCore::set_target_yaw(float v) {
	const bool asleep = !is_processing();
	if (asleep && Math::is_equal_approx(v, target_yaw))
		return;
	target_yaw = v;
	if (asleep && !_follow_asleep())
		wake();
}

// Just outside the view a load is still laid out every frame, and each of its goods would wake only to settle again at once.
bool ItemCore::_follow_asleep() {
	if (animal || _hide_on_land || !_keeps_rest_batch_at(target) || !_is_unseen(_where()))
		return false;
	_move_to(target);
	_turn(target_yaw);
	ItemBatchCore::_rest_at(*_rest_bucket, _rest_slot, get_global_transform());
	return true;
}

bool ItemCore::_is_unseen(const Vector3 &at) const {
	return !Quorvel::in_view(target, kUnseen) && !Quorvel::in_view(at, kUnseen);
}

void ItemCore::place(const Vector3 &pos) {
	wake();
	_move_to(pos);
	_turn(target_yaw);
	target = pos;
	_fly_t = 1;
}

void ItemCore::fly_to(const Vector3 &pos, float dur) {
	target = pos;
	const Vector3 at = _where();
	_fly_t = animal || _is_unseen(at) ? 1 : 0;
	if (!animal && _fly_t == 1) {
		_leave_rest_batch();
		_settle(target_yaw);
		return;
	}
	_fly_from = at;
	_fly_dur = dur;
	wake(); // even if it's there already: then it hops
}

void ItemCore::core_gait(float speed, float rate, float swing) {
	_gait_speed = speed;
	_gait_rate = rate;
	_gait_swing = swing;
}

void ItemCore::core_legs(const Array &legs) {
	_legs.clear();
	for (int i = 0; i < legs.size(); i++)
		if (Node3D *leg = Object::cast_to<Node3D>(legs[i]))
			_legs.push_back(leg);
}

// --- Moving

void ItemCore::_process(double delta) {
	const float dt = delta;
	if (animal) {
		_walk(dt);
		return;
	}
	Vector3 at = _where();
	if (_is_unseen(at)) {
		_fly_t = 1;
		_settle(target_yaw);
		return;
	}

	if (_fly_t < 1) {
		_fly_t = _fly_dur > 0 ? std::min(1.0f, _fly_t + dt / _fly_dur) : 1;
		const float arc = 1 + 0.12f * _fly_from.distance_to(target);
		at = _fly_from + (target - _fly_from) * _fly_t;
		at.y += std::sin(std::numbers::pi_v<float> * _fly_t) * arc;
	} else {
		at += (target - at) * eased(follow_speed, dt);
	}
	float yaw = get_rotation().y;
	turn_towards(yaw, target_yaw, 12, dt);

	if (_fly_t >= 1 && at.distance_squared_to(target) < 2.5e-5f && std::abs(angle_between(yaw, target_yaw)) < 0.01f) {
		_settle(yaw);
		return;
	}
	if (!_move_bucket && is_visible_in_tree())
		_join_move_batch();
	_move_to(at);
	_turn(yaw);
}

// It has arrived: from now on it sleeps, hidden or in a rest bucket.
void ItemCore::_settle(float yaw) {
	_move_to(target);
	_turn(yaw);
	set_process(false);
	_leave_move_batch();
	if (_hide_on_land) {
		_hide_on_land = false;
		hide();
	} else if (is_visible_in_tree()) {
		ItemBatchCore::add_self(this);
	}
}

// In world space. For top-level goods that is simply the position, and setting it leaves the rotation alone:
// a global setter would work the rotation out again every frame.
Vector3 ItemCore::_where() const {
	return is_set_as_top_level() ? get_position() : get_global_position();
}

void ItemCore::_move_to(const Vector3 &at) {
	if (is_set_as_top_level())
		set_position(at);
	else
		set_global_position(at);
}

void ItemCore::_turn(float yaw) {
	Vector3 rotation = get_rotation();
	if (rotation.y == yaw)
		return;
	rotation.y = yaw;
	set_rotation(rotation);
}

void ItemCore::_walk(float dt) {
	Vector3 at = _where();
	const Vector3 offset(target.x - at.x, 0, target.z - at.z);
	const float distance = offset.length();
	if (distance > 0.002f) // one that was left far behind catches up quickly
		at += offset * (std::min(distance, std::max(_gait_speed, 3 * distance) * dt) / distance);
	at.y += (target.y - at.y) * eased(10, dt);
	if (std::abs(at.y - target.y) < 0.003f)
		at.y = target.y;
	_move_to(at);

	const bool on_its_way = distance > 0.08f;
	const float heading = on_its_way ? std::atan2(offset.z, -offset.x) : target_yaw; // its front is its -X side
	const float yaw = turned(get_rotation().y, heading, eased(on_its_way ? 8 : 5, dt));
	_turn(yaw);

	const bool moving = distance > 0.03f;
	if (moving && !_rig_shown && Quorvel::in_view(at, kLegsSeen))
		call(INTERNED("_show_rig"), true);
	if (_rig_shown)
		_swing_legs(moving, dt);

	if (distance < 0.002f && at.y == target.y && std::abs(angle_between(yaw, target_yaw)) < 0.02f) {
		call(INTERNED("_show_rig"), false);
		_settle(target_yaw);
	}
}

void ItemCore::_swing_legs(bool moving, float dt) {
	if (moving)
		_gait_phase += _gait_rate * dt;
	const float swing = moving ? _gait_swing * std::sin(_gait_phase) : 0;
	const float part = eased(14, dt);
	for (size_t i = 0; i < _legs.size(); i++) {
		const float goal = i == 0 || i == 3 ? swing : -swing; // diagonally opposite legs swing together
		Vector3 rotation = _legs[i]->get_rotation();
		rotation.x += (goal - rotation.x) * part;
		_legs[i]->set_rotation(rotation);
	}
}

} // namespace godot
