#pragma once

#include <godot_cpp/core/math.hpp>

namespace godot {

class String;
struct Vector3;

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

	constexpr Vector3i() : x(0), y(0), z(0) {}
	constexpr Vector3i(int32_t p_x, int32_t p_y, int32_t p_z) : x(p_x), y(p_y), z(p_z) {}

	int32_t &operator[](int i) { return coord[i]; }
	const int32_t &operator[](int i) const { return coord[i]; }

	Vector3i min(const Vector3i &v) const { return { std::min(x, v.x), std::min(y, v.y), std::min(z, v.z) }; }
	Vector3i max(const Vector3i &v) const { return { std::max(x, v.x), std::max(y, v.y), std::max(z, v.z) }; }
	Vector3i clamp(const Vector3i &low, const Vector3i &high) const {
		return { CLAMP(x, low.x, high.x), CLAMP(y, low.y, high.y), CLAMP(z, low.z, high.z) };
	}
	Vector3i abs() const { return { std::abs(x), std::abs(y), std::abs(z) }; }
	Vector3i sign() const { return { SIGN(x), SIGN(y), SIGN(z) }; }
	int64_t length_squared() const { return int64_t(x) * x + int64_t(y) * y + int64_t(z) * z; }
	double length() const { return std::sqrt(double(length_squared())); }

	constexpr Vector3i operator+(const Vector3i &v) const { return { x + v.x, y + v.y, z + v.z }; }
	constexpr Vector3i operator-(const Vector3i &v) const { return { x - v.x, y - v.y, z - v.z }; }
	constexpr Vector3i operator*(const Vector3i &v) const { return { x * v.x, y * v.y, z * v.z }; }
	constexpr Vector3i operator/(const Vector3i &v) const { return { x / v.x, y / v.y, z / v.z }; }
	constexpr Vector3i operator*(int32_t k) const { return { x * k, y * k, z * k }; }
	constexpr Vector3i operator/(int32_t k) const { return { x / k, y / k, z / k }; }
	constexpr Vector3i operator-() const { return { -x, -y, -z }; }
	Vector3i &operator+=(const Vector3i &v) { return *this = *this + v; }
	Vector3i &operator-=(const Vector3i &v) { return *this = *this - v; }
	Vector3i &operator*=(int32_t k) { return *this = *this * k; }
	Vector3i &operator/=(int32_t k) { return *this = *this / k; }

	constexpr bool operator==(const Vector3i &v) const { return x == v.x && y == v.y && z == v.z; }
	constexpr bool operator<(const Vector3i &v) const { return x != v.x ? x < v.x : y != v.y ? y < v.y : z < v.z; }
	constexpr bool operator>(const Vector3i &v) const { return v < *this; }
	constexpr bool operator<=(const Vector3i &v) const { return !(v < *this); }
	constexpr bool operator>=(const Vector3i &v) const { return !(*this < v); }

	operator String() const;
	operator Vector3() const;
};

constexpr Vector3i operator*(int32_t k, const Vector3i &v) { return v * k; }

} // namespace godot
