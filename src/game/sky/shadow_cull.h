#pragma once

#include "cores/quorvel.h"
#include "support/not_built.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class ShadowCull : public ShadowCullCore {
	GDCLASS(ShadowCull, ShadowCullCore)

protected:
	static void _bind_methods() {}
};

} // namespace godot
