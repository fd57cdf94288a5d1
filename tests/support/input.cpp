#include "support/input.h"

#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

namespace godot {

namespace {

Vector2 last_place;
Vector2 finger_places[10];

Vector2 pixels(const Vector2 &position) {
	return position * SceneTree::_get_singleton()->get_root()->_get_canvas_scale();
}

void send(const Ref<InputEvent> &event) {
	Input::get_singleton()->parse_input_event(event);
}

void button(const Vector2 &position, MouseButton index, bool pressed, float factor = 1) {
	Ref<InputEventMouseButton> event;
	event.instantiate();
	event->set_position(pixels(position));
	event->set_global_position(pixels(position));
	event->set_button_index(index);
	event->set_factor(factor);
	event->set_pressed(pressed);
	event->set_button_mask(pressed && index == MOUSE_BUTTON_LEFT ? MOUSE_BUTTON_MASK_LEFT : 0);
	send(event);
}

void touch(int index, const Vector2 &position, bool pressed, bool canceled = false) {
	Ref<InputEventScreenTouch> event;
	event.instantiate();
	event->set_index(index);
	event->set_position(pixels(position));
	event->set_pressed(pressed);
	event->set_canceled(canceled);
	send(event);
}

void send_key(Key keycode, int64_t unicode, bool pressed, bool shift, bool ctrl, Key place = KEY_NONE) {
	Ref<InputEventKey> event;
	event.instantiate();
	event->set_keycode(keycode);
	event->set_physical_keycode(place == KEY_NONE ? keycode : place);
	event->set_unicode(unicode);
	event->set_pressed(pressed);
	event->set_shift_pressed(shift);
	event->set_ctrl_pressed(ctrl);
	send(event);
}

} // namespace

void move(const Vector2 &position) {
	Ref<InputEventMouseMotion> event;
	event.instantiate();
	event->set_position(pixels(position));
	event->set_global_position(pixels(position));
	event->set_relative(pixels(position - last_place));
	event->set_button_mask(Input::get_singleton()->get_mouse_button_mask());
	last_place = position;
	send(event);
}

void press(const Vector2 &position) {
	move(position);
	button(position, MOUSE_BUTTON_LEFT, true);
}

void release(const Vector2 &position) {
	button(position, MOUSE_BUTTON_LEFT, false);
}

void tap(const Vector2 &position) {
	press(position);
	release(position);
}

void drag(const Vector2 &from, const Vector2 &to, int steps) {
	press(from);
	for (int i = 1; i <= steps; i++)
		move(from.lerp(to, float(i) / float(steps)));
	release(to);
}

void wheel(const Vector2 &position, int notches, float factor) {
	move(position);
	MouseButton way = notches > 0 ? MOUSE_BUTTON_WHEEL_DOWN : MOUSE_BUTTON_WHEEL_UP;
	for (int i = 0; i < std::abs(notches); i++) {
		button(position, way, true, factor);
		button(position, way, false, factor);
	}
}

void finger_down(int index, const Vector2 &position) {
	finger_places[index] = position;
	touch(index, position, true);
}

void finger_up(int index, const Vector2 &position, bool canceled) {
	touch(index, position, false, canceled);
}

void finger_move(int index, const Vector2 &position) {
	Ref<InputEventScreenDrag> event;
	event.instantiate();
	event->set_index(index);
	event->set_position(pixels(position));
	event->set_relative(pixels(position - finger_places[index]));
	finger_places[index] = position;
	send(event);
}

void key_down(Key keycode, Key place) {
	send_key(keycode, 0, true, false, false, place);
}

void key_up(Key keycode, Key place) {
	send_key(keycode, 0, false, false, false, place);
}

void key(Key keycode, bool shift, bool ctrl) {
	send_key(keycode, 0, true, shift, ctrl);
	send_key(keycode, 0, false, shift, ctrl);
}

void type(const String &text) {
	for (int64_t i = 0; i < text.length(); i++) {
		send_key(KEY_NONE, text[i], true, false, false);
		send_key(KEY_NONE, text[i], false, false, false);
	}
}

} // namespace godot
