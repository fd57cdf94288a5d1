#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/array.hpp>

namespace godot {

class World;

class TraderMarket : public Node {
	GDCLASS(TraderMarket, Node)

public:
	static const Array &farm_goods(); // everything that the farm makes and sells
	NOT_BUILT static Dictionary good_names() { return Dictionary(); }

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
