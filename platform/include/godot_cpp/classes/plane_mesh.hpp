#pragma once
// A flat rectangle, seen from one side.

#include <godot_cpp/classes/primitive_mesh.hpp>
#include <godot_cpp/variant/vector2.hpp>

namespace godot {

class PlaneMesh : public PrimitiveMesh {
	ENGINE_CLASS(PlaneMesh, PrimitiveMesh)

public:
	enum Orientation {
		FACE_X = 0,
		FACE_Y = 1,
		FACE_Z = 2,
	};

	void set_size(const Vector2 &p_size) { _change(size, p_size); }
	Vector2 get_size() const { return size; }
	void set_subdivide_width(int32_t p_subdivide_width) { _change(subdivide_width, MAX(0, p_subdivide_width)); }
	int32_t get_subdivide_width() const { return subdivide_width; }
	void set_subdivide_depth(int32_t p_subdivide_depth) { _change(subdivide_depth, MAX(0, p_subdivide_depth)); }
	int32_t get_subdivide_depth() const { return subdivide_depth; }
	void set_center_offset(const Vector3 &p_center_offset) { _change(center_offset, p_center_offset); }
	Vector3 get_center_offset() const { return center_offset; }
	void set_orientation(PlaneMesh::Orientation p_orientation) { _change(orientation, p_orientation); }
	PlaneMesh::Orientation get_orientation() const { return orientation; }

protected:
	static void _bind_methods();
	void _make(PrimitiveShape &r_shape) const override;

	Vector2 size = { 2, 2 };
	int32_t subdivide_width = 0;
	int32_t subdivide_depth = 0;
	Vector3 center_offset;
	Orientation orientation = FACE_Y;
};

} // namespace godot
