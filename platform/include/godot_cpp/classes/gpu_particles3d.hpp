#pragma once
// Known so that tools can look for it; it draws nothing here. Use CPUParticles3D.

#include <godot_cpp/classes/geometry_instance3d.hpp>

namespace godot {

class GPUParticles3D : public GeometryInstance3D {
	ENGINE_CLASS(GPUParticles3D, GeometryInstance3D)

protected:
	static void _bind_methods() {}
};

} // namespace godot
