#include "gui/drawing.h"

#include "render/mesh_data.h"

#include <godot_cpp/classes/geometry2d.hpp>
#include <godot_cpp/classes/style_box.hpp>
#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/packed_int32_array.hpp>
#include <godot_cpp/variant/packed_vector2_array.hpp>

namespace godot {

namespace {

constexpr float kSmoothEdge = 1.0f; // units beyond a line's width that its soft edge may take
constexpr float kSharpestMiter = 4.0f; // in half widths; sharper corners are cut off

} // namespace

void Drawing::clear() {
	parts.clear();
	points.clear();
	indices.clear();
	boxes.clear();
	styles.clear();
	transforms.resize(1);
	bounds = Rect2();
	clip_from = SIZE_MAX;
}

bool Drawing::uses(const void *resource) const {
	for (const StyleBox *style : styles) {
		if (style == resource)
			return true;
	}
	for (const Part &part : parts) {
		if (part.texture.ptr() == resource)
			return true;
	}
	return false;
}

void Drawing::set_transform(const Transform2D &transform) {
	if (!(transforms.back() == transform))
		transforms.push_back(transform);
}

Drawing::Part &Drawing::add(Kind kind, const Rect2 &place) {
	Rect2 box = transforms.size() > 1 ? transforms.back().xform(place) : place;
	bounds = parts.empty() ? box : bounds.merge(box);
	parts.emplace_back();
	parts.back().kind = kind;
	parts.back().transform = uint16_t(transforms.size() - 1);
	return parts.back();
}

void Drawing::rect(const Rect2 &rect, const Color &color) {
	Rect2 r = rect.abs();
	Vector2 corners[] = { r.position, { r.position.x + r.size.x, r.position.y }, r.get_end(), { r.position.x, r.position.y + r.size.y } };
	polygon(corners, 4, &color, 1, nullptr, nullptr);
	parts.back().is_rect = true;
}

void Drawing::box(const DrawnBox &box) {
	Part &part = add(Kind::BOX, box.rect.grow(box.softness + 1));
	part.first = uint32_t(boxes.size());
	boxes.push_back(box);
}

void Drawing::style(const Ref<StyleBox> &style, const Rect2 &rect) {
	if (style.is_null())
		return;
	style->_in_use = true;
	styles.push_back(style.ptr());
	style->_draw_on(*this, rect);
}

void Drawing::picture(const Ref<Texture2D> &texture, const Rect2 &rect, const Color &color, const Rect2 &region, bool tiled) {
	if (texture.is_null() || !rect.abs().has_area())
		return;
	Part &part = add(Kind::PICTURE, rect.abs());
	part.rect = rect;
	part.region = region;
	part.texture = texture;
	part.color = color;
	part.tiled = tiled;
}

void Drawing::text(const Line &line, const Vector2 &baseline, int font_size, const Color &color, float outline) {
	if (!line || line->glyphs.empty() || color.a <= 0)
		return;
	float size = float(font_size);
	Part &part = add(Kind::TEXT, Rect2(baseline.x, baseline.y - size * 1.5f, line->width, size * 2.5f).grow(size / 4 + outline));
	part.rect.position = baseline;
	part.line = line;
	part.color = color;
	part.font_size = size;
	part.outline = outline / 4;
}

// Two points at every corner, on either side of the line; neighbours share them.
void Drawing::line(const Vector2 *way, size_t count, const Color &color, float width, bool antialiased) {
	std::vector<Vector2> path;
	for (size_t i = 0; i < count; i++) {
		if (path.empty() || !path.back().is_equal_approx(way[i]))
			path.push_back(way[i]);
	}
	if (path.size() < 2)
		return;
	bool closed = path.size() > 3 && path.front().is_equal_approx(path.back());
	if (closed)
		path.pop_back();
	float half = (width < 0 ? 1 : width) / 2;
	float reach = antialiased ? half + kSmoothEdge : half;

	Rect2 box(path[0], Size2());
	for (const Vector2 &point : path)
		box.expand_to(point);
	size_t n = path.size(), segments = closed ? n : n - 1;
	Part &part = add(antialiased ? Kind::STRIP : Kind::TRIANGLES, box.grow(reach * kSharpestMiter));
	part.first = uint32_t(indices.size());
	auto first = uint32_t(points.size());
	for (size_t i = 0; i < n; i++) {
		bool has_before = closed || i > 0, has_after = closed || i + 1 < n;
		Vector2 after = has_after ? (path[(i + 1) % n] - path[i]).normalized() : (path[i] - path[i - 1]).normalized();
		Vector2 before = has_before ? (path[i] - path[(i + n - 1) % n]).normalized() : after;
		Vector2 across = Vector2(-before.y - after.y, before.x + after.x).normalized();
		float slant = across.dot(Vector2(-after.y, after.x));
		if (across.length_squared() < 0.5f) { // the line turns straight back
			across = Vector2(-after.y, after.x);
			slant = 1;
		}
		Vector2 side = across * (reach * std::min(1 / std::max(slant, 0.01f), kSharpestMiter));
		points.push_back({ path[i] + side, Vector2(reach, half), color });
		points.push_back({ path[i] - side, Vector2(-reach, half), color });
	}
	for (size_t i = 0; i < segments; i++) {
		uint32_t a = first + uint32_t(2 * i), b = first + uint32_t(2 * ((i + 1) % n));
		indices.insert(indices.end(), { a, a + 1, b, b, a + 1, b + 1 });
	}
	part.count = uint32_t(indices.size()) - part.first;
}

void Drawing::polygon(const Vector2 *corners, size_t count, const Color *colors, size_t color_count, const Vector2 *uvs, const Ref<Texture2D> &texture) {
	if (count < 3)
		return;
	Rect2 box(corners[0], Size2());
	for (size_t i = 1; i < count; i++)
		box.expand_to(corners[i]);

	// Most shapes are convex: those are cut into triangles without a search.
	bool left = false, right = false;
	float turned = 0;
	for (size_t i = 0; i < count; i++) {
		Vector2 a = corners[(i + 1) % count] - corners[i], b = corners[(i + 2) % count] - corners[(i + 1) % count];
		left |= a.cross(b) < 0;
		right |= a.cross(b) > 0;
		turned += std::abs(a.angle_to(b));
	}
	bool is_convex = !(left && right) && turned < 1.5f * float(Math_TAU); // a pentagram also turns one way only, but twice round
	PackedInt32Array triangles;
	if (!is_convex) {
		PackedVector2Array outline;
		outline.resize(int64_t(count));
		std::copy_n(corners, count, outline.ptrw());
		triangles = Geometry2D::get_singleton()->triangulate_polygon(outline);
		ERR_FAIL_COND_MSG(triangles.is_empty(), "Invalid polygon data, triangulation failed.");
	}

	Part &part = add(Kind::TRIANGLES, box);
	part.texture = texture;
	part.first = uint32_t(indices.size());
	auto first = uint32_t(points.size());
	for (size_t i = 0; i < count; i++)
		points.push_back({ corners[i], uvs ? uvs[i] : Vector2(), colors[color_count == count ? i : 0] });
	if (is_convex) {
		for (uint32_t i = 2; i < count; i++)
			indices.insert(indices.end(), { first, first + i - 1, first + i });
	} else {
		for (int32_t corner : triangles)
			indices.push_back(first + uint32_t(corner));
	}
	part.count = uint32_t(indices.size()) - part.first;
}

void Drawing::triangles(const SurfaceData &surface) {
	const Vector3 start = surface.box.position, size = surface.box.size;
	Part &part = add(Kind::TRIANGLES, Rect2(start.x, start.y, size.x, size.y));
	part.first = uint32_t(indices.size());
	part.count = surface.element_count();
	const auto first = uint32_t(points.size());
	for (const MeshVertex &vertex : surface.vertices)
		points.push_back({ Vector2(vertex.position.x, vertex.position.y), Vector2(), unpack_color(vertex.color) });
	for (uint32_t i = 0; i < part.count; i++)
		indices.push_back(first + (surface.indices.empty() ? i : surface.indices[i]));
}

} // namespace godot
