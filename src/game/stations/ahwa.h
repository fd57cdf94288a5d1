#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Ahwa : public Node3D {
	GDCLASS(Ahwa, Node3D)

protected:
	static void _bind_methods() {}
};

} // namespace godot
