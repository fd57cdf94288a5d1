#pragma once

#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Geometry2D : public Object {
	ENGINE_CLASS(Geometry2D, Object)

protected:
	static void _bind_methods();

public:
	static Geometry2D *get_singleton();

	// Three indexes a triangle, empty on failure. Takes outlines of both windings that may touch themselves.
	PackedInt32Array triangulate_polygon(const PackedVector2Array &polygon);
};

} // namespace godot
