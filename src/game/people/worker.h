#pragma once

#include "game/people/walker.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Worker : public Walker {
	GDCLASS(Worker, Walker)

protected:
	static void _bind_methods() {}
};

} // namespace godot
