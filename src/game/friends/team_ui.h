#pragma once

#include "support/not_built.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <optional>
#include <set>

namespace godot {

class Button;
class HBoxContainer;
class Hud;
class Label;
class LineEdit;
class Panel;
class ScrollContainer;
struct ChatLine;

// How the players of a session talk to each other: the chat and microphone buttons, the chat panel and its toasts, and
// the player's profile. The Hud makes it and sets `hud` before adding it. Each section is told in the file that it names.
class TeamUI : public Node {
	GDCLASS(TeamUI, Node)

	// ---- The bar and the microphone (team_ui.cpp) ----
public:
	Hud *hud = nullptr;
	VBoxContainer *bar = nullptr;
	Button *chat_button = nullptr, *mic_button = nullptr;

	NOT_BUILT static bool has_room() { return false; } // somebody is there to talk to
	static Button *_icon_button(const String &icon, const Color &color);

protected:
	static void _bind_methods() {}

	// ---- The chat panel (team_ui_chat.cpp) ----
public:
	NOT_BUILT void show_chat(const String &key) {} // a member's token; empty for the whole team
	NOT_BUILT void _close_chat() {}
	NOT_BUILT int chat_lines() const { return -1; } // -1: no chat is open
	int shown_lines() const { return chat_lines(); }

	// ---- The profile sheet (team_ui_profile.cpp) ----
public:
	void show_profile(const Callable &back); // without a way back it gets a CLOSE button
	static String photo_permission();

private:
	void _fill_profile();
	void _name_row();
	void _save_name();
	void _preset_choice(bool girls);
	void _photo_choice();
	Button *_pick(const String &key);
	void _ask_photo();
	void _on_permission(const String &permission, bool granted);
	void _open_dialog();
	void _take_photo(const String &path);

	struct {
		String name; // as typed
		String group = "BOYS"; // or "GIRLS" or "PHOTO"
		Callable back;
		bool awaits_permission = false;
	} profile;
};

} // namespace godot
