#pragma once

#include "cores/farm_fields.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class CropField : public FieldCore {
	GDCLASS(CropField, FieldCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
