#pragma once

#include <godot_cpp/core/math.hpp>

namespace godot {

class String;
struct Vector2i;

struct Vector2 {
	enum Axis {
		AXIS_X,
		AXIS_Y,
	};

	union {
		struct {
			real_t x;
			real_t y;
		};
		struct {
			real_t width;
			real_t height;
		};
		real_t coord[2];
	};

	RUNTIME_CONSTEXPR Vector2() : x(0), y(0) {}
	RUNTIME_CONSTEXPR Vector2(real_t p_x, real_t p_y) : x(p_x), y(p_y) {}

	real_t &operator[](int i) { return coord[i]; }
	const real_t &operator[](int i) const { return coord[i]; }

	Vector2 min(const Vector2 &v) const { return { std::min(x, v.x), std::min(y, v.y) }; }
	Vector2 max(const Vector2 &v) const { return { std::max(x, v.x), std::max(y, v.y) }; }
	Vector2 minf(real_t k) const { return { std::min(x, k), std::min(y, k) }; }
	Vector2 maxf(real_t k) const { return { std::max(x, k), std::max(y, k) }; }
	Vector2 clamp(const Vector2 &low, const Vector2 &high) const { return { CLAMP(x, low.x, high.x), CLAMP(y, low.y, high.y) }; }

	RUNTIME_CONSTEXPR real_t dot(const Vector2 &v) const { return x * v.x + y * v.y; }
	RUNTIME_CONSTEXPR real_t cross(const Vector2 &v) const { return x * v.y - y * v.x; }
	RUNTIME_CONSTEXPR real_t length_squared() const { return x * x + y * y; }
	real_t length() const { return std::sqrt(length_squared()); }
	real_t distance_to(const Vector2 &to) const { return (to - *this).length(); }
	// a zero vector stays zero
	Vector2 normalized() const {
		real_t l = length();
		return l != 0 ? *this / l : Vector2();
	}
	Vector2 limit_length(real_t longest = 1.0f) const {
		real_t l = length();
		return l > 0 && longest < l ? *this / l * longest : *this;
	}

	real_t angle() const { return std::atan2(y, x); }
	static Vector2 from_angle(real_t angle) { return { std::cos(angle), std::sin(angle) }; }
	real_t angle_to(const Vector2 &v) const { return std::atan2(cross(v), dot(v)); }
	Vector2 rotated(real_t by) const {
		real_t s = std::sin(by), c = std::cos(by);
		return { x * c - y * s, x * s + y * c };
	}

	RUNTIME_CONSTEXPR Vector2 lerp(const Vector2 &to, real_t weight) const { return { Math::lerp(x, to.x, weight), Math::lerp(y, to.y, weight) }; }

	Vector2 abs() const { return { std::fabs(x), std::fabs(y) }; }
	Vector2 floor() const { return { std::floor(x), std::floor(y) }; }
	Vector2 ceil() const { return { std::ceil(x), std::ceil(y) }; }
	Vector2 round() const { return { std::round(x), std::round(y) }; }

	bool is_equal_approx(const Vector2 &v) const { return Math::is_equal_approx(x, v.x) && Math::is_equal_approx(y, v.y); }
	bool is_finite() const { return std::isfinite(x) && std::isfinite(y); }

	RUNTIME_CONSTEXPR Vector2 operator+(const Vector2 &v) const { return { x + v.x, y + v.y }; }
	RUNTIME_CONSTEXPR Vector2 operator-(const Vector2 &v) const { return { x - v.x, y - v.y }; }
	RUNTIME_CONSTEXPR Vector2 operator*(const Vector2 &v) const { return { x * v.x, y * v.y }; }
	RUNTIME_CONSTEXPR Vector2 operator/(const Vector2 &v) const { return { x / v.x, y / v.y }; }
	RUNTIME_CONSTEXPR Vector2 operator*(real_t k) const { return { x * k, y * k }; }
	RUNTIME_CONSTEXPR Vector2 operator/(real_t k) const { return { x / k, y / k }; }
	RUNTIME_CONSTEXPR Vector2 operator-() const { return { -x, -y }; }
	RUNTIME_CONSTEXPR void operator+=(const Vector2 &v) { *this = *this + v; }
	RUNTIME_CONSTEXPR void operator-=(const Vector2 &v) { *this = *this - v; }
	RUNTIME_CONSTEXPR void operator*=(const Vector2 &v) { *this = *this * v; }
	RUNTIME_CONSTEXPR void operator/=(const Vector2 &v) { *this = *this / v; }
	RUNTIME_CONSTEXPR void operator*=(real_t k) { *this = *this * k; }
	RUNTIME_CONSTEXPR void operator/=(real_t k) { *this = *this / k; }

	RUNTIME_CONSTEXPR bool operator==(const Vector2 &v) const { return x == v.x && y == v.y; }
	RUNTIME_CONSTEXPR bool operator<(const Vector2 &v) const { return x == v.x ? y < v.y : x < v.x; }
	RUNTIME_CONSTEXPR bool operator>(const Vector2 &v) const { return v < *this; }
	RUNTIME_CONSTEXPR bool operator<=(const Vector2 &v) const { return x == v.x ? y <= v.y : x < v.x; }
	RUNTIME_CONSTEXPR bool operator>=(const Vector2 &v) const { return v <= *this; }

	operator String() const;
	operator Vector2i() const;
};

RUNTIME_CONSTEXPR Vector2 operator*(float k, const Vector2 &v) { return v * k; }
RUNTIME_CONSTEXPR Vector2 operator*(double k, const Vector2 &v) { return v * real_t(k); }
RUNTIME_CONSTEXPR Vector2 operator*(int32_t k, const Vector2 &v) { return v * real_t(k); }
RUNTIME_CONSTEXPR Vector2 operator*(int64_t k, const Vector2 &v) { return v * real_t(k); }

typedef Vector2 Size2;
typedef Vector2 Point2;

} // namespace godot
