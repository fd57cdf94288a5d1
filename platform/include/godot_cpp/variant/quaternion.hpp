#pragma once

#include <godot_cpp/variant/vector3.hpp>

namespace godot {

struct Quaternion {
	union {
		struct {
			real_t x;
			real_t y;
			real_t z;
			real_t w;
		};
		real_t components[4];
	};

	RUNTIME_CONSTEXPR Quaternion() : x(0), y(0), z(0), w(1) {}
	RUNTIME_CONSTEXPR Quaternion(real_t p_x, real_t p_y, real_t p_z, real_t p_w) : x(p_x), y(p_y), z(p_z), w(p_w) {}
	Quaternion(const Vector3 &axis, real_t angle);
	// the shortest turn that takes one direction to the other
	Quaternion(const Vector3 &from, const Vector3 &to);

	real_t &operator[](int i) { return components[i]; }
	const real_t &operator[](int i) const { return components[i]; }

	RUNTIME_CONSTEXPR real_t dot(const Quaternion &q) const { return x * q.x + y * q.y + z * q.z + w * q.w; }
	RUNTIME_CONSTEXPR real_t length_squared() const { return dot(*this); }
	real_t length() const { return std::sqrt(length_squared()); }
	Quaternion normalized() const { return *this / length(); }
	bool is_normalized() const { return Math::is_equal_approx(length_squared(), real_t(1), real_t(UNIT_EPSILON)); }
	Quaternion slerp(const Quaternion &to, real_t weight) const;
	Quaternion slerpni(const Quaternion &to, real_t weight) const;

	static Quaternion from_euler(const Vector3 &euler);

	RUNTIME_CONSTEXPR Vector3 xform(const Vector3 &v) const {
		Vector3 u(x, y, z);
		Vector3 uv = u.cross(v);
		return v + (uv * w + u.cross(uv)) * 2.0f;
	}

	RUNTIME_CONSTEXPR Quaternion operator*(const Quaternion &q) const {
		return { w * q.x + x * q.w + y * q.z - z * q.y,
			w * q.y + y * q.w + z * q.x - x * q.z,
			w * q.z + z * q.w + x * q.y - y * q.x,
			w * q.w - x * q.x - y * q.y - z * q.z };
	}
	RUNTIME_ONLY RUNTIME_CONSTEXPR Vector3 operator*(const Vector3 &v) const { return xform(v); }
	RUNTIME_CONSTEXPR Quaternion operator+(const Quaternion &q) const { return { x + q.x, y + q.y, z + q.z, w + q.w }; }
	RUNTIME_CONSTEXPR Quaternion operator-(const Quaternion &q) const { return { x - q.x, y - q.y, z - q.z, w - q.w }; }
	RUNTIME_CONSTEXPR Quaternion operator*(real_t k) const { return { x * k, y * k, z * k, w * k }; }
	RUNTIME_CONSTEXPR Quaternion operator/(real_t k) const { return { x / k, y / k, z / k, w / k }; }
	RUNTIME_CONSTEXPR Quaternion operator-() const { return { -x, -y, -z, -w }; }
	RUNTIME_CONSTEXPR void operator*=(const Quaternion &q) { *this = *this * q; }

	RUNTIME_CONSTEXPR bool operator==(const Quaternion &q) const { return x == q.x && y == q.y && z == q.z && w == q.w; }

	operator String() const;
};

} // namespace godot
