#include "game/world/world_fixture.h"

#include "cores/farm_fields.h"
#include "game/data/farm_data.h"
#include "game/economy/boosts.h"
#include "game/hud/hud.h"
#include "game/screens/cinematic.h"
#include "game/sky/farm_sky.h"
#include "game/stations/truck_depot.h"
#include "game/world/decor.h"
#include "support/fn_callable.h"

#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

struct Money : WorldTest {
	void run_boost(const char *kind, bool on) {
		Dictionary saved = world()->boosts->to_save();
		read_dictionary(saved, "active")[kind] = on ? 600.0 : 0.0;
		world()->boosts->load_from(saved);
		world()->apply_bonuses();
	}
	void put_away(double away_s) { // the phone, which keeps the game in memory
		root->propagate_notification(Node::NOTIFICATION_APPLICATION_PAUSED);
		set_clock(Time::get_singleton()->get_unix_time_from_system() + away_s);
		root->propagate_notification(Node::NOTIFICATION_APPLICATION_RESUMED);
	}
};

TEST_F(Money, CashIsPickedUpWithinReachAndCountsInFullHoweverMuchItIs) {
	play();
	CashTile *tile = till("stall_corn");
	lay_cash(tile, 2000000000, 2000000000);
	put_farmer(tile->get_position() + Vector3(3, 0, 0));
	wait(0.5);
	EXPECT_EQ(world()->money, 0);
	run_boost("magnet", true);
	run_boost("cash", true);
	frame();
	EXPECT_EQ(world()->money, 0) << "50 bills a second: none in the first frame";
	frame();
	EXPECT_EQ(world()->money, 4000000000);
	expect_text("CASH CASES!", 10);

	world()->cash_mult = 1.5f;
	lay_cash(tile, 5, 5);
	wait(0.1);
	EXPECT_EQ(world()->money, 4000000008);

	put_farmer(tile->get_position() + Vector3(6, 0, 0));
	lay_cash(tile, 5, 5);
	wait(0.2);
	EXPECT_EQ(world()->money, 4000000008);
	world()->money_magnet = true; // the two together reach farther
	wait(0.2);
	EXPECT_EQ(world()->money, 4000000016);
}

TEST_F(Money, CollectAllLosesNothingWhenThePlayerLeavesMeanwhile) {
	for (double leaves_after_s : { 0.0, 0.8, 3.0 }) {
		SCOPED_TRACE(leaves_after_s);
		play_farm({ { "coop_a", 1 }, { "stall_egg", 1 } }, { { "money", 10 } });
		put_farmer({ 5, 0, -3 });
		lay_cash(till("stall_corn"), 100, 2);
		lay_cash(till("stall_egg"), 60, 4);
		EXPECT_GT(world()->collect_all(), 2);
		EXPECT_EQ(world()->collect_all(), 0);
		wait(leaves_after_s);
		EXPECT_EQ(world()->money == 170, leaves_after_s > 2);
		play_again();
		EXPECT_EQ(world()->money, 170);
		EXPECT_EQ(till("stall_corn")->total() + till("stall_egg")->total(), 0);
	}
}

TEST_F(Money, GoldBarsAreNewsOnceAStart) {
	play();
	world()->gain(1000, farmer_at());
	expect_text("GOLD BARS!");
	world()->spend_quiet(500);
	world()->save_now();
	world()->emit_signal("go_reload"); // as after a visit
	wait_for_reload();
	world()->gain(500, farmer_at());
	wait(1);
	EXPECT_FALSE(sees("GOLD BARS!"));
}

TEST_F(Money, RewardsFollowTheIncomeBetweenAFloorAndACeiling) {
	play();
	const struct { double a_minute, slow_a_minute; int64_t reward; } cases[] = {
		{ 0, 0, 100 }, { 2, 2, 40 }, { 5, 5, 100 }, { 33.3, 0, 330 }, { 1e6, 10, 4000 }, { 1e9, 3e8, 4500000000 },
	};
	for (const auto &each : cases) {
		world()->earn_rate = each.a_minute / 60;
		world()->earn_slow = each.slow_a_minute / 60;
		EXPECT_EQ(world()->scaled_reward(100, 10), each.reward) << each.a_minute;
	}
}

TEST_F(Money, TheIncomeIsAveragedOnceAMinute) {
	frame_s = 0.1;
	play();
	run_boost("cash", true); // won't last, so it isn't counted
	lay_cash(till("stall_corn"), 600, 100);
	world()->collect_all();
	wait(60);
	EXPECT_NEAR(world()->earn_rate, 10, 0.05);
	EXPECT_NEAR(world()->income_per_min(), 600, 3);
	wait(60);
	EXPECT_NEAR(world()->earn_rate, 7, 0.05);
	EXPECT_NEAR(world()->earn_slow, 9.5, 0.05);
}

TEST_F(Money, TakingsAreIncomeWhenTheyAreEarnedHoweverLongTheyLie) {
	frame_s = 0.1;
	play();
	lay_cash(till("stall_corn"), 500, 100);
	till("stall_corn")->add_quiet(100, 10);
	wait(60);
	EXPECT_NEAR(world()->earn_rate, 10, 0.05);
	play_again();
	run_boost("cash", true);
	world()->collect_all();
	wait(60);
	EXPECT_EQ(world()->money, 1200);
	EXPECT_NEAR(world()->earn_rate, 7, 0.05);
}

TEST_F(Money, FastOrdersEarnAFactoryThreeStarsAndTheirBonus) {
	play_farm({ { "land_dairy", 1 }, { "truck", 1 }, { "land_food", 1 }, { "bread_factory", 1 } });
	TruckDepot *dock = world()->docks.front();
	std::string paid_at;
	for (int order = 1; order <= 20; order++) {
		const int64_t before = world()->money;
		world()->order_done(dock, 0.9f, 100);
		world()->order_done(world()->first_depot, 1, 100);
		world()->order_done(dock, 1, 100);
		if (world()->money != before)
			paid_at += std::to_string(order) + ":" + std::to_string(world()->money - before) + " ";
	}
	EXPECT_EQ(paid_at, "3:200 8:200 15:200 ");
	expect_text("BREAD 1 STAR! +$200", 10);
	play_again();
	EXPECT_EQ(world()->docks.front()->stars, 3);
}

TEST_F(Money, AFriendsTrucksAreNoNewsToAGuest) {
	const Dictionary farm = dictionary_of({ { "levels", dictionary_of({ { "land_dairy", 1 }, { "truck", 1 } }) }, { "lots", 2 } });
	play_stored(farm);
	const auto trade = [&] {
		TruckDepot *truck = world()->first_depot;
		truck->order["egg"] = 10;
		truck->on_full();
		truck->on_late();
		wait(0.2);
	};
	trade();
	EXPECT_TRUE(sees("+$") && sees("TRADER LEFT ANGRY!"));
	visit_stored(farm);
	trade();
	EXPECT_FALSE(sees("+$") || sees("TRADER LEFT ANGRY!"));
}

TEST_F(Money, OnlyTheLastThirtyMoodsCount) {
	play();
	for (int i = 0; i < 19; i++)
		world()->note_mood(0.4f, "stall");
	EXPECT_EQ(world()->mood_average(), -1);
	for (int i = 0; i < 27; i++)
		world()->note_mood(1, "stall");
	EXPECT_NEAR(world()->mood_average(), 0.94f, 0.001f);
	expect_text("HAPPY 94%");
}

TEST_F(Money, OutfitBoostsCharmAndSkyMultiplyAndCanBeTakenBack) {
	play_farm({}, { { "outfits", Array::make("strong") } });
	world()->add_tool("stack");
	world()->wear_outfit("strong");
	run_boost("bag", true);
	world()->apply_bonuses();
	EXPECT_EQ(stack()->capacity, 14 + 6 + 4 + 12);
	run_boost("bag", false);
	world()->wear_outfit("farmer");
	EXPECT_EQ(stack()->capacity, 20);

	world()->decor_charm = 50;
	world()->sky->from_dict(dictionary_of({ { "t", 400 }, { "season_t", 3.5 * FarmSky::kSeason_s } }));
	world()->sky->weather = FarmSky::Weather::RAIN;
	world()->sky->weather_left = 100;
	for (const char *boost : { "calm", "crowd", "crops" })
		run_boost(boost, true);
	frame();
	EXPECT_FLOAT_EQ(World::price_factor, 1.8f);
	EXPECT_FLOAT_EQ(CustomerBrain::patience, 3);
	EXPECT_FLOAT_EQ(CounterCore::spawn_mult, 1);
	EXPECT_FLOAT_EQ(FieldCore::weather_mult, 2.4f);
}

// --- While the game is closed

TEST_F(Money, TheFarmEarnsWhileThePlayerIsAway) {
	// clang-format off
	const struct { int coop; double rate, away_s; const char *option; int64_t paid; } cases[] = {
		{ 4, 2,      110,   "",           0          },
		{ 4, 2,      36000, "",           17280      },
		{ 6, 0,      0,     "--away=3600", 2052      }, // ten levels, with what is free
		{ 4, 2,      -9000, "",           0          }, // the clock was set back
		{ 0, 2,      3600,  "",           0          }, // too small a farm
		{ 4, 2,      3600,  "--calm",     0          },
		{ 4, 500000, 36000, "",           4320000000 },
		{ 4, 1e300,  36000, "",           8640000000000 }, // a damaged save
	};
	// clang-format on
	for (const auto &each : cases) {
		SCOPED_TRACE(each.paid);
		play_farm({ { "coop_a", each.coop } }, { { "earn_rate", each.rate } });
		play_again(*each.option ? Words{ each.option } : Words(), each.away_s);
		EXPECT_EQ(world()->money, each.paid);
		wait(1.2);
		EXPECT_EQ(sees("WELCOME BACK!"), each.paid > 0);
		if (each.paid > 0)
			tap("COLLECT");
		play_again();
		EXPECT_EQ(world()->money, each.paid) << "paid once, and kept";
	}
}

TEST_F(Money, TheFarmEarnsAsMuchWhileAPhoneKeepsTheGameInMemory) {
	play_farm({ { "coop_a", 4 } }, { { "earn_rate", 2 } });
	put_away(36000);
	put_away(0);
	EXPECT_EQ(world()->money, 17280);

	restart({ "--play" }, 3600);
	root->propagate_notification(Node::NOTIFICATION_APPLICATION_PAUSED);
	wait_for_farm();
	put_away(0);
	EXPECT_EQ(world()->money, 17280 + 2160) << "paid once, though the farm was built behind a question of the phone";

	visit_stored(saved().duplicate(true));
	put_away(36000);
	EXPECT_EQ(world()->money, 17280 + 2160) << "a friend's farm";
}

TEST_F(Money, OneCardTellsOfAllAbsencesWhileAnotherWasOpen) {
	play_farm({ { "coop_a", 4 } }, { { "earn_rate", 2 } });
	world()->hud->open_pause();
	put_away(3600);
	wait(3);
	put_away(7200);
	EXPECT_FALSE(sees("WELCOME BACK!"));
	tap("RESUME");
	expect_text("YOU WERE AWAY 3H 0M", 3);
	EXPECT_TRUE(sees("$6480"));
	wait(1); // it holds taps that were meant for what lay there
	shot("two_absences");
	tap("COLLECT");
	wait(3);
	EXPECT_FALSE(sees("WELCOME BACK!"));
	EXPECT_EQ(world()->money, 6480);
}

using Welcome = WorldTest;

TEST_F(Welcome, WhatWaitsForACinematicAlsoWaitsForOneThatFollowsAtOnce) {
	play();
	Cinematic *film = world()->cinematic;
	int calls = 0;
	film->playing = true;
	world()->_after_cine(0.6f, fn(world(), [&] { calls++; }));
	film->emit_signal("finished");
	wait(1);
	film->playing = false;
	film->emit_signal("finished");
	wait(0.5);
	EXPECT_EQ(calls, 0);
	wait(1);
	EXPECT_EQ(calls, 1);
}

TEST_F(Welcome, ItsCardsWaitForAnOpenOne) {
	play();
	world()->hud->_show_boosts();
	world()->_victory();
	wait(2);
	EXPECT_TRUE(sees("BOOSTS"));
	world()->hud->close_panel();
	expect_text("YOU BUILT THE\nWHOLE FARM!", 1.5);
}

// --- The shop

struct Shop : WorldTest {
	// Returns the refusal of a purchase, or else what it cost
	std::string buy(const std::function<String()> &purchase) {
		const int64_t before = world()->money;
		const String refusal = purchase();
		EXPECT_EQ(read_int64(saved(), "money"), world()->money) << "saved at once";
		EXPECT_TRUE(refusal.is_empty() || world()->money == before);
		return refusal.is_empty() ? std::to_string(before - world()->money) : text(refusal);
	}
};
#define BUY(m_call) buy([&] { return world()->m_call; })

TEST_F(Shop, OutfitsPetsAndTheHorsesGearAreBoughtOnceAndKept) {
	play_farm({}, { { "money", 260000 } });
	EXPECT_EQ(BUY(buy_outfit("runner")), "2500");
	EXPECT_EQ(BUY(buy_outfit("runner")), "0");
	EXPECT_EQ(BUY(buy_outfit("king")), "NEEDS 18 STARS FROM GOALS");
	EXPECT_EQ(BUY(buy_outfit("bestie")), "PLAY WITH FRIENDS TO UNLOCK IT");
	EXPECT_EQ(BUY(buy_pet("horse")), "60000");
	frame();
	EXPECT_EQ(BUY(buy_cart()), "30000");
	EXPECT_EQ(BUY(buy_cart()), "HORSE TOO WEAK");
	EXPECT_EQ(BUY(upgrade_horse()), "40000");
	EXPECT_EQ(BUY(buy_cart()), "120000");
	EXPECT_EQ(BUY(buy_pet("dog")), "NOT ENOUGH MONEY");
	EXPECT_EQ(BUY(buy_outfit("chef")), "NOT ENOUGH MONEY");
	wait(1);
	EXPECT_EQ(stack()->total_cap(), 14 + 14 + 40);

	carry("egg", 15);
	play_again();
	EXPECT_FLOAT_EQ(world()->player->speed_factor, 1.08f);
	EXPECT_EQ(stack()->total_cap(), 68);
	EXPECT_EQ(text(world()->toggle_pet("horse")), "UNLOAD THE HORSE FIRST");
	stack()->take()->queue_free();
	carry("calf", 1); // walks on its own legs
	EXPECT_EQ(text(world()->toggle_pet("horse")), "");
	EXPECT_FALSE(world()->pet_active("horse"));
}

TEST_F(Shop, GoldenEggsAreWorthMoreByTheDozen) {
	play_farm({ { "coop_a", 6 } });
	ASSERT_EQ(world()->level_sum(), 10);
	for (const auto &[eggs, worth] : { std::pair(0, 0), { 1, 80 }, { 11, 1320 }, { 31, 4440 } })
		EXPECT_EQ(world()->gold_egg_value(eggs), worth);
	world()->add_gold(-3);
	EXPECT_EQ(world()->gold_eggs, 0);
}

TEST_F(Shop, DecorationsGetDearerAndFillTheLawnClearOfTheQueues) {
	play_farm({ { "coop_a", 1 }, { "stall_egg", 1 } }, { { "money", int64_t(1e12) } });
	put_farmer({ 3, 0, 3 });
	for (const char *price : { "400", "500", "630", "780", "980" })
		EXPECT_EQ(BUY(buy_decor("flowers")), price);
	EXPECT_EQ(Decor::place_of(world()->decor[0]), Vector2(2.5f, 9));
	EXPECT_EQ(BUY(buy_decor("friends")), "PLAY WITH FRIENDS TO UNLOCK IT");
	for (const char *id : { "fountain", "bench", "lamp", "statue" })
		EXPECT_EQ(text(world()->buy_decor(id)), "");
	wait(1.5);
	shot("decorations");
	String answer;
	for (int i = 0; i < 50 && answer.is_empty(); i++)
		answer = world()->buy_decor("gazebo");
	EXPECT_EQ(text(answer), "NO FREE LAND: DAIRY FARM OPENS WHEN COOP NO. 2 IN EGG FARM HAS LEVEL 2");
	for (int i = 0; i < world()->decor.size(); i++)
		EXPECT_GT(Decor::place_of(world()->decor[i]).x, -2.7f + 1.3f) << "the egg stall's customers leave there";

	const int64_t placed = world()->decor.size();
	const int charm = world()->charm();
	EXPECT_EQ(charm, std::min<int>(50, 18 + 10 * world()->decor_count("gazebo")));
	EXPECT_EQ(text(Decor::gain("gazebo", 38)), "+10 CHARM");
	EXPECT_EQ(text(Decor::gain("gazebo", 48)), "+2 CHARM");
	EXPECT_EQ(text(Decor::gain("gazebo", 50)), "CHARM MAX");
	play_again();
	EXPECT_EQ(world()->decor.size(), placed);
	EXPECT_EQ(world()->charm(), charm);
}

TEST_F(Shop, WithoutRoomItSaysHowTheNextLandOpens) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 2 }, { "stall_egg2", 1 } });
	EXPECT_EQ(text(world()->no_free_land(false)), "NO FREE LAND: DAIRY FARM OPENS AT LEVEL 4");
	world()->levels["land_dairy"] = world()->levels["barn_b"] = 1;
	EXPECT_EQ(text(world()->no_free_land(false)), "NO FREE LAND: FLOUR MILL OPENS AFTER MILK STALL LEVEL 2");
	const Array catalog = FarmData::catalog();
	for (int i = 0; i < catalog.size(); i++)
		world()->levels[read_text(catalog[i], "id")] = 1;
	EXPECT_EQ(text(world()->no_free_land(false)), "NO FREE LAND: THE WHOLE FARM IS BUILT");
}

TEST_F(Shop, WithoutRoomTheFarmerIsTakenToTheLandThatIsForSale) {
	play_farm({ { "coop_a", 20 }, { "coop_b", 20 }, { "stall_egg2", 1 } }, { { "money", 500 } });
	EXPECT_EQ(text(world()->no_free_land(true)), "NO FREE LAND: BUY DAIRY FARM FOR $700");
	wait(2);
	EXPECT_FALSE(sees("NO FREE LAND")) << "whoever asked shows the reply";
	EXPECT_TRUE(farmer_at().is_equal_approx({ -10.5f, 0, 0 }));
	EXPECT_EQ(world()->money, 500) << "the big stack's tile reaches as far";
	walk_to(world()->tile_of("land_dairy")->get_position());
	wait(2);
	EXPECT_EQ(world()->tile_of("land_dairy")->paid, 500);
}

} // namespace

} // namespace godot
