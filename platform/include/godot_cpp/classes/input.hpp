#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/vector2.hpp>

#include <unordered_map>
#include <unordered_set>

namespace godot {

class InputEvent;

// What is held down right now, and the way in for events.
class Input : public Object {
	ENGINE_CLASS(Input, Object)

protected:
	static void _bind_methods();

public:
	static Input *get_singleton();

	Vector2 get_vector(const StringName &negative_x, const StringName &positive_x, const StringName &negative_y, const StringName &positive_y, float deadzone = -1.0) const;
	float get_axis(const StringName &negative_action, const StringName &positive_action) const;
	float get_action_strength(const StringName &action, bool exact_match = false) const;
	bool is_key_pressed(Key keycode) const { return keys.count(keycode) > 0; }
	bool is_physical_key_pressed(Key keycode) const { return physical_keys.count(keycode) > 0; }
	int64_t get_mouse_button_mask() const { return button_mask; }
	void vibrate_handheld(int32_t duration_ms = 500, float amplitude = -1.0) { _vibrated_ms += duration_ms; } // no handheld device here
	void parse_input_event(const Ref<InputEvent> &event); // goes through the game like one of the window; positions in its pixels
	void set_emulate_touch_from_mouse(bool enable) { touch_from_mouse = enable; }
	bool is_emulating_touch_from_mouse() const { return touch_from_mouse; }

	// ---- the runtime's side
	void _start_anew(); // as when the program starts: nothing is held, and the project says what is emulated
	void _release_all(); // the window lost its focus
	int64_t _vibrated_ms = 0; // all that was asked for

private:
	std::unordered_set<int32_t> keys, physical_keys;
	int64_t button_mask = 0;
	int32_t mouse_finger = -1; // the finger that also is the left button
	bool touch_from_mouse = false, mouse_from_touch = true;

	void _hand_out(const Ref<InputEvent> &event);
	void _make_touch(const InputEvent &event);
	void _make_mouse(const InputEvent &event);
};

} // namespace godot
