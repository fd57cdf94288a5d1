#pragma once

#include <godot_cpp/classes/input_event_mouse.hpp>

namespace godot {

class InputEventMouseMotion : public InputEventMouse {
	ENGINE_CLASS(InputEventMouseMotion, InputEventMouse)

protected:
	static void _bind_methods();

public:
	void set_relative(const Vector2 &relative) { this->relative = relative; }
	Vector2 get_relative() const { return relative; }
	void set_velocity(const Vector2 &velocity) { this->velocity = velocity; }
	Vector2 get_velocity() const { return velocity; }

	Ref<InputEvent> _copy() const override;
	void _transform(const Transform2D &xform) override;

private:
	Vector2 relative, velocity;
};

} // namespace godot
