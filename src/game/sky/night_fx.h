#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class NightFx : public Node3D {
	GDCLASS(NightFx, Node3D)

protected:
	static void _bind_methods() {}
};

} // namespace godot
