#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class FarmAdvisor : public Node {
	GDCLASS(FarmAdvisor, Node)

public:
	World *world = nullptr;
	Array alerts; // { title, why, fixes, icon, key, and perhaps at and fix }, the most urgent first

protected:
	static void _bind_methods() {}
};

} // namespace godot
