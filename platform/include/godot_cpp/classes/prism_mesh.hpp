#pragma once
// A triangle in x and y, drawn out along z.

#include <godot_cpp/classes/primitive_mesh.hpp>

namespace godot {

class PrismMesh : public PrimitiveMesh {
	ENGINE_CLASS(PrismMesh, PrimitiveMesh)

public:
	void set_left_to_right(float p_left_to_right) { _change(left_to_right, p_left_to_right); }
	float get_left_to_right() const { return left_to_right; }
	void set_size(const Vector3 &p_size) { _change(size, p_size); }
	Vector3 get_size() const { return size; }

protected:
	static void _bind_methods();
	void _make(PrimitiveShape &r_shape) const override;

private:
	float left_to_right = 0.5f;
	Vector3 size = { 1, 1, 1 };
};

} // namespace godot
