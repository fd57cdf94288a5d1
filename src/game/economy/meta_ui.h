#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class MetaUI : public RefCounted {
	GDCLASS(MetaUI, RefCounted)

protected:
	static void _bind_methods() {}
};

} // namespace godot
