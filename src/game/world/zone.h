#pragma once

#include "cores/farm_items.h"

namespace godot {

// The ground on which goods are taken from a station's pile or given to it.
class Zone : public ZoneCore {
	GDCLASS(Zone, ZoneCore)

public:
	static Ref<Zone> make() { return Ref<Zone>(memnew(Zone)); }

protected:
	static void _bind_methods() {}
};

} // namespace godot
