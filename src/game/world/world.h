#pragma once

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

class World : public Node3D {
	GDCLASS(World, Node3D)

public:
	static Vector3 house_pos(); // where the farmer lives, on every farm

protected:
	static void _bind_methods() {}
};

} // namespace godot
