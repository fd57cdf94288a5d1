#pragma once

#include <godot_cpp/classes/input_event.hpp>

namespace godot {

class InputEventAction : public InputEvent {
	ENGINE_CLASS(InputEventAction, InputEvent)

protected:
	static void _bind_methods();

public:
	void set_action(const StringName &action) { this->action = action; }
	StringName get_action() const { return action; }
	void set_pressed(bool pressed) { this->pressed = pressed; }
	bool is_pressed() const override { return pressed; }
	void set_strength(float strength) { this->strength = strength; }
	float get_strength() const { return strength; }

	Ref<InputEvent> _copy() const override;

private:
	StringName action;
	bool pressed = false;
	float strength = 1;
};

} // namespace godot
