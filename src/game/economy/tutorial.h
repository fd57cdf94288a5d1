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
	NOT_BUILT void _ready() override { finish(); } // it has no steps
	NOT_BUILT void finish();
	NOT_BUILT String step_id() const { return String(); } // "pick", "give", "cash", "upgrade" or "wait"; empty at the end

	World *world = nullptr;
	bool tour = false; // played again: the tips follow

protected:
	static void _bind_methods() {}
};

} // namespace godot
