#pragma once

#include "support/maths.h"
#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class FarmEvents : public Node {
	GDCLASS(FarmEvents, Node)

public:
	NOT_BUILT Vector3 fox_pos() const { return nowhere(); }
	NOT_BUILT Vector3 golden_egg_pos() const { return nowhere(); }

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
