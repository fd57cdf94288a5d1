#include "game/map/shared_map.h"

#include "support/lasting.h"

namespace godot {

String &SharedMap::forced_theme() {
	static String &theme = lasting<String>();
	return theme;
}

void SharedMap::reset_statics() {
	test_members = 0;
	test_truck = false;
	forced_theme() = String();
}

} // namespace godot
