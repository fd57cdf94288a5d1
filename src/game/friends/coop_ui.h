#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Hud;

// Draws the co-op rewards and the gift page into the display's open panel. It keeps no state.
class CoopUI : public RefCounted {
	GDCLASS(CoopUI, RefCounted)

public:
	static void rewards(Hud *hud); // what today's play together has earned
	NOT_BUILT static void _goals(Hud *hud) {} // the CO-OP tab of the goals
	static void gift_page(Hud *hud, int peer, const String &name);

protected:
	static void _bind_methods() {}
};

} // namespace godot
