#pragma once

#include <godot_cpp/core/math.hpp>

namespace godot {

class String;
struct Basis;

struct Vector3 {
	enum Axis {
		AXIS_X,
		AXIS_Y,
		AXIS_Z,
	};

	union {
		struct {
			real_t x;
			real_t y;
			real_t z;
		};
		real_t coord[3];
	};

	RUNTIME_CONSTEXPR Vector3() : x(0), y(0), z(0) {}
	RUNTIME_CONSTEXPR Vector3(real_t p_x, real_t p_y, real_t p_z) : x(p_x), y(p_y), z(p_z) {}

	real_t &operator[](int i) { return coord[i]; }
	const real_t &operator[](int i) const { return coord[i]; }

	Axis max_axis_index() const { return x < y ? (y < z ? AXIS_Z : AXIS_Y) : (x < z ? AXIS_Z : AXIS_X); }
	Vector3 min(const Vector3 &v) const { return { std::min(x, v.x), std::min(y, v.y), std::min(z, v.z) }; }
	Vector3 max(const Vector3 &v) const { return { std::max(x, v.x), std::max(y, v.y), std::max(z, v.z) }; }

	RUNTIME_CONSTEXPR real_t dot(const Vector3 &v) const { return x * v.x + y * v.y + z * v.z; }
	RUNTIME_CONSTEXPR Vector3 cross(const Vector3 &v) const { return { y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x }; }
	RUNTIME_CONSTEXPR real_t length_squared() const { return x * x + y * y + z * z; }
	real_t length() const { return std::sqrt(length_squared()); }
	real_t distance_to(const Vector3 &to) const { return (to - *this).length(); }
	RUNTIME_CONSTEXPR real_t distance_squared_to(const Vector3 &to) const { return (to - *this).length_squared(); }
	// a zero vector stays zero
	Vector3 normalized() const {
		real_t l = length();
		return l != 0 ? *this / l : Vector3();
	}
	void normalize() { *this = normalized(); }
	bool is_normalized() const { return Math::is_equal_approx(length_squared(), real_t(1), real_t(UNIT_EPSILON)); }
	Vector3 limit_length(real_t longest = 1.0f) const {
		real_t l = length();
		return l > 0 && longest < l ? *this / l * longest : *this;
	}

	RUNTIME_CONSTEXPR Vector3 lerp(const Vector3 &to, real_t weight) const {
		return { Math::lerp(x, to.x, weight), Math::lerp(y, to.y, weight), Math::lerp(z, to.z, weight) };
	}
	Vector3 move_toward(const Vector3 &to, real_t step) const {
		Vector3 way = to - *this;
		real_t l = way.length();
		return l <= step || l < real_t(CMP_EPSILON) ? to : *this + way / l * step;
	}

	Vector3 abs() const { return { std::fabs(x), std::fabs(y), std::fabs(z) }; }
	Vector3 snapped(const Vector3 &step) const {
		return { real_t(Math::snapped(x, step.x)), real_t(Math::snapped(y, step.y)), real_t(Math::snapped(z, step.z)) };
	}

	bool is_equal_approx(const Vector3 &v) const {
		return Math::is_equal_approx(x, v.x) && Math::is_equal_approx(y, v.y) && Math::is_equal_approx(z, v.z);
	}
	bool is_zero_approx() const { return Math::is_zero_approx(x) && Math::is_zero_approx(y) && Math::is_zero_approx(z); }
	bool is_finite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z); }

	RUNTIME_CONSTEXPR Vector3 operator+(const Vector3 &v) const { return { x + v.x, y + v.y, z + v.z }; }
	RUNTIME_CONSTEXPR Vector3 operator-(const Vector3 &v) const { return { x - v.x, y - v.y, z - v.z }; }
	RUNTIME_CONSTEXPR Vector3 operator*(const Vector3 &v) const { return { x * v.x, y * v.y, z * v.z }; }
	RUNTIME_CONSTEXPR Vector3 operator/(const Vector3 &v) const { return { x / v.x, y / v.y, z / v.z }; }
	RUNTIME_CONSTEXPR Vector3 operator*(real_t k) const { return { x * k, y * k, z * k }; }
	RUNTIME_CONSTEXPR Vector3 operator/(real_t k) const { return { x / k, y / k, z / k }; }
	RUNTIME_CONSTEXPR Vector3 operator-() const { return { -x, -y, -z }; }
	RUNTIME_CONSTEXPR Vector3 &operator+=(const Vector3 &v) { return *this = *this + v; }
	RUNTIME_CONSTEXPR Vector3 &operator-=(const Vector3 &v) { return *this = *this - v; }
	RUNTIME_CONSTEXPR Vector3 &operator*=(const Vector3 &v) { return *this = *this * v; }
	RUNTIME_CONSTEXPR Vector3 &operator/=(const Vector3 &v) { return *this = *this / v; }
	RUNTIME_CONSTEXPR Vector3 &operator*=(real_t k) { return *this = *this * k; }
	RUNTIME_CONSTEXPR Vector3 &operator/=(real_t k) { return *this = *this / k; }

	RUNTIME_CONSTEXPR bool operator==(const Vector3 &v) const { return x == v.x && y == v.y && z == v.z; }
	RUNTIME_CONSTEXPR bool operator<(const Vector3 &v) const { return x != v.x ? x < v.x : y != v.y ? y < v.y : z < v.z; }
	RUNTIME_CONSTEXPR bool operator>(const Vector3 &v) const { return v < *this; }
	RUNTIME_CONSTEXPR bool operator<=(const Vector3 &v) const { return x != v.x ? x < v.x : y != v.y ? y < v.y : z <= v.z; }
	RUNTIME_CONSTEXPR bool operator>=(const Vector3 &v) const { return v <= *this; }

	operator String() const;
};

RUNTIME_CONSTEXPR Vector3 operator*(float k, const Vector3 &v) { return v * k; }
RUNTIME_CONSTEXPR Vector3 operator*(double k, const Vector3 &v) { return v * real_t(k); }
RUNTIME_CONSTEXPR Vector3 operator*(int32_t k, const Vector3 &v) { return v * real_t(k); }
RUNTIME_CONSTEXPR Vector3 operator*(int64_t k, const Vector3 &v) { return v * real_t(k); }

} // namespace godot
