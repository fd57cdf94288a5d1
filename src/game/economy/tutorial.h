#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class Tutorial : public Node {
	GDCLASS(Tutorial, Node)

public:
	NOT_BUILT void note(const String &what) {}

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
