#pragma once

#include "support/maths.h"
#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Node3D;
class World;

NOT_BUILT class FarmSecurity : public Node {
	GDCLASS(FarmSecurity, Node)

public:
	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	NOT_BUILT void place_office(const Dictionary &entry) {}
	NOT_BUILT void set_guards(int n) { guards_hired = n; }
	NOT_BUILT int guard_capacity() const { return 0; }
	NOT_BUILT bool has_guard_room() const { return false; }
	NOT_BUILT void ask_follow(int peer) {}
	NOT_BUILT Vector3 thief_pos() const { return nowhere(); }

	// --- Models (farm_security_models.cpp) ---
	static Node3D *office_model();
	static Node3D *booth_model();
	static Node3D *sleep_label(Node3D *booth); // the "Z z" above it
	static Node3D *fire_model(); // dark, until its "Flame" emits and its "Glow" is shown
	static const Dictionary &thief_look();
	static Node3D *thief_sack(Node3D *body); // named "Sack"
	static Node3D *thief_mark(Node *parent); // the "!" that follows him

	World *world = nullptr;
	int guards_hired = 0;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
