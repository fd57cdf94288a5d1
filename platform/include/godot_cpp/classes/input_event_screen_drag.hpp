#pragma once

#include <godot_cpp/classes/input_event.hpp>

namespace godot {

class InputEventScreenDrag : public InputEvent {
	ENGINE_CLASS(InputEventScreenDrag, InputEvent)

protected:
	static void _bind_methods();

public:
	void set_index(int32_t index) { this->index = index; }
	int32_t get_index() const { return index; }
	void set_position(const Vector2 &position) { this->position = position; }
	Vector2 get_position() const { return position; }
	void set_relative(const Vector2 &relative) { this->relative = relative; }
	Vector2 get_relative() const { return relative; }
	void set_velocity(const Vector2 &velocity) { this->velocity = velocity; }
	Vector2 get_velocity() const { return velocity; }

	Ref<InputEvent> _copy() const override;
	void _transform(const Transform2D &xform) override;

private:
	int32_t index = 0;
	Vector2 position, relative, velocity;
};

} // namespace godot
