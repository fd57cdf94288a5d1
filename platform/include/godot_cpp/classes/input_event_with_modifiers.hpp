#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/input_event.hpp>

namespace godot {

class InputEventWithModifiers : public InputEvent {
	ENGINE_CLASS(InputEventWithModifiers, InputEvent)

protected:
	static void _bind_methods() {}

public:
	void set_shift_pressed(bool pressed) { shift = pressed; }
	bool is_shift_pressed() const { return shift; }
	void set_alt_pressed(bool pressed) { alt = pressed; }
	bool is_alt_pressed() const { return alt; }
	void set_ctrl_pressed(bool pressed) { ctrl = pressed; }
	bool is_ctrl_pressed() const { return ctrl; }
	void set_meta_pressed(bool pressed) { meta = pressed; }
	bool is_meta_pressed() const { return meta; }

private:
	bool shift = false, alt = false, ctrl = false, meta = false;
};

} // namespace godot
