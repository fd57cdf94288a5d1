#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

// the points p with normal · p = d
struct Plane {
	Vector3 normal;
	real_t d = 0;

	RUNTIME_CONSTEXPR Plane() {}
	RUNTIME_CONSTEXPR Plane(real_t a, real_t b, real_t c, real_t p_d) : normal(a, b, c), d(p_d) {}
	RUNTIME_CONSTEXPR Plane(const Vector3 &p_normal, real_t p_d = 0.0f) : normal(p_normal), d(p_d) {}
	RUNTIME_CONSTEXPR Plane(const Vector3 &p_normal, const Vector3 &point) : normal(p_normal), d(p_normal.dot(point)) {}
	// clockwise, seen from the side that the normal points to
	Plane(const Vector3 &a, const Vector3 &b, const Vector3 &c) : normal((a - c).cross(a - b).normalized()), d(normal.dot(a)) {}

	RUNTIME_ONLY RUNTIME_CONSTEXPR Vector3 get_center() const { return normal * d; }
	Plane normalized() const {
		real_t l = normal.length();
		return l != 0 ? Plane(normal / l, d / l) : Plane();
	}
	RUNTIME_CONSTEXPR bool is_point_over(const Vector3 &point) const { return normal.dot(point) > d; }
	RUNTIME_CONSTEXPR real_t distance_to(const Vector3 &point) const { return normal.dot(point) - d; }

	RUNTIME_CONSTEXPR Plane operator-() const { return { -normal, -d }; }
	RUNTIME_CONSTEXPR bool operator==(const Plane &p) const { return normal == p.normal && d == p.d; }

	operator String() const;
};

} // namespace godot
