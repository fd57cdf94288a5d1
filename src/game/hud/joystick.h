#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/classes/input_event.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <optional>
#include <vector>

namespace godot {

class InputEventMouseButton;

// The floating stick: a finger anywhere on the field steers, a short touch is `tapped(pos)`, wheel and pinch are
// `zoomed(step)`. It sees every touch before the buttons do, so controls over the field that mustn't steer go into
// `blockers`.
class Joystick : public Control {
	GDCLASS(Joystick, Control)

public:
	Vector2 move; // x right, y down, at most 1 long
	bool moved = false; // the player has steered once
	float top_band = 230; // no stick starts above this
	Array blockers; // of controls; freed ones are dropped at the next touch

	void _ready() override;
	void _input(const Ref<InputEvent> &event) override;
	void _unhandled_input(const Ref<InputEvent> &event) override;
	void _draw() override;
	void set_enabled(bool on); // off: also lets go of the stick
	bool is_enabled() const { return enabled; }
	void forget_freed_blockers(); // for callers that add many: otherwise only a touch drops them

protected:
	static void _bind_methods();
	void _notification(int what);

private:
	struct Finger {
		int index;
		Vector2 position;
	};

	bool listening() const { return enabled && is_visible_in_tree(); }
	bool dragging() const { return touch_index >= 0; }

	void _wheel(const InputEventMouseButton &button);
	void _touch(int index, const Vector2 &position, bool pressed);
	void _drag(const Vector2 &position);
	void _let_go();
	bool _blocked(const Vector2 &position) const;

	void _count_finger(int index, const Vector2 &position, bool pressed);
	void _pinch(int index, const Vector2 &position);
	float _finger_gap() const;

	bool enabled = true;
	int touch_index = -1; // the finger that holds the stick
	uint64_t press_ms = 0;
	bool press_counts = true; // as a tap
	float travel = 0; // the farthest that it got from the centre
	std::optional<Vector2> tap; // that has just ended, if no control takes it
	Vector2 origin, knob;
	std::vector<Finger> touches; // in the order in which they came down
	float pinch_dist = 0; // at the last step
	float turned = 0; // notches of the wheel since the last step
	uint64_t turned_ms = 0;
};

} // namespace godot
