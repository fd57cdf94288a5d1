#include "game/economy/missions.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/rewards.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/lasting.h"
#include "support/money_text.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr int kLargestScale = 250;
constexpr int64_t kMostFeed = 20; // in a task: the stalls of a large farm sell ten an hour

// "w" weighs the reward.
Dictionary candidate(const char *type, int64_t goal, double weight, const String &kind = String()) {
	return dictionary_of({ { "type", type }, { "kind", kind }, { "goal", goal }, { "w", weight } });
}

// Of all, or only of what has a price tile now: the rest may wait long for the farm's next level, or for the bank. Guards, water
// workers and annexes don't count: they are on offer only while the farm lacks them.
int64_t upgrades_left(const World &world, bool on_offer) {
	int64_t left = 0;
	for (const Entry &entry : Entry::all())
		if (const String kind = entry.kind(); kind != "guards" && kind != "waterman" && !entry.annex() && (!on_offer || world.tiles.has(entry.id())))
			left += std::max<int64_t>(0, entry.costs().size() - world.level_of(entry.id()));
	return left;
}

int64_t roll(int low, int high) {
	return UtilityFunctions::randi_range(low, high);
}

// In order of preference
Array candidates_for(const Missions &missions) {
	const double size = missions.farm_scale() / 18.0 + 1, income = missions.world->income_per_min();
	Array list;
	const Array goods = missions.goods_on_sale();
	for (int i = 0; i < goods.size(); i++) {
		const double two_minutes = std::min(2 * income / read_int(FarmData::prices(), goods[i], 5, 1), 300.0);
		const int64_t goal = roll(0, 8) + int64_t(std::max(two_minutes, std::min(std::round(12 * size), 70.0)));
		list.append(candidate("sell", Missions::to_sell(goods[i], goal), 1.0, goods[i]));
	}
	list.append(candidate("happy", roll(0, 4) + std::min<int64_t>(std::llround(6 * size), 45), 1.0));
	list.append(candidate("earn", to_tens(std::max(250 * size * size, 3 * income)), 1.2));
	if (missions.has_upgrades(3))
		list.append(candidate("upgrade", roll(2, 3), 1.3));
	if (missions.has_trucks())
		list.append(candidate("order", roll(1, 2), 1.6));
	if (!missions.world->producers.empty())
		list.append(candidate("gold", 1, 1.1));
	list.shuffle();
	if (!missions.has("land", String()) && missions.land_ready())
		list.push_front(candidate("land", 1, 1.5));
	return list;
}

} // namespace

void Missions::ensure() {
	for (int64_t i = missions.size() - 1; i >= 0; i--)
		if (read_flag(missions[i], "done") || !can_be_done(missions[i]))
			missions.remove_at(i);
	while (missions.size() < kOpenAtOnce)
		missions.append(generate());
}

Dictionary Missions::generate() const {
	const Array list = candidates_for(*this);
	int first_new = 0;
	while (first_new < list.size() && has(read_text(list[first_new], "type"), read_text(list[first_new], "kind")))
		first_new++;
	Dictionary mission = list[first_new < list.size() ? first_new : 0];

	const double weight = mission["w"];
	mission.erase("w");
	mission["reward"] = world->scaled_reward(to_tens(weight * (30 * farm_scale() + 40)), float(1.5 * weight));
	mission["have"] = 0;
	return mission;
}

bool Missions::has(const String &type, const String &kind) const {
	for (int i = 0; i < missions.size(); i++)
		if (counts_for(missions[i], type, kind) && read_text(missions[i], "kind") == kind)
			return true;
	return false;
}

// The bank or a move may have taken what it needs. One that has been begun waits until the land is free or the farm has grown.
bool Missions::can_be_done(const Dictionary &record) const {
	const String type = read_text(record, "type"), kind = read_text(record, "kind");
	const int64_t have = read_int64(record, "have");
	const bool begun = have > 0;
	if (type == "sell")
		return begun ? std::ranges::any_of(world->counters, [&](const SellCounter *stall) { return stall->products.has(kind); }) : goods_on_sale().has(kind);
	if (type == "order")
		return begun ? world->first_depot || !world->docks.empty() : has_trucks();
	if (type == "upgrade")
		return upgrades_left(*world, !begun) >= read_int64(record, "goal") - have;
	return type != "gold" || !world->producers.empty();
}

bool Missions::land_ready() const {
	const double budget = std::max(3.0 * double(world->money), 20.0 * world->income_per_min());
	const Array offered = world->tiles.keys();
	for (int i = 0; i < offered.size(); i++) {
		const UnlockTile *tile = world->tile_of(offered[i]);
		if (tile && !tile->done && tile->sells_land() && !world->hold_ext_land(tile) && double(tile->remaining()) <= budget)
			return true;
	}
	return false;
}

Array Missions::progress(const String &type, const String &kind, int64_t n) {
	Array finished;
	for (int i = 0; i < missions.size(); i++)
		if (counts_for(missions[i], type, kind) && advance(missions[i], n))
			finished.append(missions[i]);
	return finished;
}

String Missions::text(const Dictionary &record) {
	const String type = read_text(record, "type");
	const int64_t goal = read_int64(record, "goal");
	if (type == "sell")
		return vformat("SELL %s %s", money_text(goal), Good::name_of(read_text(record, "kind")));
	if (type == "happy")
		return vformat("%d HAPPY CUSTOMERS", goal);
	if (type == "earn")
		return vformat("COLLECT $%s", money_text(goal));
	if (type == "upgrade")
		return vformat("BUY %d UPGRADES", goal);
	if (type == "order")
		return counted("FINISH %d TRUCK ORDER(S)", goal);
	if (type == "gold")
		return "FIND A GOLDEN EGG";
	return type == "land" ? "BUY NEW LAND" : "";
}

Dictionary Missions::from_saved(const Dictionary &saved) {
	Dictionary record = saved.duplicate(true);
	const int64_t goal = to_sell(read_text(saved, "kind"), read_int64(saved, "goal", 1, 1, FarmData::kMostMoney));
	record["goal"] = goal;
	record["have"] = read_int64(saved, "have", 0, 0, read_flag(saved, "done") ? goal : goal - 1); // the goal may have been higher then
	record["reward"] = read_int64(saved, "reward", 0, 0, kMostReward);
	return record;
}

bool Missions::counts_for(const Dictionary &record, const String &type, const String &kind) {
	if (read_text(record, KEY("type")) != type || read_flag(record, KEY("done")))
		return false;
	return type != WORD("sell") || read_text(record, KEY("kind")) == kind;
}

bool Missions::advance(Dictionary record, int64_t n) {
	const int64_t goal = read_int64(record, KEY("goal")), have = read_int64(record, KEY("have"));
	const bool finishes = n >= goal - have;
	record[KEY("have")] = finishes ? goal : have + n;
	if (finishes)
		record[KEY("done")] = true;
	return finishes;
}

int64_t Missions::to_sell(const String &good, int64_t n) {
	return Producer::is_feed(good) ? std::min(n, kMostFeed) : n;
}

int Missions::farm_scale() const {
	return std::min(world->level_sum(), kLargestScale);
}

Array Missions::goods_on_sale() const {
	Array goods;
	for (const SellCounter *counter : world->not_frozen(world->counters))
		for (int i = 0; i < counter->products.size(); i++)
			if (const String good = counter->products[i]; !goods.has(good) && world->can_make(good))
				goods.append(good);
	return goods;
}

bool Missions::has_upgrades(int count) const {
	return upgrades_left(*world, true) >= count;
}

bool Missions::has_trucks() const {
	return !world->not_frozen(world->depots).empty() || !world->working_docks().empty();
}

} // namespace godot
