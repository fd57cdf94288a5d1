// Which taps count: a finger can't be meant for what has only just come under it.

#include "game/hud/ui.h"
#include "support/clock.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/main_loop.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scroll_container.hpp>

#include <algorithm>
#include <optional>

namespace godot {

namespace {

constexpr int64_t kTimeToSeeMs = 300; // nobody reacts faster to a change
constexpr int64_t kUnseen = INT64_MAX, kLongAgo = -kTimeToSeeMs;
constexpr float kFingertip = 80; // two taps on one spot are no farther apart,
constexpr float kSlip = 20; // and the second one misses the first one's control by no more
constexpr float kSwipe = 60; // no tap slips this far

struct Tap {
	uint64_t taker = 0; // the control that took it
	String words;
	Vector2 at;
	Rect2 area; // of that control, with a little around it
	int64_t seen_ms = kLongAgo; // since when the player can see its effect
};

struct Kept {
	Tap last_tap;
	std::optional<int64_t> press_ms; // since when a button has been pressed, if the player means it
	Vector2 press_at;
};
Kept &kept() {
	static Kept &things = lasting<Kept>();
	return things;
}

bool is_new(int64_t seen_ms) {
	return clock_ms() - seen_ms < kTimeToSeeMs;
}

// A change can be seen once the frame has been drawn, and a slow frame takes its time.
void once_seen(const Object *owner, std::function<void()> then) {
	RenderingServer::get_singleton()->connect(INTERNED("frame_post_draw"), fn(owner, std::move(then)), Object::CONNECT_ONE_SHOT);
}

// When the control, or something that it is in, last came up by itself
int64_t came_ms(const Node *control) {
	const int64_t own_ms = control->get_meta(INTERNED("came_ms"), kLongAgo);
	return control->get_parent() ? std::max(own_ms, came_ms(control->get_parent())) : own_ms;
}

// Whether its list is still scrolling when the next finger comes down: that tap is meant to stop it.
bool is_gliding(const Node *control) {
	return control && (control->get_meta(INTERNED("glides"), false) || is_gliding(control->get_parent()));
}

// Includes what its row is about: many rows have the same button.
String words_of(const Button *button) {
	return button->get_text() + UI::topic(button->get_text().is_empty() ? button : button->get_parent());
}

// In a list a drag that begins on the button scrolls.
void join_list(Button *button) {
	Node *list = button->get_parent();
	while (list && !Object::cast_to<ScrollContainer>(list))
		list = list->get_parent();
	if (!list)
		return;
	button->set_mouse_filter(Control::MOUSE_FILTER_PASS);
	if (list->has_meta(INTERNED("glides")))
		return;
	const auto note = [list](bool glides) { return fn(list, [=] { list->set_meta(INTERNED("glides"), glides); }); };
	note(false).call();
	list->connect("scroll_started", note(true)); // only for a finger
	list->connect("scroll_ended", note(false));
}

} // namespace

void UI::_forget_taps() {
	kept() = Kept();
}

String UI::topic(const Node *row) {
	const TypedArray<Node> labels = row->find_children("*", "Label", true, false);
	String words;
	for (int i = 0; words.length() < 2 && i < labels.size(); i++) { // a friend's initial may stand in for his picture
		const Label *label = live_in<Label>(labels[i]);
		const bool is_name = label->has_meta(INTERNED("is_name"));
		String line = label->get_text();
		for (int digit = 0; digit < 10 && !is_name; digit++)
			line = line.replace(itos(digit), "");
		words += line;
	}
	return words;
}

void UI::hold_taps(Control *card) {
	card->set_meta(INTERNED("came_ms"), kUnseen);
	once_seen(card, [card] { card->set_meta(INTERNED("came_ms"), clock_ms()); });
}

bool UI::is_held(const Node *control) {
	return is_new(came_ms(control));
}

// The second of two quick taps on one spot is meant for what the first one hit, not for what has appeared there since.
bool UI::is_meant(const Control *taker, const Vector2 &at, const String &words) {
	const Tap &last = kept().last_tap;
	if (is_held(taker) || is_gliding(taker))
		return false;
	if (taker->get_instance_id() == last.taker || (!words.is_empty() && words == last.words))
		return last.seen_ms != kUnseen;
	const Vector2 place = taker->get_global_transform().xform(at);
	return !is_new(last.seen_ms) || place.distance_to(last.at) > kFingertip || !last.area.has_point(place);
}

void UI::note_tap(const Control *taker, const Vector2 &at, const String &words) {
	kept().last_tap = { taker->get_instance_id(), words, taker->get_global_transform().xform(at), taker->get_global_rect().grow(kSlip), kUnseen };
	once_seen(Engine::get_singleton()->get_main_loop(), [] { kept().last_tap.seen_ms = clock_ms(); });
}

float UI::notches(const InputEventMouseButton &wheel) {
	return wheel.get_factor() > 0 ? wheel.get_factor() : 1; // not every system reports it
}

// A tap that isn't meant may still begin a drag.
void UI::_take_only_meant_taps(Button *button) {
	if (button->has_meta(INTERNED("asks"))) // a repainted button comes here again
		return;
	button->set_meta(INTERNED("asks"), true);
	join_list(button); // some are painted in their list,
	button->connect(INTERNED("tree_entered"), fn(button, [button] { join_list(button); })); // and others before they enter it
	button->connect(INTERNED("gui_input"), fn_call(button, [button](const Variant **event, int) {
		const auto *touch = live_in<InputEventMouseButton>(*event[0]);
		if (!touch || touch->get_button_index() != MOUSE_BUTTON_LEFT || button->is_disabled())
			return Variant();
		const Vector2 place = button->get_global_transform().xform(touch->get_position()); // its card may still be growing
		if (touch->is_pressed()) {
			kept().press_ms.reset();
			kept().press_at = place;
			if (UI::is_meant(button, touch->get_position(), words_of(button)))
				kept().press_ms = clock_ms();
		} else if (!kept().press_ms || came_ms(button) > *kept().press_ms || place.distance_to(kept().press_at) > kSwipe) {
			button->set_disabled(true); // cancels the press
			button->set_disabled(false);
		} else if (button->is_pressed()) {
			UI::note_tap(button, touch->get_position(), words_of(button));
		}
		return Variant();
	}));
}

} // namespace godot
