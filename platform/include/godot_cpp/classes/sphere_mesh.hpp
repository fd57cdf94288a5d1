#pragma once
// A sphere with its poles on the y axis. Radius and height are independent.

#include <godot_cpp/classes/primitive_mesh.hpp>

namespace godot {

class SphereMesh : public PrimitiveMesh {
	ENGINE_CLASS(SphereMesh, PrimitiveMesh)

public:
	void set_radius(float p_radius) { _change(radius, p_radius); }
	float get_radius() const { return radius; }
	void set_height(float p_height) { _change(height, p_height); }
	float get_height() const { return height; }
	void set_radial_segments(int32_t p_radial_segments) { _change(radial_segments, MAX(4, p_radial_segments)); }
	int32_t get_radial_segments() const { return radial_segments; }
	void set_rings(int32_t p_rings) { _change(rings, MAX(1, p_rings)); }
	int32_t get_rings() const { return rings; }
	void set_is_hemisphere(bool p_is_hemisphere) { _change(hemisphere, p_is_hemisphere); }
	bool get_is_hemisphere() const { return hemisphere; }

protected:
	static void _bind_methods();
	void _make(PrimitiveShape &r_shape) const override;

private:
	float radius = 0.5f;
	float height = 1;
	int32_t radial_segments = 64;
	int32_t rings = 32;
	bool hemisphere = false;
};

} // namespace godot
