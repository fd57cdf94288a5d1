#include "game/data/entry.h"
#include "game/stations/item.h"
#include "game/world/rebuild_fixture.h"

#include "game/management/farm_security.h"
#include "game/management/farm_water.h"
#include "game/management/guard.h"
#include "game/models/farmhouse_model.h"
#include "game/people/hauler.h"
#include "game/people/stack_carrier.h"
#include "game/people/supply_van.h"
#include "game/stations/cash_tile.h"
#include "game/stations/conveyor.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/world/unlock_tile.h"
#include "game/world/zone.h"

#include <godot_cpp/classes/mesh_instance3d.hpp>

#include <algorithm>
#include <set>

namespace godot {

namespace {

struct Catalogue : RebuildTest {
	UnlockTile *cheapest_tile() const {
		UnlockTile *cheapest = nullptr;
		const Array ids = world()->tiles.keys();
		for (int i = 0; i < ids.size(); i++)
			if (UnlockTile *tile = world()->tile_of(ids[i]); !cheapest || tile->price < cheapest->price)
				cheapest = tile;
		return cheapest;
	}

	// Guards have a tile only while the farm needs more.
	std::vector<std::string> unfinished() const {
		std::vector<std::string> ids;
		const Array catalog = FarmData::catalog();
		for (int i = 0; i < catalog.size(); i++)
			if ((read_text(catalog[i], "kind") != "guards" || world()->security->has_guard_room()) && world()->next_cost(catalog[i]) >= 0)
				ids.push_back(text(read_text(catalog[i], "id")));
		return ids;
	}

	// Water workers, too, have a tile only when they are needed, and a shortage isn't saved.
	void run_short_of_water() {
		const FarmWater *water = world()->water;
		ASSERT_TRUE(wait_until([&] { return !water->tanks.empty(); }, 4));
		water->tanks.front()->set_level(0);
		ASSERT_TRUE(wait_until([&] { return water->shortage(); }, 4));
	}

	// Adds what the market would sell: a copy of a building while there is a site, else a helper
	void add_an_extra() {
		const Array types = FarmData::kinds().keys();
		if (!world()->place_extra(types[world()->extras.size() % types.size()]))
			world()->add_helper("egg_hauler");
	}

	// The farm is put together for a save at each of a thousand purchases, but it needn't reach the disk until the next start.
	void write_nothing() { file = std::exchange(Save::instance->path, ""); }
	String file;

	// One line for everything that stands or works on the farm, whatever the order in which it came
	std::multiset<std::string> inventory() const {
		const World *farm = world();
		std::multiset<std::string> lines;
		const auto note = [&](const char *format, const auto &...values) { lines.insert(text(vformat(format, values...))); };
		const Array keys = farm->stations.keys(), offers = farm->tiles.keys();
		for (int i = 0; i < keys.size(); i++)
			note("station %s", keys[i]);
		for (int i = 0; i < offers.size(); i++) {
			const UnlockTile *tile = farm->tile_of(offers[i]);
			note("tile %s $%d at %s", offers[i], tile->price, tile->get_position());
		}
		for (int i = 0; i < farm->zones.size(); i++) {
			const Zone *zone = live_in<Zone>(farm->zones[i]);
			const bool of_truck = zone->group.begins_with("truck") || zone->group.begins_with("dock_"); // takes what is ordered
			note("zone %s %s", World::pile_key(zone->group, zone->pos), of_truck ? String() : vformat("holds %d of %s", zone->pile->max_items, JSON::stringify(zone->accepts)));
		}
		for (const Producer *producer : farm->producers)
			note("producer %s %d", producer->id, producer->level);
		for (const SellCounter *counter : farm->counters)
			note("counter %s %d at %s", counter->product, counter->level, counter->get_position());
		for (const Machine *machine : find_all<Machine>())
			note("machine %s %d", machine->id, machine->level);
		for (const Conveyor *belt : find_all<Conveyor>())
			note("belt %s %s %.1f", belt->points, belt->kinds, belt->speed);
		for (const SupplyVan *van : find_all<SupplyVan>())
			note("van %s %d", van->zone->group, van->level);
		for (const Walker *walker : find_all<Walker>())
			if (!walker->staff_id.is_empty())
				note("%s %s", walker->get_class(), walker->staff_id);
		for (const Guard *guard : farm->security->guards)
			note("guard of post %d, night %d", guard->post, int(guard->night));
		note("farmer %d %.3f, %d blockers", farm->player->stack->capacity, farm->player->speed, int(farm->player->blockers.size()));
		note("feed %d, magnet %d, %d regions, %d%%", farm->feed_level, int(farm->money_magnet), farm->open_regions.size(), farm->built_percent);
		note("%s", JSON::stringify(farm->levels));
		note("%s", JSON::stringify(SellCounter::price_mults()));
		return lines;
	}

	void expect_the_same_farm_from_its_save() {
		wait(1.2); // the guards' posts follow the land
		const std::multiset<std::string> bought = inventory();
		Save::instance->path = file;
		play_again();
		run_short_of_water();
		const std::multiset<std::string> rebuilt = inventory();
		write_nothing();
		std::vector<std::string> lost, gained;
		std::ranges::set_difference(bought, rebuilt, std::back_inserter(lost));
		std::ranges::set_difference(rebuilt, bought, std::back_inserter(gained));
		EXPECT_EQ(lost, std::vector<std::string>());
		EXPECT_EQ(gained, std::vector<std::string>());
	}
};

TEST_F(Catalogue, AllOfItCanBeBoughtAndComesBackFromTheSave) {
	play({ "--money=900000000000000" });
	write_nothing();
	frame_s = 0.1;
	run_short_of_water();
	bool saw_victory = false;
	for (int bought = 0; !unfinished().empty();) {
		UnlockTile *tile = cheapest_tile();
		if (!tile) { // the next land asks for a higher farm level
			ASSERT_LT(world()->extras.size(), 600) << "a dead end before " << unfinished().front();
			add_an_extra();
			continue;
		}
		const String id = tile->d["id"];
		const int level = world()->level_of(id);
		ASSERT_EQ(text(world()->buy_tile(id)), "") << text(id);
		ASSERT_GT(world()->level_of(id), level) << text(id);
		world()->_refresh_tiles();
		if (id == "final") {
			expect_text("WHOLE FARM!", 2);
			tap("KEEP PLAYING");
			saw_victory = true;
		}
		if (id.begins_with("land_") || id == "security") // for new posts
			step(1.5, 0.125);
		if (++bought % 25 == 0)
			frame(0.1);
		if (bought == 150 || bought == 700) // while there are offers to compare
			expect_the_same_farm_from_its_save();
	}
	EXPECT_TRUE(saw_victory);
	EXPECT_EQ(world()->water->worker_count(), world()->level_of("water_workers"));
	EXPECT_EQ(world()->open_regions.size(), FarmData::regions().size());
	EXPECT_EQ(log().find("not built"), std::string::npos);
	EXPECT_EQ(world()->level_of("guards"), FarmData::regions().size() / 2 * 2); // two for every two regions except the services'
	EXPECT_FALSE(world()->tile_of("guards"));
	EXPECT_EQ(text(world()->hire_guard()), "");
	expect_the_same_farm_from_its_save();
	EXPECT_TRUE(world()->won);
	EXPECT_FALSE(sees("WHOLE FARM!"));
}

// Where the farmer stands to buy, to hand over or to collect
struct Ground {
	std::string name;
	String id; // of the entry, or the zone's group
	Rect2 area;
	bool first = false; // the tile of something that isn't built yet
	std::set<std::string> needs = {};

	Vector2 middle() const { return area.get_center(); }
	float reaches_into(const Ground &other) const {
		const Vector2 shared = area.intersection(other.area).size;
		return std::min(shared.x, shared.y);
	}
};

// All that was built before the entry could be
void add_needs(const String &id, std::set<std::string> &needed) {
	const Array req = read_array(FarmData::entry_by_id(id), "req");
	for (int i = 0; i < req.size(); i++)
		if (const String other = String(req[i]).get_slice("@", 0); needed.insert(text(other)).second)
			add_needs(other, needed);
}

TEST_F(Catalogue, EverythingHasItsOwnGround) {
	const Array catalog = FarmData::catalog();
	Dictionary levels; // high enough for all that needs them, and with a next one to buy
	for (int i = 0; i < catalog.size(); i++)
		levels[read_text(catalog[i], "id")] = std::clamp(int(read_array(catalog[i], "costs").size()) - 1, 1, 3);
	const Array ids = levels.keys();
	play_stored(dictionary_of({ { "levels", levels }, { "lots", 2 } }));
	run_short_of_water();
	world()->levels["experience"] = 10000; // for all lands
	world()->_refresh_tiles();

	std::vector<Ground> tiles, pads;
	const auto note_tile = [&](const String &id, bool first) {
		const UnlockTile *tile = world()->tile_of(id);
		ASSERT_TRUE(tile) << text(id);
		tiles.push_back({ text(id) + (first ? ", new" : ""), id, Rect2(from_above(tile->get_position()), Vector2()).grow(tile->half()), first });
		add_needs(id, tiles.back().needs);
	};
	for (int i = 0; i < ids.size(); i++)
		if (world()->next_cost(entry(ids[i])) > 0)
			note_tile(ids[i], false);
	for (int i = 0; i < ids.size(); i++) {
		if (int64_t(read_array(entry(ids[i]), "costs")[0]) == 0) // it comes by itself
			continue;
		world()->drop_tile(ids[i]);
		world()->levels[ids[i]] = 0;
		world()->_refresh_tiles();
		note_tile(ids[i], true);
		world()->drop_tile(ids[i]);
		world()->levels[ids[i]] = levels[ids[i]];
	}
	for (int i = 0; i < world()->zones.size(); i++)
		if (const Zone *zone = live_in<Zone>(world()->zones[i]); i == 0 || zone->pos != live_in<Zone>(world()->zones[i - 1])->pos) // one for each flavour
			pads.push_back({ "the pad of " + text(zone->group), zone->group, rect_around(zone->pos, zone->size) });
	for (int i = 0; i < world()->cash_tiles.size(); i++) {
		const Vector3 at = live_in<CashTile>(world()->cash_tiles[i])->get_global_position();
		pads.push_back({ "cash at " + text(at), "cash", rect_around(at, { 2, 2 }) });
	}

	for (size_t i = 0; i < tiles.size(); i++)
		for (size_t k = 0; k < i; k++) {
			const Ground &a = tiles[i], &b = tiles[k];
			const bool never_together = a.id == b.id || (a.first && b.needs.contains(text(a.id))) || (b.first && a.needs.contains(text(b.id)));
			EXPECT_TRUE(never_together || !(a.area.has_point(b.middle()) || b.area.has_point(a.middle()))) << a.name << " and " << b.name;
		}
	for (size_t i = 0; i < pads.size(); i++)
		for (size_t k = 0; k < i; k++)
			EXPECT_TRUE(pads[i].reaches_into(pads[k]) < 0.01f || pads[i].id.begins_with(pads[k].id)) << pads[i].name << " and " << pads[k].name;
	for (const Ground &tile : tiles)
		for (const Ground &pad : pads) {
			const bool its_own = pad.id.contains(tile.id) || (tile.first && pad.middle().distance_to(tile.middle()) < 2.9f);
			Ground plate = tile; // in its frame the pads come first
			if (tile.first)
				plate.area = rect_around(on_ground(tile.middle()), tile.area.size * 1.3f / 1.68f);
			EXPECT_TRUE(its_own || pad.reaches_into(plate) < 0.2f) << tile.name << " and " << pad.name;
		}

	const std::vector<MeshInstance3D *> models = find_all<MeshInstance3D>(world());
	const auto house = std::ranges::find(models, World::house_pos(), &MeshInstance3D::get_global_position);
	ASSERT_NE(house, models.end());
	const AABB body = (*house)->get_aabb();
	const Rect2 yard = rect_around(World::house_pos() + body.get_center(), { body.size.x, body.size.z });
	EXPECT_TRUE(Rect2(-12, -31, 24, 36).encloses(yard)) << "a fence runs round the first region: " << text(yard);
	const Rect2 house_itself(FarmhouseModel::footprint().position + from_above(World::house_pos()), FarmhouseModel::footprint().size);
	for (const Rect2 &solid : world()->player->blockers)
		EXPECT_TRUE(solid == house_itself || yard.encloses(solid) || !yard.intersects(solid)) << text(solid) << " stands in the farmer's yard";
}

TEST_F(Catalogue, TheWholeFarmMakesEveryGoodAndSellsAtEveryCounter) {
	play({ "--maxfarm" });
	frame_s = 0.05;
	std::set<std::string> unmade, unsold;
	const Array goods = FarmData::prices().keys();
	for (int i = 0; i < goods.size(); i++)
		unmade.insert(text(goods[i]));
	unmade.erase("juice"); // it comes as its two flavours
	for (const SellCounter *counter : world()->counters)
		unsold.insert(text(world()->stations.find_key(counter)));

	int seconds = 0;
	for (; seconds < 1200 && !(unmade.empty() && unsold.empty()); seconds += 2) {
		wait(2);
		if (unmade.empty()) // the sellers of feed get only what the troughs leave, and that is a matter of luck
			for (const Producer *producer : world()->producers)
				if (producer->trough)
					Item::fill(producer->trough, producer->feed_kind(), producer->feed_zone->room(producer->feed_kind()));
		for (int i = 0; i < world()->zones.size(); i++) // where it is made, not where a van has brought it
			if (const Zone *zone = live_in<Zone>(world()->zones[i]); zone->mode == "take")
				std::erase_if(unmade, [&](const std::string &good) { return zone->pile->count_kind(good.c_str()) > 0; });
		for (const SellCounter *counter : world()->counters)
			if (counter->cash_tile->total() > 0)
				unsold.erase(text(world()->stations.find_key(counter)));
		// Cattle feed goes to its stall only while the troughs have enough, which may not happen for a long time.
		if (unsold == std::set<std::string>{ "stall_hay" })
			for (Producer *house : world()->producers)
				if (house->trough)
					Item::fill(house->trough, house->feed_kind(), house->trough->max_items - house->trough->count());
	}
	RecordProperty("seconds", seconds);
	EXPECT_EQ(unmade, std::set<std::string>());
	EXPECT_EQ(unsold, std::set<std::string>());
}

} // namespace

} // namespace godot
