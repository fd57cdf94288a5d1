#pragma once

#include "cores/quorvel.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Walker : public WalkerCore {
	GDCLASS(Walker, WalkerCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
