#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Hud;

NOT_BUILT class CoopUI : public RefCounted {
	GDCLASS(CoopUI, RefCounted)

public:
	NOT_BUILT static void _goals(Hud *hud) {} // fills the CO-OP tab

protected:
	static void _bind_methods() {}
};

} // namespace godot
