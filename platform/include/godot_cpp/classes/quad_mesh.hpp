#pragma once
// A flat rectangle that faces +z.

#include <godot_cpp/classes/plane_mesh.hpp>

namespace godot {

class QuadMesh : public PlaneMesh {
	ENGINE_CLASS(QuadMesh, PlaneMesh)

public:
	QuadMesh();

protected:
	static void _bind_methods() {}
};

} // namespace godot
