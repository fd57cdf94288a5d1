#pragma once

#include <godot_cpp/core/math.hpp>

namespace godot {

class String;

struct Vector3i {
	enum Axis {
		AXIS_X,
		AXIS_Y,
		AXIS_Z,
	};

	union {
		struct {
			int32_t x;
			int32_t y;
			int32_t z;
		};
		int32_t coord[3];
	};

	RUNTIME_CONSTEXPR Vector3i() : x(0), y(0), z(0) {}
	RUNTIME_CONSTEXPR Vector3i(int32_t p_x, int32_t p_y, int32_t p_z) : x(p_x), y(p_y), z(p_z) {}

	int32_t &operator[](int i) { return coord[i]; }
	const int32_t &operator[](int i) const { return coord[i]; }

	RUNTIME_CONSTEXPR Vector3i operator+(const Vector3i &v) const { return { x + v.x, y + v.y, z + v.z }; }
	RUNTIME_CONSTEXPR Vector3i operator-(const Vector3i &v) const { return { x - v.x, y - v.y, z - v.z }; }
	RUNTIME_CONSTEXPR Vector3i operator*(const Vector3i &v) const { return { x * v.x, y * v.y, z * v.z }; }
	RUNTIME_CONSTEXPR Vector3i operator/(const Vector3i &v) const { return { x / v.x, y / v.y, z / v.z }; }
	RUNTIME_CONSTEXPR Vector3i operator*(int32_t k) const { return { x * k, y * k, z * k }; }
	RUNTIME_CONSTEXPR Vector3i operator/(int32_t k) const { return { x / k, y / k, z / k }; }
	RUNTIME_CONSTEXPR Vector3i operator-() const { return { -x, -y, -z }; }

	RUNTIME_CONSTEXPR bool operator==(const Vector3i &v) const { return x == v.x && y == v.y && z == v.z; }
	RUNTIME_CONSTEXPR bool operator<(const Vector3i &v) const { return x != v.x ? x < v.x : y != v.y ? y < v.y : z < v.z; }
	RUNTIME_CONSTEXPR bool operator>(const Vector3i &v) const { return v < *this; }
	RUNTIME_CONSTEXPR bool operator<=(const Vector3i &v) const { return !(v < *this); }
	RUNTIME_CONSTEXPR bool operator>=(const Vector3i &v) const { return !(*this < v); }

	operator String() const;
};

RUNTIME_CONSTEXPR Vector3i operator*(int32_t k, const Vector3i &v) { return v * k; }

} // namespace godot
