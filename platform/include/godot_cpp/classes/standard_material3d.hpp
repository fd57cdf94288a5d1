#pragma once
// The usual material of things without a shader of their own.

#include <godot_cpp/classes/base_material3d.hpp>

namespace godot {

class StandardMaterial3D : public BaseMaterial3D {
	ENGINE_CLASS(StandardMaterial3D, BaseMaterial3D)

protected:
	static void _bind_methods() {}
};

} // namespace godot
