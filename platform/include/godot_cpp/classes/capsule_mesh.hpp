#pragma once
// A capsule on the y axis. Its height, over all, is never below twice the radius: setting one may change the other.

#include <godot_cpp/classes/primitive_mesh.hpp>

namespace godot {

class CapsuleMesh : public PrimitiveMesh {
	ENGINE_CLASS(CapsuleMesh, PrimitiveMesh)

public:
	void set_radius(float p_radius);
	float get_radius() const { return radius; }
	void set_height(float p_height);
	float get_height() const { return height; }
	void set_radial_segments(int32_t p_radial_segments) { _change(radial_segments, MAX(4, p_radial_segments)); }
	int32_t get_radial_segments() const { return radial_segments; }
	void set_rings(int32_t p_rings) { _change(rings, MAX(0, p_rings)); }
	int32_t get_rings() const { return rings; }

protected:
	static void _bind_methods();
	void _make(PrimitiveShape &r_shape) const override;

private:
	float radius = 0.5f;
	float height = 2;
	int32_t radial_segments = 64;
	int32_t rings = 8;
};

} // namespace godot
