#pragma once

// Posing by hand, frame by frame. `part` is how much of the remaining way to go now (see `eased`); 1 sets the value.

#include <godot_cpp/classes/node3d.hpp>

#include <cmath>

namespace godot {

constexpr float kPosed = 0.0005f; // radians or metres; nobody sees that so little is left

// Turns a joint about one axis; false if it was there already. Not every rig has every joint, so it may be null.
inline bool bend(Node3D *joint, Vector3::Axis axis, float angle, float part = 1) {
	if (!joint)
		return false;
	Vector3 rotation = joint->get_rotation();
	const float left = angle - rotation[axis];
	if (std::abs(left) < kPosed)
		return false;
	rotation[axis] += left * part;
	joint->set_rotation(rotation);
	return true;
}

inline void lift(Node3D *node, float height, float part = 1) {
	Vector3 at = node->get_position();
	const float left = height - at.y;
	if (std::abs(left) < kPosed)
		return;
	at.y += left * part;
	node->set_position(at);
}

// Its angle mostly follows clock_s(), hence the double.
inline float wave(double angle) {
	return float(std::sin(angle));
}

} // namespace godot
