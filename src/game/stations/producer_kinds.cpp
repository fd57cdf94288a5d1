#include "game/stations/producer.h"

#include "game/models/addon_models.h"
#include "game/models/coffee_models.h"
#include "game/models/models.h"
#include "game/sky/farm_sky.h"
#include "game/world/world.h"

#include <algorithm>

namespace godot {

namespace {

// The animals' names are with their goods, in goods.cpp.
// clang-format off
constexpr Producer::Kind kKinds[] = {
	// good     title          big    per  seconds  feed  yield  hand   collects  width  spring, summer, autumn, winter
	{ "egg",    "COOP",        false, 2,   4.0f,    "corn", 3,   true,  false,    0.88f, { 1, 1, 1, 1 },
		[] { return Models::coop("a8321e"_c); }, [] { return Models::hen(false); }, { "chicken_cluck", "lay_egg" },
		{ 60, "POULTRY VITAMINS", "CALCIUM DROPS", "WORN OUT FROM LAYING" } },
	{ "milk",   "BARN",        true,  1,   6.5f,    "hay",  2,   true,  false,    0.88f, { 1, 1, 1, 1 },
		[] { return Models::barn("c62828"_c, "8bc34a"_c, "4f5b62"_c); }, [] { return Models::cow("f7f4ee"_c, "2d2d2d"_c); }, { "cow_moo", "lay_milk" },
		{ 150, "CATTLE VITAMINS", "UDDER CREAM", "SICK FROM TOO MUCH MILKING" } },
	{ "fish",   "POND",        false, 2,   5.0f,    "",     0,   true,  true,     0.88f, { 1, 1, 1, 1 },
		Models::pond_house, [] { return Models::fish_figure("ff8a65"_c); } },
	{ "calf",   "PEN",         true,  1,   9.0f,    "hay",  1,   false, false,    0.88f, { 1, 1, 1, 1 },
		Models::calf_pen, [] { return Models::calf(); }, { "calf_moo" },
		{ 220, "CALF VITAMINS", "ANTIBIOTIC", "CAUGHT A FEVER" } },
	{ "hen",    "HEN HOUSE",   false, 2,   6.0f,    "corn", 1,   false, false,    0.88f, { 1, 1, 1, 1 },
		[] { return Models::coop("1565c0"_c); }, [] { return Models::hen(true); }, { "hen_brood", "lay_egg" },
		{ 90, "POULTRY VITAMINS", "ANTIBIOTIC", "CAUGHT A FEVER" } },
	{ "honey",  "APIARY",      false, 3,   7.0f,    "",     0,   true,  true,     0.88f, { 1.2f, 1, 0.8f, 0.25f },
		AddonModels::honey_house, [] { return AddonModels::bee(); }, {},
		{ 300, "BEE SYRUP", "MITE TREATMENT", "MITES IN THE HIVES" } },
	{ "apple",  "ORCHARD",     false, 0,   4.0f,    "",     0,   true,  true,     0.88f, { 1, 1.1f, 1.3f, 0.3f },
		[] { return AddonModels::orchard_house("apple"); }, nullptr },
	{ "orange", "ORCHARD",     false, 0,   4.0f,    "",     0,   true,  true,     0.88f, { 1, 1.2f, 1.1f, 0.5f },
		[] { return AddonModels::orchard_house("orange"); }, nullptr },
	{ "wool",   "SHEEP SHED",  true,  1,   8.0f,    "hay",  1,   true,  true,     0.75f, { 1, 1, 1, 1 },
		AddonModels::wool_house, [] { return AddonModels::sheep(false); }, { "sheep_baa" },
		{ 260, "SHEEP VITAMINS", "DEWORMER", "CAUGHT WORMS" } },
	{ "bean",   "COFFEE FARM", false, 0,   4.0f,    "",     0,   true,  true,     0.75f, { 1, 1.15f, 1.1f, 0.6f },
		CoffeeModels::bean_house, nullptr },
};
// clang-format on

constexpr int kLastShownLevel = 5; // the animals of higher levels work unseen

} // namespace

std::span<const Producer::Kind> Producer::kinds() {
	return kKinds;
}

const Producer::Kind &Producer::kind_row(const String &kind) {
	for (const Kind &row : kKinds)
		if (kind == row.good)
			return row;
	return kKinds[0];
}

bool Producer::is_feed(const String &good) {
	return !good.is_empty() && std::ranges::any_of(kKinds, [&](const Kind &row) { return good == row.feed; });
}

Callable Producer::house_builder(const String &kind) {
	return Models::builder([kind] {
		Node3D *root = memnew(Node3D), *house = kind_row(kind).house();
		house->set_scale({ house_scale(kind), 1, 1 });
		root->add_child(house);
		return root;
	});
}

Callable Producer::animal_builder(const String &kind) {
	const auto animal = kind_row(kind).animal;
	return Models::builder(animal ? animal : kKinds[0].animal); // trees have none
}

int Producer::animal_count() const {
	return std::max(per_level(kind), 1) * level + 1; // trees count like animals
}

int Producer::visible_animals() const {
	const int per = per_level(kind);
	return per > 0 ? per * std::min(level, kLastShownLevel) + 1 : 0;
}

float Producer::interval() const {
	const Kind &row = kind_row(kind);
	const float plain = row.base_interval / animal_count();
	if (!world)
		return plain;
	const float season = world->sky ? row.season_factors[world->sky->season_index()] : 1;
	return plain / (1 + 0.35f * world->feed_level) / world->animals_mult / season;
}

String Producer::feed_kind() const {
	return kind_row(kind).feed;
}

Array Producer::solids_for(const String &kind, const Vector3 &at) {
	const Kind &row = kind_row(kind);
	const float narrowed = row.house_scale;
	const bool pond = kind == "fish", barn = kind == "milk" || kind == "calf";
	Array solids;
	const auto block = [&](float x, float z, float width, float depth) { solids.append(Rect2(at.x + x, at.z + z, width, depth)); };

	if (pond) {
		block(-2.5f * narrowed, -3.4f, 5 * narrowed, 4.6f);
		block(fish_spot_x - 0.4f, 1.2f, 0.8f, 0.75f);
	} else if (barn) {
		block(-2.1f * narrowed, -4.75f, 4.2f * narrowed + 0.45f, 3.75f); // with the silo, and with what the roof hides behind it
	} else if (row.big) {
		block(-2.1f * narrowed, -3.6f, 4.2f * narrowed, 2.6f);
	} else {
		block(-1.5f * narrowed, -3.3f, 3 * narrowed, 2);
	}
	const float fence_x = (row.big || pond ? 2.8f : 2.7f) * narrowed;
	for (float x : { -fence_x, fence_x })
		block(x - 0.1f, -3.3f, 0.2f, 4.8f);
	return solids;
}

Array Producer::solids() const {
	return solids_for(kind, get_global_position());
}

} // namespace godot
