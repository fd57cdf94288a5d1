#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class SharedMap : public Node3D {
	GDCLASS(SharedMap, Node3D)

public:
	// From the launch switches: a map without a session
	inline static int test_members = 0;
	inline static bool test_truck = false;
	static String &forced_theme();
	static void reset_statics();

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
