#include "game/data/entry.h"
#include "game/world/rebuild_fixture.h"

#include "game/hud/hud.h"
#include "game/management/farm_schedule.h"
#include "game/people/hauler.h"
#include "game/people/stack_carrier.h"
#include "game/people/supply_van.h"
#include "game/stations/conveyor.h"
#include "game/stations/machine.h"
#include "game/stations/sell_counter.h"
#include "game/world/unlock_tile.h"
#include "game/world/zone.h"

#include <godot_cpp/classes/font.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/v_box_container.hpp>

#include <map>
#include <set>
#include <utility>

namespace godot {

namespace {

struct PriceTiles : RebuildTest {
	UnlockTile *loose_tile(int64_t price, int64_t already_paid = 0) {
		UnlockTile *tile = memnew(UnlockTile);
		tile->setup(entry("coop_b"), 0, price, "COOP", already_paid);
		tile->connect("completed", fn(tile, [this] { completions++; }));
		world()->add_child(tile);
		return tile;
	}
	int completions = 0;
};

TEST_F(PriceTiles, MoneyMovesInFortyStepsAfterAWaitAndAsFarAsItReaches) {
	play({ "--money=130" });
	UnlockTile *tile = loose_tile(1000);
	for (int crossing = 0; crossing < 3; crossing++) {
		tile->on_stand(world(), 0.29f);
		tile->on_leave();
	}
	EXPECT_EQ(tile->paid, 0);
	EXPECT_FALSE(tile->fill->is_visible());

	tile->on_stand(world(), 0.25f);
	tile->on_stand(world(), 0.1f);
	EXPECT_EQ(tile->paid, 75);
	tile->on_stand(world(), 5);
	EXPECT_EQ(tile->paid, 130);
	EXPECT_EQ(world()->money, 0);
	EXPECT_EQ(text(tile->price_label->get_text()), "$870");

	world()->money = 5000;
	for (int i = 0; i < 3; i++)
		tile->on_stand(world(), 1);
	EXPECT_EQ(world()->money, 5000 - 870);
	EXPECT_EQ(completions, 1);
	const WeakNode<UnlockTile> shrinking = tile;
	wait(0.5);
	EXPECT_FALSE(shrinking);
}

TEST_F(PriceTiles, NoneStartsPaidUpAndLongPricesAreWrittenSmaller) {
	play();
	EXPECT_EQ(loose_tile(50, 80)->remaining(), 1);
	EXPECT_EQ(loose_tile(50, -3)->remaining(), 50);
	EXPECT_EQ(loose_tile(5'000'000'000)->remaining(), 5'000'000'000);
	for (const auto &[price, scale] : { std::pair(900, 1.0f), { 2500, 0.8f }, { 15000, 0.62f }, { 120000, 0.54f } })
		EXPECT_FLOAT_EQ(loose_tile(price)->price_label->get_scale().x, scale);
}

TEST_F(PriceTiles, TheirTextsAreSeenFromAfarAndDontRunIntoEachOther) {
	play({ "--stage=250" });
	std::vector<std::pair<Vector3, float>> names; // the places and widths of the others
	for (const UnlockTile *tile : find_all<UnlockTile>()) {
		const Label3D *title = tile->title_label;
		for (const Label3D *line : { tile->title_label, tile->price_label })
			EXPECT_EQ(line->get_visibility_range_end(), 0) << text(tile->title);
		const Vector3 at = tile->get_position();
		const float width = title->get_font()->get_string_size(title->get_text(), HORIZONTAL_ALIGNMENT_LEFT, -1, title->get_font_size()).x * title->get_pixel_size();
		for (const auto &[other_at, other_width] : names)
			EXPECT_TRUE(std::abs(other_at.z - at.z) > 1 || std::abs(other_at.x - at.x) > (other_width + width) / 2) << text(tile->title);
		names.emplace_back(at, width);
	}
	EXPECT_GT(names.size(), 10u);
}

TEST_F(PriceTiles, WhatIsPaidInOutlastsARestartAndAWithdrawnOffer) {
	play({ "--money=10" });
	walk_to(world()->tile_of("coop_a")->get_position());
	wait(1);
	EXPECT_EQ(world()->money, 0);
	play_again();
	EXPECT_EQ(world()->tile_of("coop_a")->remaining(), 15);

	world()->tile_of("coop_a")->paid = 20; // since the last save
	world()->levels["field_corn"] = 0;
	world()->drop_tile("coop_a");
	world()->levels["field_corn"] = 1;
	world()->_refresh_tiles();
	EXPECT_EQ(world()->tile_of("coop_a")->remaining(), 5);

	world()->money = 5;
	EXPECT_EQ(text(world()->buy_tile("coop_a")), "");
	EXPECT_FALSE(read_dictionary(Save::instance->farm, "paid").has("coop_a"));
	EXPECT_FALSE(world()->tile_of("coop_a"));
	wait(0.5);
	EXPECT_EQ(world()->tile_of("coop_a")->remaining(), 30);
	EXPECT_EQ(world()->level_of("stall_egg"), 1) << "it is free once there is a coop";
}

TEST_F(PriceTiles, WhenAnimalsAreLostWhatTheCheaperTileCannotHoldComesBack) {
	play_farm({ { "coop_a", 5 } });
	const int percent = world()->built_percent, price = world()->tile_of("coop_a")->price;
	world()->tile_of("coop_a")->paid = price - 1;
	for (int i = 0; i < 4; i++)
		ASSERT_TRUE(world()->lose_animals(world()->producers.front()));
	EXPECT_EQ(world()->tile_of("coop_a")->price, 30);
	EXPECT_EQ(world()->money + world()->tile_of("coop_a")->paid, price - 1);
	EXPECT_LT(world()->built_percent, percent);
}

struct Offers : RebuildTest {
	bool sign_says(const String &words) const {
		for (const Label3D *label : find_all<Label3D>())
			if (label->get_text() == words)
				return true;
		return false;
	}
	void clear_toasts() { ASSERT_TRUE(wait_until([&] { return world()->hud->lane->get_child_count() == 0; }, 60)); }
};

TEST_F(Offers, LandShowsASignUntilTheFarmLevelOpensIt) {
	play({ "--money=1000000" });
	raise("coop_b", 2);
	raise("stall_egg2", 1);
	world()->_refresh_tiles();
	EXPECT_TRUE(sign_says("OPENS AT LEVEL 4"));

	while (world()->farm_level() < 4) {
		EXPECT_FALSE(world()->tile_of("land_dairy"));
		clear_toasts();
		ASSERT_EQ(text(world()->buy_tile(world()->tile_of("coop_a") ? "coop_a" : "coop_b")), "");
		wait(0.5);
	}
	expect_text("LEVEL 4! DAIRY FARM IS FOR SALE", 10);
	EXPECT_TRUE(world()->tile_of("land_dairy"));
	EXPECT_FALSE(sign_says("OPENS AT LEVEL 4"));
}

TEST_F(Offers, AHelperFromTheMarketRaisesTheFarmLevelToo) {
	play_farm({ { "coop_b", 2 }, { "stall_egg2", 1 }, { "corn_feeder", 1 } });
	world()->levels["experience"] = FarmData::xp_for_level(4) - world()->level_sum() - 1;
	world()->_update_progress();
	expect_text("1 MORE TO LEVEL 4");
	world()->add_helper("corn_feeder");
	expect_text("LEVEL 4! DAIRY FARM IS FOR SALE", 10);
	EXPECT_TRUE(world()->tile_of("land_dairy"));
	EXPECT_FALSE(sees("MORE TO LEVEL"));
}

TEST_F(Offers, LandThatStillNeedsABuildingIsNotAnnounced) {
	play_farm({ { "coop_b", 1 }, { "stall_egg2", 1 }, { "corn_feeder", 1 } });
	world()->levels["experience"] = FarmData::xp_for_level(4) - world()->level_sum() - 1;
	world()->_update_progress();
	world()->add_helper("corn_feeder");
	expect_text("LEVEL 4!", 10);
	EXPECT_FALSE(sees("DAIRY FARM") || sees("NEXT:"));
}

TEST_F(Offers, AnimalsFromAFriendRaiseTheFarmLevelTooButThoseThatComeBackAreNoNews) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 2 }, { "stall_egg2", 1 }, { "corn_feeder", 1 } });
	world()->levels["experience"] = FarmData::xp_for_level(4) - world()->level_sum() - 1;
	world()->_update_progress();
	world()->trade_give("a:egg", 1);
	expect_text("LEVEL 4! DAIRY FARM IS FOR SALE", 10);
	clear_toasts();
	world()->trade_take("a:egg", 1);
	EXPECT_EQ(world()->farm_level(), 3);
	world()->trade_give("a:egg", 1);
	EXPECT_EQ(world()->farm_level(), 4);
	wait(1);
	EXPECT_FALSE(sees("LEVEL 4!"));

	world()->levels.erase("experience");
	while (world()->farm_level() < 4)
		ASSERT_EQ(world()->trade_give("a:egg", 1), 1);
	world()->trade_take("a:egg", 1);
	world()->escrow_add(dictionary_of({ { "id", "x" }, { "side", "sell" }, { "kind", "a:egg" }, { "n", 1 }, { "price", 10 } }));
	EXPECT_EQ(world()->farm_level(), 3);
	play_again();
	EXPECT_EQ(world()->farm_level(), 4);
	expect_text("OPEN TRADES CANCELLED, ITEMS RETURNED", 10);
	EXPECT_FALSE(sees("LEVEL 4!"));
}

TEST_F(Offers, ATileNamesWhatTheNextLevelGives) {
	play();
	struct Case { const char *id; int level; const char *says; };
	constexpr Case kCases[] = {
		{ "coop_a", 0, "COOP" },
		{ "barn_a", 2, "COWS LV3" },
		{ "stall_egg", 1, "PRICES LV2" },
		{ "flour_mill", 2, "BIGGER INPUT LV3\nHELPER IS THE LIMIT" },
		{ "flour_mill", 3, "SPEED LV4" },
		{ "bread_factory", 1, "BAKERY LV2\nSPEED UP" },
		{ "egg_hauler", 1, "EGG HELPER +1" },
		{ "bread_factory_belt", 1, "TRUCK BELT" },
		{ "burger_joint_belt", 1, "FAST BELTS" },
		{ "food_depot", 1, "SUPPLY TRUCK" },
		{ "food_depot", 2, "SUPPLY LV2" },
		{ "worker_homes", 3, "MORE BEDS" },
		{ "worker_homes", 4, "COMFIER HOMES" },
		{ "canteen", 3, "BETTER FOOD" },
		{ "ahwa", 6, "MORE SEATS" },
		{ "ahwa", 7, "BETTER COFFEE" },
		{ "shoes", 1, "FAST SHOES LV2" },
	};
	for (const Case &row : kCases)
		EXPECT_EQ(text(world()->tile_text(entry(row.id), row.level)), row.says);
	raise("mill_feeder", read_array(entry("mill_feeder"), "costs").size());
	EXPECT_EQ(text(world()->tile_text(entry("flour_mill"), 2)), "BIGGER INPUT LV3");
}

TEST_F(Offers, ALevelIsAnnouncedUnlessItIsQuietOrNobodyWasHired) {
	play();
	frame_s = 0.1;
	struct Case { const char *id; int level; const char *news; };
	constexpr Case kCases[] = {
		{ "coop_a", 2, "MORE CHICKENS!" },
		{ "flour_mill", 2, "FASTER FLOUR MILL!" },
		{ "flour_mill", 3, "FLOUR MILL HOLDS MORE!" },
		{ "bread_factory", 1, "BAKERY FACTORY BUILT!" },
		{ "corn_workers", 1, "WORKERS HIRED!" },
		{ "burger_joint_belt", 2, "FASTER BELTS!" },
		{ "worker_homes", 5, "COMFIER HOMES!" },
		{ "wheat_workers", 1, nullptr },
		{ "wheat_harvester", 2, nullptr },
		{ "qahwagi", 1, nullptr },
	};
	for (const Case &row : kCases) {
		SCOPED_TRACE(row.id);
		clear_toasts();
		raise(row.id, row.level - 1);
		EXPECT_EQ(world()->hud->lane->get_child_count(), 0);
		raise(row.id, row.level, false);
		if (row.news)
			expect_text(row.news);
		else
			EXPECT_EQ(world()->hud->lane->get_child_count(), 0);
	}
}

struct Levels : RebuildTest {};

TEST_F(Levels, ACrewIsKnownByTheLevelsThatHiredItAndCarriesWhatItsFactoryHolds) {
	play();
	raise("bread_factory", 9);
	raise("bread_factory_crew", 2);
	world()->_tune_stations();
	std::set<std::string> crew;
	std::map<std::string, int> loads;
	for (const Hauler *hauler : find_all<Hauler>()) {
		crew.insert(text(hauler->staff_id));
		loads[text(hauler->target)] = hauler->stack->capacity;
	}
	EXPECT_EQ(crew, (std::set<std::string>{ "bread_factory_crew#1", "bread_factory_crew#1l", "bread_factory_crew#2", "bread_factory_crew#2l" }));
	EXPECT_EQ(loads["bread_factory"] - loads["dock_bread_factory"], 16);
	EXPECT_DOUBLE_EQ(read_number(SellCounter::price_mults(), "bread"), 1.02);
	EXPECT_DOUBLE_EQ(read_number(SellCounter::price_mults(), "egg"), 1);
}

TEST_F(Levels, AHelperFromTheMarketCarriesAsMuchAsHisMatesAtOnce) {
	play_farm({ { "coop_a", 1 }, { "corn_feeder", 1 } });
	world()->add_helper("corn_feeder");
	const std::vector<Hauler *> feeders = find_all<Hauler>();
	ASSERT_EQ(feeders.size(), 2u);
	EXPECT_EQ(feeders[1]->stack->capacity, feeders[0]->stack->capacity);
}

TEST_F(Levels, BeltsTakeADepotsGoodsThroughItsFactory) {
	play();
	frame_s = 0.05;
	raise("bread_factory", 1);
	raise("food_depot", 2);
	raise("bread_factory_belt", 3);
	const std::vector<Conveyor *> belts = find_all<Conveyor>();
	ASSERT_EQ(belts.size(), 2u);
	EXPECT_FLOAT_EQ(belts[1]->speed, 3.6f);
	EXPECT_TRUE(wait_until([&] { return belts[1]->dst->pile->count_kind("bread") > 0; }, 180));
}

TEST_F(Levels, APantrySendsAVanToAMachineThatIsBuiltAfterIt) {
	play();
	const Array catalog = FarmData::catalog();
	Dictionary pantry;
	for (int i = 0; i < catalog.size() && pantry.is_empty(); i++)
		if (read_text(catalog[i], "kind") == "pantry")
			pantry = catalog[i];
	raise(pantry["id"], 2);
	EXPECT_FALSE(find<SupplyVan>());
	const String machine = read_dictionary(pantry, "machines").keys()[0];
	raise(machine, 1);
	ASSERT_TRUE(find<SupplyVan>());
	EXPECT_EQ(find<SupplyVan>()->level, 2);
	EXPECT_EQ(find<SupplyVan>()->pile, world()->station<Machine>(machine)->input);
}

TEST_F(Levels, LevelsMakeMoreRoomEvenIfAVanBringsGoods) {
	play();
	raise("diner_pantry", 5);
	for (const char *id : { "bread_factory", "cookie_factory", "steak_rest", "burger_joint", "juice_plant", "diner_kitchen", "diner_bakery" }) {
		int room = 0;
		for (int level = 1; level <= 9; level += 2) {
			raise(id, level);
			const Dictionary accepts = world()->station<Machine>(id)->in_zone->accepts;
			const int before = std::exchange(room, 0);
			for (int i = 0; i < accepts.size(); i++)
				room += int(accepts.values()[i]);
			EXPECT_GT(room, before) << id << " at level " << level;
		}
	}
}

struct Annexes : RebuildTest {};

TEST_F(Annexes, OneThatIsNoLongerNeededIsWithdrawnAndItsMoneyComesBack) {
	play({ "--money=0" });
	raise("worker_homes", 1);
	raise("land_dairy", 1);
	const Array site = world()->free_slot("eggs");
	ASSERT_FALSE(site.is_empty());
	world()->register_extra(dictionary_of({ { "type", "homes" }, { "n", 3 }, { "region", site[0] }, { "slot", site[1] }, { "k", 1 } }));
	world()->_refresh_tiles();
	EXPECT_EQ(text(world()->unbuilt_annex("homes")), "x_homes_3");
	EXPECT_EQ(text(world()->cheapest_upgrade("homes")), "worker_homes");
	world()->tile_of("x_homes_3")->paid = 100;
	world()->_save();
	world()->tile_of("x_homes_3")->paid = 150;

	world()->check_annexes();
	EXPECT_FALSE(world()->tile_of("x_homes_3"));
	EXPECT_TRUE(entry("x_homes_3").is_empty());
	play_again();
	EXPECT_EQ(world()->money, 150);
	EXPECT_TRUE(world()->extras.is_empty() && world()->paid.is_empty());
}

TEST_F(Annexes, OneThatIsNeededIsStillOnOfferAfterARestart) {
	play_farm({ { "land_dairy", 1 }, { "land_mill", 1 }, { "worker_homes", 1 }, { "canteen", 3 } });
	world()->schedule->lunch_peak = 500;
	world()->check_annexes();
	const String annex = world()->unbuilt_annex("canteen");
	ASSERT_FALSE(annex.is_empty());
	play_again();
	world()->check_annexes();
	EXPECT_EQ(text(world()->unbuilt_annex("canteen")), text(annex));
}

TEST_F(Annexes, BuiltOnesStayAndJoinTheSchedule) {
	play({ "--annex" });
	world()->check_annexes();
	EXPECT_TRUE(world()->extras.is_empty()) << "not before the first home";
	raise("land_dairy", 1);
	raise("land_mill", 1);
	raise("worker_homes", 1);
	raise("canteen", 3);
	EXPECT_EQ(text(world()->cheapest_upgrade("canteen")), "") << "it has all its tables";
	world()->check_annexes();
	play_again();
	world()->check_annexes();
	EXPECT_EQ(world()->schedule->extra_homes.count(), 1);
	EXPECT_EQ(world()->schedule->extra_canteens.count(), 1);
	EXPECT_EQ(text(world()->cheapest_upgrade("canteen")), "x_canteen_2");
}

} // namespace

} // namespace godot
