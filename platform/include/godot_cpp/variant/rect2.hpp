#pragma once

#include <godot_cpp/variant/vector2.hpp>

namespace godot {

struct Rect2 {
	Point2 position;
	Size2 size;

	RUNTIME_CONSTEXPR Rect2() {}
	RUNTIME_CONSTEXPR Rect2(real_t x, real_t y, real_t width, real_t height) : position(x, y), size(width, height) {}
	RUNTIME_CONSTEXPR Rect2(const Point2 &p_position, const Size2 &p_size) : position(p_position), size(p_size) {}

	RUNTIME_CONSTEXPR Point2 get_end() const { return position + size; }
	RUNTIME_CONSTEXPR Point2 get_center() const { return position + size * 0.5f; }
	RUNTIME_CONSTEXPR bool has_area() const { return size.x > 0 && size.y > 0; }

	// the high edges are outside
	RUNTIME_CONSTEXPR bool has_point(const Point2 &p) const {
		return p.x >= position.x && p.y >= position.y && p.x < position.x + size.x && p.y < position.y + size.y;
	}
	RUNTIME_CONSTEXPR bool intersects(const Rect2 &r, bool include_borders = false) const {
		Point2 end = get_end(), other = r.get_end();
		if (include_borders)
			return position.x <= other.x && end.x >= r.position.x && position.y <= other.y && end.y >= r.position.y;
		return position.x < other.x && end.x > r.position.x && position.y < other.y && end.y > r.position.y;
	}
	RUNTIME_CONSTEXPR bool encloses(const Rect2 &r) const {
		return r.position.x >= position.x && r.position.y >= position.y && r.get_end().x <= get_end().x && r.get_end().y <= get_end().y;
	}
	Rect2 intersection(const Rect2 &r) const {
		if (!intersects(r))
			return Rect2();
		Point2 low = position.max(r.position);
		return { low, get_end().min(r.get_end()) - low };
	}
	Rect2 merge(const Rect2 &r) const {
		Point2 low = position.min(r.position);
		return { low, get_end().max(r.get_end()) - low };
	}
	void expand_to(const Point2 &to) { *this = expand(to); }
	Rect2 expand(const Point2 &to) const {
		Point2 low = position.min(to);
		return { low, get_end().max(to) - low };
	}
	RUNTIME_CONSTEXPR Rect2 grow(real_t by) const { return { position - Point2(by, by), size + Size2(by, by) * 2.0f }; }
	RUNTIME_CONSTEXPR Rect2 grow_individual(real_t left, real_t top, real_t right, real_t bottom) const {
		return { position - Point2(left, top), size + Size2(left + right, top + bottom) };
	}
	RUNTIME_CONSTEXPR Rect2 grow_side(Side side, real_t by) const {
		return grow_individual(side == SIDE_LEFT ? by : 0, side == SIDE_TOP ? by : 0, side == SIDE_RIGHT ? by : 0, side == SIDE_BOTTOM ? by : 0);
	}
	Rect2 abs() const { return { position + size.minf(0), size.abs() }; }

	bool is_equal_approx(const Rect2 &r) const { return position.is_equal_approx(r.position) && size.is_equal_approx(r.size); }
	RUNTIME_CONSTEXPR bool operator==(const Rect2 &r) const { return position == r.position && size == r.size; }

	operator String() const;
};

} // namespace godot
