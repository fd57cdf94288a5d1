#include "game/hud/joystick.h"

#include "game/hud/ui.h"
#include "support/lasting.h"

#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace godot {

namespace {

constexpr float kRadius = 105;
constexpr float kKnobRadius = 46;
constexpr float kDeadZone = 6;
constexpr float kFullStrengthAt = 0.6f * kRadius;
constexpr uint64_t kTapMs = 300;
constexpr float kSpreadStep = 1.35f, kPinchStep = 0.74f;
constexpr uint64_t kWheelRestMs = 250;
constexpr float kSlowNotch = 0.1f; // some systems report only this much for one; a touchpad also turns by such parts of a notch
constexpr int kCloser = -1, kFarther = 1;

} // namespace

void Joystick::_bind_methods() {
	ADD_SIGNAL(MethodInfo("tapped", PropertyInfo(Variant::VECTOR2, "pos")));
	ADD_SIGNAL(MethodInfo("zoomed", PropertyInfo(Variant::INT, "step")));
}

void Joystick::_ready() {
	set_anchors_and_offsets_preset(PRESET_FULL_RECT);
	set_mouse_filter(MOUSE_FILTER_IGNORE);
}

void Joystick::_notification(int what) {
	if (what != NOTIFICATION_WM_WINDOW_FOCUS_OUT && what != NOTIFICATION_APPLICATION_PAUSED)
		return;
	_let_go();
	touches.clear(); // their release may never be reported, and such a finger would turn every later touch into a pinch
}

void Joystick::_input(const Ref<InputEvent> &event) {
	if (const auto *button = Object::cast_to<InputEventMouseButton>(event.ptr()))
		return _wheel(*button);
	const auto *touch = Object::cast_to<InputEventScreenTouch>(event.ptr());
	const auto *drag = Object::cast_to<InputEventScreenDrag>(event.ptr());
	if (!touch && !drag)
		return;

	tap.reset();
	press_counts &= !(touch && touch->is_canceled()); // the system took it for something else, such as a step back
	if (touch)
		_count_finger(touch->get_index(), touch->get_position(), touch->is_pressed());
	else
		_pinch(drag->get_index(), drag->get_position());

	const Transform2D to_local = get_global_transform_with_canvas().affine_inverse();
	if (!listening())
		_let_go();
	else if (touch)
		_touch(touch->get_index(), to_local.xform(touch->get_position()), touch->is_pressed());
	else if (drag->get_index() == touch_index)
		_drag(to_local.xform(drag->get_position()));
}

void Joystick::_wheel(const InputEventMouseButton &button) {
	const bool up = button.get_button_index() == MOUSE_BUTTON_WHEEL_UP;
	if (!button.is_pressed() || !listening() || !(up || button.get_button_index() == MOUSE_BUTTON_WHEEL_DOWN))
		return;
	const Control *hovered = get_viewport()->gui_get_hovered_control();
	if (hovered && hovered->get_mouse_filter() != MOUSE_FILTER_IGNORE)
		return;
	const float sign = up ? -1 : 1;
	const uint64_t now_ms = Time::get_singleton()->get_ticks_msec();
	if (now_ms - std::exchange(turned_ms, now_ms) > kWheelRestMs)
		turned = sign * (1 - kSlowNotch);
	else if (turned * sign < 0)
		turned = 0;
	turned += sign * UI::notches(button);
	if (std::abs(turned) < 0.99f)
		return;
	turned = 0;
	emit_signal(INTERNED("zoomed"), up ? kCloser : kFarther);
}

// A note lets drags steer, but takes the taps on it.
void Joystick::_unhandled_input(const Ref<InputEvent> &event) {
	if (tap && Object::cast_to<InputEventScreenTouch>(event.ptr()))
		emit_signal(INTERNED("tapped"), *tap);
}

void Joystick::_touch(int index, const Vector2 &position, bool pressed) {
	if (!pressed && index == touch_index) {
		_let_go();
		if (press_counts && Time::get_singleton()->get_ticks_msec() - press_ms < kTapMs && travel < UI::kTapTravel)
			tap = position;
	}
	if (!pressed || dragging() || touches.size() > 1 || position.y < top_band)
		return;
	forget_freed_blockers();
	if (_blocked(position))
		return;
	touch_index = index;
	press_ms = Time::get_singleton()->get_ticks_msec();
	press_counts = UI::is_meant(this, position);
	travel = 0;
	origin = knob = position;
	queue_redraw();
}

void Joystick::_drag(const Vector2 &position) {
	travel = std::max(travel, position.distance_to(origin));
	const Vector2 lean = (position - origin).limit_length(kRadius);
	origin = position - lean; // beyond the rim it pulls the centre along
	knob = position;
	const float strength = std::min(lean.length() / kFullStrengthAt, 1.0f);
	move = lean.length() > kDeadZone ? lean.normalized() * strength : Vector2();
	moved = moved || strength > 0.2f;
	queue_redraw();
}

void Joystick::set_enabled(bool on) {
	enabled = on;
	if (!on)
		_let_go();
}

void Joystick::_let_go() {
	if (!dragging())
		return;
	touch_index = -1;
	move = Vector2();
	queue_redraw();
}

void Joystick::forget_freed_blockers() {
	for (int i = blockers.size() - 1; i >= 0; i--)
		if (!live_in<Control>(blockers[i]))
			blockers.remove_at(i);
}

bool Joystick::_blocked(const Vector2 &position) const {
	for (int i = 0; i < blockers.size(); i++) {
		const Control *blocker = live_in<Control>(blockers[i]);
		if (blocker && blocker->is_visible_in_tree() && blocker->get_global_rect().has_point(position))
			return true;
	}
	return false;
}

void Joystick::_count_finger(int index, const Vector2 &position, bool pressed) {
	std::erase_if(touches, [&](const Finger &finger) { return finger.index == index; });
	if (pressed)
		touches.push_back({ index, position });
	pinch_dist = _finger_gap();
	if (touches.size() >= 2)
		_let_go();
}

void Joystick::_pinch(int index, const Vector2 &position) {
	for (Finger &finger : touches)
		if (finger.index == index)
			finger.position = position;
	if (touches.size() < 2 || pinch_dist <= 0 || !listening())
		return;
	const float ratio = _finger_gap() / pinch_dist;
	if (ratio <= kSpreadStep && ratio >= kPinchStep)
		return;
	pinch_dist = _finger_gap();
	UI::hold_taps(get_parent_control()); // one of the two may rest on a button
	emit_signal(INTERNED("zoomed"), ratio > 1 ? kCloser : kFarther);
}

float Joystick::_finger_gap() const {
	return touches.size() < 2 ? 0 : touches[0].position.distance_to(touches[1].position);
}

void Joystick::_draw() {
	if (!dragging())
		return;
	draw_circle(origin, kRadius, Color(1, 1, 1, 0.18f));
	draw_arc(origin, kRadius, 0, Math_TAU, 48, Color(1, 1, 1, 0.75f), 5, true);
	draw_circle(knob, kKnobRadius, Color(0.95f, 0.95f, 0.95f, 0.95f));
	draw_arc(knob, kKnobRadius, 0, Math_TAU, 32, Color(0.8f, 0.8f, 0.8f), 3, true);
}

} // namespace godot
