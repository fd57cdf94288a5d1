#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/variant/quaternion.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

// A 3x3 matrix kept by rows: basis[0] is a row, the x axis is get_column(0).
struct Basis {
	Vector3 rows[3] = { { 1, 0, 0 }, { 0, 1, 0 }, { 0, 0, 1 } };

	RUNTIME_CONSTEXPR Basis() {}
	RUNTIME_CONSTEXPR Basis(real_t xx, real_t xy, real_t xz, real_t yx, real_t yy, real_t yz, real_t zx, real_t zy, real_t zz) :
			rows{ { xx, xy, xz }, { yx, yy, yz }, { zx, zy, zz } } {}
	RUNTIME_CONSTEXPR Basis(const Vector3 &x_axis, const Vector3 &y_axis, const Vector3 &z_axis) :
			rows{ { x_axis.x, y_axis.x, z_axis.x }, { x_axis.y, y_axis.y, z_axis.y }, { x_axis.z, y_axis.z, z_axis.z } } {}
	Basis(const Vector3 &axis, real_t angle) { set_axis_angle(axis, angle); }
	Basis(const Vector3 &axis, real_t angle, const Vector3 &scale) {
		set_axis_angle(axis, angle);
		scale_local(scale);
	}
	Basis(const Quaternion &quaternion) { set_quaternion(quaternion); }
	Basis(const Quaternion &quaternion, const Vector3 &scale) {
		set_quaternion(quaternion);
		scale_local(scale);
	}

	Vector3 &operator[](int row) { return rows[row]; }
	const Vector3 &operator[](int row) const { return rows[row]; }
	Vector3 get_column(int i) const { return { rows[0][i], rows[1][i], rows[2][i] }; }
	void set(real_t xx, real_t xy, real_t xz, real_t yx, real_t yy, real_t yz, real_t zx, real_t zy, real_t zz) {
		*this = Basis(xx, xy, xz, yx, yy, yz, zx, zy, zz);
	}
	Vector3 get_main_diagonal() const { return { rows[0].x, rows[1].y, rows[2].z }; }

	RUNTIME_CONSTEXPR real_t determinant() const { return rows[0].dot(rows[1].cross(rows[2])); }
	RUNTIME_CONSTEXPR Basis transposed() const { return Basis(rows[0], rows[1], rows[2]); }
	Basis inverse() const;
	Basis orthonormalized() const;

	// a turn about the parent's axes
	Basis rotated(const Vector3 &axis, real_t angle) const { return Basis(axis, angle) * *this; }

	Vector3 get_euler(EulerOrder order = EULER_ORDER_YXZ) const;
	void set_euler(const Vector3 &euler, EulerOrder order = EULER_ORDER_YXZ);
	static Basis from_euler(const Vector3 &euler, EulerOrder order = EULER_ORDER_YXZ) {
		Basis b;
		b.set_euler(euler, order);
		return b;
	}
	Vector3 get_euler_normalized(EulerOrder order = EULER_ORDER_YXZ) const { return without_scale().get_euler(order); }
	Quaternion get_quaternion() const;
	void set_quaternion(const Quaternion &q);
	Quaternion get_rotation_quaternion() const { return without_scale().get_quaternion(); }
	void set_axis_angle(const Vector3 &axis, real_t angle);
	void set_euler_scale(const Vector3 &euler, const Vector3 &scale, EulerOrder order = EULER_ORDER_YXZ) {
		set_euler(euler, order);
		scale_local(scale);
	}
	void set_quaternion_scale(const Quaternion &q, const Vector3 &scale) {
		set_quaternion(q);
		scale_local(scale);
	}

	// along the parent's axes
	RUNTIME_CONSTEXPR Basis scaled(const Vector3 &by) const {
		Basis b = *this;
		b.rows[0] *= by.x;
		b.rows[1] *= by.y;
		b.rows[2] *= by.z;
		return b;
	}
	// along its own axes
	RUNTIME_CONSTEXPR Basis scaled_local(const Vector3 &by) const {
		Basis b = *this;
		b.rows[0] *= by;
		b.rows[1] *= by;
		b.rows[2] *= by;
		return b;
	}
	void scale_local(const Vector3 &by) { *this = scaled_local(by); }
	static RUNTIME_CONSTEXPR Basis from_scale(const Vector3 &scale) { return { scale.x, 0, 0, 0, scale.y, 0, 0, 0, scale.z }; }
	// lengths of the axes; all negative when the basis mirrors
	Vector3 get_scale() const { return get_scale_abs() * (determinant() < 0 ? -1.0f : 1.0f); }
	Vector3 get_scale_abs() const { return { get_column(0).length(), get_column(1).length(), get_column(2).length() }; }

	// puts local -Z along the target (+Z with use_model_front)
	static Basis looking_at(const Vector3 &target, const Vector3 &up = Vector3(0, 1, 0), bool use_model_front = false);
	Basis slerp(const Basis &to, real_t weight) const;

	RUNTIME_CONSTEXPR Vector3 xform(const Vector3 &v) const { return { rows[0].dot(v), rows[1].dot(v), rows[2].dot(v) }; }
	RUNTIME_CONSTEXPR Vector3 xform_inv(const Vector3 &v) const { return rows[0] * v.x + rows[1] * v.y + rows[2] * v.z; }
	RUNTIME_ONLY RUNTIME_CONSTEXPR Vector3 operator*(const Vector3 &v) const { return xform(v); }
	RUNTIME_CONSTEXPR Basis operator*(const Basis &b) const {
		Basis product;
		for (int i = 0; i < 3; ++i)
			product.rows[i] = b.rows[0] * rows[i].x + b.rows[1] * rows[i].y + b.rows[2] * rows[i].z;
		return product;
	}
	RUNTIME_CONSTEXPR Basis operator*(real_t k) const { return scaled(Vector3(k, k, k)); }
	Basis operator+(const Basis &b) const {
		Basis sum;
		for (int i = 0; i < 3; ++i)
			sum.rows[i] = rows[i] + b.rows[i];
		return sum;
	}
	Basis operator-(const Basis &b) const { return *this + b * -1.0f; }

	bool is_orthogonal() const;
	RUNTIME_ONLY bool is_orthonormal() const;
	RUNTIME_ONLY bool is_conformal() const;
	bool is_rotation() const;
	bool is_equal_approx(const Basis &b) const {
		return rows[0].is_equal_approx(b.rows[0]) && rows[1].is_equal_approx(b.rows[1]) && rows[2].is_equal_approx(b.rows[2]);
	}
	RUNTIME_CONSTEXPR bool operator==(const Basis &b) const { return rows[0] == b.rows[0] && rows[1] == b.rows[1] && rows[2] == b.rows[2]; }

	operator String() const;

private:
	// the pure rotation in a scaled or mirrored basis
	Basis without_scale() const;
};

} // namespace godot
