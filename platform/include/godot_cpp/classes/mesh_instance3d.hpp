#pragma once
// Draws a mesh at its place.

#include <godot_cpp/classes/geometry_instance3d.hpp>

namespace godot {

class Mesh;

class MeshInstance3D : public GeometryInstance3D {
	ENGINE_CLASS(MeshInstance3D, GeometryInstance3D)

public:
	void set_mesh(const Ref<Mesh> &p_mesh); // null: draws nothing
	Ref<Mesh> get_mesh() const { return mesh; }
	Ref<Material> get_active_material(int32_t p_surface) const; // what the surface is really drawn with

	AABB get_aabb() const override;
	void _describe(DrawInstance &r_instance) const override;

protected:
	static void _bind_methods();

private:
	Ref<Mesh> mesh;
	ShapeLink link{ this };
};

} // namespace godot
