#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

// the points p with normal · p = d
struct Plane {
	Vector3 normal;
	real_t d = 0;

	constexpr Plane() {}
	constexpr Plane(real_t a, real_t b, real_t c, real_t p_d) : normal(a, b, c), d(p_d) {}
	constexpr Plane(const Vector3 &p_normal, real_t p_d = 0.0f) : normal(p_normal), d(p_d) {}
	constexpr Plane(const Vector3 &p_normal, const Vector3 &point) : normal(p_normal), d(p_normal.dot(point)) {}
	// clockwise, seen from the side that the normal points to
	Plane(const Vector3 &a, const Vector3 &b, const Vector3 &c) : normal((a - c).cross(a - b).normalized()), d(normal.dot(a)) {}

	const Vector3 &get_normal() const { return normal; }
	void set_normal(const Vector3 &to) { normal = to; }
	RUNTIME_ONLY constexpr Vector3 get_center() const { return normal * d; }
	Plane normalized() const {
		real_t l = normal.length();
		return l != 0 ? Plane(normal / l, d / l) : Plane();
	}
	constexpr bool is_point_over(const Vector3 &point) const { return normal.dot(point) > d; }
	constexpr real_t distance_to(const Vector3 &point) const { return normal.dot(point) - d; }
	bool has_point(const Vector3 &point, real_t tolerance = CMP_EPSILON) const { return std::fabs(distance_to(point)) <= tolerance; }
	constexpr Vector3 project(const Vector3 &point) const { return point - normal * distance_to(point); }
	bool intersects_ray(const Vector3 &from, const Vector3 &direction, Vector3 *hit) const {
		real_t toward = normal.dot(direction);
		if (Math::is_zero_approx(toward))
			return false;
		real_t distance = (normal.dot(from) - d) / toward;
		if (distance > real_t(CMP_EPSILON))
			return false;
		*hit = from - direction * distance;
		return true;
	}
	bool intersects_segment(const Vector3 &begin, const Vector3 &end, Vector3 *hit) const {
		Vector3 way = begin - end;
		real_t toward = normal.dot(way);
		if (Math::is_zero_approx(toward))
			return false;
		real_t part = (normal.dot(begin) - d) / toward;
		if (part < -real_t(CMP_EPSILON) || part > 1.0f + real_t(CMP_EPSILON))
			return false;
		*hit = begin - way * part;
		return true;
	}

	bool is_equal_approx(const Plane &p) const { return normal.is_equal_approx(p.normal) && Math::is_equal_approx(d, p.d); }
	bool is_finite() const { return normal.is_finite() && std::isfinite(d); }
	constexpr Plane operator-() const { return { -normal, -d }; }
	constexpr bool operator==(const Plane &p) const { return normal == p.normal && d == p.d; }

	operator String() const;
};

} // namespace godot
