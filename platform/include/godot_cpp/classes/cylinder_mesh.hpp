#pragma once
// A cylinder or, with one radius 0, a cone; centred on the y axis.

#include <godot_cpp/classes/primitive_mesh.hpp>

namespace godot {

class CylinderMesh : public PrimitiveMesh {
	ENGINE_CLASS(CylinderMesh, PrimitiveMesh)

public:
	void set_top_radius(float p_top_radius) { _change(top_radius, p_top_radius); }
	float get_top_radius() const { return top_radius; }
	void set_bottom_radius(float p_bottom_radius) { _change(bottom_radius, p_bottom_radius); }
	float get_bottom_radius() const { return bottom_radius; }
	void set_height(float p_height) { _change(height, p_height); }
	float get_height() const { return height; }
	void set_radial_segments(int32_t p_radial_segments) { _change(radial_segments, MAX(4, p_radial_segments)); }
	int32_t get_radial_segments() const { return radial_segments; }
	void set_rings(int32_t p_rings) { _change(rings, MAX(0, p_rings)); }
	int32_t get_rings() const { return rings; }
	void set_cap_top(bool p_cap_top) { _change(cap_top, p_cap_top); }
	bool is_cap_top() const { return cap_top; }
	void set_cap_bottom(bool p_cap_bottom) { _change(cap_bottom, p_cap_bottom); }
	bool is_cap_bottom() const { return cap_bottom; }

protected:
	static void _bind_methods();
	void _make(PrimitiveShape &r_shape) const override;

private:
	float top_radius = 0.5f;
	float bottom_radius = 0.5f;
	float height = 2;
	int32_t radial_segments = 64;
	int32_t rings = 4;
	bool cap_top = true;
	bool cap_bottom = true;
};

} // namespace godot
