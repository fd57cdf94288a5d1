#pragma once

#include "game/people/walker.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Guard : public Walker {
	GDCLASS(Guard, Walker)

public:
	// --- Models (guard_models.cpp) ---
	static const Dictionary &look();
	static Node3D *staff_model(); // placed for the right arm

protected:
	static void _bind_methods() {}
};

} // namespace godot
