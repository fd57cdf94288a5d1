#include "game/stations/producer.h"

#include "game/models/addon_models.h"
#include "game/models/coffee_models.h"
#include "game/models/models.h"
#include "game/sky/farm_sky.h"
#include "game/world/world.h"

#include <algorithm>

namespace godot {

namespace {

// clang-format off
constexpr Producer::Kind kKinds[] = {
	// good     title          big    per  seconds  feed  yield  hand   collects  width  spring, summer, autumn, winter
	{ "egg",    "COOP",        false, 2,   4.0f,    "corn", 3,   true,  false,    0.88f, { 1, 1, 1, 1 } },
	{ "milk",   "BARN",        true,  1,   6.5f,    "hay",  2,   true,  false,    0.88f, { 1, 1, 1, 1 } },
	{ "fish",   "POND",        false, 2,   5.0f,    "",     0,   true,  true,     0.88f, { 1, 1, 1, 1 } },
	{ "calf",   "PEN",         true,  1,   9.0f,    "hay",  1,   false, false,    0.88f, { 1, 1, 1, 1 } },
	{ "hen",    "HEN HOUSE",   false, 2,   6.0f,    "corn", 1,   false, false,    0.88f, { 1, 1, 1, 1 } },
	{ "honey",  "APIARY",      false, 3,   7.0f,    "",     0,   true,  true,     0.88f, { 1.2f, 1, 0.8f, 0.25f } },
	{ "apple",  "ORCHARD",     false, 0,   4.0f,    "",     0,   true,  true,     0.88f, { 1, 1.1f, 1.3f, 0.3f } },
	{ "orange", "ORCHARD",     false, 0,   4.0f,    "",     0,   true,  true,     0.88f, { 1, 1.2f, 1.1f, 0.5f } },
	{ "wool",   "SHEEP SHED",  true,  1,   8.0f,    "hay",  1,   true,  true,     0.75f, { 1, 1, 1, 1 } },
	{ "bean",   "COFFEE FARM", false, 0,   4.0f,    "",     0,   true,  true,     0.75f, { 1, 1.15f, 1.1f, 0.6f } },
};
// clang-format on

constexpr int kLastShownLevel = 5; // the animals of higher levels work unseen

Node3D *bare_house(const String &kind) {
	if (kind == "hen")
		return Models::coop("1565c0"_c);
	if (kind == "milk")
		return Models::barn("c62828"_c, "8bc34a"_c, "4f5b62"_c);
	if (kind == "fish")
		return Models::pond_house();
	if (kind == "calf")
		return Models::calf_pen();
	if (kind == "honey")
		return AddonModels::honey_house();
	if (kind == "apple" || kind == "orange")
		return AddonModels::orchard_house(kind);
	if (kind == "wool")
		return AddonModels::wool_house();
	if (kind == "bean")
		return CoffeeModels::bean_house();
	return Models::coop("a8321e"_c);
}

Node3D *animal(const String &kind) {
	if (kind == "milk")
		return Models::cow("f7f4ee"_c, "2d2d2d"_c);
	if (kind == "fish")
		return Models::fish_figure("ff8a65"_c);
	if (kind == "calf")
		return Models::calf();
	if (kind == "honey")
		return AddonModels::bee();
	if (kind == "wool")
		return AddonModels::sheep(false);
	return Models::hen(kind == "hen");
}

} // namespace

const Producer::Kind &Producer::kind_row(const String &kind) {
	for (const Kind &row : kKinds)
		if (kind == row.good)
			return row;
	return kKinds[0];
}

Callable Producer::house_builder(const String &kind) {
	return Models::builder([kind] {
		Node3D *root = memnew(Node3D), *house = bare_house(kind);
		house->set_scale({ house_scale(kind), 1, 1 });
		root->add_child(house);
		return root;
	});
}

Callable Producer::animal_builder(const String &kind) {
	return Models::builder([kind] { return animal(kind); });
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
	const bool pond = kind == "fish";
	Array solids;
	const auto block = [&](float x, float z, float width, float depth) { solids.append(Rect2(at.x + x, at.z + z, width, depth)); };

	if (pond) {
		block(-2.5f * narrowed, -3.4f, 5 * narrowed, 4.6f);
		block(fish_spot_x - 0.4f, 1.2f, 0.8f, 0.75f);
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
