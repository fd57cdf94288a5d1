#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/classes/v_box_container.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <memory>
#include <optional>
#include <set>
#include <vector>

namespace godot {

class Button;
class FileDialog;
class HBoxContainer;
class Hud;
class Label;
class LineEdit;
class Panel;
class ScrollContainer;
struct ChatLine;

// How the players of a session talk to each other: the chat and microphone buttons, the chat panel and its toasts, and
// the player's profile. The Hud makes it and sets `hud` before adding it. Each section is implemented in the file that it
// names.
class TeamUI : public Node {
	GDCLASS(TeamUI, Node)

	// ---- The bar and the microphone (team_ui.cpp) ----
public:
	Hud *hud = nullptr;
	VBoxContainer *bar = nullptr;
	Button *chat_button = nullptr, *mic_button = nullptr;

	void _ready() override;
	void _process(double delta) override;
	void _input(const Ref<InputEvent> &event) override;

	static bool has_room(); // somebody is there to talk to
	static Button *_icon_button(const String &icon, const Color &color);

protected:
	static void _bind_methods() {}
	void _notification(int what);

private:
	struct MicState {
		bool open_mic, live, sending, muted;

		bool is_on() const { return sending || (open_mic && live); }
		bool is_barred() const { return muted || (open_mic && !live); }
		const char *status() const;
		bool operator==(const MicState &) const = default;
	};

	void _build_bar();
	void _refresh_badge();
	Button *_wired_mic(Button *button);
	void _mic_input(const InputEvent *event);
	void _hold(int holder, bool down);
	void _refresh_mic();
	void _show_talk_ring(bool shown);

	Label *unread_badge = nullptr;
	int last_unread = 0;
	Panel *mute_slash = nullptr, *talk_ring = nullptr;
	Ref<Tween> ring_tween;
	std::set<int> holders; // of the microphone: fingers, the mouse, the key
	std::optional<MicState> mic_drawn;

	// ---- The chat panel (team_ui_chat.cpp) ----
public:
	void show_chat(const String &key); // a member's token; empty for the whole team
	void _close_chat(); // the Hud is about to free the panel
	bool chat_open() const { return chat != nullptr; }

	static Ref<Texture2D> _reaction_icon(const String &id); // null for one that has a caption
	static String _reaction_caption(const String &id);

private:
	HBoxContainer *_chat_header(int peer);
	Control *_private_strip(int peer);
	void _fill_tabs();
	Button *_tab(const String &key, const String &title, int peer);
	void _on_chat_changed();
	VBoxContainer *_writing_block();
	LineEdit *_chat_field();
	Button *_quick(const String &id);
	void _send(LineEdit *field);
	bool _say(const String &text, const String &reaction);
	void _keep_above_keyboard();

	struct ChatPage {
		String key; // a member's token; empty for the whole team
		Control *panel = nullptr;
		float keyboard_lift = -1;
		HBoxContainer *tabs = nullptr;
		bool tabs_stale = false; // rebuilt once no finger is on them
		WeakNode<Button> open_tab; // gone when that member has left
		Button *trade_button = nullptr; // in a private chat
		Button *mic_button = nullptr, *open_mic_toggle = nullptr;
		Control *status_row = nullptr;
		Label *status_label = nullptr, *empty_label = nullptr;
		ScrollContainer *scroller = nullptr;
		VBoxContainer *list = nullptr;
		std::vector<String> shown; // the ids of the lines in the list
	};
	std::unique_ptr<ChatPage> chat; // while it is open
	String draft;

	// ---- Its lines, as bubbles and as toasts (team_ui_lines.cpp) ----
public:
	int shown_lines() const { return chat ? int(chat->shown.size()) : -1; }
	static bool _is_rtl(const String &text);
	static String _clock(int64_t at); // "23:59", local time

private:
	Control *_message_list();
	void _fill_messages();
	void _to_bottom();
	void _on_chat_received(const ChatLine &line);
	void _show_toast(const ChatLine &line);

	double last_toast_at = -100; // by the Hud's clock

	// ---- The profile sheet (team_ui_profile.cpp) ----
public:
	void show_profile(const Callable &back); // without a way back it gets a CLOSE button
	bool cancel_photo(); // false when none is being picked

private:
	void _fill_profile();
	void _name_row();
	void _save_name();
	void _preset_choice(bool girls);
	void _photo_choice();
	Button *_pick(const String &key);
	void _ask_photo();
	void _ask_permission(const String &permission);
	void _on_permission(const String &permission, bool granted);
	void _open_dialog();
	void _take_photo(const String &path);

	struct {
		String name; // as typed
		String group = "BOYS"; // or "GIRLS" or "PHOTO"
		Callable back;
		String asked; // the permission that hasn't been answered yet
		WeakNode<FileDialog> dialog;
	} profile;
};

} // namespace godot
