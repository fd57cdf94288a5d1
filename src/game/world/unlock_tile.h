#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class UnlockTile : public Node3D {
	GDCLASS(UnlockTile, Node3D)

protected:
	static void _bind_methods() {}
};

} // namespace godot
