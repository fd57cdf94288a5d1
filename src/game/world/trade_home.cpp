#include "game/world/trade_home.h"

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/net/net.h"
#include "game/net/net_trade.h"
#include "game/profile/save.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/records.h"

#include <algorithm>
#include <vector>

namespace godot {

namespace {

constexpr int kRoomForGoods = 9999;

Dictionary record_in(Dictionary owner, const char *key) {
	const Dictionary record = read_dictionary(owner, key);
	owner[key] = record;
	return record;
}

int count_in(const Dictionary &goods, const String &kind) {
	return read_int(goods, kind, 0, 0, Deal::kMostStored);
}

// Empty if the player has changed to another farm since
Array remembered(const char *key) {
	return TradeHome::is_played(read_text(TradeHome::snapshot(), "farm")) ? read_array(TradeHome::snapshot(), key) : Array();
}

Array saved_escrow() {
	const Array escrow = read_array(TradeHome::saved_state(), "escrow");
	TradeHome::saved_state()["escrow"] = escrow;
	return escrow;
}

Array saved_carry() {
	return read_array(record_in(TradeHome::saved_state(), "state"), "carry");
}

// Where the saved goods are, in the order in which they are given away
std::vector<Dictionary> saved_stocks() {
	std::vector<Dictionary> stocks = { TradeHome::saved_trade_in() };
	const Array piles = TradeHome::saved_piles().values();
	for (int i = 0; i < piles.size(); i++)
		stocks.push_back(as_dictionary(piles[i]));
	return stocks;
}

std::vector<AnimalHouse> saved_houses(const String &animal_kind) {
	const Array rows = TradeHome::houses_of(Good::product_of(animal_kind));
	std::vector<AnimalHouse> houses;
	for (int i = 0; i < rows.size(); i++) {
		const Array row = rows[i];
		houses.push_back({ row[0], read_int(TradeHome::saved_levels(), row[0], 1, 0), row[2] });
	}
	return houses;
}

Dictionary move_saved_animals(const String &kind, int &n, int change) {
	return move_animals(saved_houses(kind), n, change, [](const AnimalHouse &house) { TradeHome::set_saved_level(house.id, house.level); });
}

} // namespace

Dictionary move_animals(std::vector<AnimalHouse> houses, int &n, int change, const std::function<void(const AnimalHouse &changed)> &set_level) {
	Dictionary moved;
	for (; n > 0; n--) {
		AnimalHouse *best = nullptr;
		for (AnimalHouse &house : houses)
			if ((change < 0 ? house.animals() : house.room()) > 0 && (!best || house.level * change < best->level * change))
				best = &house;
		if (!best)
			break;
		best->level += change;
		set_level(*best);
		moved[best->id] = read_int(moved, best->id) + 1;
	}
	return moved;
}

World *TradeHome::home_world() {
	return Net::instance && !Net::instance->visiting() ? Net::instance->world.get() : nullptr;
}

void TradeHome::remember(World *world) {
	if (!world || world->visiting || world->closed)
		return;
	snapshot() = world->trade_caps();
	snapshot()["farm"] = Save::instance->farm_id(-1);
}

// The very first farm has no id until it is saved.
bool TradeHome::is_played(const String &farm_id) {
	return farm_id.is_empty() ? Save::instance->active == 0 : farm_id == Save::instance->farm_id(-1);
}

void TradeHome::reset_statics() {
	snapshot() = dictionary_of({ { "accepts", Array() }, { "houses", Array() } });
}

int64_t TradeHome::home_money() {
	const World *world = home_world();
	return world ? world->money : read_int64(saved_state(), KEY("money"), 0, -FarmData::kMostMoney, FarmData::kMostMoney);
}

int TradeHome::home_count(const String &kind) {
	if (World *world = home_world())
		return world->trade_count(kind);
	int count = 0;
	if (Net::is_animal(kind)) {
		for (const AnimalHouse &house : saved_houses(kind))
			count += house.animals();
		return count;
	}
	for (const Dictionary &stock : saved_stocks())
		count += count_in(stock, kind);
	return count + saved_carry().count(kind);
}

int TradeHome::home_room(const String &kind) {
	if (World *world = home_world())
		return world->trade_room(kind);
	if (!Net::is_animal(kind))
		return remembered("accepts").has(kind) ? kRoomForGoods : 0;
	int room = 0;
	for (const AnimalHouse &house : saved_houses(kind))
		room += house.room();
	return room;
}

Dictionary TradeHome::take_goods(const String &kind, int n) {
	if (World *world = home_world())
		return world->trade_take(kind, n);
	if (Net::is_animal(kind))
		return move_saved_animals(kind, n, -1);
	for (Dictionary &stock : saved_stocks()) {
		if (n <= 0)
			break;
		const int there = count_in(stock, kind);
		if (there > n)
			stock[kind] = there - n;
		else
			stock.erase(kind);
		n -= there;
	}
	for (Array carry = saved_carry(); n > 0 && carry.has(kind); n--)
		carry.erase(kind);
	return Dictionary();
}

void TradeHome::add_goods(const String &kind, int n, const Dictionary &houses) {
	if (World *world = home_world()) {
		world->trade_give(kind, n, houses);
	} else if (!Net::is_animal(kind)) {
		if (n > 0)
			saved_trade_in()[kind] = int64_t(count_in(saved_trade_in(), kind)) + n;
	} else {
		Dictionary waited_for = houses.duplicate();
		for (const AnimalHouse &house : saved_houses(kind))
			if (const int back = std::min({ n, read_int(houses, house.id), house.room() }); back > 0) {
				set_saved_level(house.id, house.level + back);
				waited_for.erase(house.id);
				n -= back;
			}
		if (houses.is_empty())
			move_saved_animals(kind, n, +1);
		if (n > 0) { // no room, or their house isn't known: the farm hasn't run yet, or the bank has frozen it
			Array escrow = saved_escrow();
			keep_for_later(escrow, kind, n, waited_for);
		}
	}
}

void TradeHome::add_money(int64_t amount) {
	if (World *world = home_world())
		return world->add_money_quiet(amount);
	const int64_t sum = std::clamp(home_money() + amount, -FarmData::kMostMoney, FarmData::kMostMoney);
	saved_state()["money"] = sum;
}

void TradeHome::add_escrow(const Dictionary &offer) {
	if (World *world = home_world())
		return world->escrow_add(offer);
	saved_escrow().push_back(Deal::from_stored(offer).stored());
	Save::instance->write_file();
}

void TradeHome::drop_escrow(const String &id) {
	if (World *world = home_world())
		return world->escrow_remove(id);
	Array escrow = read_array(saved_state(), "escrow");
	drop_from(escrow, id);
}

// Kept as a sale that nobody knows, which every load gives back. One record per kind.
void TradeHome::keep_for_later(Array &escrow, const String &kind, int n, const Dictionary &houses) {
	if (n <= 0)
		return;
	Deal kept = { "kept_" + kind, "sell", kind, n, 0, houses.duplicate() };
	for (int i = 0; i < escrow.size(); i++)
		if (const Deal earlier = Deal::from_stored(as_dictionary(escrow[i])); earlier.id == kept.id) {
			kept.n = std::min(kept.n + earlier.n, Deal::kMostStored);
			const Array ids = earlier.houses.keys();
			for (int j = 0; j < ids.size(); j++)
				kept.houses[ids[j]] = int64_t(read_int(kept.houses, ids[j])) + read_int(earlier.houses, ids[j]);
		}
	drop_from(escrow, kept.id);
	escrow.push_back(kept.stored());
}

void TradeHome::drop_from(Array &escrow, const String &id) {
	for (int i = escrow.size() - 1; i >= 0; i--)
		if (read_text(as_dictionary(escrow[i]), "id") == id)
			escrow.remove_at(i);
}

void TradeHome::save() {
	if (World *world = home_world())
		world->save_now();
	else
		Save::instance->write_file();
}

Dictionary &TradeHome::snapshot() {
	static Dictionary &kept = lasting<Dictionary>();
	return kept;
}

Dictionary TradeHome::saved_state() {
	return Save::instance->farm_state();
}

Dictionary TradeHome::saved_levels() {
	return record_in(saved_state(), "levels");
}

Dictionary TradeHome::saved_trade_in() {
	return record_in(saved_state(), "trade_in");
}

Dictionary TradeHome::saved_piles() {
	return record_in(record_in(saved_state(), "state"), "piles");
}

Array TradeHome::houses_of(const String &product) {
	const Array all = remembered("houses");
	Array rows;
	for (int i = 0; i < all.size(); i++)
		if (const Array row = all[i]; String(row[1]) == product)
			rows.push_back(row);
	return rows;
}

void TradeHome::set_saved_level(const String &id, int level) {
	saved_levels()[id] = level;
	Dictionary paid = read_dictionary(saved_state(), "paid");
	if (const int64_t refund = read_int64(paid, id, 0, 0, FarmData::kMostMoney)) // it was paid for another level
		add_money(refund);
	paid.erase(id);
}

} // namespace godot
