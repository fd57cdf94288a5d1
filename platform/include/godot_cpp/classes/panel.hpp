#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

// Draws the style "panel" and nothing else.
class Panel : public Control {
	ENGINE_CLASS(Panel, Control)

protected:
	static void _bind_methods() {}
	void _notification(int what);
};

} // namespace godot
