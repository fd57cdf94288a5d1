#pragma once

#include <godot_cpp/classes/input_event_mouse.hpp>

namespace godot {

class InputEventMouseButton : public InputEventMouse {
	ENGINE_CLASS(InputEventMouseButton, InputEventMouse)

protected:
	static void _bind_methods();

public:
	void set_button_index(MouseButton button) { button_index = button; }
	MouseButton get_button_index() const { return button_index; }
	void set_pressed(bool pressed) { this->pressed = pressed; }
	bool is_pressed() const override { return pressed; }
	void set_canceled(bool canceled) { this->canceled = canceled; }
	bool is_canceled() const { return canceled; }
	void set_double_click(bool double_click) { this->double_click = double_click; }
	bool is_double_click() const { return double_click; }
	void set_factor(float factor) { this->factor = factor; } // part of a wheel's notch
	float get_factor() const { return factor; }

	Ref<InputEvent> _copy() const override;
	bool _is_wheel() const { return button_index >= MOUSE_BUTTON_WHEEL_UP && button_index <= MOUSE_BUTTON_WHEEL_RIGHT; }

private:
	MouseButton button_index = MOUSE_BUTTON_NONE;
	bool pressed = false, canceled = false, double_click = false;
	float factor = 1;
};

} // namespace godot
