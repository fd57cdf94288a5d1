#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class FarmInbox : public Node {
	GDCLASS(FarmInbox, Node)

protected:
	static void _bind_methods() {}
};

} // namespace godot
