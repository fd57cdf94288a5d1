// The team bar: the chat button with its count of unread lines, and the microphone, which is held or tapped.

#include "game/friends/team_ui.h"

#include "game/hud/hud.h"
#include "game/hud/joystick.h"
#include "game/hud/ui.h"
#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/sound/sfx.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

namespace godot {

namespace {

constexpr float kRound = 74, kBadge = 32;
constexpr int kMouse = -1, kFirstKey = -2; // holders besides the fingers' indexes; a key is kFirstKey minus its code

void paint_round(Button *button, const Color &fill, const Color &rim, int rim_width) {
	const Ref<StyleBox> face = UI::style_box(fill, 37, rim, rim_width, 4);
	UI::set_faces(button, face, face);
}

void paint_pill(Button *button, const Color &color, bool lit) {
	const Color pressed = dim(color, 0.88f);
	if (lit)
		UI::set_faces(button, UI::style_box(color, 44, Hud::col_lime, 5, 4), UI::style_box(pressed, 44, Hud::col_lime, 5));
	else
		UI::set_faces(button, UI::lipped(UI::style_box(color, 44, dim(color, 0.7f), 4, 4), 4, 9), UI::style_box(pressed, 44, dim(color, 0.65f), 4));
}

Button *round_button(const String &icon) {
	auto *button = memnew(Button);
	button->set_focus_mode(Control::FOCUS_NONE);
	button->set_custom_minimum_size(Vector2(kRound, kRound));
	button->set_h_size_flags(Control::SIZE_SHRINK_CENTER);
	paint_round(button, Hud::col_shade, UI::white, 3);
	UI::add(button, UI::picture(UI::icon(icon)), Control::PRESET_FULL_RECT, Rect2(15, 15, -30, -30));
	return UI::on_press(button, [] { Sfx::instance->play("ui_tap"); });
}

// The finger or mouse button that an event presses or lifts
std::optional<int> pointer_of(const InputEvent *event) {
	if (const auto *touch = Object::cast_to<InputEventScreenTouch>(event))
		return touch->get_index();
	const auto *button = Object::cast_to<InputEventMouseButton>(event);
	return button && button->get_button_index() == MOUSE_BUTTON_LEFT ? std::optional(kMouse) : std::nullopt;
}

// V, or the key in its place where the letters aren't Latin
bool is_talk_key(const InputEventKey &key) {
	const bool latin = key.get_keycode() > KEY_NONE && key.get_keycode() <= KEY_ASCIITILDE;
	return (latin ? key.get_keycode() : key.get_physical_keycode()) == KEY_V;
}

// The team's, unless only a private one has something unread
String most_urgent_chat() {
	const ChatLog &log = Net::instance->chat;
	return log.team_unread > 0 || log.private_unread.empty() ? String() : log.private_unread.begin()->first;
}

} // namespace

bool TeamUI::has_room() {
	return Net::instance->online() && !Net::instance->room().empty();
}

Button *TeamUI::_icon_button(const String &icon, const Color &color) {
	Button *button = UI::button(String(), color, 26, Vector2(88, 88));
	button->set_focus_mode(Control::FOCUS_NONE);
	paint_pill(button, color, false);
	UI::add(button, UI::picture(UI::icon(icon)), Control::PRESET_FULL_RECT, Rect2(22, 20, -44, -44));
	return button;
}

void TeamUI::_ready() {
	_build_bar();
	Net *net = Net::instance;
	net->connect("chat_changed", fn(this, [this] { _on_chat_changed(); }));
	net->connect("chat_received", fn_call(this, [this](const Variant **line, int) {
		_on_chat_received(ChatLine::from_dict(*line[0]));
		return Variant();
	}));
	net->connect("changed", fn(this, [this] { hud->_layout_side(); }));
	net->voice->connect("mic_changed", fn(this, [this] { _refresh_mic(); }));
}

void TeamUI::_build_bar() {
	bar = UI::add(hud->root, UI::column(8), Control::PRESET_TOP_RIGHT, Rect2(-112, 0, 96, 0));
	bar->hide();
	hud->_put_under_prompts(bar);
	hud->joystick->blockers.push_back(bar);

	chat_button = UI::on_press(UI::add(bar, round_button("chat")), [this] { show_chat(most_urgent_chat()); });
	unread_badge = UI::add(chat_button, UI::label(String(), 20));
	unread_badge->add_theme_stylebox_override("normal", UI::padded(UI::style_box(Hud::col_red, 16, UI::white, 3), 0, 0, 0, 0));

	mic_button = UI::add(bar, _wired_mic(round_button("mic")));
	talk_ring = UI::add(mic_button, UI::plate(UI::style_box(UI::clear, 37, Hud::col_lime, 4), Rect2(0, 0, kRound, kRound)));
	talk_ring->hide();
	mute_slash = UI::add(mic_button, UI::plate(UI::style_box(Hud::col_red, 4, UI::white, 2), Rect2(7.4f, 32.5f, 59.2f, 9)));
	for (Panel *centred : { talk_ring, mute_slash })
		centred->set_pivot_offset(centred->get_size() / 2);
	mute_slash->set_rotation(Math_PI / 4);

	_refresh_mic();
	_refresh_badge(); // every visit makes a new HUD, and what was unread still is
}

void TeamUI::_process(double) {
	_refresh_mic();
	if (!chat)
		return;
	_keep_above_keyboard();
	if (chat->trade_button)
		chat->trade_button->set_disabled(!Net::instance->can_reach(Net::instance->peer_by_token(chat->key)));
	if (chat->tabs_stale && !hud->finger_in(chat->tabs->get_global_rect()))
		_fill_tabs();
}

void TeamUI::_refresh_badge() {
	const int unread = Net::instance->unread_count();
	const bool many = unread > 9;
	const float width = many ? 40 : kBadge;
	unread_badge->set_visible(unread > 0);
	unread_badge->set_text(many ? String("9+") : itos(unread));
	UI::place(unread_badge, Control::PRESET_TOP_LEFT, Rect2(52 + kBadge - width, -8, width, kBadge));
	if (unread > last_unread && unread_badge->is_inside_tree())
		UI::pop(unread_badge, 1.3f);
	last_unread = unread;
}

// ---- Push to talk

Button *TeamUI::_wired_mic(Button *button) {
	button->connect("gui_input", fn_call(this, [this](const Variant **event, int) {
		_mic_input(live_in<InputEvent>(*event[0]));
		return Variant();
	}));
	return UI::on_press(button, [voice = Net::instance->voice] {
		if (voice->enabled)
			voice->set_live(!voice->live && has_room()); // the chat stays open when the last friend leaves
	});
}

void TeamUI::_mic_input(const InputEvent *event) {
	if (const auto pointer = pointer_of(event); pointer && !Net::instance->voice->enabled)
		_hold(*pointer, event->is_pressed());
}

// A hold ends wherever its finger is lifted, and whatever has happened meanwhile.
void TeamUI::_input(const Ref<InputEvent> &event) {
	const auto *key = Object::cast_to<InputEventKey>(event.ptr());
	const std::optional<int> holder = key ? kFirstKey - int(key->get_physical_keycode()) : pointer_of(event.ptr());
	if (holder && !event->is_pressed())
		_hold(*holder, false);
	else if (key && is_talk_key(*key) && !key->is_echo() && has_room() && !Net::instance->voice->enabled && !hud->typing())
		_hold(*holder, true);
}

void TeamUI::_hold(int holder, bool down) {
	const bool was_held = !holders.empty();
	if (down)
		holders.insert(holder);
	else
		holders.erase(holder);
	if (holders.empty() == was_held)
		Net::instance->voice->talk(!was_held);
}

// After any of these the release would never be seen.
void TeamUI::_notification(int what) {
	const bool deaf = what == NOTIFICATION_WM_WINDOW_FOCUS_OUT || what == NOTIFICATION_APPLICATION_FOCUS_OUT || what == NOTIFICATION_APPLICATION_PAUSED ||
			what == NOTIFICATION_DISABLED || what == NOTIFICATION_EXIT_TREE;
	if (!deaf || holders.empty() || !Net::instance)
		return;
	holders.clear();
	Net::instance->voice->talk(false);
}

// ---- How the microphone looks

const char *TeamUI::MicState::status() const {
	if (muted)
		return "THE HOST MUTED YOU";
	if (open_mic)
		return live ? "MIC ON" : "MIC OFF";
	return sending ? "TALKING..." : "";
}

void TeamUI::_refresh_mic() {
	const Net *net = Net::instance;
	const MicState mic = { net->voice->enabled, net->voice->live, net->voice->is_sending(), net->is_muted(net->my_id()) };
	if (mic == mic_drawn)
		return;
	mic_drawn = mic;

	const auto color = [&](const Color &at_rest) { return mic.is_on() ? Hud::col_green : mic.is_barred() ? Hud::col_steel : at_rest; };
	paint_round(mic_button, color(Hud::col_shade), mic.sending ? Hud::col_lime : UI::white, mic.sending ? 5 : 3);
	mute_slash->set_visible(mic.is_barred());
	_show_talk_ring(mic.sending);
	if (!chat)
		return;
	paint_pill(chat->mic_button, color(Hud::col_teal), mic.sending);
	chat->status_label->set_text(mic.status());
	chat->status_row->set_visible(*mic.status() != 0);
	chat->open_mic_toggle->set_text(mic.open_mic ? "OPEN MIC: ON" : "OPEN MIC: OFF");
}

void TeamUI::_show_talk_ring(bool shown) {
	if (talk_ring->is_visible() == shown)
		return;
	talk_ring->set_visible(shown);
	if (!shown) {
		ring_tween->kill();
		return;
	}
	ring_tween = talk_ring->create_tween()->set_loops()->set_parallel();
	ring_tween->tween_property(talk_ring, "scale", Vector2(1.25f, 1.25f), 0.6)->from(Vector2(1, 1));
	ring_tween->tween_property(talk_ring, "modulate:a", 0.0, 0.6)->from(1.0);
}

} // namespace godot
