#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Node3D;
class World;

NOT_BUILT class FarmWater : public Node {
	GDCLASS(FarmWater, Node)

public:
	static Dictionary worker_look();
	static Node3D *tank_model();
	NOT_BUILT static void use_water(Node *place, float amount) {}

	NOT_BUILT void add_waterman(const String &staff_id, const Vector3 &at) {}
	NOT_BUILT bool shortage() const { return false; }

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
