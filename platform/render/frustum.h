// Tests boxes against the sides of what a camera or a light sees.
#pragma once

#include "render/instance.h"

#include <godot_cpp/variant/plane.hpp>

#include <cstddef>

namespace godot::render {

struct Side {
	Vector3 normal, reach;
	float d;
	explicit Side(const Plane &p = Plane()) :
			normal(p.normal), reach(p.normal.abs()), d(p.d) {}
	bool is_outside(const DrawBounds &b) const { return normal.dot(b.middle) - reach.dot(b.half) > d; }
};

template <size_t N>
bool sees(const Side (&sides)[N], const DrawBounds &bounds) {
	for (const Side &side : sides)
		if (side.is_outside(bounds))
			return false;
	return true;
}

} // namespace godot::render
