#include "game/data/farm_data.h"

#include "game/data/entry.h"
#include "game/data/goods.h"
#include "game/data/regions.h"
#include "support/lasting.h"
#include "support/records.h"

#include <cmath>

namespace godot {

namespace {

// clang-format off
struct Kind { const char *type, *title, *entry_kind, *product, *region, *original, *carry_to; };
constexpr Kind kKinds[] = {
	{ "coop",         "COOP",               "producer", "egg",             "eggs",     "coop_c",           nullptr },
	{ "barn",         "BARN",               "producer", "milk",            "dairy",    "barn_c",           nullptr },
	{ "pond",         "FISH POND",          "producer", "fish",            "fish",     "pond_c",           nullptr },
	{ "pen",          "CALF PEN",           "producer", "calf",            "ranch",    "calf_pen_b",       nullptr },
	{ "henhouse",     "HEN HOUSE",          "producer", "hen",             "poultry",  "hen_house_b",      nullptr },
	{ "beanfarm",     "COFFEE FARM",        "producer", "bean",            "coffee",   "bean_farm_a",      nullptr },
	{ "hive",         "APIARY",             "producer", "honey",           "apiary",   "hives_a",          nullptr },
	{ "appletrees",   "APPLE ORCHARD",      "producer", "apple",           "orchard",  "apple_orchard",    nullptr },
	{ "orangetrees",  "ORANGE ORCHARD",     "producer", "orange",          "orchard",  "orange_orchard",   nullptr },
	{ "sheepshed",    "SHEEP SHED",         "producer", "wool",            "wool",     "sheep_a",          nullptr },
	{ "wheat",        "WHEAT FIELD",        "field",    "wheat",           "mill",     "wheat_workers",    nullptr },
	{ "sunflower",    "SUNFLOWER FIELD",    "field",    "sunflower",       "oil",      "sun_workers",      nullptr },
	{ "tomato",       "TOMATO FIELD",       "field",    "tomato",          "garden",   "tomato_workers",   nullptr },
	{ "lettuce",      "LETTUCE FIELD",      "field",    "lettuce",         "garden",   "lettuce_workers",  nullptr },
	{ "potato",       "POTATO FIELD",       "field",    "potato",          "garden",   "potato_workers",   nullptr },
	{ "corn",         "CHICKEN FEED FIELD", "field",    "corn",            "eggs",     "corn_workers",     nullptr },
	{ "hay",          "CATTLE FEED FIELD",  "field",    "hay",             "dairy",    "hay_workers",      nullptr },
	{ "mill",         "FLOUR MILL",         "machine",  "flour",           "mill",     "flour_mill",       "stall_flour" },
	{ "press",        "OIL PRESS",          "machine",  "oil",             "oil",      "oil_press",        "stall_oil" },
	{ "butchery",     "BUTCHER",            "machine",  "meat",            "ranch",    "butcher",          "stall_meat" },
	{ "poultry",      "POULTRY",            "machine",  "drumstick",       "poultry",  "poultry_plant",    "stall_drumstick" },
	{ "cheese",       "CHEESE",             "machine",  "cheese",          "creamery", "cheese_plant",     "stall_cheese" },
	{ "juice",        "JUICE PRESS",        "machine",  "apple_juice",     "orchard",  "juice_plant",      "stall_juice" },
	{ "weaving",      "WEAVER",             "machine",  "blanket",         "wool",     "weaver",           "stall_blanket" },
	{ "grinder",      "COFFEE GRINDER",     "machine",  "coffee",          "coffee",   "coffee_grinder",   "stall_coffee" },
	{ "bakery",       "BAKERY",             "machine",  "bread",           "food",     "bread_factory",    "dock_bread_factory" },
	{ "mayo",         "MAYO",               "machine",  "mayo",            "food",     "mayo_factory",     "dock_mayo_factory" },
	{ "cookies",      "COOKIES",            "machine",  "cookies",         "food",     "cookie_factory",   "dock_cookie_factory" },
	{ "donuts",       "DONUTS",             "machine",  "donut",           "sweets",   "donut_factory",    "dock_donut_factory" },
	{ "cakes",        "CAKES",              "machine",  "cake",            "sweets",   "cake_factory",     "dock_cake_factory" },
	{ "icecream",     "ICE CREAM",          "machine",  "icecream",        "sweets",   "icecream_factory", "dock_icecream_factory" },
	{ "fishgrill",    "FISH GRILL",         "machine",  "grilled_fish",    "court",    "fish_rest",        "stall_grilled_fish" },
	{ "chickengrill", "CHICKEN GRILL",      "machine",  "grilled_chicken", "court",    "grill_rest",       "stall_grilled_chicken" },
	{ "steakhouse",   "STEAKHOUSE",         "machine",  "steak",           "court",    "steak_rest",       "stall_steak" },
	{ "burgers",      "BURGERS",            "machine",  "burger",          "burger",   "burger_joint",     "stall_burger" },
};

struct Soil { const char *crop, *color; };
constexpr Soil kSoils[] = {
	{ "wheat",     "b39a52" },
	{ "sunflower", "6d8f3a" },
	{ "tomato",    "8d6e4a" },
	{ "lettuce",   "7a5c3a" },
	{ "potato",    "6b4a2e" },
	{ "corn",      "8d6e4a" },
	{ "hay",       "7a6a3a" },
};
// clang-format on

constexpr const char *kUpgradeKinds[] = { "producer", "machine", "factory", "restaurant", "harvester", "depot", "pantry" };

constexpr float kSlotWidth = 6.6f, kSlotDepth = 7.6f;

// A table as an engine value. It is never destroyed: the engine is gone by the time that static objects are.
template <class Table, class Rows, class Add>
const Table &make_table(const Rows &rows, Add add) {
	Table &table = lasting<Table>();
	for (const auto &row : rows)
		add(table, row);
	return table;
}

double xp_threshold(double level) {
	return std::round(6.0 * std::pow(level - 1.0, 1.7));
}

} // namespace

// --- goods and levels ---

const Dictionary &FarmData::prices() {
	static const Dictionary &table = make_table<Dictionary>(Good::all(), [](Dictionary &t, const Good &good) {
		if (good.price)
			t[good.id] = good.price;
	});
	return table;
}

int64_t FarmData::to_hundreds(double money) {
	return int64_t(std::round(money / 100.0)) * 100;
}

int FarmData::land_level(const String &id) {
	static const Dictionary &table = make_table<Dictionary>(Region::all(), [](Dictionary &t, const Region &region) {
		if (region.land_level)
			t[String("land_") + region.id] = region.land_level;
	});
	return table.get(id, 0);
}

int FarmData::xp_for_level(int level) {
	return int(MIN(xp_threshold(MAX(level, 1)), double(INT32_MAX)));
}

int FarmData::level_for_xp(int xp) {
	int level = 1;
	while (xp >= xp_threshold(level + 1))
		level++;
	return level;
}

FarmData::Progress FarmData::progress(const Dictionary &levels) {
	Progress progress;
	for (const Entry &entry : Entry::all()) {
		progress.built += read_int(levels, entry.id(), 0, 0, entry.base());
		progress.total += entry.base();
	}
	return progress;
}

// --- regions and their building slots ---

const Array &FarmData::regions() {
	static const Array &table = make_table<Array>(Region::all(), [](Array &t, const Region &region) {
		t.append(dictionary_of({ { "id", region.id }, { "x", region.x }, { "title", region.title } }));
	});
	return table;
}

Dictionary FarmData::region_by_id(const String &id) {
	const int region = Region::named(id);
	return region < 0 ? Dictionary() : Dictionary(regions()[region]);
}

float FarmData::region_x(const String &id) {
	const int region = Region::named(id);
	return region < 0 ? 0 : Region::all()[region].x;
}

float FarmData::farm_min_x() {
	return Region::all().front().x - kHalfRegion;
}

float FarmData::farm_max_x() {
	return Region::all().back().x + kHalfRegion;
}

Array FarmData::region_borders() {
	Array borders;
	for (size_t i = 1; i < Region::all().size(); i++) {
		const Region &left = Region::all()[i - 1], &right = Region::all()[i];
		borders.push_back(Array::make((left.x + right.x) / 2, left.id, right.id));
	}
	return borders;
}

Vector3 FarmData::house_pos() {
	return Vector3(7, 0, -17.5f);
}

const Dictionary &FarmData::region_cost_mult() {
	static const Dictionary &table = make_table<Dictionary>(Region::all(), [](Dictionary &t, const Region &region) {
		if (region.cost_factor)
			t[region.id] = region.cost_factor;
	});
	return table;
}

int FarmData::ext_slots(const String &region) {
	return region.begins_with("ext") ? kMostSlots : 2;
}

const Array &FarmData::slot_sides() {
	static constexpr float kSides[] = { -6, 6 };
	static const Array &table = make_table<Array>(kSides, [](Array &t, float side) { t.append(side); });
	return table;
}

float FarmData::slot_x(const String &region, int slot) {
	return region_x(region) + float(slot_sides()[slot & 1]);
}

float FarmData::row_z(int slot) {
	return slot < 2 ? -26.0f : -10.5f;
}

Vector2 FarmData::slot_pad(const String &region, int slot) {
	return slot_middle(region, slot) + Vector2(0, 5.8f);
}

Rect2 FarmData::slot_pos(const String &region, int slot) {
	return Rect2(slot_x(region, slot) - kSlotWidth / 2, slot < 2 ? -30.8f : -15.3f, kSlotWidth, kSlotDepth);
}

// --- what can be built as an extra copy ---

const Dictionary &FarmData::kinds() {
	static const Dictionary &table = make_table<Dictionary>(kKinds, [](Dictionary &t, const Kind &row) {
		Array columns;
		for (const char *column : { row.title, row.entry_kind, row.product, row.region, row.original, row.carry_to })
			if (column)
				columns.append(column);
		t[row.type] = columns;
	});
	return table;
}

String FarmData::about_kind(const String &type, KindColumn column) {
	const Array row = kinds().get(type, Array());
	return column < row.size() ? String(row[column]) : String();
}

const Dictionary &FarmData::crop_colors() {
	static const Dictionary &table = make_table<Dictionary>(kSoils, [](Dictionary &t, const Soil &row) { t[row.crop] = Color::html(row.color); });
	return table;
}

const Array &FarmData::upgrade_kinds() {
	static const Array &table = make_table<Array>(kUpgradeKinds, [](Array &t, const char *kind) { t.append(kind); });
	return table;
}

} // namespace godot
