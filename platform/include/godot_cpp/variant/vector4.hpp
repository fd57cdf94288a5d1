#pragma once

#include <godot_cpp/core/math.hpp>

namespace godot {

class String;

struct Vector4 {
	union {
		struct {
			real_t x;
			real_t y;
			real_t z;
			real_t w;
		};
		real_t components[4];
	};

	constexpr Vector4() : x(0), y(0), z(0), w(0) {}
	constexpr Vector4(real_t p_x, real_t p_y, real_t p_z, real_t p_w) : x(p_x), y(p_y), z(p_z), w(p_w) {}

	real_t &operator[](int i) { return components[i]; }
	const real_t &operator[](int i) const { return components[i]; }

	constexpr real_t dot(const Vector4 &v) const { return x * v.x + y * v.y + z * v.z + w * v.w; }
	constexpr real_t length_squared() const { return dot(*this); }
	real_t length() const { return std::sqrt(length_squared()); }
	Vector4 normalized() const {
		real_t l = length();
		return l != 0 ? *this / l : Vector4();
	}
	constexpr Vector4 lerp(const Vector4 &to, real_t weight) const { return *this + (to - *this) * weight; }
	bool is_equal_approx(const Vector4 &v) const {
		return Math::is_equal_approx(x, v.x) && Math::is_equal_approx(y, v.y) && Math::is_equal_approx(z, v.z) && Math::is_equal_approx(w, v.w);
	}
	bool is_finite() const { return std::isfinite(x) && std::isfinite(y) && std::isfinite(z) && std::isfinite(w); }

	constexpr Vector4 operator+(const Vector4 &v) const { return { x + v.x, y + v.y, z + v.z, w + v.w }; }
	constexpr Vector4 operator-(const Vector4 &v) const { return { x - v.x, y - v.y, z - v.z, w - v.w }; }
	constexpr Vector4 operator*(const Vector4 &v) const { return { x * v.x, y * v.y, z * v.z, w * v.w }; }
	constexpr Vector4 operator*(real_t k) const { return { x * k, y * k, z * k, w * k }; }
	constexpr Vector4 operator/(real_t k) const { return { x / k, y / k, z / k, w / k }; }
	constexpr Vector4 operator-() const { return { -x, -y, -z, -w }; }
	constexpr Vector4 &operator+=(const Vector4 &v) { return *this = *this + v; }
	constexpr Vector4 &operator-=(const Vector4 &v) { return *this = *this - v; }
	constexpr Vector4 &operator*=(real_t k) { return *this = *this * k; }
	constexpr bool operator==(const Vector4 &v) const { return x == v.x && y == v.y && z == v.z && w == v.w; }

	operator String() const;
};

constexpr Vector4 operator*(float k, const Vector4 &v) { return v * k; }

} // namespace godot
