#pragma once
// A box around the origin.

#include <godot_cpp/classes/primitive_mesh.hpp>

namespace godot {

class BoxMesh : public PrimitiveMesh {
	ENGINE_CLASS(BoxMesh, PrimitiveMesh)

public:
	void set_size(const Vector3 &p_size) { _change(size, p_size); }
	Vector3 get_size() const { return size; }
	void set_subdivide_width(int32_t p_subdivide_width) { _change(subdivide_width, MAX(0, p_subdivide_width)); }
	int32_t get_subdivide_width() const { return subdivide_width; }
	void set_subdivide_height(int32_t p_subdivide_height) { _change(subdivide_height, MAX(0, p_subdivide_height)); }
	int32_t get_subdivide_height() const { return subdivide_height; }
	void set_subdivide_depth(int32_t p_subdivide_depth) { _change(subdivide_depth, MAX(0, p_subdivide_depth)); }
	int32_t get_subdivide_depth() const { return subdivide_depth; }

protected:
	static void _bind_methods();
	void _make(PrimitiveShape &r_shape) const override;

private:
	Vector3 size = { 1, 1, 1 };
	int32_t subdivide_width = 0;
	int32_t subdivide_height = 0;
	int32_t subdivide_depth = 0;
};

} // namespace godot
