#include "game/management/raids_fixture.h"

#include "game/economy/missions.h"
#include "game/management/raiders.h"
#include "game/people/pet.h"
#include "game/stations/truck_depot.h"

namespace godot {

namespace {

struct Events : RaidsTest {
	void start_rush() {
		events()->rush_t = 0;
		wait(0.1);
	}
	Vector3 lay_egg() {
		events()->egg_t = 0;
		frame();
		return events()->golden_egg_pos();
	}
};

TEST_F(Events, ARushLastsTwentySecondsByDayAndEndsWithTheFarm) {
	quiet_farm({});
	start_rush();
	EXPECT_FALSE(CounterCore::rush) << "with one stall";

	quiet_farm({ { "coop_a", 1 } });
	start_rush();
	expect_text("RUSH HOUR!", 5);
	const float next = events()->rush_t;
	EXPECT_TRUE(next >= 100 && next <= 160) << next;
	wait(14);
	EXPECT_TRUE(CounterCore::rush);
	EXPECT_EQ(events()->rush_t, next);
	wait(6.1);
	EXPECT_FALSE(CounterCore::rush);

	start_rush();
	EXPECT_TRUE(CounterCore::rush);
	world()->sky->t = kMidnight;
	wait(0.3);
	EXPECT_FALSE(CounterCore::rush);
	events()->rush_t = 0;
	wait(21);
	EXPECT_FALSE(CounterCore::rush);
	EXPECT_NEAR(events()->rush_t, 28.6, 0.3) << "put off";

	world()->sky->t = kNoon;
	start_rush();
	EXPECT_TRUE(CounterCore::rush);
	quiet_farm({ { "coop_a", 1 } });
	EXPECT_FALSE(CounterCore::rush);
}

TEST_F(Events, AGoldenEggIsPickedUpOrGoesAfterAWhile) {
	quiet_farm({});
	EXPECT_FALSE(lay_egg().is_finite()) << "without a coop";

	quiet_farm({ { "coop_a", 1 } });
	const int eggs = world()->gold_eggs;
	ASSERT_TRUE(lay_egg().is_finite());
	EXPECT_GE(events()->egg_t, 140);
	wait(24.5);
	EXPECT_TRUE(events()->golden_egg_pos().is_finite());
	wait(1);
	EXPECT_FALSE(events()->golden_egg_pos().is_finite());
	events()->pick_golden_egg("");
	EXPECT_EQ(world()->gold_eggs, eggs);

	const Vector3 egg = lay_egg();
	put_farmer({ egg.x, 0, -2.5f });
	look_at(egg, "golden_egg");
	walk_to(egg + Vector3(0, 0, 0.9f));
	expect_text("+1 GOLDEN EGG!", 5);
	EXPECT_EQ(world()->gold_eggs, eggs + 1);
	EXPECT_FALSE(events()->golden_egg_pos().is_finite());
}

TEST_F(Events, ThePigFindsGoldenEggsTwiceAsOftenUnlessItIsAtHome) {
	quiet_farm({ { "coop_a", 1 } }, { { "pets", Array::make("pig") } });
	const int eggs = world()->gold_eggs;
	live_in<Pet>(world()->pet_nodes["pig"])->set_position({ 300, 0, 0 }); // with a farmer who works there
	lay_egg();
	EXPECT_LE(events()->egg_t, 120);
	expect_text("YOUR PIG FOUND A GOLDEN EGG!", 12);
	EXPECT_EQ(world()->gold_eggs, eggs + 1);

	world()->toggle_pet("pig");
	wait(0.3); // until it has turned for home
	lay_egg();
	EXPECT_GE(events()->egg_t, 140);
	wait(8);
	EXPECT_TRUE(events()->golden_egg_pos().is_finite());
}

TEST_F(Events, TheFoxWaitsAtAnEmptyTrayAndLeavesWithWhatThereIs) {
	quiet_farm({ { "coop_a", 2 } });
	events()->fox_t = 0;
	wait(0.2);
	EXPECT_FALSE(events()->fox_pos().is_finite()) << "before the second coop";

	PileCore *tray = stock("coop_a", 0);
	events()->_spawn_fox();
	wait(15);
	EXPECT_LT(ground_distance(events()->fox_pos(), house("coop_a")->zone->pos), 1.5f);
	Item::fill(tray, "egg", 2);
	expect_text("THE FOX GOT AWAY!", 8);
	EXPECT_EQ(tray->count(), 0);
	events()->chase_fox(""); // too late
	EXPECT_EQ(tray->count(), 0);

	wait(10); // until it has left
	events()->_spawn_fox();
	wait(50);
	EXPECT_TRUE(events()->fox_pos().is_finite());
	expect_text("THE FOX FOUND NOTHING AND LEFT", 30);
	EXPECT_FALSE(events()->fox_pos().is_finite());
}

TEST_F(Events, TheDogSavesTheEggsThatFitOnTheTray) {
	quiet_farm({ { "coop_a", 2 } }, { { "pets", Array::make("dog") }, { "pets_home", Array::make("dog") } });
	PileCore *tray = stock("coop_a", 6);
	events()->_spawn_fox();
	ASSERT_TRUE(wait_until([&] { return tray->count() == 3; }, 15));
	Item::fill(tray, "egg", tray->max_items - 4);
	live_in<Pet>(world()->pet_nodes["dog"])->set_position(events()->fox_pos());
	world()->pets_home.clear();
	expect_text("+$60  EGGS SAVED", 6);
	EXPECT_EQ(tray->count(), tray->max_items);
}

TEST_F(Events, AVipTruckComesByDayToAFactoryThatHasNoTruck) {
	quiet_farm({ { "coop_a", 1 }, { "land_mill", 1 }, { "flour_mill", 1 }, { "land_oil", 1 }, { "oil_press", 1 }, { "land_food", 1 }, { "bread_factory", 1 }, { "mayo_factory", 1 }, { "truck_mill", 1 }, { "truck", 1 } });
	ASSERT_EQ(world()->docks.size(), 2u);
	TruckDepot *bakery = world()->docks[0], *mayo = world()->docks[1];
	const auto next_try_s = [&] {
		events()->vip_t = 0;
		frame();
		return events()->vip_t;
	};
	mayo->set_t(kNever);
	ASSERT_TRUE(wait_until([&] { return bakery->state == TruckCore::WAIT; }, 15));

	world()->sky->t = kMidnight;
	EXPECT_EQ(next_try_s(), 30);
	world()->sky->t = kNoon;
	EXPECT_GE(next_try_s(), 150);
	EXPECT_EQ(next_try_s(), 10) << "no dock is left";
	events()->vip_t = kNever;
	expect_text("VIP TRUCK COMING TO MAYO!", 8);
	EXPECT_TRUE(wait_until([&] { return mayo->vip; }, 5));
	EXPECT_FALSE(bakery->vip || bakery->vip_next);
}

TEST_F(Events, NobodyComesToFrozenLandOrAsksForWhatItMakes) {
	quiet_farm({ { "coop_a", 3 }, { "land_dairy", 1 }, { "barn_a", 4 }, { "stall_milk", 1 }, { "truck", 1 }, { "land_mill", 1 }, { "land_food", 1 }, { "bread_factory", 1 }, { "mayo_factory", 1 } });
	stock("barn_a", 12);
	wolves()->_attack();
	for (FarmWolves::Wolf &wolf : wolves()->wolves)
		wolf.target = house("barn_a");
	for (const char *region : { "dairy", "food" })
		world()->mark_mortgaged(region, true);
	frame();
	for (const FarmWolves::Wolf &wolf : wolves()->wolves)
		EXPECT_EQ(wolf.target.get(), house("coop_a"));
	EXPECT_EQ(raiders::fullest_house(world(), [](const Producer *) { return true; }), house("coop_a"));
	EXPECT_FALSE(raiders::snatch(house("barn_a"), Vector3())) << "nor do those take more who were there before";
	security()->posts = { { 12, 60 } };
	security()->_spawn_thief();
	EXPECT_FALSE(security()->thief_at(0).is_finite()) << "all houses there are frozen";
	events()->vip_t = 0;
	frame();
	EXPECT_FALSE(world()->docks[0]->vip_next || world()->docks[1]->vip_next);

	EXPECT_EQ(text(world()->mixed_product("")), "");
	EXPECT_FALSE(world()->missions->goods_on_sale().has("milk") || world()->missions->has_trucks());
	for (int n = 0; n < 20; n++) {
		world()->first_depot->_new_order();
		EXPECT_FALSE(world()->first_depot->order.has("milk"));
	}
	EXPECT_EQ(world()->trade_give("a:milk", 2), 0);
	EXPECT_EQ(world()->trade_count("a:milk"), 0);
	EXPECT_EQ(house("barn_a")->level, 4);
	EXPECT_EQ(world()->trade_give("a:milk", 1, dictionary_of({ { "barn_a", 1 } })), 1);
	EXPECT_EQ(house("barn_a")->level, 5) << "where this cow had lived before";
	world()->mark_mortgaged("dairy", false);
	EXPECT_EQ(house("barn_a")->level, 7) << "now there is room for the two others";
	EXPECT_TRUE(world()->escrow.is_empty());
}

TEST_F(Events, OnAFriendsFarmTheyHappenButEarnNothing) {
	visit({ { "coop_a", 2 }, { "coop_b", 1 }, { "land_dairy", 1 }, { "land_mill", 1 }, { "land_food", 1 } });
	const int64_t money = world()->money, eggs = world()->gold_eggs;
	security()->t_next = wolves()->t_next = 0; // these stay away

	put_farmer(lay_egg());
	events()->fox_t = 0;
	expect_text("A FOX! CHASE IT!", 5);
	EXPECT_FALSE(events()->golden_egg_pos().is_finite());
	ASSERT_TRUE(wait_until([&] { return events()->fox_pos().z > -10; }, 10));
	put_farmer(events()->fox_pos());
	EXPECT_FALSE(wait_until([&] { return sees("GOLDEN EGG") || sees("FOX CHASED"); }, 6));
	EXPECT_EQ(marks_shown(), 0);
	EXPECT_EQ(world()->money, money);
	EXPECT_EQ(world()->gold_eggs, eggs);
	EXPECT_EQ(log().find("thief"), std::string::npos);
	EXPECT_EQ(log().find("WOLVES"), std::string::npos);
}

} // namespace

} // namespace godot
