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

	const Point2i &get_position() const { return position; }
	void set_position(const Point2i &to) { position = to; }
	const Size2i &get_size() const { return size; }
	void set_size(const Size2i &to) { size = to; }
	constexpr Point2i get_end() const { return position + size; }
	void set_end(const Point2i &end) { size = end - position; }
	constexpr Point2i get_center() const { return position + size / 2; }
	int get_area() const { return size.x * size.y; }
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
	Rect2i merge(const Rect2i &r) const {
		Point2i low = position.min(r.position);
		return { low, get_end().max(r.get_end()) - low };
	}
	Rect2i expand(const Point2i &to) const {
		Point2i low = position.min(to);
		return { low, get_end().max(to) - low };
	}
	Rect2i grow(int by) const { return { position - Point2i(by, by), size + Size2i(by, by) * 2 }; }
	Rect2i abs() const { return { position + Point2i(std::min(size.x, 0), std::min(size.y, 0)), size.abs() }; }

	constexpr bool operator==(const Rect2i &r) const { return position == r.position && size == r.size; }

	operator String() const;
	operator Rect2() const;
};

} // namespace godot
