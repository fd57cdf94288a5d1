// Achievements, missions, the album and the areas' checklists.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/economy/goals_fixture.h"

#include "game/stations/producer.h"
#include "game/stations/truck_depot.h"
#include "game/world/launch.h"

#include <algorithm>
#include <set>

namespace godot {

namespace {

struct Goals : GoalsTest {
	Array missions() const { return world()->missions->missions; }

	Words checklist(const String &region) const {
		Words lines;
		for (const RegionGoals::Item &item : world()->region_goals->items(region))
			lines.push_back(text(vformat("%s %d/%d", item.text, item.have, item.need)));
		return lines;
	}
	void raise(const String &id, int to) {
		while (world()->level_of(id) < to)
			world()->apply_level(FarmData::entry_by_id(id), world()->level_of(id) + 1, true);
	}
};

TEST_F(Goals, ACountThatPassesSeveralThresholdsPaysEachStarOnce) {
	play_saved();
	const int levels = world()->level_sum(), stars_before = stars();
	world()->mission_event("fox", "", 9);
	EXPECT_EQ(world()->money, 30 * levels + 150);
	expect_text(vformat("ACHIEVEMENT! FOXES CHASED AWAY: 1 +$%d", world()->money));

	world()->mission_event("fox", "", 31);
	EXPECT_EQ(world()->money, (30 * levels + 150) * (1 + 3 + 8));
	EXPECT_EQ(stars(), stars_before + 3);
	EXPECT_EQ(boosts_owned(), 1) << "the third star brings a boost";

	expect_kept_and_not_paid_again();
	world()->mission_event("fox", "", 1);
	world()->achievements->raise_to("fox", 2);
	EXPECT_EQ(world()->achievements->count_of("fox"), 41);
	EXPECT_EQ(times_logged("KESTOVA achievement fox"), 3);
}

TEST_F(Goals, TheirTextsShortenLargeNumbersAndShowNoFractions) {
	const struct { const char *track; int tier; const char *label; } tracks[] = {
		{ "sell", 1, "SELL 1000 GOODS" }, { "sell", 3, "SELL 10K GOODS" }, { "earn", 2, "EARN $100M" }, { "farm", 0, "BUILD 25% OF THE FARM" },
	};
	for (const auto &[track, tier, label] : tracks)
		EXPECT_EQ(text(Achievements::track_label(*Achievements::find_track(track), tier)), label);

	const std::pair<const char *, const char *> missions[] = {
		{ R"({ "type": "sell", "kind": "apple_juice", "goal": 40 })", "SELL 40 APPLE JUICE" },
		{ R"({ "type": "earn", "goal": 12500 })", "COLLECT $12.5K" },
		{ R"({ "type": "order", "goal": 1 })", "FINISH 1 TRUCK ORDER" },
		{ R"({ "type": "order", "goal": 2 })", "FINISH 2 TRUCK ORDERS" },
	};
	for (const auto &[record, line] : missions)
		EXPECT_EQ(text(Missions::text(JSON::parse_string(record))), line);
}

TEST_F(Goals, AMissionIsPaidOnceAndReplacedAMomentLater) {
	play_saved(R"({ "missions": [
		{ "type": "sell", "kind": "egg", "goal": 25, "have": 5, "reward": 70 },
		{ "type": "happy", "kind": "", "goal": 2, "have": 0, "reward": 40 },
		{ "type": "gold", "kind": "", "goal": 1, "have": 0, "reward": 90 } ] })");
	world()->mission_event("sell", "corn", 30);
	world()->mission_event("sell", "egg", 19);
	EXPECT_EQ(world()->money, 0);
	world()->mission_event("sell", "egg", 40);
	world()->mission_event("sell", "egg", 1);
	EXPECT_EQ(world()->money, 70);
	expect_text("MISSION DONE! +$70");
	tap("TASKS");
	expect_text("25/25");
	wait(1.3);
	EXPECT_FALSE(sees("25/25"));
	EXPECT_EQ(missions().size(), 3);

	world()->mission_event("happy", "of any kind", 2);
	EXPECT_EQ(world()->money, 110);
	expect_kept_and_not_paid_again(); // closed before the new one has come
	EXPECT_EQ(missions().size(), 3);
	EXPECT_EQ(text(Missions::text(missions()[0])), "FIND A GOLDEN EGG");
}

TEST_F(Goals, MissionsAskOnlyWhatTheFarmCanDoAndLandComesFirst) {
	play_saved();
	const double size = world()->level_sum() / 18.0 + 1;
	std::set<std::string> asked;
	for (int round = 0; round < 60; round++) {
		missions().clear();
		world()->missions->ensure();
		std::set<std::string> open;
		for (int i = 0; i < missions().size(); i++) {
			const Dictionary mission = missions()[i];
			open.insert(text(mission["type"]) + " " + text(mission["kind"]));
			if (read_text(mission, "type") != "sell")
				continue;
			EXPECT_NEAR(read_int(mission, "goal"), std::round(12 * size) + 4, 4);
			EXPECT_EQ(read_int(mission, "reward"), 30 * world()->level_sum() + 40);
		}
		EXPECT_EQ(open.size(), 3u) << "none twice";
		asked.merge(open);
	}
	EXPECT_EQ(asked, (std::set<std::string>{ "earn ", "gold ", "happy ", "sell corn", "sell egg", "upgrade " }));

	play_saved(R"({ "levels": { "coop_a": 20, "coop_b": 20, "stall_egg": 1, "stall_egg2": 1 } })");
	const UnlockTile *land = world()->tile_of("land_dairy");
	ASSERT_TRUE(land);
	world()->money = land->price / 3 - 1;
	EXPECT_FALSE(world()->missions->land_ready());
	world()->money += 2;
	missions().clear();
	world()->missions->ensure();
	for (int i = 0; i < 3; i++)
		EXPECT_EQ(Missions::text(missions()[i]) == "BUY NEW LAND", i == 0) << i;
}

TEST_F(Goals, NothingIsAskedThatOnlyFrozenLandCouldDoAndWhatIsHalfDoneWaits) {
	play_saved(R"({ "levels": { "coop_a": 4, "land_dairy": 1, "barn_a": 1, "stall_milk": 1, "truck": 1 }, "missions": [
		{ "type": "sell", "kind": "milk", "goal": 25, "have": 5, "reward": 70 },
		{ "type": "sell", "kind": "hay", "goal": 25, "have": 0, "reward": 80 },
		{ "type": "order", "kind": "", "goal": 2, "have": 1, "reward": 40 } ] })");
	const auto lines = [](const Array &records) {
		Words texts;
		for (int i = 0; i < records.size(); i++)
			texts.push_back(text(Missions::text(records[i])));
		return texts;
	};
	const auto asked = [&] {
		std::set<std::string> types;
		for (int round = 0; round < 30; round++) {
			missions().clear();
			world()->missions->ensure();
			world()->daily->make_tasks();
			EXPECT_EQ(missions().size() + world()->daily->tasks.size(), 6);
			for (const Array &list : { missions(), world()->daily->tasks })
				for (int i = 0; i < list.size(); i++)
					types.insert(text(read_text(list[i], "type") + " " + read_text(list[i], "kind")));
		}
		return types;
	};
	world()->daily->make_tasks();
	world()->daily->tasks = missions().duplicate(true);
	const Words before = lines(missions());
	world()->mark_mortgaged("dairy", true);
	for (const Array &list : { missions(), world()->daily->tasks }) {
		const Words now = lines(list);
		ASSERT_EQ(now.size(), 3u);
		EXPECT_TRUE(now[0] == before[0] && now[1] == before[2]);
		EXPECT_NE(now[2], before[1]) << "nobody had begun with that";
	}
	EXPECT_EQ(asked(), (std::set<std::string>{ "earn ", "gold ", "happy ", "sell corn", "sell egg", "upgrade " }));

	world()->mark_mortgaged("eggs", true); // as if everything had been moved to the pledge
	EXPECT_EQ(asked(), (std::set<std::string>{ "earn ", "gold ", "happy ", "upgrade " }));
	world()->first_depot->arrive();
	EXPECT_EQ(world()->first_depot->state, TruckCore::AWAY) << "with nothing to ask for";
}

TEST_F(Goals, AnAlmostFinishedFarmIsAskedForNoMoreUpgradesThanAreLeft) {
	play({ "--maxfarm" });
	world()->levels["coop_a"] = world()->max_level("coop_a") - 2;
	world()->_refresh_tiles();
	EXPECT_TRUE(world()->missions->has_upgrades(2));
	EXPECT_FALSE(world()->missions->has_upgrades(3));
	EXPECT_TRUE(world()->missions->can_be_done(JSON::parse_string(R"({ "type": "upgrade", "goal": 6, "have": 4 })")));
	EXPECT_FALSE(world()->missions->can_be_done(JSON::parse_string(R"({ "type": "upgrade", "goal": 6, "have": 3 })")));
}

TEST_F(Goals, NoUpgradesAreAskedWhileOnlyAHigherFarmLevelOpensMore) {
	play_saved();
	while (!world()->tiles.is_empty()) {
		const Array ids = world()->tiles.keys();
		for (int i = 0; i < ids.size(); i++)
			raise(ids[i], world()->max_level(ids[i]));
		world()->_refresh_tiles();
	}
	ASSERT_TRUE(world()->land_to_come());
	EXPECT_FALSE(world()->missions->has_upgrades(1));
	EXPECT_FALSE(world()->missions->can_be_done(JSON::parse_string(R"({ "type": "upgrade", "goal": 3, "have": 0 })")));
	EXPECT_TRUE(world()->missions->can_be_done(JSON::parse_string(R"({ "type": "upgrade", "goal": 3, "have": 1 })"))) << "it waits";
}

TEST_F(Goals, NothingCountsOrPaysOnAFriendsFarm) {
	play({ "--maxfarm" });
	world()->save_now();
	world()->close();
	World::visited_peer = 7;
	launch.test_visit = true;
	world()->emit_signal("go_reload");
	wait_for_farm();
	ASSERT_TRUE(world()->visiting);

	const auto progress = [this] {
		return text(JSON::stringify(Array::make(world()->money, missions(), world()->achievements->to_dict(), world()->album->to_save(), world()->region_goals->to_save(), gifts()->waiting)));
	};
	const std::string before = progress();
	for (const char *type : { "sell", "happy", "earn", "upgrade", "gold", "fox" })
		world()->mission_event(type, "egg", 1000000);
	world()->docks[0]->vip = true;
	for (int i = 0; i < 20; i++) {
		world()->order_done(world()->docks[0], 1, 100);
		world()->note_mood(1, "stall");
	}
	wait(5);
	EXPECT_EQ(progress(), before);
	EXPECT_TRUE(hud()->panel_closed());
}

TEST_F(Goals, ANewAlbumTakesWhatIsThereInSilence) {
	play({ "--maxfarm" });
	wait(4);
	EXPECT_TRUE(world()->album->is_page_done(0));
	EXPECT_EQ(world()->album->page_found(3), std::ranges::count_if(Producer::kinds(), [](const auto &kind) { return kind.animal; })) << "every animal, and no pet";
	EXPECT_EQ(world()->album->found.size(), world()->album->found_count()) << "each has its place on a page";
	EXPECT_EQ(times_logged("KESTOVA album page"), 0);
}

TEST_F(Goals, TheLastStickerOfAPagePaysItOnce) {
	play_saved(R"({ "pets": ["cat"], "pets_home": ["cat"], "gifts": { "given": 4 },
		"album": { "f": { "grilled_fish": true, "grilled_chicken": true, "steak": true, "burger": true } } })");
	const int stars_before = stars();
	wait(1);
	for (const char *sticker : { "egg", "corn", "a_egg", "p_cat" })
		EXPECT_TRUE(world()->album->found.has(sticker)) << sticker;
	EXPECT_FALSE(world()->album->found.has("r_royal"));

	for (int sale = 0; sale < 2; sale++)
		world()->mission_event("sell", "breakfast", 1);
	EXPECT_EQ(world()->money, 40 * world()->level_sum() + 200);
	EXPECT_EQ(stars(), stars_before + 1);
	EXPECT_EQ(boxes(), Words{ "SILVER CHEST for ALBUM PAGE DONE" });
	expect_text("ALBUM PAGE DONE: DISHES", 20);
	expect_text("NEW ALBUM STICKER: ROYAL CHEST", 20); // that was the fifth box
	expect_kept_and_not_paid_again();
}

TEST_F(Goals, NewLandOpensWithAGiftAndItsChecklistPaysOnce) {
	play_saved(R"({ "levels": { "coop_a": 1, "land_dairy": 1 }, "ach": { "t": { "regions": 3, "sell": 3 } }, "daily": { "last": "2026-12-26" } })");
	RegionGoals *goals = world()->region_goals;
	EXPECT_EQ(text(goals->current()), "dairy") << "found open";
	missions().clear();

	raise("land_mill", 1);
	world()->emit_signal("land_cinematic_done", "mill");
	expect_text("FLOUR MILL IS OPEN!");
	EXPECT_EQ(world()->money, 40 * world()->level_sum() + 200);
	EXPECT_EQ(text(goals->current()), "mill") << "the newest comes first";
	expect_text("NEW AREA GOALS", 10);
	tap("TASKS");
	expect_text("FLOUR MILL");

	world()->daily->tasks.clear();
	world()->mission_event("sell", "milk", 59);
	world()->mission_event("sell", "egg", 9);
	EXPECT_EQ(checklist("dairy"), (Words{ "BUILD 5 BUILDINGS 2/5", "SELL 60 MILK 59/60", "A BUILDING AT LV5 0/5" }));
	open_goals("AREA");
	shot("checklists");
	ASSERT_TRUE(sees("FLOUR MILL") && sees("DAIRY FARM"));
	EXPECT_LT(find_text("FLOUR MILL")->get_global_position().y, find_text("DAIRY FARM")->get_global_position().y);

	raise("barn_a", 5);
	raise("barn_b", 1);
	raise("stall_milk", 1);
	wait(2.1);
	const int64_t money = world()->money;
	const int stars_before = stars();
	gifts()->waiting.clear();
	world()->mission_event("sell", "milk", 1);
	const int64_t writes = Save::instance->writes;
	world()->region_goals->_process(60);
	wait(1.1);
	EXPECT_EQ(Save::instance->writes, writes + 1) << "the list and its chest share a save";
	EXPECT_TRUE(read_flag(read_dictionary(read_dictionary(Save::instance->farm, "rgoals"), "dairy"), "done"));
	expect_text("DAIRY FARM CHECKLIST DONE!", 10);
	EXPECT_EQ(world()->money, money + 50 * world()->level_sum() + 300);
	EXPECT_EQ(stars(), stars_before + 1);
	EXPECT_EQ(boxes(), Words{ "GOLDEN CHEST for AREA CHECKLIST DONE" });
	EXPECT_FALSE(sees("SELL 60 MILK"));
	expect_kept_and_not_paid_again();
	EXPECT_EQ(text(world()->region_goals->current()), "mill");
}

TEST_F(Goals, AnOpeningThatWasCutShortComesWithTheNextStart) {
	play_saved(R"({ "levels": { "coop_a": 1, "land_dairy": 1 }, "rgoals": {}, "daily": { "last": "2026-12-26" } })");
	expect_text("DAIRY FARM IS OPEN!", 5);
	EXPECT_EQ(world()->money, 40 * world()->level_sum() + 200);
	expect_kept_and_not_paid_again();
}

TEST_F(Goals, LandThatTheBankHadTakenOpensAgainEvenAfterARestart) {
	play_saved(R"({ "levels": { "coop_a": 1 }, "rgoals": { "dairy": { "at": 1700000000, "sold": 7 } }, "daily": { "last": "2026-12-26" } })");
	raise("land_dairy", 1); // and the player leaves during the camera's flight
	play_again();
	expect_text("DAIRY FARM IS OPEN!", 5);
	EXPECT_EQ(world()->money, 40 * world()->level_sum() + 200);
	EXPECT_EQ(checklist("dairy")[1], "SELL 60 MILK 7/60");
	expect_kept_and_not_paid_again();
}

TEST_F(Goals, TheBankTakesTheChecklistWithTheLand) {
	play_saved(R"({ "levels": { "coop_a": 1, "land_dairy": 1, "land_mill": 1 }, "daily": { "last": "2026-12-26" } })");
	ASSERT_EQ(text(world()->region_goals->current()), "mill");
	world()->foreclose("mill");
	wait_for_farm();
	EXPECT_EQ(text(world()->region_goals->current()), "dairy");
	open_goals("AREA");
	EXPECT_TRUE(sees("DAIRY FARM"));
	EXPECT_FALSE(sees("FLOUR MILL"));
}

TEST_F(Goals, LandForOwnBuildingsHasNoChecklist) {
	play_saved(R"({ "levels": { "coop_a": 1, "land_dairy": 1, "land_ext1": 1, "land_ext2": 1 }, "daily": { "last": "2026-12-26" } })");
	ASSERT_TRUE(world()->open_regions.has("ext2"));
	EXPECT_EQ(text(world()->region_goals->current()), "dairy");
	world()->emit_signal("land_cinematic_done", "ext2");
	expect_text("IS OPEN!");
	EXPECT_FALSE(wait_until([this] { return sees("NEW AREA GOALS"); }, 6));
	open_goals("AREA");
	EXPECT_TRUE(sees("DAIRY FARM"));
	EXPECT_FALSE(sees("0 / 0"));
}

// The bank or a move may have taken what they need.
TEST_F(Goals, TasksThatCannotBeDoneAreReplacedWhenTheFarmLoads) {
	play_saved(R"({ "levels": { "coop_a": 4, "stall_egg": 1 },
		"missions": [{ "type": "sell", "kind": "milk", "goal": 30, "have": 5, "reward": 9 }, { "type": "sell", "kind": "egg", "goal": 30, "have": 5, "reward": 9 }, { "type": "order", "goal": 2, "have": 0, "reward": 9 }],
		"daily": { "last": "2026-12-26", "tday": "2026-12-26", "tasks": [{ "type": "sell", "kind": "milk", "goal": 30, "have": 5, "reward": 9 }, { "type": "happy", "goal": 30, "have": 5, "reward": 9 }, { "type": "order", "goal": 2, "done": true }] } })");
	const auto kinds_of = [](const Array &tasks) {
		std::multiset<std::string> kinds;
		for (int i = 0; i < tasks.size(); i++)
			kinds.insert(text(read_text(tasks[i], "type") + read_text(tasks[i], "kind")));
		return kinds;
	};
	for (const Array &tasks : { missions(), world()->daily->tasks }) {
		EXPECT_EQ(tasks.size(), 3);
		EXPECT_EQ(kinds_of(tasks).count("sellmilk"), 0);
	}
	EXPECT_EQ(read_int(missions()[0], "have"), 5) << "the eggs";
	EXPECT_EQ(kinds_of(missions()).count("order"), 0);
	EXPECT_EQ(kinds_of(world()->daily->tasks).count("order"), 1) << "it is done";
	EXPECT_EQ(read_int(world()->daily->tasks[0], "have"), 5);
}

TEST_F(Goals, AFinishedFarmCanReachEveryStarAndFinishEveryChecklist) {
	play({ "--maxfarm" });
	EXPECT_EQ(3 * int(world()->docks.size()), Achievements::find_track("stars")->goal(2));
	const Array sold = world()->missions->goods_on_sale();
	for (int round = 0; round < 40; round++) {
		missions().clear();
		world()->missions->ensure();
		for (int i = 0; i < missions().size(); i++)
			EXPECT_NE(text(read_text(missions()[i], "type")), "upgrade") << "there is nothing left to buy";
	}
	for (const RegionGoals::Checklist &list : world()->region_goals->state) {
		SCOPED_TRACE(text(list.region));
		for (const RegionGoals::Item &item : world()->region_goals->items(list.region)) {
			if (item.text.begins_with("SELL"))
				EXPECT_TRUE(sold.has(RegionGoals::product_of(list.region)));
			else if (item.text.begins_with("FINISH"))
				EXPECT_TRUE(std::ranges::any_of(world()->docks, [&](TruckDepot *dock) { return RegionGoals::region_at_x(dock->get_global_position().x) == list.region; }));
			else
				EXPECT_TRUE(item.met()) << text(item.text);
		}
	}
}

TEST_F(Goals, NothingIsAskedThatLacksAnIngredient) {
	play_saved(R"({ "levels": { "coop_a": 1, "land_mill": 1, "flour_mill": 1, "land_food": 1, "bread_factory": 1, "stall_bread": 1 } })");
	TruckDepot *dock = world()->docks[0];
	for (bool frozen : { false, true }) {
		world()->mark_mortgaged("mill", frozen);
		dock->_new_order();
		EXPECT_EQ(dock->order.has("bread"), !frozen);
		EXPECT_EQ(world()->missions->goods_on_sale().has("bread"), !frozen);
		EXPECT_EQ(world()->missions->has_trucks(), !frozen);
	}
	world()->apply_level(Entry::of("food_depot"), 1, true);
	world()->apply_level(Entry::of("bread_factory_belt"), 1, true);
	EXPECT_FALSE(world()->can_make("bread"));
	world()->apply_level(Entry::of("food_depot"), 2, true);
	EXPECT_TRUE(world()->can_make("bread")) << "a van brings flour";
}

TEST_F(Goals, TasksAskForLittleFeed) {
	const char *hay = R"([{ "type": "sell", "kind": "hay", "goal": 304, "have": 120, "reward": 70 }])";
	play_saved(vformat(R"({ "levels": { "coop_a": 4, "land_dairy": 1, "barn_a": 1 }, "earn_rate": 1000, "missions": %s, "daily": { "tday": "2026-12-26", "tasks": %s } })", hay, hay).utf8().get_data());
	for (const Array &tasks : { missions(), world()->daily->tasks }) {
		EXPECT_EQ(text(Missions::text(tasks[0])), "SELL 20 CATTLE FEED") << "from before";
		EXPECT_EQ(read_int(tasks[0], "have"), 19) << "the next one ends it";
	}
	std::set<std::string> asked;
	for (int round = 0; round < 60; round++) {
		missions().clear();
		world()->missions->ensure();
		world()->daily->make_tasks();
		for (const Array &tasks : { missions(), world()->daily->tasks })
			for (int i = 0; i < tasks.size(); i++)
				if (const String kind = read_text(tasks[i], "kind"); !kind.is_empty()) {
					asked.insert(text(kind));
					EXPECT_EQ(read_int(tasks[i], "goal") <= 20, kind != "egg") << text(kind);
				}
	}
	EXPECT_EQ(asked, (std::set<std::string>{ "corn", "egg", "hay" }));
}

TEST_F(Goals, AMovedBuildingCountsForTheLandThatItWasBuiltFor) {
	play_saved(R"({ "levels": { "land_dairy": 1, "barn_a": 5, "land_ext1": 1 }, "moves": { "barn_a": ["ext1", 0] } })");
	ASSERT_EQ(text(Entry::of("barn_a").region()), "ext1");
	EXPECT_EQ(checklist("dairy").back(), "A BUILDING AT LV5 5/5");
	EXPECT_EQ(checklist("ext1"), Words());
}

TEST_F(Goals, ATrucksOrderCountsForTheAreaInWhichItsDockStands) {
	play_saved(R"({ "levels": { "land_mill": 1, "land_food": 1, "mayo_factory": 1 } })");
	ASSERT_EQ(world()->docks.size(), 1u);
	for (int order = 0; order < 2; order++)
		world()->order_done(world()->docks[0], 0.5f, 10);
	const Words food = checklist("food");
	EXPECT_EQ(std::ranges::count(food, "FINISH 3 TRUCK ORDERS 2/3"), 1);
	EXPECT_EQ(read_int(world()->region_goals->to_save()["mill"], "orders", -1), 0);
}

TEST_F(Goals, ADamagedRecordCostsNoMoreThanItself) {
	play_saved(R"({ "levels": { "coop_a": 4 }, "tips": 7,
		"ach": { "c": { "sell": 1e300, "fox": "many" }, "t": { "sell": 99, "earn": -5, "nonsense": 3 }, "b": -1e300 },
		"missions": [{ "type": "happy", "goal": 1e300, "have": -1e300, "reward": 10 }],
		"daily": { "i": 99, "last": "2026-99-x", "streak": 1e300, "tday": "2026-12-26", "tasks": [3, { "type": "happy", "goal": "x", "reward": -1e300 }] },
		"gifts": { "play_t": -1e300, "farm_dec": -1e300, "mood_best": -1e300, "last_at": 1e300, "waiting": [1, { "n": -7, "theme": "nonsense", "mul": "x" }, { "n": 9 }] },
		"album": { "f": 3, "p": [] }, "rgoals": { "dairy": 5, "nowhere": { "sold": 1e300, "at": "x" } } })");
	world()->mission_event("happy", "", 1);
	world()->mission_event("sell", "egg", INT64_MAX);
	EXPECT_NE(text(world()->daily->claim()), "");
	for (const char *tab : { "STARS", "DAILY", "AREA", "ALBUM" }) {
		hud()->show_goals_tab(tab);
		wait(1);
	}
	while (!gifts()->waiting.is_empty()) {
		hud()->_show_gifts();
		wait(0.5);
		EXPECT_GT(read_int(gifts()->open(), "gold"), 0);
	}
	EXPECT_GT(world()->money, 0);
	EXPECT_EQ(world()->daily->streak, 1);
	EXPECT_LE(gifts()->seconds_to_next(), 1200);
	EXPECT_EQ(world()->achievements->tier_of("sell"), 3);
}

TEST_F(Goals, NoSavedNumberTurnsARewardIntoADebt) {
	play_saved(R"({ "levels": { "coop_a": 4 }, "money": 5, "earn_rate": 1e300, "earn_slow": 1e300, "gifts": { "clock": 1e300, "last_at": 1e300 },
		"missions": [{ "type": "happy", "goal": 1, "have": 0, "reward": 1e300 }, { "type": "gold", "goal": 1, "have": 0, "reward": -1e300 }],
		"daily": { "i": 6, "last": "2147483648-2147483648-1" } })");
	int64_t money = world()->money;
	const auto expect_richer = [&](const char *by) {
		EXPECT_GT(world()->money, money) << by;
		EXPECT_LT(world()->money, FarmData::kMostMoney / 100) << by;
		money = world()->money;
	};
	world()->mission_event("gold", "", 1);
	EXPECT_EQ(world()->money, money);
	world()->mission_event("happy", "", 1);
	expect_richer("a mission");
	world()->mission_event("fox", "", 40);
	expect_richer("stars");

	gifts()->_process(1200);
	EXPECT_EQ(gifts()->waiting.size(), 1) << "the clock of the boxes still runs";
	gifts()->open();
	expect_richer("a box");
	world()->daily->claim();
	expect_richer("the ladder");
}

} // namespace

} // namespace godot
