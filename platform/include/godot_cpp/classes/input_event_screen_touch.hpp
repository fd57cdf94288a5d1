#pragma once

#include <godot_cpp/classes/input_event.hpp>

namespace godot {

class InputEventScreenTouch : public InputEvent {
	ENGINE_CLASS(InputEventScreenTouch, InputEvent)

protected:
	static void _bind_methods();

public:
	void set_index(int32_t index) { this->index = index; }
	int32_t get_index() const { return index; }
	void set_position(const Vector2 &position) { this->position = position; }
	Vector2 get_position() const { return position; }
	void set_pressed(bool pressed) { this->pressed = pressed; }
	bool is_pressed() const override { return pressed; }
	void set_canceled(bool canceled) { this->canceled = canceled; }
	bool is_canceled() const { return canceled; }
	void set_double_tap(bool double_tap) { this->double_tap = double_tap; }
	bool is_double_tap() const { return double_tap; }

	Ref<InputEvent> _copy() const override;
	void _transform(const Transform2D &xform) override { position = xform.xform(position); }

private:
	int32_t index = 0;
	Vector2 position;
	bool pressed = false, canceled = false, double_tap = false;
};

} // namespace godot
