#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Loading : public CanvasLayer {
	GDCLASS(Loading, CanvasLayer)

protected:
	static void _bind_methods() {}
};

} // namespace godot
