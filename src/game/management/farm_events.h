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
	// For the pets. `by` is who found it; a point is `nowhere()` while there is nothing to find.
	NOT_BUILT Vector3 fox_pos() const { return nowhere(); }
	NOT_BUILT void chase_fox(const String &by) {}
	NOT_BUILT Vector3 golden_egg_pos() const { return nowhere(); }
	NOT_BUILT void pick_golden_egg(const String &by) {}

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
