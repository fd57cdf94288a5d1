#pragma once
// A ring that lies flat. Both radii are measured from the y axis.

#include <godot_cpp/classes/primitive_mesh.hpp>

namespace godot {

class TorusMesh : public PrimitiveMesh {
	ENGINE_CLASS(TorusMesh, PrimitiveMesh)

public:
	void set_inner_radius(float p_inner_radius) { _change(inner_radius, p_inner_radius); }
	float get_inner_radius() const { return inner_radius; }
	void set_outer_radius(float p_outer_radius) { _change(outer_radius, p_outer_radius); }
	float get_outer_radius() const { return outer_radius; }
	void set_rings(int32_t p_rings);
	int32_t get_rings() const { return rings; }
	void set_ring_segments(int32_t p_ring_segments);
	int32_t get_ring_segments() const { return ring_segments; }

protected:
	static void _bind_methods();
	void _make(PrimitiveShape &r_shape) const override;

private:
	float inner_radius = 0.5f;
	float outer_radius = 1;
	int32_t rings = 64;
	int32_t ring_segments = 32;
};

} // namespace godot
