#include "game/world/decor.h"

#include "game/data/regions.h"
#include "game/economy/rewards.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/mesh_instance3d.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace godot {

namespace {

struct Row {
	const char *id, *name;
	int charm, price;
	double radius;
	const char *coop = nullptr; // the reward of playing together that unlocks it
};
// clang-format off
constexpr Row kRows[] = {
	{ "flowers",  "FLOWER BED",        1,  400,   0.9  },
	{ "bench",    "PARK BENCH",        1,  700,   0.8  },
	{ "tree",     "BIG TREE",          2,  1500,  1.1  },
	{ "lamp",     "GARDEN LAMP",       2,  2500,  0.4  },
	{ "fountain", "FOUNTAIN",          4,  6000,  1.15 },
	{ "statue",   "GOLDEN HEN STATUE", 6,  15000, 0.6  },
	{ "windmill", "WINDMILL",          8,  40000, 1.5  },
	{ "gazebo",   "GAZEBO",            10, 90000, 1.55 },
	{ "friends",  "FRIENDSHIP STATUE", 8,  0,     0.7, "statue" },
};
// clang-format on

constexpr float kSpotRows[] = { 9, 12, 15 }; // z on the customers' lawn
// Metres kept free beside a decoration
constexpr float kFromLane = 1.3f, kFromOther = 0.4f, kFromTable = 1.2f;

const Row &row_of(const String &id) {
	static constexpr Row kNone = { "", "", 0, 0, 0 };
	const Row *row = std::ranges::find_if(kRows, [&](const Row &each) { return id == each.id; });
	return row != std::end(kRows) ? *row : kNone;
}

Dictionary make_catalog() {
	Dictionary catalog;
	for (const Row &row : kRows) {
		Dictionary record = dictionary_of({ { "name", row.name }, { "charm", row.charm }, { "price", row.price }, { "r", row.radius } });
		if (row.coop)
			record["coop"] = row.coop;
		catalog[row.id] = record;
	}
	return catalog;
}

// The x of every way across the lawn that customers and trucks take
std::vector<float> lanes_of(const World *world) {
	std::vector<float> lanes;
	for (const SellCounter *counter : world->counters)
		lanes.insert(lanes.end(), { counter->get_global_position().x, counter->get_global_position().x + CounterCore::kLeaversLane });
	for (const std::vector<TruckDepot *> &docks : { world->docks, world->depots })
		for (const TruckDepot *dock : docks)
			lanes.push_back(dock->get_global_position().x);
	return lanes;
}

bool blocks(const std::vector<float> &lanes, float x, float radius) {
	return std::ranges::any_of(lanes, [&](float lane) { return std::abs(x - lane) < radius + kFromLane; });
}

} // namespace

const Dictionary &Decor::catalog() {
	static const Dictionary &table = lasting(make_catalog());
	return table;
}

int64_t Decor::price_for(const String &id, int owned) {
	const int base = row_of(id).price;
	return base == 0 ? 0 : to_tens(std::pow(1.25, owned) * base);
}

int Decor::charm_total(const Array &placed) {
	int charm = 0;
	for (int i = 0; i < placed.size(); i++)
		charm += row_of(read_text(as_dictionary(placed[i]), "type")).charm;
	return std::min(charm, kMostCharm);
}

String Decor::gain(const String &id, int charm) {
	return charm < kMostCharm ? vformat("+%d CHARM", std::min(row_of(id).charm, kMostCharm - charm)) : String("CHARM MAX");
}

Vector2 Decor::place_of(const Dictionary &record) {
	return Vector2(read_number(record, "x"), read_number(record, "z"));
}

Vector3 Decor::find_spot(const World *world, float near_x, const String &id) {
	const float radius = float(row_of(id).radius);
	const std::vector<float> lanes = lanes_of(world);
	Vector3 best = nowhere();
	float least_cost = std::numeric_limits<float>::infinity();
	for (const Region &region : Region::all()) {
		if (!world->open_regions.has(region.id) || region.is_service())
			continue;
		for (float x = region.x - 10.5f; x <= region.x + 10.5f; x++)
			for (float z : kSpotRows)
				if (const float cost = 0.05f * z + std::abs(x - near_x); cost < least_cost && spot_ok(world, { x, 0, z }, lanes, radius)) {
					least_cost = cost;
					best = Vector3(x, 0, z);
				}
	}
	return best;
}

bool Decor::is_in_a_lane(const World *world, const Dictionary &record) {
	return blocks(lanes_of(world), place_of(record).x, float(row_of(read_text(record, "type")).radius));
}

bool Decor::spot_ok(const World *world, const Vector3 &p, const std::vector<float> &lanes, float r) {
	if (blocks(lanes, p.x, r))
		return false;
	for (int i = 0; i < world->decor.size(); i++) {
		const Dictionary other = world->decor[i];
		if (place_of(other).distance_to(from_above(p)) < row_of(read_text(other, "type")).radius + r + kFromOther)
			return false;
	}
	for (int i = 0; i < world->get_child_count(); i++) {
		const MeshInstance3D *table = Object::cast_to<MeshInstance3D>(world->get_child(i));
		if (table && ground_distance(table->get_position(), p) < r + kFromTable && table->has_meta("lawn"))
			return false;
	}
	return true;
}

} // namespace godot
