#pragma once

#include <godot_cpp/classes/control.hpp>

namespace godot {

// Known by name only: looked for, never made.
class RichTextLabel : public Control {
	ENGINE_CLASS(RichTextLabel, Control)

protected:
	static void _bind_methods() {}
};

} // namespace godot
