#include "game/data/goods.h"

#include "game/data/farm_data.h"
#include "support/lasting.h"
#include "support/records.h"

namespace godot {

namespace {

// clang-format off
constexpr Good kGoods[] = {
	// id                    name               height tint      animals
	{ "egg",             4,   "EGGS",            0.3,  "fff3e0", "CHICKENS" },
	{ "milk",            7,   "MILK",            0.42, "e3f2fd", "COWS" },
	{ "wheat",           4,   "WHEAT",           0.34 },
	{ "flour",           9,   "FLOUR",           0.36, "efebe9" },
	{ "sunflower",       4,   "SUNFLOWERS",      0.3 },
	{ "oil",             11,  "OIL",             0.42, "fdd835" },
	{ "bread",           18,  "BREAD",           0.3,  "d7a05a" },
	{ "mayo",            22,  "MAYO",            0.36, "fff9c4" },
	{ "cookies",         30,  "COOKIES",         0.24, "a1887f" },
	{ "donut",           34,  "DONUTS",          0.26, "f48fb1" },
	{ "icecream",        40,  "ICE CREAM",       0.34, "80deea" },
	{ "cake",            50,  "CAKES",           0.4,  "f8bbd0" },
	{ "fish",            30,  "FISH",            0.26, "4fc3f7", "FISH" },
	{ "calf",            60,  "CALVES",          0.62, nullptr,  "CALVES" },
	{ "hen",             25,  "HENS",            0.5,  nullptr,  "HENS" },
	{ "meat",            45,  "MEAT",            0.2,  "e57373" },
	{ "drumstick",       22,  "CHICKEN",         0.22, "ffb74d" },
	{ "cheese",          40,  "CHEESE",          0.3,  "ffd54f" },
	{ "tomato",          15,  "TOMATOES",        0.32, "ef5350" },
	{ "lettuce",         15,  "LETTUCE",         0.34, "9ccc65" },
	{ "potato",          16,  "POTATOES",        0.3,  "c49a62" },
	{ "grilled_fish",    120, "GRILLED FISH",    0.2,  "ffb74d" },
	{ "grilled_chicken", 140, "GRILLED CHICKEN", 0.32, "ff8a65" },
	{ "steak",           260, "STEAKS",          0.2,  "a1452f" },
	{ "burger",          340, "BURGERS",         0.36, "ffa726" },
	{ "corn",            2,   "CHICKEN FEED",    0.36 },
	{ "hay",             3,   "CATTLE FEED",     0.36 },
	{ "honey",           55,  "HONEY",           0.34, nullptr,  "BEEHIVES" },
	{ "apple",           14,  "APPLES",          0.32, nullptr,  "APPLE TREES" },
	{ "orange",          14,  "ORANGES",         0.32, nullptr,  "ORANGE TREES" },
	{ "juice",           95,  "JUICE",           0.4 },
	{ "apple_juice",     95,  "APPLE JUICE",     0.4 },
	{ "orange_juice",    95,  "ORANGE JUICE",    0.4 },
	{ "wool",            30,  "WOOL",            0.36, nullptr,  "SHEEP" },
	{ "blanket",         190, "BLANKETS",        0.3 },
	{ "breakfast",       420, "BREAKFAST",       0.22 },
	{ "bean",            16,  "COFFEE BEANS",    0.44, nullptr,  "COFFEE SHRUBS" },
	{ "coffee",          110, "GROUND COFFEE",   0.32 },
	{ "berry",           0,   nullptr,           0.34 },
	{ "cocoa",           0,   nullptr,           0.34 },
	{ "choco",           0,   nullptr,           0.26 },
	{ "medicine",        0,   nullptr,           0.2 },
	{ "water",           0,   nullptr,           0.42 },
};
// clang-format on

// In the market's order
constexpr const char *kFarmGoods[] = {
	"egg", "milk", "wheat", "flour", "sunflower", "oil", "fish", "calf", "hen", "meat", "drumstick", "cheese", "tomato", "lettuce", "potato", "corn",
	"hay", "bread", "mayo", "cookies", "donut", "cake", "icecream", "grilled_fish", "grilled_chicken", "steak", "burger", "honey", "apple", "orange",
	"apple_juice", "orange_juice", "wool", "blanket", "bean", "coffee"
};

// id: text, of the goods that have one
Dictionary column(const char *Good::*text) {
	Dictionary table;
	for (const Good &good : kGoods)
		if (good.*text)
			table[good.id] = good.*text;
	return table;
}

} // namespace

std::span<const Good> Good::all() {
	return kGoods;
}

const Array &Good::of_farm() {
	static const Array &ids = lasting([] {
		Array list;
		for (const char *good : kFarmGoods)
			list.append(good);
		return list;
	}());
	return ids;
}

const Dictionary &Good::names() {
	static const Dictionary &table = lasting(column(&Good::name));
	return table;
}

const Dictionary &Good::animal_titles() {
	static const Dictionary &table = lasting(column(&Good::animals));
	return table;
}

String Good::name_of(const String &id) {
	return read_text(names(), id, id.replace("_", " ").to_upper());
}

bool Good::is_known(const String &trade_key) {
	return is_animal(trade_key) ? animal_titles().has(trade_key.substr(2)) : FarmData::prices().has(trade_key);
}

String Good::title(const String &trade_key) {
	return is_animal(trade_key) ? read_text(animal_titles(), trade_key.substr(2), "ANIMALS") : name_of(trade_key);
}

} // namespace godot
