#include "game/management/farm_water.h"

#include "support/color.h"
#include "support/records.h"

namespace godot {

void FarmWater::_ready() {
	_make_tank_view();
}

Dictionary FarmWater::worker_look() {
	return dictionary_of({
			{ "skin", "d8a47f"_c }, { "shirt", "4fc3f7"_c }, { "pants", "37474f"_c }, { "overalls", "0277bd"_c },
			{ "hair", "3e2723"_c }, { "style", "cap" }, { "cap", "01579b"_c },
	});
}

} // namespace godot
