#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/sub_viewport.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

NOT_BUILT class TitleScene : public SubViewport {
	GDCLASS(TitleScene, SubViewport)

protected:
	static void _bind_methods() {}
};

} // namespace godot
