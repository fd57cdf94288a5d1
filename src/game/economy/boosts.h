#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class Boosts : public Node {
	GDCLASS(Boosts, Node)

public:
	NOT_BUILT static Dictionary table() { Dictionary one; one["turbo"] = Dictionary(); return one; }
	NOT_BUILT void add(const String &kind, int n) {}
	NOT_BUILT Array hud_line() const { return Array(); } // a text for each one that runs
	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	bool is_active(const String &kind) const { return double(active.get(kind, 0.0)) > 0; }

	World *world = nullptr;
	Dictionary active; // kind: seconds left. Whoever starts or ends one calls World::apply_bonuses.

protected:
	static void _bind_methods() { ADD_SIGNAL(MethodInfo("changed")); }

private:
	Dictionary as_saved;
};

} // namespace godot
