#pragma once

#include <godot_cpp/classes/input_event_with_modifiers.hpp>

namespace godot {

class InputEventMouse : public InputEventWithModifiers {
	ENGINE_CLASS(InputEventMouse, InputEventWithModifiers)

protected:
	static void _bind_methods();

public:
	void set_position(const Vector2 &position) { this->position = position; }
	Vector2 get_position() const { return position; }
	void set_global_position(const Vector2 &position) { global_position = position; }
	Vector2 get_global_position() const { return global_position; }
	void set_button_mask(int64_t mask) { button_mask = mask; } // MouseButtonMask
	int64_t get_button_mask() const { return button_mask; }

	void _transform(const Transform2D &xform) override { position = xform.xform(position); }

private:
	Vector2 position, global_position;
	int64_t button_mask = 0;
};

} // namespace godot
