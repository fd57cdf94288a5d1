#pragma once

#include <godot_cpp/classes/node.hpp>

namespace godot {

class InputEvent;

// A picture of a part of the tree: the root window, or an off-screen one.
class Viewport : public Node {
	ENGINE_CLASS(Viewport, Node)

protected:
	static void _bind_methods();

public:
	Viewport();
	~Viewport();

	void set_input_as_handled() { input_handled = true; }
	bool is_input_handled() const { return input_handled; }

	void _start_input() { input_handled = false; } // before each event

private:
	bool input_handled = false;
};

} // namespace godot
