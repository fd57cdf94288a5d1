#pragma once

#include "cores/farm_items.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Pile : public PileCore {
	GDCLASS(Pile, PileCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
