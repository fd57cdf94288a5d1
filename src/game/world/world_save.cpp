// The farm as one Dictionary. What is read here may come from a damaged file or from a friend, so nothing is trusted:
// counts are limited, each to more than playing can reach.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/economy/achievements.h"
#include "game/economy/boosts.h"
#include "game/economy/farm_album.h"
#include "game/economy/farm_bank.h"
#include "game/economy/farm_daily.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/farm_tips.h"
#include "game/economy/missions.h"
#include "game/economy/region_goals.h"
#include "game/economy/trader_market.h"
#include "game/hud/hud.h"
#include "game/management/farm_schedule.h"
#include "game/management/farm_security.h"
#include "game/management/farm_services.h"
#include "game/management/farm_wolves.h"
#include "game/models/models.h"
#include "game/people/harvester.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/profile/save.h"
#include "game/sky/farm_sky.h"
#include "game/stations/ahwa.h"
#include "game/stations/cash_tile.h"
#include "game/stations/diner_tables.h"
#include "game/stations/item.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/decor.h"
#include "game/world/launch.h"
#include "game/world/unlock_tile.h"
#include "game/world/wardrobe.h"
#include "game/world/world_own.h"
#include "game/world/zone.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <utility>

namespace godot {

namespace {

constexpr int kSitesVersion = 2; // of the numbering of the building sites
constexpr int kMostHelpers = 5000;
constexpr int kMostDecorations = 2500; // each costs a quarter more than the last of its kind
constexpr int kMostOfACount = 1'000'000'000; // orders, cups
constexpr int kMostCarried = 500; // with every upgrade, boost and tool, the horse and the largest cart it's 410
constexpr float kFarmDepth = 100; // nothing of a farm lies further from z = 0

// --- keys of places

Vector2i in_decimetres(const Vector3 &at) {
	return Vector2i(std::lround(double(at.x) * 10), std::lround(double(at.z) * 10));
}

// "group@x,z", or "x,z" for a cash tile, which has no group
String key_at(const String &group, const Vector2i &place) {
	return vformat(group.is_empty() ? "%s%d,%d" : "%s@%d,%d", group, place.x, place.y);
}

// clang-format off
// Where something lay in older saves and where it lies now, in decimetres
struct Moved { int old_x, old_z, x, z; };
constexpr Moved kMoved[] = {
	{ 406,  46,   354,  46   }, // the bread stall's cash
	{ 3526, 46,   3520, 26   }, // the coffee truck's
	{ -98,  43,   100,  43   }, // the trade box
	{ -90,  -136, -70,  -136 }, // the pallets of corn,
	{ 1843, -46,  1843, -53  }, // tomatoes,
	{ 1920, -46,  1920, -53  }, // lettuce
	{ 1997, -46,  1997, -53  }, // and potatoes
};
// clang-format on

// The key under which the thing at this place was saved; empty when there is none. When a building moves, its keys are
// shifted by a rounded distance, so they may be off by one.
String saved_key(const Dictionary &saved, const String &group, const Vector3 &at) {
	const Vector2i place = in_decimetres(at);
	for (int dx : { 0, -1, 1 })
		for (int dz : { 0, -1, 1 })
			if (const String key = key_at(group, place + Vector2i(dx, dz)); saved.has(key))
				return key;
	for (const Moved &row : kMoved)
		if (const String key = key_at(group, Vector2i(row.old_x, row.old_z)); place == Vector2i(row.x, row.z) && saved.has(key))
			return key;
	return String();
}

// Takes a zone's goods out of the saved piles.
Dictionary take_saved_pile(Dictionary &piles, const Zone &zone) {
	const String key = saved_key(piles, zone.group, zone.pos);
	const Dictionary goods = read_dictionary(piles, key);
	piles.erase(key);
	return goods;
}

// In the farm, not in the tree: the last save comes when the world's children have left the tree.
Vector3 place_of(const World *world, const CashTile *tile) {
	return Models::place_in(world, tile).origin;
}

// --- writing

// Of entries that only another version of the game has. They have no effect here, and that version gets them back.
Dictionary unknown_levels(const Dictionary &saved, const Dictionary &known_entries) {
	Dictionary unknown = saved.duplicate();
	const Array ids = saved.keys();
	for (int i = 0; i < ids.size(); i++)
		if (known_entries.has(ids[i]))
			unknown.erase(ids[i]);
	return unknown;
}

Array kinds_of(const Array &goods) {
	Array kinds;
	for (int i = 0; i < goods.size(); i++)
		if (const ItemCore *good = live_in<ItemCore>(goods[i]))
			kinds.push_back(good->kind);
	return kinds;
}

// --- goods on their way

void count_goods(Dictionary &counts, const String &kind, int n) {
	if (n <= 0)
		return;
	Variant &count = counts[kind];
	count = as_int(count) + n;
}

void count_goods(Dictionary &counts, const Array &goods) {
	for (int i = 0; i < goods.size(); i++)
		count_goods(counts, good_at(goods, i)->kind, 1);
}

// What makers still owe, staff carry, belts bring, trucks wait with and customers haven't paid for. All of these start over
// with a load.
Dictionary goods_on_their_way(const World &farm) {
	Dictionary counts;
	for (const auto *trucks : { &farm.depots, &farm.docks })
		for (const TruckDepot *truck : *trucks)
			if (truck->state != TruckDepot::LEAVE) // else they have been paid for
				count_goods(counts, truck->bed->items);
	for (const SellCounter *stall : farm.counters)
		for (int i = 0; i < stall->queue.size(); i++)
			if (const Walker *customer = live_in<Walker>(stall->queue[i]))
				count_goods(counts, customer->stack->items);
	for (const Producer *house : farm.producers)
		count_goods(counts, house->kind, house->catch_pending);
	for (int i = 0; i < farm.get_child_count(); i++) {
		const Node *child = farm.get_child(i);
		if (const auto *person = Object::cast_to<Walker>(child)) {
			if (!person->staff_id.is_empty()) // the farmer's are saved as his, and a friend's aren't ours
				count_goods(counts, person->stack->items);
		} else if (const auto *belt = Object::cast_to<ConveyorCore>(child)) {
			count_goods(counts, belt->goods());
		} else if (const auto *machine = Object::cast_to<Machine>(child)) {
			count_goods(counts, machine->product, machine->meat_pending);
		} else if (const auto *tractor = Object::cast_to<Harvester>(child)) {
			count_goods(counts, tractor->crop, tractor->loaded);
		} else if (const auto *diner = Object::cast_to<DinerTables>(child)) {
			for (const DinerTables::Table &table : diner->tables)
				for (const DinerTables::Seat &seat : table.seats)
					count_goods(counts, "breakfast", bool(seat.plate));
		}
	}
	return counts;
}

struct MakersPile {
	String key;
	Dictionary counts;
	int total = 0;
};

// The piles of the stations that make this kind, as they are saved
std::vector<MakersPile> makers_of(const String &kind, const std::vector<const Zone *> &trays, const Dictionary &piles) {
	std::vector<MakersPile> makers;
	for (const Zone *tray : trays) {
		if (tray->makes != kind)
			continue;
		const String key = World::pile_key(tray->group, tray->pos);
		MakersPile pile = { key, read_dictionary(piles, key) };
		const Array counts = pile.counts.values();
		for (int i = 0; i < counts.size(); i++)
			pile.total += int(counts[i]);
		makers.push_back(pile);
	}
	return makers;
}

// Each good goes to the emptiest station that makes its kind. Returns what the rest is worth.
int64_t put_back(const Dictionary &goods, const World &farm, Dictionary piles) {
	std::vector<const Zone *> trays;
	for (int i = 0; i < farm.zones.size(); i++)
		if (const Zone *zone = live_in<Zone>(farm.zones[i]); !zone->makes.is_empty() && farm.level_of(zone->group.trim_suffix("_out")) > 0)
			trays.push_back(zone); // not what has just been foreclosed: the next load doesn't build it

	int64_t worth = 0;
	const Array kinds = goods.keys();
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		std::vector<MakersPile> makers = makers_of(kind, trays, piles);
		int left = goods[kind];
		for (; left > 0 && !makers.empty(); left--) {
			MakersPile &emptiest = *std::ranges::min_element(makers, {}, &MakersPile::total);
			if (emptiest.total++ >= TraderMarket::kMostInAPile)
				break; // a load keeps no more
			count_goods(emptiest.counts, kind, 1);
			piles[emptiest.key] = emptiest.counts;
		}
		worth += left * read_int64(FarmData::prices(), kind);
	}
	return worth;
}

Dictionary of_each_dock(const std::vector<TruckDepot *> &docks, int TruckDepot::*count) {
	Dictionary counts;
	for (const TruckDepot *dock : docks)
		counts[dock->id] = dock->*count;
	return counts;
}

// --- reading

// The kind as it is called now; empty for one that the game doesn't have.
String known_good(const Variant &saved) {
	const String kind = as_text(saved);
	if (kind == "juice")
		return "orange_juice";
	return Models::item_heights().has(kind) ? kind : String();
}

// Those of the saved names that the table knows, each once
Array known_names(const Array &saved, const Dictionary &table) {
	Array names;
	for (int i = 0; i < saved.size(); i++)
		if (saved[i].get_type() == Variant::STRING && table.has(saved[i]) && !names.has(saved[i]))
			names.push_back(saved[i]);
	return names;
}

bool is_on_a_farm(double x, double z) {
	constexpr float kMargin = 40;
	return x >= World::farm_min_x() - kMargin && x <= World::farm_max_x() + kMargin && std::abs(z) <= kFarmDepth;
}

bool is_valid_move(const String &id, const Array &site) {
	if (site.size() < 2 || site[0].get_type() != Variant::STRING)
		return false;
	if (FarmData::entry_by_id(id).is_empty())
		return true; // it moves nothing
	const int slot = as_int(site[1], -1);
	return Region::named(site[0]) >= 0 && slot >= 0 && slot < FarmData::kMostSlots;
}

Dictionary valid_moves(const Dictionary &saved) {
	Dictionary moves;
	const Array ids = saved.keys();
	for (int i = 0; i < ids.size(); i++) {
		const Array site = read_array(saved, ids[i]);
		if (is_valid_move(ids[i], site))
			moves[ids[i]] = Array::make(site[0], as_int(site[1]));
		else
			UtilityFunctions::printerr("KESTOVA bad move for ", ids[i], ": dropped");
	}
	return moves;
}

bool copies_a_building(const Dictionary &helper) {
	const Entry of = Entry::of(read_text(helper, "of"));
	return !of.is_empty() && !of.takes_helpers();
}

// Copies of the records. One of a type that this version doesn't know stays, for the version that does.
Array valid_extras(const Array &saved) {
	int helpers_left = kMostHelpers, sites_left = FarmData::kMostSlots * int(Region::all().size());
	Array extras;
	Dictionary ids;
	for (int i = 0; i < saved.size(); i++) {
		Dictionary record = as_dictionary(saved[i]).duplicate();
		const String type = read_text(record, "type"), id = FarmData::extra_id(record);
		const bool helper = type == "helper";
		if (type.is_empty() || ids.has(id) || (helper && copies_a_building(record)) || (helper ? helpers_left : sites_left)-- <= 0)
			continue;
		ids[id] = true;
		for (const char *key : { "n", "slot", "k" })
			if (record.has(key))
				record[key] = read_int(record, key, -1, -1, kMostOfACount);
		extras.push_back(record);
	}
	return extras;
}

Array open_missions(const Array &saved) {
	Array open;
	for (int i = 0; i < saved.size() && open.size() < Missions::kOpenAtOnce; i++) {
		const Dictionary mission = as_dictionary(saved[i]);
		const auto has_number = [&](const char *key) { return is_number(mission.get(key, Variant())); };
		if (!read_text(mission, "type").is_empty() && has_number("goal") && has_number("have") && has_number("reward") && !read_flag(mission, "done"))
			open.push_back(Missions::from_saved(mission));
	}
	return open;
}

Array valid_decorations(const Array &saved) {
	Array placed;
	for (int i = 0; i < saved.size() && placed.size() < kMostDecorations; i++) {
		const Dictionary record = as_dictionary(saved[i]);
		if (Decor::catalog().has(read_text(record, "type")) && is_on_a_farm(read_number(record, "x", NAN), read_number(record, "z", NAN)))
			placed.push_back(record.duplicate());
	}
	return placed;
}

} // namespace

String World::place_key(const Vector3 &at) {
	return key_at(String(), in_decimetres(at));
}

String World::pile_key(const String &group, const Vector3 &at) {
	return key_at(group, in_decimetres(at));
}

void World::_save() {
	Save *profile = Save::instance;
	if (building || visiting || closed || !profile || profile->visiting)
		return;
	const Array offered = tiles.keys();
	for (int i = 0; i < offered.size(); i++)
		if (const UnlockTile *tile = tile_of(offered[i]); tile && tile->paid > 0)
			paid[offered[i]] = tile->paid;

	const Dictionary state = save_state();
	const int64_t paid_out = put_back(goods_on_their_way(*this), *this, state["piles"]);

	// A deep copy: the profile also writes its file between two saves, and must not mix the farm of then and now.
	profile->farm = dictionary_of({
		{ "money", money + money_in_the_air + paid_out },
		{ "gold_eggs", gold_eggs },
		{ "levels", levels },
		{ "other_levels", unknown_levels(own->build.saved_levels, entries_by_id) },
		{ "paid", paid },
		{ "won", won },
		{ "trucks", first_depot ? first_depot->deliveries : 0 },
		{ "stars", of_each_dock(docks, &TruckDepot::fast_orders) },
		{ "missions", missions->missions },
		{ "day", day },
		{ "dock_done", of_each_dock(docks, &TruckDepot::deliveries) },
		{ "truck_done", truck_counts() },
		{ "state", state },
		{ "extras", extras },
		{ "tools", tools },
		{ "bank", bank->to_save() },
		{ "saved_at", int64_t(Time::get_singleton()->get_unix_time_from_system()) },
		{ "earn_rate", earn_rate },
		{ "earn_slow", earn_slow },
		{ "boosts", boosts->to_save() },
		{ "gifts", gifts->to_save() },
		{ "services", services->to_save() },
		{ "security", security->to_save() },
		{ "wolves", wolves->to_save() },
		{ "ach", achievements->to_dict() },
		{ "sky", sky->to_dict() },
		{ "outfit", outfit },
		{ "outfits", outfits },
		{ "pets", pets },
		{ "pets_home", pets_home },
		{ "horse_lv", horse_lv },
		{ "cart_lv", cart_lv },
		{ "decor", decor },
		{ "tut", own->tut },
		{ "tips", tips->to_save() },
		{ "daily", daily->to_save() },
		{ "rgoals", region_goals->to_save() },
		{ "album", album->to_save() },
		{ "staff", staff_jobs() },
		{ "escrow", escrow },
		{ "moves", moves },
		{ "lots", kSitesVersion },
		{ "sched", schedule->to_save() },
	}).duplicate(true);
	profile->write_file();
}

Dictionary World::save_state() const {
	Dictionary piles;
	std::unordered_set<const PileCore *> seen;
	for (int i = 0; i < zones.size(); i++) {
		const Zone *zone = live_in<Zone>(zones[i]);
		if (!zone->holds_stock() || !seen.insert(zone->pile).second)
			continue;
		if (zone->pile->count() > 0)
			piles[pile_key(zone->group, zone->pos)] = zone->pile->counts();
	}

	Dictionary cash;
	for (int i = 0; i < cash_tiles.size(); i++)
		if (const CashTile *tile = live_in<CashTile>(cash_tiles[i]); tile && tile->total() > 0)
			cash[place_key(place_of(this, tile))] = tile->total();

	const Vector3 farmer = player->home_point();
	return dictionary_of({ { "piles", piles }, { "cash", cash }, { "carry", kinds_of(player->stack->items) }, { "feed_given", own->feed_given }, { "px", farmer.x }, { "pz", farmer.z } });
}

void World::close() {
	closed = true;
	set_process_mode(PROCESS_MODE_DISABLED);
	hud->set_process_mode(PROCESS_MODE_DISABLED);
}

// Moves and extras change the catalogue, so they come before anything is built.
void World::Own::load_sites(const Dictionary &farm) {
	world->moves = valid_moves(read_dictionary(farm, "moves"));
	const Array saved_extras = valid_extras(read_array(farm, "extras"));
	if (read_int(farm, "lots", 1) < kSitesVersion)
		world->_relot(saved_extras);
	world->apply_moves();
	for (int i = 0; i < saved_extras.size(); i++)
		world->register_extra(saved_extras[i]);
}

void World::Own::load_own_keys(const Dictionary &farm) {
	const auto count = [&](const char *record, const String &key) { return read_int(read_dictionary(farm, record), key, 0, 0, kMostOfACount); };

	if (Ahwa *ahwa = world->schedule->ahwa.get())
		ahwa->cups = count("sched", "cups");
	world->paid = read_counts(farm, "paid", FarmData::kMostMoney);
	for (const MarketTool &tool : TraderMarket::tools()) {
		const int owned = std::min(count("tools", tool.kind), tool.cap);
		world->tools[tool.kind] = owned;
		for (int i = 0; i < owned; i++)
			world->tool_effect(tool.kind);
	}
	world->money = build.money_read = money_of(farm);
	world->gold_eggs = read_int(farm, "gold_eggs", 0, 0, FarmData::kMostGoldEggs);
	world->won = read_flag(farm, "won");

	for (TruckDepot *depot : world->depots)
		depot->deliveries = depot == world->first_depot ? read_int(farm, "trucks", 0, 0, kMostOfACount) : count("truck_done", depot->id);
	for (TruckDepot *dock : world->docks) {
		dock->deliveries = count("dock_done", dock->id);
		dock->fast_orders = count("stars", dock->id);
		dock->stars = stars_for(dock->fast_orders);
		world->show_stars(dock, false);
	}

	world->missions.instantiate();
	world->missions->world = world;
	world->missions->missions = open_missions(read_array(farm, "missions"));
	world->stamp_day();
}

int64_t World::Own::money_of(const Dictionary &farm) {
	return read_int64(farm, "money", 0, -FarmData::kMostMoney, FarmData::kMostMoney);
}

void World::load_systems(const Dictionary &farm) {
	if (!visiting)
		boosts->load_from(read_dictionary(farm, "boosts"));
	gifts->load_from(read_dictionary(farm, "gifts"));
	services->load_from(read_dictionary(farm, "services"));
	security->load_from(read_dictionary(farm, "security"));
	wolves->load_from(read_dictionary(farm, "wolves"));
	achievements->from_dict(read_dictionary(farm, "ach"));
	sky->from_dict(read_dictionary(farm, "sky"));
	own->tut = read_text(farm, "tut", "done");
	tips->load_from(farm, farm.is_empty() || own->tut == "pending");
	own->load_belongings(farm);
	apply_bonuses();
}

void World::Own::load_belongings(const Dictionary &farm) {
	world->outfits = known_names(read_array(farm, "outfits"), Wardrobe::outfits());
	if (!world->outfits.has("farmer"))
		world->outfits.push_front("farmer");
	world->pets = known_names(read_array(farm, "pets"), Wardrobe::pets());
	const Array sent_home = known_names(read_array(farm, "pets_home"), Wardrobe::pets());
	for (int i = 0; i < sent_home.size(); i++)
		if (world->pets.has(sent_home[i]))
			world->pets_home.push_back(sent_home[i]);
	world->horse_lv = read_int(farm, "horse_lv", 1, 1, int(Wardrobe::horse_prices().size()) - 1);
	world->cart_lv = read_int(farm, "cart_lv", 0, 0, int(Wardrobe::carts().size()) - 1);

	world->decor = valid_decorations(read_array(farm, "decor"));
	for (int i = 0; i < world->decor.size(); i++)
		world->place_decor(world->decor[i], false);
	move_decor_off_lanes(); // for farms from before it was done
	world->decor_charm = Decor::charm_total(world->decor);

	if (const String worn = read_text(farm, "outfit"); worn != world->outfit && world->outfits.has(worn)) {
		world->outfit = worn;
		world->player->set_look(Wardrobe::look(world->outfit));
	}
	for (int i = 0; i < world->pets.size() && !world->visiting; i++)
		world->spawn_pet(world->pets[i], false);
}

void World::restore_state(const Dictionary &state) {
	if (state.is_empty() || launch.at_x)
		return;
	Dictionary piles = read_dictionary(state, "piles").duplicate();
	for (int i = 0; i < zones.size(); i++) {
		const Zone *zone = live_in<Zone>(zones[i]);
		const Dictionary goods = zone->pile ? take_saved_pile(piles, *zone) : Dictionary();
		const Array kinds = goods.keys();
		const bool bought = !zone->makes.is_empty() && !visiting; // the market fills these past their capacity
		for (int k = 0; k < kinds.size(); k++)
			if (const String kind = known_good(kinds[k]); !kind.is_empty())
				Item::fill(zone->pile, kind, read_int(goods, kinds[k]), bought ? TraderMarket::kMostInAPile : 0);
	}

	const Dictionary cash = read_dictionary(state, "cash");
	for (int i = 0; i < cash_tiles.size(); i++) {
		CashTile *tile = live_in<CashTile>(cash_tiles[i]);
		if (const int64_t amount = read_int64(cash, saved_key(cash, String(), place_of(this, tile)), 0, 0, FarmData::kMostMoney / 1000))
			tile->lay_bills(amount, tile->get_global_position(), std::max<int64_t>(1, amount / 30));
	}

	const double x = read_number(state, "px", player->get_position().x), z = read_number(state, "pz", player->get_position().z);
	if (is_on_a_farm(x, z))
		player->stand_at(Vector3(x, 0, z));

	const Array carry = visiting ? Array() : read_array(state, "carry");
	for (int i = 0; i < carry.size() && player->stack->count() < kMostCarried; i++) // even more than he could take on now
		if (const String kind = known_good(carry[i]); !kind.is_empty())
			player->stack->add(Item::spawn(kind, player->get_position() + Vector3(0, 1, 0)));
}

} // namespace godot
