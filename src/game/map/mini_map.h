#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class MiniMap : public Control {
	GDCLASS(MiniMap, Control)

public:
	static const Dictionary &region_labels(); // region id: its name in a word

protected:
	static void _bind_methods() {}
};

} // namespace godot
