#pragma once

#include <godot_cpp/classes/input_event_with_modifiers.hpp>

namespace godot {

class InputEventKey : public InputEventWithModifiers {
	ENGINE_CLASS(InputEventKey, InputEventWithModifiers)

protected:
	static void _bind_methods();

public:
	void set_pressed(bool pressed) { this->pressed = pressed; }
	bool is_pressed() const override { return pressed; }
	void set_echo(bool echo) { this->echo = echo; }
	bool is_echo() const override { return echo; }
	void set_keycode(Key keycode) { this->keycode = keycode; }
	Key get_keycode() const { return keycode; }
	void set_physical_keycode(Key keycode) { physical_keycode = keycode; }
	Key get_physical_keycode() const { return physical_keycode; }
	void set_unicode(int64_t unicode) { this->unicode = unicode; } // what it types
	int64_t get_unicode() const { return unicode; }

	Ref<InputEvent> _copy() const override;

private:
	bool pressed = false, echo = false;
	Key keycode = KEY_NONE, physical_keycode = KEY_NONE;
	int64_t unicode = 0;
};

} // namespace godot
