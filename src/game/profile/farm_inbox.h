#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class FarmInbox : public Node {
	GDCLASS(FarmInbox, Node)

public:
	NOT_BUILT void request_top() {}

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
