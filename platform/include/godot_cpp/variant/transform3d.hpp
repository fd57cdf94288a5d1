#pragma once

#include <godot_cpp/variant/aabb.hpp>
#include <godot_cpp/variant/basis.hpp>
#include <godot_cpp/variant/plane.hpp>

namespace godot {

class PackedVector3Array;

struct Transform3D {
	Basis basis;
	Vector3 origin;

	RUNTIME_CONSTEXPR Transform3D() {}
	RUNTIME_CONSTEXPR Transform3D(const Basis &p_basis, const Vector3 &p_origin = Vector3()) : basis(p_basis), origin(p_origin) {}
	RUNTIME_CONSTEXPR Transform3D(const Vector3 &x_axis, const Vector3 &y_axis, const Vector3 &z_axis, const Vector3 &p_origin) :
			basis(x_axis, y_axis, z_axis), origin(p_origin) {}
	RUNTIME_CONSTEXPR Transform3D(real_t xx, real_t xy, real_t xz, real_t yx, real_t yy, real_t yz, real_t zx, real_t zy, real_t zz, real_t ox, real_t oy, real_t oz) :
			basis(xx, xy, xz, yx, yy, yz, zx, zy, zz), origin(ox, oy, oz) {}

	// right only for a basis of pure rotation
	RUNTIME_CONSTEXPR Transform3D inverse() const {
		Basis back = basis.transposed();
		return { back, back.xform(-origin) };
	}
	Transform3D affine_inverse() const {
		Basis back = basis.inverse();
		return { back, back.xform(-origin) };
	}
	Transform3D orthonormalized() const { return { basis.orthonormalized(), origin }; }

	// the origin as well
	RUNTIME_CONSTEXPR Transform3D scaled(const Vector3 &by) const { return { basis.scaled(by), origin * by }; }

	RUNTIME_CONSTEXPR Transform3D translated(const Vector3 &by) const { return { basis, origin + by }; }
	RUNTIME_CONSTEXPR Transform3D translated_local(const Vector3 &by) const { return { basis, origin + basis.xform(by) }; }

	Transform3D looking_at(const Vector3 &target, const Vector3 &up = Vector3(0, 1, 0)) const {
		return { Basis::looking_at(target - origin, up), origin };
	}
	void set_look_at(const Vector3 &eye, const Vector3 &target, const Vector3 &up = Vector3(0, 1, 0)) {
		basis = Basis::looking_at(target - eye, up);
		origin = eye;
	}
	// rotation slerped, origin and scale lerped
	Transform3D interpolate_with(const Transform3D &to, real_t weight) const;

	RUNTIME_CONSTEXPR Vector3 xform(const Vector3 &v) const { return basis.xform(v) + origin; }
	RUNTIME_CONSTEXPR Vector3 xform_inv(const Vector3 &v) const { return basis.xform_inv(v - origin); }
	AABB xform(const AABB &box) const;
	Plane xform(const Plane &plane) const;
	RUNTIME_ONLY RUNTIME_CONSTEXPR Vector3 operator*(const Vector3 &v) const { return xform(v); }
	RUNTIME_ONLY AABB operator*(const AABB &box) const { return xform(box); }
	RUNTIME_ONLY Plane operator*(const Plane &plane) const { return xform(plane); }
	RUNTIME_CONSTEXPR Transform3D operator*(const Transform3D &t) const { return { basis * t.basis, xform(t.origin) }; }

	bool is_equal_approx(const Transform3D &t) const { return basis.is_equal_approx(t.basis) && origin.is_equal_approx(t.origin); }
	RUNTIME_CONSTEXPR bool operator==(const Transform3D &t) const { return basis == t.basis && origin == t.origin; }

	operator String() const;
};

} // namespace godot
