#include "game/data/goods.h"

namespace godot {

namespace {

// clang-format off
constexpr Good kGoods[] = {
	// id                    name               height, tint
	{ "egg",             4,   "EGGS",            0.3, "fff3e0" },
	{ "milk",            7,   "MILK",            0.42, "e3f2fd" },
	{ "wheat",           4,   "WHEAT",           0.34 },
	{ "flour",           9,   "FLOUR",           0.36, "efebe9" },
	{ "sunflower",       4,   "SUNFLOWERS",      0.3 },
	{ "oil",             11,  "OIL",             0.42, "fdd835" },
	{ "bread",           18,  "BREAD",           0.3, "d7a05a" },
	{ "mayo",            22,  "MAYO",            0.36, "fff9c4" },
	{ "cookies",         30,  "COOKIES",         0.24, "a1887f" },
	{ "donut",           34,  "DONUTS",          0.26, "f48fb1" },
	{ "icecream",        40,  "ICE CREAM",       0.34, "80deea" },
	{ "cake",            50,  "CAKES",           0.4, "f8bbd0" },
	{ "fish",            30,  "FISH",            0.26, "4fc3f7" },
	{ "calf",            60,  "CALVES",          0.62 },
	{ "hen",             25,  "HENS",            0.5 },
	{ "meat",            45,  "MEAT",            0.2, "e57373" },
	{ "drumstick",       22,  "CHICKEN",         0.22, "ffb74d" },
	{ "cheese",          40,  "CHEESE",          0.3, "ffd54f" },
	{ "tomato",          15,  "TOMATOES",        0.32, "ef5350" },
	{ "lettuce",         15,  "LETTUCE",         0.34, "9ccc65" },
	{ "potato",          16,  "POTATOES",        0.3, "c49a62" },
	{ "grilled_fish",    120, "GRILLED FISH",    0.2, "ffb74d" },
	{ "grilled_chicken", 140, "GRILLED CHICKEN", 0.32, "ff8a65" },
	{ "steak",           260, "STEAKS",          0.2, "a1452f" },
	{ "burger",          340, "BURGERS",         0.36, "ffa726" },
	{ "corn",            2,   "CHICKEN FEED",    0.36 },
	{ "hay",             3,   "CATTLE FEED",     0.36 },
	{ "honey",           55,  "HONEY",           0.34 },
	{ "apple",           14,  "APPLES",          0.32 },
	{ "orange",          14,  "ORANGES",         0.32 },
	{ "juice",           95,  "JUICE",           0.4 },
	{ "apple_juice",     95,  "APPLE JUICE",     0.4 },
	{ "orange_juice",    95,  "ORANGE JUICE",    0.4 },
	{ "wool",            30,  "WOOL",            0.36 },
	{ "blanket",         190, "BLANKETS",        0.3 },
	{ "breakfast",       420, "BREAKFAST",       0.22 },
	{ "bean",            16,  "COFFEE BEANS",    0.44 },
	{ "coffee",          110, "GROUND COFFEE",   0.32 },
	{ "berry",           0,   nullptr,           0.34 },
	{ "cocoa",           0,   nullptr,           0.34 },
	{ "choco",           0,   nullptr,           0.26 },
	{ "medicine",        0,   nullptr,           0.2 },
	{ "water",           0,   nullptr,           0.42 },
};
// clang-format on

} // namespace

std::span<const Good> Good::all() {
	return kGoods;
}

} // namespace godot
