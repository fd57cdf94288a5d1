#pragma once

#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

struct Rect2;

struct Rect2i {
	Point2i position;
	Size2i size;

	constexpr Rect2i() {}
	constexpr Rect2i(int32_t x, int32_t y, int32_t width, int32_t height) : position(x, y), size(width, height) {}
	constexpr Rect2i(const Point2i &p_position, const Size2i &p_size) : position(p_position), size(p_size) {}

	constexpr Point2i get_end() const { return position + size; }
	constexpr Point2i get_center() const { return position + size / 2; }
	constexpr bool has_area() const { return size.x > 0 && size.y > 0; }

	// the high edges are outside
	constexpr bool has_point(const Point2i &p) const {
		return p.x >= position.x && p.y >= position.y && p.x < position.x + size.x && p.y < position.y + size.y;
	}
	constexpr bool intersects(const Rect2i &r) const {
		return position.x < r.position.x + r.size.x && position.x + size.x > r.position.x && position.y < r.position.y + r.size.y && position.y + size.y > r.position.y;
	}
	constexpr bool encloses(const Rect2i &r) const {
		return r.position.x >= position.x && r.position.y >= position.y && r.get_end().x <= get_end().x && r.get_end().y <= get_end().y;
	}
	Rect2i intersection(const Rect2i &r) const {
		if (!intersects(r))
			return Rect2i();
		Point2i low = position.max(r.position);
		return { low, get_end().min(r.get_end()) - low };
	}

	constexpr bool operator==(const Rect2i &r) const { return position == r.position && size == r.size; }

	operator String() const;
	operator Rect2() const;
};

} // namespace godot
