#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class TeamUI : public Node {
	GDCLASS(TeamUI, Node)

public:
	NOT_BUILT bool has_room() const { return false; }
	NOT_BUILT void show_chat(const String &member) {} // "": the whole team
	NOT_BUILT int chat_lines() const { return -1; } // -1: no chat is open
	NOT_BUILT void _close_chat() {}
	NOT_BUILT void show_profile(const Callable &done) {}

	VBoxContainer *bar = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
