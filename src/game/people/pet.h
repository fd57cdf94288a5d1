#pragma once

#include "cores/farm_animals.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class Pet : public PetCore {
	GDCLASS(Pet, PetCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
