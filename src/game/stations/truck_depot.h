#pragma once

#include "cores/farm_belts.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class TruckDepot : public TruckCore {
	GDCLASS(TruckDepot, TruckCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
