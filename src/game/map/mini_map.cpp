#include "game/map/mini_map.h"

#include "support/lasting.h"
#include "support/records.h"

namespace godot {

const Dictionary &MiniMap::region_labels() {
	static const Dictionary &labels = lasting(dictionary_of({
			{ "oil", "OIL" },         { "dairy", "MILK" },    { "eggs", "EGGS" },    { "mill", "MILL" },    { "food", "FOOD" },
			{ "sweets", "SWEET" },    { "fish", "FISH" },     { "ranch", "MEAT" },   { "poultry", "HENS" }, { "creamery", "CHEESE" },
			{ "garden", "VEG" },      { "court", "GRILL" },   { "burger", "BURGER" }, { "apiary", "HONEY" }, { "orchard", "FRUIT" },
			{ "wool", "WOOL" },       { "diner", "DINER" },   { "coffee", "COFFEE" }, { "ext1", "LAND 1" },  { "ext2", "LAND 2" },
			{ "ext3", "LAND 3" },     { "ext4", "LAND 4" },   { "ext5", "LAND 5" },  { "ext6", "LAND 6" },  { "service", "SERVICES" },
	}));
	return labels;
}

} // namespace godot
