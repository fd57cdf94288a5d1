#include "game/data/goods.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "support/lasting.h"
#include "support/records.h"

#include <algorithm>
#include <string_view>

namespace godot {

namespace {

using enum Good::Sort;

// clang-format off
constexpr Good kGoods[] = {
	// id                sort      $    name               m     tint      animals
	{ "egg",             FARM,     4,   "EGGS",            0.3,  "fff3e0", "CHICKENS" },
	{ "milk",            FARM,     7,   "MILK",            0.42, "e3f2fd", "COWS" },
	{ "wheat",           FARM,     4,   "WHEAT",           0.34 },
	{ "flour",           FACTORY,  9,   "FLOUR",           0.36, "efebe9" },
	{ "sunflower",       FARM,     4,   "SUNFLOWERS",      0.3 },
	{ "oil",             FACTORY,  11,  "OIL",             0.42, "fdd835" },
	{ "bread",           FACTORY,  18,  "BREAD",           0.3,  "d7a05a" },
	{ "mayo",            FACTORY,  22,  "MAYO",            0.36, "fff9c4" },
	{ "cookies",         FACTORY,  30,  "COOKIES",         0.24, "a1887f" },
	{ "donut",           FACTORY,  34,  "DONUTS",          0.26, "f48fb1" },
	{ "icecream",        FACTORY,  40,  "ICE CREAM",       0.34, "80deea" },
	{ "cake",            FACTORY,  50,  "CAKES",           0.4,  "f8bbd0" },
	{ "fish",            FARM,     30,  "FISH",            0.26, "4fc3f7", "FISH" },
	{ "calf",            FARM,     60,  "CALVES",          0.62, nullptr,  "CALVES" },
	{ "hen",             FARM,     25,  "HENS",            0.5,  nullptr,  "HENS" },
	{ "meat",            FACTORY,  45,  "MEAT",            0.2,  "e57373" },
	{ "drumstick",       FACTORY,  22,  "CHICKEN",         0.22, "ffb74d" },
	{ "cheese",          FACTORY,  40,  "CHEESE",          0.3,  "ffd54f" },
	{ "tomato",          FARM,     15,  "TOMATOES",        0.32, "ef5350" },
	{ "lettuce",         FARM,     15,  "LETTUCE",         0.34, "9ccc65" },
	{ "potato",          FARM,     16,  "POTATOES",        0.3,  "c49a62" },
	{ "grilled_fish",    DISH,     120, "GRILLED FISH",    0.2,  "ffb74d" },
	{ "grilled_chicken", DISH,     140, "GRILLED CHICKEN", 0.32, "ff8a65" },
	{ "steak",           DISH,     260, "STEAKS",          0.2,  "a1452f" },
	{ "burger",          DISH,     340, "BURGERS",         0.36, "ffa726" },
	{ "corn",            FARM,     2,   "CHICKEN FEED",    0.36 },
	{ "hay",             FARM,     3,   "CATTLE FEED",     0.36 },
	{ "honey",           FARM,     55,  "HONEY",           0.34, nullptr,  "BEEHIVES" },
	{ "apple",           FARM,     14,  "APPLES",          0.32, nullptr,  "APPLE TREES" },
	{ "orange",          FARM,     14,  "ORANGES",         0.32, nullptr,  "ORANGE TREES" },
	{ "juice",           UNLISTED, 95,  "JUICE",           0.4 },
	{ "apple_juice",     FACTORY,  95,  "APPLE JUICE",     0.4 },
	{ "orange_juice",    FACTORY,  95,  "ORANGE JUICE",    0.4 },
	{ "wool",            FARM,     30,  "WOOL",            0.36, nullptr,  "SHEEP" },
	{ "blanket",         FACTORY,  190, "BLANKETS",        0.3 },
	{ "breakfast",       DISH,     420, "BREAKFAST",       0.22 },
	{ "bean",            FARM,     16,  "COFFEE BEANS",    0.44, nullptr,  "COFFEE SHRUBS" },
	{ "coffee",          FACTORY,  110, "GROUND COFFEE",   0.32 },
	{ "berry",           UNLISTED, 0,   nullptr,           0.34 },
	{ "cocoa",           UNLISTED, 0,   nullptr,           0.34 },
	{ "choco",           UNLISTED, 0,   nullptr,           0.26 },
	{ "medicine",        UNLISTED, 0,   nullptr,           0.2 },
	{ "water",           UNLISTED, 0,   nullptr,           0.42 },
};
// clang-format on

struct Singular {
	const char *many, *one;
};
constexpr Singular kOddSingulars[] = { // all others only lose an S
	{ "CALVES", "CALF" }, { "TOMATOES", "TOMATO" }, { "POTATOES", "POTATO" }, { "CHICKENS", "HEN" } // CHICKEN is the meat
};

// These come first on the market and in the album; the others follow in the order above.
constexpr const char *kFirstOnMarket[] = {
	"egg", "milk", "wheat", "flour", "sunflower", "oil", "fish", "calf", "hen", "meat", "drumstick", "cheese", "tomato", "lettuce", "potato", "corn",
	"hay", "bread", "mayo", "cookies", "donut", "cake", "icecream"
};
constexpr const char *kFirstInAlbum[] = { "egg", "corn", "milk", "hay" };

// The ids of all goods that belong, those of `first` before the others
template <class Belongs>
Array ids(std::span<const char *const> first, Belongs belongs) {
	Array list;
	for (const char *id : first)
		if (belongs(*std::ranges::find(kGoods, std::string_view(id), &Good::id)))
			list.append(id);
	for (const Good &good : kGoods)
		if (belongs(good) && !list.has(good.id))
			list.append(good.id);
	return list;
}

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
	static const Array &list = lasting(ids(kFirstOnMarket, [](const Good &good) { return good.sort != UNLISTED && good.id != std::string_view(kBreakfast); }));
	return list;
}

Array Good::of_sort(Sort sort) {
	return ids(kFirstInAlbum, [sort](const Good &good) { return good.sort == sort; });
}

bool Good::is_dish(const String &id) {
	return std::ranges::any_of(kGoods, [&](const Good &good) { return good.sort == DISH && id == good.id; });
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
	return is_animal(trade_key) ? animal_titles().has(product_of(trade_key)) : FarmData::prices().has(trade_key);
}

String Good::title(const String &trade_key) {
	return is_animal(trade_key) ? read_text(animal_titles(), product_of(trade_key), "ANIMALS") : name_of(trade_key);
}

String Good::counted(int64_t n, const String &trade_key) {
	const String many = title(trade_key);
	const auto odd = std::ranges::find(kOddSingulars, many, &Singular::many);
	const String one = odd == std::end(kOddSingulars) ? many.trim_suffix("S") : String(odd->one);
	return vformat("%d %s", n, n == 1 ? one : many);
}

String Good::house_of(const String &trade_key) {
	if (is_animal(trade_key))
		for (const Entry &entry : Entry::all())
			if (entry.kind() == "producer" && entry.product() == product_of(trade_key))
				return entry.title();
	return String();
}

String Good::with_house(const String &text, const String &trade_key) {
	const String house = house_of(trade_key);
	return house.is_empty() ? text : vformat("%s (%s)", text, house);
}

} // namespace godot
