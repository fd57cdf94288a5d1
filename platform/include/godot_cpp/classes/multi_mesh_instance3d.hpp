#pragma once
// Draws all the instances of a MultiMesh, relative to its own place.

#include <godot_cpp/classes/geometry_instance3d.hpp>

namespace godot {

class MultiMesh;

class MultiMeshInstance3D : public GeometryInstance3D {
	ENGINE_CLASS(MultiMeshInstance3D, GeometryInstance3D)

public:
	void set_multimesh(const Ref<MultiMesh> &p_multimesh); // null: draws nothing
	Ref<MultiMesh> get_multimesh() const { return multimesh; }

	AABB get_aabb() const override;
	void _describe(DrawInstance &r_instance) const override;

protected:
	static void _bind_methods();

private:
	Ref<MultiMesh> multimesh;
	ShapeLink link{ this };
};

} // namespace godot
