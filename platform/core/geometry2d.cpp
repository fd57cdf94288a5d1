#include <godot_cpp/classes/geometry2d.hpp>

#include <vector>

namespace godot {

ENGINE_CLASS_IMPL(Geometry2D)

void Geometry2D::_bind_methods() {
	ClassDB::bind_method(D_METHOD("triangulate_polygon", "polygon"), &Geometry2D::triangulate_polygon);
}

Geometry2D *Geometry2D::get_singleton() {
	static Geometry2D *singleton = memnew(Geometry2D);
	return singleton;
}

// twice the area of a triangle, positive when it turns from x to y
static double turn(const Vector2 &a, const Vector2 &b, const Vector2 &c) {
	return (double(b.x) - a.x) * (double(c.y) - a.y) - (double(b.y) - a.y) * (double(c.x) - a.x);
}

static double doubled_area(const PackedVector2Array &polygon) {
	double area = 0;
	for (int64_t i = 0; i < polygon.size(); i++)
		area += turn(Vector2(), polygon[i], polygon[(i + 1) % polygon.size()]);
	return area;
}

// Whether the corner b can be cut off: it points outward, and no other corner lies in the triangle. Flat corners only
// with `flat_too`.
static bool is_ear(const PackedVector2Array &polygon, const std::vector<int32_t> &left, size_t at, bool flat_too) {
	const size_t count = left.size();
	const Vector2 &a = polygon[left[(at + count - 1) % count]], &b = polygon[left[at]], &c = polygon[left[(at + 1) % count]];
	const double area = turn(a, b, c);
	if (flat_too ? area < -CMP_EPSILON2 : area <= CMP_EPSILON2)
		return false;
	for (int32_t i : left) {
		const Vector2 &p = polygon[i];
		if (p == a || p == b || p == c) // itself, or an outline that touches itself here
			continue;
		const double ab = turn(a, b, p), bc = turn(b, c, p), ca = turn(c, a, p);
		if (flat_too ? ab > 0 && bc > 0 && ca > 0 : ab >= 0 && bc >= 0 && ca >= 0)
			return false;
	}
	return true;
}

PackedInt32Array Geometry2D::triangulate_polygon(const PackedVector2Array &polygon) {
	PackedInt32Array triangles;
	const int32_t count = int32_t(polygon.size());
	if (count < 3)
		return triangles;
	std::vector<int32_t> left; // corners not cut off yet, always the same way round
	const bool is_reversed = doubled_area(polygon) < 0;
	for (int32_t i = 0; i < count; i++)
		left.push_back(is_reversed ? count - 1 - i : i);

	bool flat_too = false;
	size_t misses = 0;
	for (size_t at = 1; left.size() > 2;) {
		at %= left.size();
		if (is_ear(polygon, left, at, flat_too)) {
			for (size_t corner : { at + left.size() - 1, at, at + 1 })
				triangles.push_back(left[corner % left.size()]);
			left.erase(left.begin() + std::ptrdiff_t(at));
			misses = 0;
			flat_too = false;
		} else {
			at++;
			if (++misses < left.size())
				continue;
			if (flat_too) // the outline crosses itself
				return PackedInt32Array();
			flat_too = true;
			misses = 0;
		}
	}
	return triangles;
}

} // namespace godot
