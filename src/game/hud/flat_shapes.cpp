#include "game/hud/flat_shapes.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace godot {

namespace {

constexpr float kSoft = 0.5f; // to either side of an edge
constexpr float kLongestMiter = 4;
constexpr int kSteps = 6; // round a corner

// Directions from a circle's middle to its edge, clockwise from the left, with the first one repeated at the end
const std::array<Vector2, 4 * kSteps + 1> &round_ways() {
	static const auto ways = [] {
		std::array<Vector2, 4 * kSteps + 1> all;
		for (size_t i = 0; i < all.size(); i++)
			all[i] = Vector2::from_angle(float(Math_PI) * (1 + float(i) / (2 * kSteps)));
		return all;
	}();
	return ways;
}

template <class Packed, class T>
Packed packed(const std::vector<T> &list) {
	Packed all;
	all.resize(int64_t(list.size()));
	std::ranges::copy(list, all.ptrw());
	return all;
}

} // namespace

// Strips along a way, one from each edge to the next.
void FlatShapes::band(const std::vector<Vector2> &way, bool closed, std::initializer_list<Edge> edges) {
	const int count = int(way.size()), width = int(edges.size()), first = int(points.size());
	Vector2 come, go = closed ? (way[0] - way.back()).normalized() : (way[1] - way[0]).normalized();
	for (int i = 0; i < count; i++) {
		const Vector2 &here = way[i];
		come = go;
		if (closed || i + 1 < count)
			go = (way[(i + 1) % count] - here).normalized();
		const Vector2 both = come + go;
		const Vector2 out = Vector2(both.y, -both.x) * std::min(2 / std::max(both.length_squared(), 0.01f), kLongestMiter);
		for (const Edge &edge : edges) {
			const Vector2 at = here + out * edge.at;
			points.emplace_back(at.x, at.y, 0);
			colors.push_back(edge.color);
		}
	}
	for (int i = 0; i < (closed ? count : count - 1); i++)
		for (int e = 0; e + 1 < width; e++) {
			const int a = first + i * width + e, b = first + (i + 1) % count * width + e;
			triangles.insert(triangles.end(), { a, a + 1, b, b, a + 1, b + 1 });
		}
}

void FlatShapes::polygon(const std::vector<Vector2> &corners, const Color &color) {
	const bool clockwise = (corners[1] - corners[0]).cross(corners[2] - corners[1]) > 0;
	const float out = clockwise ? kSoft : -kSoft;
	const int first = int(points.size());
	band(corners, true, { { -out, color }, { out, Color(color, 0) } });
	for (int i = 2; i < int(corners.size()); i++)
		triangles.insert(triangles.end(), { first, first + 2 * (i - 1), first + 2 * i });
}

void FlatShapes::line(const std::vector<Vector2> &way, float width, const Color &color, bool closed) {
	const float half = width / 2;
	band(way, closed, { { -half - kSoft, Color(color, 0) }, { kSoft - half, color }, { half - kSoft, color }, { half + kSoft, Color(color, 0) } });
}

void FlatShapes::rect(const Rect2 &rect, const Color &color) {
	const Vector2 start = rect.position, end = rect.get_end();
	polygon({ start, { end.x, start.y }, end, { start.x, end.y } }, color);
}

void FlatShapes::circle(const Vector2 &middle, float radius, const Color &color) {
	const Vector2 r(radius, radius);
	round_rect(Rect2(middle - r, 2 * r), { r, r, r, r }, color);
}

void FlatShapes::box(const Ref<StyleBoxFlat> &style, const Rect2 &rect) {
	Vector2 outer[4], inner[4];
	const auto border = [&](Side side) { return float(style->get_border_width(side)); };
	for (int corner = 0; corner < 4; corner++) {
		const auto radius = float(style->get_corner_radius(Corner(corner)));
		outer[corner] = Vector2(radius, radius);
		inner[corner] = (outer[corner] - Vector2(border(corner % 3 == 0 ? SIDE_LEFT : SIDE_RIGHT), border(corner < 2 ? SIDE_TOP : SIDE_BOTTOM))).max(Vector2());
	}
	const Rect2 inside = rect.grow_individual(-border(SIDE_LEFT), -border(SIDE_TOP), -border(SIDE_RIGHT), -border(SIDE_BOTTOM));
	if (inside != rect)
		round_rect(rect, outer, style->get_border_color());
	round_rect(inside, inner, style->get_bg_color());
}

void FlatShapes::round_rect(const Rect2 &rect, const Vector2 (&radii)[4], const Color &color) {
	const Vector2 start = rect.position, end = rect.get_end();
	std::vector<Vector2> corners;
	corners.reserve(4 * (kSteps + 1));
	for (int corner = 0; corner < 4; corner++) {
		const Vector2 &radius = radii[corner];
		const Vector2 middle(corner % 3 == 0 ? start.x + radius.x : end.x - radius.x, corner < 2 ? start.y + radius.y : end.y - radius.y);
		const float widest = std::max(radius.x, radius.y);
		for (int step = 0; step <= kSteps; step += widest < 5 ? 3 : widest < 10 ? 2 : 1) {
			const Vector2 at = middle + round_ways()[corner * kSteps + step] * radius;
			if (corners.empty() || !at.is_equal_approx(corners.back()))
				corners.push_back(at);
		}
	}
	if (corners.front().is_equal_approx(corners.back()))
		corners.pop_back();
	polygon(corners, color);
}

void FlatShapes::put_into(const Ref<ArrayMesh> &mesh) {
	mesh->clear_surfaces();
	if (triangles.empty())
		return;
	Array arrays;
	arrays.resize(Mesh::ARRAY_MAX);
	arrays[Mesh::ARRAY_VERTEX] = packed<PackedVector3Array>(points);
	arrays[Mesh::ARRAY_COLOR] = packed<PackedColorArray>(colors);
	arrays[Mesh::ARRAY_INDEX] = packed<PackedInt32Array>(triangles);
	mesh->add_surface_from_arrays(Mesh::PRIMITIVE_TRIANGLES, arrays);
	points.clear();
	colors.clear();
	triangles.clear();
}

MeshInstance2D *FlatShapes::node() {
	Ref<ArrayMesh> mesh;
	mesh.instantiate();
	put_into(mesh);
	auto *node = memnew(MeshInstance2D);
	node->set_mesh(mesh);
	return node;
}

} // namespace godot
