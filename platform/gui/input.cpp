#include <godot_cpp/classes/input.hpp>

#include "gui/names.h"

#include <godot_cpp/classes/input_event_key.hpp>
#include <godot_cpp/classes/input_event_mouse_button.hpp>
#include <godot_cpp/classes/input_event_mouse_motion.hpp>
#include <godot_cpp/classes/input_event_screen_drag.hpp>
#include <godot_cpp/classes/input_event_screen_touch.hpp>
#include <godot_cpp/classes/input_map.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

namespace godot {

ENGINE_CLASS_IMPL(Input)
ENGINE_CLASS_IMPL(InputMap)

Input *Input::get_singleton() {
	static Input *singleton = [] {
		auto *made = memnew(Input);
		made->_start_anew();
		return made;
	}();
	return singleton;
}

void Input::_bind_methods() {
	ClassDB::bind_method(D_METHOD("is_key_pressed", "keycode"), &Input::is_key_pressed);
	ClassDB::bind_method(D_METHOD("is_physical_key_pressed", "keycode"), &Input::is_physical_key_pressed);
	ClassDB::bind_method(D_METHOD("parse_input_event", "event"), &Input::parse_input_event);
}

// What is held

float Input::get_action_strength(const StringName &action, bool exact_match) const {
	const InputMap::Action *known = InputMap::get_singleton()->_find(action);
	if (!known)
		return 0;
	for (const Ref<InputEvent> &event : known->events) {
		auto *key = Object::cast_to<InputEventKey>(event.ptr());
		if (key && (keys.count(key->get_keycode()) || physical_keys.count(key->get_physical_keycode())))
			return 1;
	}
	return 0;
}

float Input::get_axis(const StringName &negative_action, const StringName &positive_action) const {
	return get_action_strength(positive_action) - get_action_strength(negative_action);
}

Vector2 Input::get_vector(const StringName &negative_x, const StringName &positive_x, const StringName &negative_y, const StringName &positive_y, float deadzone) const {
	Vector2 way(get_axis(negative_x, positive_x), get_axis(negative_y, positive_y));
	if (deadzone < 0) {
		InputMap *map = InputMap::get_singleton();
		deadzone = 0;
		for (const StringName &action : { negative_x, positive_x, negative_y, positive_y })
			deadzone += map->action_get_deadzone(action) / 4;
	}
	float length = way.length();
	if (length <= deadzone)
		return Vector2();
	return length > 1 ? way / length : way * ((length - deadzone) / (1 - deadzone) / length);
}

void Input::_start_anew() {
	_release_all();
	button_mask = 0;
	mouse_finger = -1;
	_vibrated_ms = 0;
	ProjectSettings *settings = ProjectSettings::get_singleton();
	touch_from_mouse = settings->get_setting("input_devices/pointing/emulate_touch_from_mouse", false);
	mouse_from_touch = settings->get_setting("input_devices/pointing/emulate_mouse_from_touch", true);
}

void Input::_release_all() {
	keys.clear();
	physical_keys.clear();
}

// One event on its way in

void Input::parse_input_event(const Ref<InputEvent> &event) {
	ERR_FAIL_COND(event.is_null());
	bool is_made_up = event->get_device() == InputEvent::DEVICE_ID_EMULATION;
	if (auto *key = Object::cast_to<InputEventKey>(event.ptr())) {
		auto note = [key](std::unordered_set<int32_t> &held, Key code) {
			if (code == KEY_NONE)
				return;
			if (key->is_pressed())
				held.insert(code);
			else
				held.erase(code);
		};
		note(keys, key->get_keycode());
		note(physical_keys, key->get_physical_keycode());
	} else if (auto *button = Object::cast_to<InputEventMouseButton>(event.ptr())) {
		int64_t bit = button->get_button_index() > 0 ? 1ll << (button->get_button_index() - 1) : 0;
		button_mask = button->is_pressed() && !button->_is_wheel() ? button_mask | bit : button_mask & ~bit;
	}
	// the made-up event comes before the real one
	if (!is_made_up && touch_from_mouse)
		_make_touch(*event.ptr());
	if (!is_made_up && mouse_from_touch)
		_make_mouse(*event.ptr());
	_hand_out(event);
}

void Input::_hand_out(const Ref<InputEvent> &event) {
	if (SceneTree *tree = SceneTree::_get_singleton())
		tree->get_root()->push_input(event);
}

// The left button also acts as a finger: the joystick, the map and taps on the world read touch only.
void Input::_make_touch(const InputEvent &event) {
	if (auto *button = Object::cast_to<InputEventMouseButton>(&event)) {
		if (button->get_button_index() != MOUSE_BUTTON_LEFT)
			return;
		Ref<InputEventScreenTouch> touch;
		touch.instantiate();
		touch->set_device(InputEvent::DEVICE_ID_EMULATION);
		touch->set_position(button->get_position());
		touch->set_pressed(button->is_pressed());
		touch->set_canceled(button->is_canceled());
		touch->set_double_tap(button->is_double_click());
		_hand_out(touch);
	} else if (auto *motion = Object::cast_to<InputEventMouseMotion>(&event)) {
		if (!(motion->get_button_mask() & MOUSE_BUTTON_MASK_LEFT))
			return;
		Ref<InputEventScreenDrag> drag;
		drag.instantiate();
		drag->set_device(InputEvent::DEVICE_ID_EMULATION);
		drag->set_position(motion->get_position());
		drag->set_relative(motion->get_relative());
		drag->set_velocity(motion->get_velocity());
		_hand_out(drag);
	}
}

// The first finger also acts as the left button: buttons read the mouse only.
void Input::_make_mouse(const InputEvent &event) {
	if (auto *touch = Object::cast_to<InputEventScreenTouch>(&event)) {
		if (touch->is_pressed() ? mouse_finger >= 0 : mouse_finger != touch->get_index())
			return;
		mouse_finger = touch->is_pressed() ? touch->get_index() : -1;
		Ref<InputEventMouseButton> button;
		button.instantiate();
		button->set_device(InputEvent::DEVICE_ID_EMULATION);
		button->set_position(touch->get_position());
		button->set_global_position(touch->get_position());
		button->set_button_index(MOUSE_BUTTON_LEFT);
		button->set_pressed(touch->is_pressed());
		button->set_canceled(touch->is_canceled());
		button->set_double_click(touch->is_double_tap());
		button_mask = touch->is_pressed() ? button_mask | MOUSE_BUTTON_MASK_LEFT : button_mask & ~int64_t(MOUSE_BUTTON_MASK_LEFT);
		button->set_button_mask(button_mask);
		_hand_out(button);
	} else if (auto *drag = Object::cast_to<InputEventScreenDrag>(&event)) {
		if (drag->get_index() != mouse_finger)
			return;
		Ref<InputEventMouseMotion> motion;
		motion.instantiate();
		motion->set_device(InputEvent::DEVICE_ID_EMULATION);
		motion->set_position(drag->get_position());
		motion->set_global_position(drag->get_position());
		motion->set_relative(drag->get_relative());
		motion->set_velocity(drag->get_velocity());
		motion->set_button_mask(button_mask);
		_hand_out(motion);
	}
}

// Actions

InputMap *InputMap::get_singleton() {
	static InputMap *singleton = [] {
		auto *made = memnew(InputMap);
		made->_add_built_in();
		return made;
	}();
	return singleton;
}

void InputMap::_add_built_in() {
	struct Row {
		const char *action;
		Key key;
	};
	constexpr Row kBuiltIn[] = {
		{ "ui_left", KEY_LEFT }, { "ui_right", KEY_RIGHT }, { "ui_up", KEY_UP }, { "ui_down", KEY_DOWN },
		{ "ui_accept", KEY_ENTER }, { "ui_accept", KEY_KP_ENTER }, { "ui_accept", KEY_SPACE }, { "ui_cancel", KEY_ESCAPE },
	};
	for (const Row &row : kBuiltIn) {
		if (!has_action(row.action))
			add_action(row.action, 0.5f);
		Ref<InputEventKey> key;
		key.instantiate();
		key->set_keycode(row.key);
		action_add_event(row.action, key);
	}
}

void InputMap::add_action(const StringName &action, float deadzone) {
	ERR_FAIL_COND_MSG(has_action(action), "InputMap already has action \"" + String(action) + "\".");
	actions[action].deadzone = deadzone;
}

const InputMap::Action *InputMap::_find(const StringName &action) const {
	auto it = actions.find(action);
	ERR_FAIL_COND_V_MSG(it == actions.end(), nullptr, "The InputMap action \"" + String(action) + "\" doesn't exist.");
	return &it->second;
}

float InputMap::action_get_deadzone(const StringName &action) {
	const Action *known = _find(action);
	return known ? known->deadzone : 0;
}

void InputMap::action_add_event(const StringName &action, const Ref<InputEvent> &event) {
	ERR_FAIL_COND(event.is_null());
	if (_find(action))
		actions[action].events.push_back(event);
}

} // namespace godot
