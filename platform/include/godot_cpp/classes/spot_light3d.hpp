#pragma once
// Known so that tools can look for it; it gives no light here.

#include <godot_cpp/classes/light3d.hpp>

namespace godot {

class SpotLight3D : public Light3D {
	ENGINE_CLASS(SpotLight3D, Light3D)

protected:
	static void _bind_methods() {}
};

} // namespace godot
