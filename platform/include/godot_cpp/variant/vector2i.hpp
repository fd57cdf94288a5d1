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

	RUNTIME_CONSTEXPR Vector2i() : x(0), y(0) {}
	RUNTIME_CONSTEXPR Vector2i(int32_t p_x, int32_t p_y) : x(p_x), y(p_y) {}

	int32_t &operator[](int i) { return coord[i]; }
	const int32_t &operator[](int i) const { return coord[i]; }

	Vector2i min(const Vector2i &v) const { return { std::min(x, v.x), std::min(y, v.y) }; }
	Vector2i max(const Vector2i &v) const { return { std::max(x, v.x), std::max(y, v.y) }; }

	RUNTIME_CONSTEXPR Vector2i operator+(const Vector2i &v) const { return { x + v.x, y + v.y }; }
	RUNTIME_CONSTEXPR Vector2i operator-(const Vector2i &v) const { return { x - v.x, y - v.y }; }
	RUNTIME_CONSTEXPR Vector2i operator*(const Vector2i &v) const { return { x * v.x, y * v.y }; }
	RUNTIME_CONSTEXPR Vector2i operator/(const Vector2i &v) const { return { x / v.x, y / v.y }; }
	RUNTIME_CONSTEXPR Vector2i operator%(const Vector2i &v) const { return { x % v.x, y % v.y }; }
	RUNTIME_CONSTEXPR Vector2i operator*(int32_t k) const { return { x * k, y * k }; }
	RUNTIME_CONSTEXPR Vector2i operator/(int32_t k) const { return { x / k, y / k }; }
	RUNTIME_CONSTEXPR Vector2i operator%(int32_t k) const { return { x % k, y % k }; }
	RUNTIME_CONSTEXPR Vector2i operator-() const { return { -x, -y }; }

	RUNTIME_CONSTEXPR bool operator==(const Vector2i &v) const { return x == v.x && y == v.y; }
	RUNTIME_CONSTEXPR bool operator<(const Vector2i &v) const { return x == v.x ? y < v.y : x < v.x; }
	RUNTIME_CONSTEXPR bool operator>(const Vector2i &v) const { return v < *this; }
	RUNTIME_CONSTEXPR bool operator<=(const Vector2i &v) const { return !(v < *this); }
	RUNTIME_CONSTEXPR bool operator>=(const Vector2i &v) const { return !(*this < v); }

	operator String() const;
	operator Vector2() const;
};

RUNTIME_CONSTEXPR Vector2i operator*(int32_t k, const Vector2i &v) { return v * k; }

typedef Vector2i Size2i;
typedef Vector2i Point2i;

} // namespace godot
