#pragma once

#include <godot_cpp/core/math.hpp>
#include <godot_cpp/variant/basis.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/transform3d.hpp>
#include <godot_cpp/variant/vector2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cmath>

namespace godot {

// The part of the remaining way that easing at `rate` (per second) covers in `dt`, whatever the frame rate.
inline float eased(float rate, float dt) {
	return 1.0f - std::exp(-rate * dt);
}

// The short way from one angle to another, -pi to pi.
inline float angle_between(float from, float to) {
	const float difference = to - from;
	return std::abs(difference) < float(Math_PI) ? difference : difference - std::round(difference / float(Math_TAU)) * float(Math_TAU);
}

// `yaw` turned the short way towards `target` by `part` of the difference.
inline float turned(float yaw, float target, float part) {
	return yaw + angle_between(yaw, target) * part;
}

// Eases a yaw towards `target`, at `rate` per second. False if it was there already, or so nearly that nobody sees it.
inline bool turn_towards(float &yaw, float target, float rate, float dt) {
	const float left = angle_between(yaw, target);
	if (std::abs(left) < 0.002f)
		return false;
	yaw += left * eased(rate, dt);
	return true;
}

// The heading of a basis that doesn't lean; much cheaper than all its angles.
inline float yaw_of(const Basis &basis) {
	return std::atan2(basis.rows[0].z, basis.rows[2].z);
}

// The yaw at which a model, which looks along its -z, looks in `direction`.
inline float yaw_along(const Vector3 &direction) {
	return std::atan2(-direction.x, -direction.z);
}

// Lays an upright cylinder of height 1 from one point to another, which must differ: for ropes and lines.
inline Transform3D spanning(const Vector3 &from, const Vector3 &to) {
	const Vector3 offset = to - from, along = offset.normalized();
	const Vector3 across = along.cross(std::abs(along.y) < 0.9f ? Vector3(0, 1, 0) : Vector3(1, 0, 0)).normalized();
	return Transform3D(Basis(across, offset, across.cross(along)), (from + to) / 2);
}

// Stands for "no point": check it with `is_finite()`.
inline Vector3 nowhere() {
	return Vector3(Math_INF, Math_INF, Math_INF);
}

// Tables give places as x and z.
inline Vector3 on_ground(const Vector2 &place, float height = 0) {
	return Vector3(place.x, height, place.y);
}
inline Vector2 from_above(const Vector3 &point) {
	return Vector2(point.x, point.z);
}
inline Rect2 rect_around(const Vector3 &middle, const Vector2 &size) {
	return Rect2(from_above(middle) - size / 2, size);
}
inline float ground_distance(const Vector3 &a, const Vector3 &b) {
	return from_above(a - b).length();
}

} // namespace godot
