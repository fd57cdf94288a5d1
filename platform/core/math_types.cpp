#include "core/text.h"

#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/packed_vector3_array.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/rect2i.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/transform3d.hpp>
#include <godot_cpp/variant/vector3i.hpp>

namespace godot {

double Math::_ease(double x, double curve) {
	x = CLAMP(x, 0.0, 1.0);
	if (curve > 0)
		return curve < 1.0 ? 1.0 - std::pow(1.0 - x, 1.0 / curve) : std::pow(x, curve);
	if (curve < 0)
		return x < 0.5 ? std::pow(x * 2.0, -curve) * 0.5 : 1.0 - std::pow(2.0 - x * 2.0, -curve) * 0.5;
	return 0;
}

// ---- vectors and boxes ----

Vector2::operator Vector2i() const { return { int32_t(x), int32_t(y) }; }
Vector2i::operator Vector2() const { return { real_t(x), real_t(y) }; }

static Vector3 any_perpendicular(const Vector3 &v) {
	// the axis that it is least aligned with
	Vector3 axis = std::fabs(v.x) <= std::fabs(v.y) && std::fabs(v.x) <= std::fabs(v.z) ? Vector3(1, 0, 0) : Vector3(0, 1, 0);
	return v.cross(axis).normalized();
}

// Whether a line enters the box within `longest` times `way`, and where. By slabs.
static bool enter_box(const AABB &box, const Vector3 &from, const Vector3 &way, real_t longest, Vector3 *hit, Vector3 *normal) {
	real_t near = 0, far = longest;
	int axis = -1;
	for (int i = 0; i < 3; i++) {
		real_t low = box.position[i], high = low + box.size[i];
		if (way[i] == 0) {
			if (from[i] < low || from[i] > high)
				return false;
			continue;
		}
		real_t enter = (low - from[i]) / way[i], leave = (high - from[i]) / way[i];
		if (enter > leave)
			SWAP(enter, leave);
		if (enter > near) {
			near = enter;
			axis = i;
		}
		far = std::min(far, leave);
		if (near > far)
			return false;
	}
	if (hit)
		*hit = from + way * near;
	if (normal) {
		*normal = Vector3();
		if (axis >= 0)
			(*normal)[axis] = way[axis] > 0 ? -1.0f : 1.0f;
	}
	return true;
}

bool AABB::intersects_segment(const Vector3 &from, const Vector3 &to, Vector3 *hit, Vector3 *normal) const {
	return enter_box(*this, from, to - from, 1.0f, hit, normal);
}

bool AABB::intersects_ray(const Vector3 &from, const Vector3 &direction, Vector3 *hit, Vector3 *normal) const {
	return enter_box(*this, from, direction, std::numeric_limits<real_t>::infinity(), hit, normal);
}

// ---- quaternions ----

Quaternion::Quaternion(const Vector3 &axis, real_t angle) : Quaternion() {
	real_t l = axis.length();
	if (l == 0)
		return;
	Vector3 part = axis * (std::sin(angle * 0.5f) / l);
	*this = Quaternion(part.x, part.y, part.z, std::cos(angle * 0.5f));
}

Quaternion::Quaternion(const Vector3 &from, const Vector3 &to) : Quaternion() {
	Vector3 a = from.normalized(), b = to.normalized();
	if (a == Vector3() || b == Vector3())
		return;
	// in double: near opposite directions 1 + cosine is tiny
	const double cosine = double(a.x) * b.x + double(a.y) * b.y + double(a.z) * b.z;
	const double cx = double(a.y) * b.z - double(a.z) * b.y, cy = double(a.z) * b.x - double(a.x) * b.z, cz = double(a.x) * b.y - double(a.y) * b.x;
	const double length = std::sqrt(cx * cx + cy * cy + cz * cz);
	const double half = std::atan2(length, cosine) * 0.5;
	if (length > 1e-12) {
		const double k = std::sin(half) / length;
		*this = Quaternion(real_t(cx * k), real_t(cy * k), real_t(cz * k), real_t(std::cos(half)));
	} else if (cosine < 0) { // opposite: half a turn about any perpendicular axis
		const Vector3 axis = any_perpendicular(a);
		*this = Quaternion(axis.x, axis.y, axis.z, 0);
	}
}

Quaternion Quaternion::slerp(const Quaternion &to, real_t weight) const {
	return dot(to) < 0 ? slerpni(-to, weight) : slerpni(to, weight);
}

Quaternion Quaternion::slerpni(const Quaternion &to, real_t weight) const {
	real_t cosine = dot(to);
	if (std::fabs(cosine) > 1.0f - real_t(CMP_EPSILON)) // too near each other for the sine to divide by
		return (*this * (1.0f - weight) + to * weight).normalized();
	real_t angle = std::acos(cosine), sine = std::sin(angle);
	return *this * (std::sin((1.0f - weight) * angle) / sine) + to * (std::sin(weight * angle) / sine);
}

Quaternion Quaternion::from_euler(const Vector3 &euler) {
	return Quaternion(Vector3(0, 1, 0), euler.y) * Quaternion(Vector3(1, 0, 0), euler.x) * Quaternion(Vector3(0, 0, 1), euler.z);
}

// ---- basis ----

Basis Basis::inverse() const {
	real_t d = determinant();
	ERR_FAIL_COND_V_MSG(d == 0, Basis(), "A basis that is flat has no inverse.");
	Vector3 a = rows[1].cross(rows[2]) / d, b = rows[2].cross(rows[0]) / d, c = rows[0].cross(rows[1]) / d;
	return Basis(a, b, c);
}

Basis Basis::orthonormalized() const {
	Vector3 x = get_column(0).normalized();
	Vector3 y = get_column(1);
	y = (y - x * x.dot(y)).normalized();
	Vector3 z = get_column(2);
	z = (z - x * x.dot(z) - y * y.dot(z)).normalized();
	return Basis(x, y, z);
}

Basis Basis::without_scale() const {
	Basis b = orthonormalized();
	return b.determinant() < 0 ? b * -1.0f : b;
}

// The three axes of an order, the first turned last; `sign` is 1 when they are in cyclic order (x, y, z, x, …), else -1.
struct EulerAxes {
	int first, second, third;
	real_t sign;
};
static constexpr EulerAxes kEulerAxes[] = {
	{ 0, 1, 2, 1 }, // XYZ
	{ 0, 2, 1, -1 }, // XZY
	{ 1, 0, 2, -1 }, // YXZ
	{ 1, 2, 0, 1 }, // YZX
	{ 2, 0, 1, 1 }, // ZXY
	{ 2, 1, 0, -1 }, // ZYX
};

void Basis::set_euler(const Vector3 &euler, EulerOrder order) {
	if (order == EULER_ORDER_YXZ) { // the order that all nodes use: the same product, written out
		const real_t sx = std::sin(euler.x), cx = std::cos(euler.x);
		const real_t sy = std::sin(euler.y), cy = std::cos(euler.y);
		const real_t sz = std::sin(euler.z), cz = std::cos(euler.z);
		set(cy * cz + sy * sx * sz, sy * sx * cz - cy * sz, sy * cx,
				cx * sz, cx * cz, -sx,
				cy * sx * sz - sy * cz, sy * sz + cy * sx * cz, cy * cx);
		return;
	}
	auto turn = [&euler](int axis) {
		real_t s = std::sin(euler[axis]), c = std::cos(euler[axis]);
		int next = (axis + 1) % 3, last = (axis + 2) % 3;
		Basis b;
		b.rows[next][next] = b.rows[last][last] = c;
		b.rows[last][next] = s;
		b.rows[next][last] = -s;
		return b;
	};
	const EulerAxes &axes = kEulerAxes[order];
	*this = turn(axes.first) * turn(axes.second) * turn(axes.third);
}

Vector3 Basis::get_euler(EulerOrder order) const {
	const auto [i, j, k, sign] = kEulerAxes[order];
	const real_t sine = sign * rows[i][k];
	Vector3 euler;
	if (rows[i][j] == 0 && rows[j][i] == 0 && rows[k][j] == 0 && rows[j][k] == 0 && rows[j][j] == 1) {
		// a turn about the second axis alone keeps its full range
		euler[j] = std::atan2(sine, rows[i][i]);
	} else if (std::fabs(sine) < 1.0f - real_t(CMP_EPSILON)) {
		euler[i] = std::atan2(-sign * rows[j][k], rows[k][k]);
		euler[j] = std::asin(sine);
		euler[k] = std::atan2(-sign * rows[i][j], rows[i][i]);
	} else { // the first and third axis coincide: all of the turn goes to the first
		euler[i] = std::atan2(sign * rows[k][j], rows[j][j]);
		euler[j] = std::copysign(real_t(Math_PI * 0.5), sine);
	}
	return euler;
}

void Basis::set_quaternion(const Quaternion &q) {
	real_t s = 2.0f / q.length_squared();
	real_t xs = q.x * s, ys = q.y * s, zs = q.z * s;
	real_t wx = q.w * xs, wy = q.w * ys, wz = q.w * zs;
	real_t xx = q.x * xs, xy = q.x * ys, xz = q.x * zs;
	real_t yy = q.y * ys, yz = q.y * zs, zz = q.z * zs;
	set(1.0f - (yy + zz), xy - wz, xz + wy,
			xy + wz, 1.0f - (xx + zz), yz - wx,
			xz - wy, yz + wx, 1.0f - (xx + yy));
}

Quaternion Basis::get_quaternion() const {
	ERR_FAIL_COND_V_MSG(!is_rotation(), Quaternion(), "Only a basis without scale is a Quaternion: use get_rotation_quaternion().");
	real_t trace = rows[0].x + rows[1].y + rows[2].z;
	if (trace > 0) {
		real_t s = std::sqrt(trace + 1.0f), k = 0.5f / s;
		return { (rows[2].y - rows[1].z) * k, (rows[0].z - rows[2].x) * k, (rows[1].x - rows[0].y) * k, s * 0.5f };
	}
	// the largest part is worked out first, the others from it
	int i = get_main_diagonal().max_axis_index(), j = (i + 1) % 3, k = (i + 2) % 3;
	real_t s = std::sqrt(rows[i][i] - rows[j][j] - rows[k][k] + 1.0f);
	Quaternion q;
	q[i] = s * 0.5f;
	s = 0.5f / s;
	q[j] = (rows[j][i] + rows[i][j]) * s;
	q[k] = (rows[k][i] + rows[i][k]) * s;
	q.w = (rows[k][j] - rows[j][k]) * s;
	return q;
}

void Basis::set_axis_angle(const Vector3 &axis, real_t angle) {
	ERR_FAIL_COND_MSG(!axis.is_normalized(), "The axis of a turn must be normalized.");
	real_t s = std::sin(angle), c = std::cos(angle), t = 1.0f - c;
	set(c + axis.x * axis.x * t, axis.x * axis.y * t - axis.z * s, axis.x * axis.z * t + axis.y * s,
			axis.x * axis.y * t + axis.z * s, c + axis.y * axis.y * t, axis.y * axis.z * t - axis.x * s,
			axis.x * axis.z * t - axis.y * s, axis.y * axis.z * t + axis.x * s, c + axis.z * axis.z * t);
}

Basis Basis::looking_at(const Vector3 &target, const Vector3 &up, bool use_model_front) {
	ERR_FAIL_COND_V_MSG(target.is_zero_approx(), Basis(), "There is no looking at the own place.");
	ERR_FAIL_COND_V_MSG(up.is_zero_approx(), Basis(), "The up direction can't be zero.");
	Vector3 z = use_model_front ? target.normalized() : -target.normalized();
	Vector3 x = up.cross(z);
	if (x.is_zero_approx()) {
		WARN_PRINT("Looking along the up direction: the turn about the line of sight is arbitrary.");
		x = any_perpendicular(up);
	}
	x.normalize();
	return Basis(x, z.cross(x), z);
}

Basis Basis::slerp(const Basis &to, real_t weight) const {
	Basis b(get_quaternion().slerp(to.get_quaternion(), weight));
	for (int i = 0; i < 3; i++)
		b.rows[i] *= Math::lerp(rows[i].length(), to.rows[i].length(), weight);
	return b;
}

static bool nearly(real_t a, real_t b) {
	return std::fabs(a - b) < real_t(UNIT_EPSILON);
}

bool Basis::is_orthogonal() const {
	Vector3 x = get_column(0), y = get_column(1), z = get_column(2);
	return nearly(x.dot(y), 0) && nearly(y.dot(z), 0) && nearly(z.dot(x), 0);
}

bool Basis::is_conformal() const {
	Vector3 x = get_column(0), y = get_column(1), z = get_column(2);
	return is_orthogonal() && nearly(x.length_squared(), y.length_squared()) && nearly(x.length_squared(), z.length_squared());
}

bool Basis::is_rotation() const {
	return is_orthonormal() && determinant() > 0;
}

bool Basis::is_orthonormal() const {
	return is_conformal() && nearly(get_column(0).length_squared(), 1);
}

// ---- transforms ----

Transform3D Transform3D::interpolate_with(const Transform3D &to, real_t weight) const {
	Transform3D between;
	between.basis.set_quaternion_scale(
			basis.get_rotation_quaternion().slerp(to.basis.get_rotation_quaternion(), weight).normalized(),
			basis.get_scale().lerp(to.basis.get_scale(), weight));
	between.origin = origin.lerp(to.origin, weight);
	return between;
}

AABB Transform3D::xform(const AABB &box) const {
	Vector3 low = origin, high = origin;
	for (int row = 0; row < 3; row++)
		for (int i = 0; i < 3; i++) {
			real_t a = basis.rows[row][i] * box.position[i];
			real_t b = basis.rows[row][i] * (box.position[i] + box.size[i]);
			low[row] += std::min(a, b);
			high[row] += std::max(a, b);
		}
	return { low, high - low };
}

Plane Transform3D::xform(const Plane &plane) const {
	Vector3 normal = basis.inverse().xform_inv(plane.normal).normalized();
	return { normal, xform(plane.get_center()) };
}

// ---- colours ----

static constexpr struct {
	const char *name;
	uint32_t rgba;
} kNamedColors[] = {
	{ "black", 0x000000ff }, { "blue", 0x0000ffff }, { "brown", 0xa52a2aff }, { "cyan", 0x00ffffff },
	{ "dark_gray", 0xa9a9a9ff }, { "gold", 0xffd700ff }, { "gray", 0xbebebeff }, { "green", 0x00ff00ff },
	{ "light_gray", 0xd3d3d3ff }, { "magenta", 0xff00ffff }, { "orange", 0xffa500ff }, { "pink", 0xffc0cbff },
	{ "purple", 0xa020f0ff }, { "red", 0xff0000ff }, { "transparent", 0xffffff00 }, { "white", 0xffffffff },
	{ "yellow", 0xffff00ff },
};

// RGB, RGBA, RRGGBB or RRGGBBAA
static bool read_html(std::u32string_view code, Color &color) {
	if (code.starts_with(U'#'))
		code.remove_prefix(1);
	const size_t digits = code.size() <= 4 ? 1 : 2;
	const size_t channels = code.size() / digits;
	if (code.size() % digits != 0 || (channels != 3 && channels != 4))
		return false;
	for (size_t i = 0; i < channels; i++) {
		int high = hex_digit(code[i * digits]), low = hex_digit(code[i * digits + digits - 1]);
		if (high < 0 || low < 0)
			return false;
		color[int(i)] = float(high * 16 + low) / 255.0f;
	}
	return true;
}

Color::Color(const String &code) : Color() {
	if (!read_html(code.view(), *this))
		*this = named(code);
}
Color::Color(const String &code, float p_a) : Color(code) { a = p_a; }
Color::Color(const char *code) : Color(String(code)) {}
Color::Color(const char *code, float p_a) : Color(String(code), p_a) {}

Color Color::html(const String &rgba) {
	Color color;
	ERR_FAIL_COND_V_MSG(!read_html(rgba.view(), color), Color(), "Not a colour code: \"" + rgba + "\".");
	return color;
}

bool Color::html_is_valid(const String &rgba) {
	Color color;
	return read_html(rgba.view(), color);
}

Color Color::named(const String &name) {
	Color color = from_string(name, Color(-1, -1, -1, -1));
	ERR_FAIL_COND_V_MSG(color.a < 0, Color(), "Not a colour's name: \"" + name + "\".");
	return color;
}

Color Color::from_string(const String &text, const Color &otherwise) {
	Color color;
	if (read_html(text.view(), color))
		return color;
	String plain = text.to_lower().replace(" ", "_");
	for (const auto &known : kNamedColors)
		if (plain == known.name)
			return hex(known.rgba);
	return otherwise;
}

Color Color::from_hsv(float h, float s, float v, float alpha) {
	float sector = Math::fposmod(h, 1.0f) * 6.0f;
	auto channel = [&](float shift) {
		float k = std::fmod(shift + sector, 6.0f);
		return v - v * s * std::clamp(std::min(k, 4.0f - k), 0.0f, 1.0f);
	};
	return { channel(5), channel(3), channel(1), alpha };
}

float Color::get_h() const {
	float high = std::max({ r, g, b }), span = high - std::min({ r, g, b });
	if (span == 0)
		return 0;
	float sector = r == high ? (g - b) / span : g == high ? 2.0f + (b - r) / span : 4.0f + (r - g) / span;
	return Math::fposmod(sector / 6.0f, 1.0f);
}

String Color::to_html(bool alpha) const {
	char text[9];
	snprintf(text, sizeof(text), "%08x", to_rgba32());
	return String(text).left(alpha ? 8 : 6);
}

} // namespace godot
