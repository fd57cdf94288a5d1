#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class SharedMap : public Node3D {
	GDCLASS(SharedMap, Node3D)

public:
	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
