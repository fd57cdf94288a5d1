#pragma once

#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

struct Rect2i {
	Point2i position;
	Size2i size;

	RUNTIME_CONSTEXPR Rect2i() {}
	RUNTIME_CONSTEXPR Rect2i(int32_t x, int32_t y, int32_t width, int32_t height) : position(x, y), size(width, height) {}
	RUNTIME_CONSTEXPR Rect2i(const Point2i &p_position, const Size2i &p_size) : position(p_position), size(p_size) {}

	RUNTIME_CONSTEXPR Point2i get_end() const { return position + size; }

	RUNTIME_CONSTEXPR bool intersects(const Rect2i &r) const {
		return position.x < r.position.x + r.size.x && position.x + size.x > r.position.x && position.y < r.position.y + r.size.y && position.y + size.y > r.position.y;
	}
	Rect2i intersection(const Rect2i &r) const {
		if (!intersects(r))
			return Rect2i();
		Point2i low = position.max(r.position);
		return { low, get_end().min(r.get_end()) - low };
	}

	RUNTIME_CONSTEXPR bool operator==(const Rect2i &r) const { return position == r.position && size == r.size; }

	operator String() const;
};

} // namespace godot
