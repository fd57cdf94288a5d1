#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

// Pressed when the pointer goes down on it and comes up on it again.
class BaseButton : public Control {
	ENGINE_CLASS(BaseButton, Control)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	enum DrawMode { DRAW_NORMAL, DRAW_PRESSED, DRAW_HOVER, DRAW_DISABLED, DRAW_HOVER_PRESSED };
	enum ActionMode { ACTION_MODE_BUTTON_PRESS, ACTION_MODE_BUTTON_RELEASE };

	BaseButton();

	virtual void _pressed() {}
	virtual void _toggled(bool toggled_on) {}

	void set_disabled(bool disabled);
	bool is_disabled() const { return disabled; }
	void set_toggle_mode(bool enabled);
	bool is_toggle_mode() const { return toggle_mode; }
	void set_pressed(bool pressed);
	bool is_pressed() const { return toggle_mode ? pressed : held && inside; }
	void set_action_mode(ActionMode mode) { action_mode = mode; }
	ActionMode get_action_mode() const { return action_mode; }
	DrawMode get_draw_mode() const;

	void _handle_input(const Ref<InputEvent> &event) override;

private:
	bool disabled = false, toggle_mode = false;
	ActionMode action_mode = ACTION_MODE_BUTTON_RELEASE;
	bool pressed = false; // a switch that is on
	bool held = false, inside = false; // between press and release
	bool hovered = false;

	void _press();
	void _let_go();
};

} // namespace godot
