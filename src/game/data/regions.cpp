#include "game/data/regions.h"

#include "game/data/farm_data.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

// clang-format off
constexpr Region kRegions[] = {
	// id         x    title            label       level  costs
	{ "service",  -72, "SERVICES",      "SERVICES", 0,     0     },
	{ "oil",      -48, "OIL PRESS",     "OIL",      9,     0.75  },
	{ "dairy",    -24, "DAIRY FARM",    "MILK",     4,     1     },
	{ "eggs",     0,   "EGG FARM",      "EGGS",     0,     1     },
	{ "mill",     24,  "FLOUR MILL",    "MILL",     6,     1     },
	{ "food",     48,  "FOOD FACTORY",  "FOOD",     8,     0.75  },
	{ "sweets",   72,  "SWEET FACTORY", "SWEET",    13,    0.6   },
	{ "fish",     96,  "FISH FARM",     "FISH",     15,    0.42  },
	{ "ranch",    120, "CATTLE RANCH",  "MEAT",     16,    0.3   },
	{ "poultry",  144, "POULTRY FARM",  "HENS",     17,    0.22  },
	{ "creamery", 168, "CREAMERY",      "CHEESE",   18,    0.2   },
	{ "garden",   192, "VEGGIE GARDEN", "VEG",      19,    0.21  },
	{ "court",    216, "FOOD COURT",    "GRILL",    21,    0.085 },
	{ "burger",   240, "BURGER TOWN",   "BURGER",   22,    0.07  },
	{ "apiary",   264, "APIARY",        "HONEY",    23,    0.07  },
	{ "orchard",  288, "ORCHARD",       "FRUIT",    24,    0.065 },
	{ "wool",     312, "SHEEP FARM",    "WOOL",     25,    0.06  },
	{ "diner",    336, "DINER",         "DINER",    26,    0.055 },
	{ "coffee",   360, "COFFEE FARM",   "COFFEE",   27,    0.05  },
	{ "ext1",     384, "NEW LAND 1",    "LAND 1",   28,    0.05  },
	{ "ext2",     408, "NEW LAND 2",    "LAND 2",   29,    0.05  },
	{ "ext3",     432, "NEW LAND 3",    "LAND 3",   30,    0.05  },
	{ "ext4",     456, "NEW LAND 4",    "LAND 4",   31,    0.05  },
	{ "ext5",     480, "NEW LAND 5",    "LAND 5",   32,    0.05  },
	{ "ext6",     504, "NEW LAND 6",    "LAND 6",   33,    0.05  },
};
// clang-format on

} // namespace

std::span<const Region> Region::all() {
	return kRegions;
}

int Region::named(const String &id) {
	const auto found = std::ranges::find_if(kRegions, [&](const Region &region) { return id == region.id; });
	return found == std::end(kRegions) ? -1 : int(found - kRegions);
}

int Region::at(float x) {
	const int region = nearest(x);
	return std::abs(x - kRegions[region].x) <= FarmData::kHalfRegion ? region : -1;
}

int Region::nearest(float x) {
	const auto first_to_end_later = std::ranges::upper_bound(kRegions, x - FarmData::kHalfRegion, {}, &Region::x);
	return std::min(int(first_to_end_later - kRegions), int(std::size(kRegions)) - 1);
}

String Region::title_of(const String &id) {
	const int region = named(id);
	return region < 0 ? id.to_upper() : String(kRegions[region].title);
}

} // namespace godot
