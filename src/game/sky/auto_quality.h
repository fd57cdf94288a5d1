#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class DirectionalLight3D;

NOT_BUILT class AutoQuality : public Node {
	GDCLASS(AutoQuality, Node)

public:
	inline static bool forced = false; // it measures on a desktop too
	inline static bool fixed = false; // the level was chosen at the launch
	static void reset_statics() { forced = fixed = false; }

	DirectionalLight3D *sun = nullptr;

protected:
	static void _bind_methods() {}
};

} // namespace godot
