#pragma once

#include "cores/farm_animals.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Producer : public ProducerCore {
	GDCLASS(Producer, ProducerCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
