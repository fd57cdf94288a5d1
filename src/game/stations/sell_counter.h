#pragma once

#include "cores/farm_shop.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class SellCounter : public CounterCore {
	GDCLASS(SellCounter, CounterCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
