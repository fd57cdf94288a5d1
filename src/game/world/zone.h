#pragma once

#include "cores/farm_items.h"

namespace godot {

// The ground on which goods are taken from a station's pile or put into it.
class Zone : public ZoneCore {
	GDCLASS(Zone, ZoneCore)

public:
	static Ref<Zone> make() { return Ref<Zone>(memnew(Zone)); }
	// `mode`: "give" or "take"; `middle`: in the world
	static Ref<Zone> over(PileCore *pile, const String &mode, const String &group, const Vector3 &middle, const Vector2 &size) {
		const Ref<Zone> zone = make();
		zone->pile = pile;
		zone->mode = mode;
		zone->group = group;
		zone->pos = middle;
		zone->size = size;
		return zone;
	}

	bool holds_stock() const { return pile && !group.begins_with("truck") && !group.begins_with("dock_"); } // not an order's load

protected:
	static void _bind_methods() {}
};

} // namespace godot
