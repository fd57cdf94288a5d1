#pragma once

#include "support/maths.h"
#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Node3D;
class World;

NOT_BUILT class FarmWolves : public Node {
	GDCLASS(FarmWolves, Node)

public:
	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	NOT_BUILT Vector3 wolf_pos() const { return nowhere(); }

	// --- The wolf (farm_wolves_models.cpp) ---
	static Node3D *wolf_model(); // one baked mesh, which looks along -z
	static Node3D *_build_wolf();

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
