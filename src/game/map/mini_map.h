#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/control.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class MiniMap : public Control {
	GDCLASS(MiniMap, Control)

public:
	static const Dictionary &region_labels(); // region id: its name in a word

	NOT_BUILT void _ready() override { hide(); } // it shows nothing, so it takes no touches

	World *world = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
