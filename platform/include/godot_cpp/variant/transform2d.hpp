#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/vector2.hpp>

namespace godot {

// columns: x axis, y axis, origin
struct Transform2D {
	Vector2 columns[3] = { { 1, 0 }, { 0, 1 }, { 0, 0 } };

	RUNTIME_CONSTEXPR Transform2D() {}
	RUNTIME_CONSTEXPR Transform2D(real_t xx, real_t xy, real_t yx, real_t yy, real_t ox, real_t oy) : columns{ { xx, xy }, { yx, yy }, { ox, oy } } {}
	RUNTIME_CONSTEXPR Transform2D(const Vector2 &x_axis, const Vector2 &y_axis, const Vector2 &origin) : columns{ x_axis, y_axis, origin } {}
	Transform2D(real_t rotation, const Size2 &scale, real_t skew, const Vector2 &position) :
			columns{ Vector2::from_angle(rotation) * scale.x, Vector2(-std::sin(rotation + skew), std::cos(rotation + skew)) * scale.y, position } {}

	Vector2 &operator[](int i) { return columns[i]; }
	const Vector2 &operator[](int i) const { return columns[i]; }
	const Vector2 &get_origin() const { return columns[2]; }
	void set_origin(const Vector2 &to) { columns[2] = to; }
	Size2 get_scale() const { return { columns[0].length(), columns[0].cross(columns[1]) < 0 ? -columns[1].length() : columns[1].length() }; }
	RUNTIME_ONLY RUNTIME_CONSTEXPR real_t determinant() const { return columns[0].cross(columns[1]); }

	RUNTIME_CONSTEXPR Vector2 basis_xform(const Vector2 &v) const { return columns[0] * v.x + columns[1] * v.y; }
	RUNTIME_CONSTEXPR Vector2 xform(const Vector2 &v) const { return basis_xform(v) + columns[2]; }
	Rect2 xform(const Rect2 &r) const {
		Rect2 box(xform(r.position), Size2());
		box.expand_to(xform(r.position + Vector2(r.size.x, 0)));
		box.expand_to(xform(r.position + Vector2(0, r.size.y)));
		box.expand_to(xform(r.get_end()));
		return box;
	}

	Transform2D affine_inverse() const {
		real_t k = 1.0f / columns[0].cross(columns[1]);
		Transform2D back(columns[1].y * k, -columns[0].y * k, -columns[1].x * k, columns[0].x * k, 0, 0);
		back.columns[2] = back.basis_xform(-columns[2]);
		return back;
	}
	RUNTIME_CONSTEXPR Transform2D translated_local(const Vector2 &by) const { return { columns[0], columns[1], xform(by) }; }
	RUNTIME_CONSTEXPR Transform2D scaled(const Size2 &by) const { return { columns[0] * by, columns[1] * by, columns[2] * by }; }

	RUNTIME_ONLY RUNTIME_CONSTEXPR Vector2 operator*(const Vector2 &v) const { return xform(v); }
	RUNTIME_ONLY Rect2 operator*(const Rect2 &r) const { return xform(r); }
	RUNTIME_CONSTEXPR Transform2D operator*(const Transform2D &t) const {
		return { basis_xform(t.columns[0]), basis_xform(t.columns[1]), xform(t.columns[2]) };
	}

	RUNTIME_CONSTEXPR bool operator==(const Transform2D &t) const { return columns[0] == t.columns[0] && columns[1] == t.columns[1] && columns[2] == t.columns[2]; }

	operator String() const;
};

} // namespace godot
