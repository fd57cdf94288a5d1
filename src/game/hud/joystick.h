#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Joystick : public Control {
	GDCLASS(Joystick, Control)

protected:
	static void _bind_methods() {}
};

} // namespace godot
