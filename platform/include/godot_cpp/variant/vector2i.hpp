#pragma once

#include <godot_cpp/core/math.hpp>

namespace godot {

class String;
struct Vector2;

struct Vector2i {
	enum Axis {
		AXIS_X,
		AXIS_Y,
	};

	union {
		struct {
			int32_t x;
			int32_t y;
		};
		struct {
			int32_t width;
			int32_t height;
		};
		int32_t coord[2];
	};

	constexpr Vector2i() : x(0), y(0) {}
	constexpr Vector2i(int32_t p_x, int32_t p_y) : x(p_x), y(p_y) {}

	int32_t &operator[](int i) { return coord[i]; }
	const int32_t &operator[](int i) const { return coord[i]; }

	Axis min_axis_index() const { return x < y ? AXIS_X : AXIS_Y; }
	Axis max_axis_index() const { return x < y ? AXIS_Y : AXIS_X; }
	Vector2i min(const Vector2i &v) const { return { std::min(x, v.x), std::min(y, v.y) }; }
	Vector2i max(const Vector2i &v) const { return { std::max(x, v.x), std::max(y, v.y) }; }
	Vector2i clamp(const Vector2i &low, const Vector2i &high) const { return { CLAMP(x, low.x, high.x), CLAMP(y, low.y, high.y) }; }
	Vector2i abs() const { return { std::abs(x), std::abs(y) }; }
	Vector2i sign() const { return { SIGN(x), SIGN(y) }; }
	Vector2i snapped(const Vector2i &step) const { return { int32_t(Math::snapped(x, step.x)), int32_t(Math::snapped(y, step.y)) }; }
	int64_t length_squared() const { return int64_t(x) * x + int64_t(y) * y; }
	double length() const { return std::sqrt(double(length_squared())); }
	int64_t distance_squared_to(const Vector2i &to) const { return (to - *this).length_squared(); }
	double distance_to(const Vector2i &to) const { return (to - *this).length(); }
	real_t aspect() const { return x / real_t(y); }

	constexpr Vector2i operator+(const Vector2i &v) const { return { x + v.x, y + v.y }; }
	constexpr Vector2i operator-(const Vector2i &v) const { return { x - v.x, y - v.y }; }
	constexpr Vector2i operator*(const Vector2i &v) const { return { x * v.x, y * v.y }; }
	constexpr Vector2i operator/(const Vector2i &v) const { return { x / v.x, y / v.y }; }
	constexpr Vector2i operator%(const Vector2i &v) const { return { x % v.x, y % v.y }; }
	constexpr Vector2i operator*(int32_t k) const { return { x * k, y * k }; }
	constexpr Vector2i operator/(int32_t k) const { return { x / k, y / k }; }
	constexpr Vector2i operator%(int32_t k) const { return { x % k, y % k }; }
	constexpr Vector2i operator-() const { return { -x, -y }; }
	Vector2i &operator+=(const Vector2i &v) { return *this = *this + v; }
	Vector2i &operator-=(const Vector2i &v) { return *this = *this - v; }
	Vector2i &operator*=(int32_t k) { return *this = *this * k; }
	Vector2i &operator/=(int32_t k) { return *this = *this / k; }

	constexpr bool operator==(const Vector2i &v) const { return x == v.x && y == v.y; }
	constexpr bool operator<(const Vector2i &v) const { return x == v.x ? y < v.y : x < v.x; }
	constexpr bool operator>(const Vector2i &v) const { return v < *this; }
	constexpr bool operator<=(const Vector2i &v) const { return !(v < *this); }
	constexpr bool operator>=(const Vector2i &v) const { return !(*this < v); }

	operator String() const;
	operator Vector2() const;
};

constexpr Vector2i operator*(int32_t k, const Vector2i &v) { return v * k; }

typedef Vector2i Size2i;
typedef Vector2i Point2i;

} // namespace godot
