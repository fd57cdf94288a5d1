#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class Cinematic : public Node {
	GDCLASS(Cinematic, Node)

public:
	NOT_BUILT void intro(bool long_one) {}
	NOT_BUILT void land(const String &region) {}

	World *world = nullptr;
	bool playing = false;

protected:
	static void _bind_methods() { ADD_SIGNAL(MethodInfo("finished")); }
};

} // namespace godot
