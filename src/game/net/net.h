#pragma once

#include "support/not_built.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class FarmCoop;
class World;

// The session with friends. The project makes the one node; it is there for the whole run.
NOT_BUILT class Net : public Node {
	GDCLASS(Net, Node)

public:
	inline static Net *instance = nullptr;

	Net() { instance = instance ? instance : this; }
	~Net() { instance = instance == this ? nullptr : instance; }

	NOT_BUILT void set_world(World *w);
	NOT_BUILT void set_finding(bool on) {}
	NOT_BUILT bool in_session() const { return false; }
	NOT_BUILT bool online() const { return false; }
	NOT_BUILT bool is_host() const { return false; }
	NOT_BUILT void _send(int to, const String &type, const Dictionary &d) {}
	bool visiting() const; // the player isn't on the own, running farm
	NOT_BUILT String name_of(int peer) const { return "?"; }
	NOT_BUILT void post_act(const String &text, int l, const String &w) {}
	NOT_BUILT void note_sale(const String &kind, int64_t n) {}
	NOT_BUILT void _store_chat(const Dictionary &line, bool incoming) {}
	NOT_BUILT void play_farm(int slot, const Callable &then) {}
	static String mode_map() { return "map"; }
	static String mode_sep() { return "sep"; }
	static bool is_animal(const String &kind) { return kind.begins_with("a:"); }

	FarmCoop *coop = nullptr; // its child
	Dictionary found; // the hosts heard on the local network, by address: { n, c, s, t, mode }
	int chat_unread = 0; // of the team's lines
	WeakNode<World> world; // from the end of its build on

protected:
	static void _bind_methods();
};

} // namespace godot
