// Boosts, outfits, pets and decorations, and the two buttons at the foot of the screen

#include "game/economy/boosts.h"
#include "game/management/farm_advisor.h"
#include "panel_play.h"

namespace godot {
namespace {

struct ShopPlay : PanelPlay {
	Boosts *boosts() const { return world()->boosts; }
	bool suggests(const String &what) {
		return wait_until([&] { return can_tap(hud()->next_button) && hud()->next_button->get_text().contains(what); }, 1.7);
	}
};

TEST_F(ShopPlay, ABoostIsBoughtFiredAndRunsOutInPlayTimeOnly) {
	play_dairy(0);
	open("BOOST");
	EXPECT_EQ(row_offers("TURBO SHOES", 1), "(USE)");
	tap_row("TURBO SHOES");
	expect_text("NOT ENOUGH MONEY");
	world()->money = 3 * boosts()->price("turbo");
	for (int i = 0; i < 3; i++)
		tap_row("TURBO SHOES");
	EXPECT_EQ(world()->money, 0);
	tap_row("WALK 50% FASTER, 3 MIN\nYOU HAVE 3", 1);
	EXPECT_TRUE(hud()->panel_closed());
	EXPECT_EQ(world()->player->speed_factor, 1.5f);
	open("BOOST");
	tap_row("YOU HAVE 2   RUNNING NOW", 1);
	expect_text("TURBO SHOES 5:5");

	play_again({ "--calm" }, 3600);
	EXPECT_EQ(boosts()->owned("turbo"), 1);
	EXPECT_NEAR(boosts()->seconds_left("turbo"), 357, 3);
	EXPECT_EQ(world()->player->speed_factor, 1.5f);

	boosts()->_process(boosts()->seconds_left("turbo") - 0.4);
	EXPECT_EQ(text(boosts()->hud_line()[0]), "TURBO SHOES 0:01");
	expect_text("TURBO SHOES ENDED");
	EXPECT_EQ(world()->player->speed_factor, 1);
	wait(0.3);
	EXPECT_FALSE(sees("TURBO SHOES 0:")) << "its line has gone, too";
}

TEST_F(ShopPlay, ManyBoostsShareFourLinesAndUnknownOnesDoNotRun) {
	play();
	world()->levels = dictionary_of({ { "coop_a", 21 } });
	EXPECT_EQ(boosts()->price("turbo"), 680);
	const Dictionary running = dictionary_of({ { "tips", 61.0 }, { "rocket", 9.0 }, { "cash", 0.1 }, { "bag", 0.1 }, { "calm", 5 }, { "crops", 5 }, { "staff", "long" } });
	boosts()->load_from(dictionary_of({ { "inv", dictionary_of({ { "rocket", 2.0 } }) }, { "active", running } }));
	EXPECT_EQ(boosts()->hud_line(), Array::make("BIG TIPS 1:01", "DOUBLE CASH 0:01", "BIG BAG 0:01", "+2 MORE BOOSTS"));
	EXPECT_FALSE(boosts()->fire("rocket") || boosts()->buy("rocket"));
	EXPECT_EQ(read_int(read_dictionary(boosts()->to_save(), "inv"), "rocket"), 2);
	frame(0.1);
	frame(0.1);
	EXPECT_EQ(boosts()->active_kinds(), Array::make("tips", "calm", "crops"));
}

TEST_F(ShopPlay, OutfitsAreBoughtEarnedAndWorn) {
	play_dairy(3000);
	open("STYLE");
	tap_row("RUNNER");
	EXPECT_EQ(row_offers("RUNNER"), "(WEARING)");
	tap_row("STRONGMAN");
	expect_text("NOT ENOUGH MONEY", 10);
	EXPECT_EQ(row_offers("FARM KING"), "(18 STARS)");
	EXPECT_EQ(row_offers("TEAM CAPTAIN"), "(LOCKED)");
	world()->achievements->banked += 18;
	tap_row("NO BONUS");
	EXPECT_EQ(row_offers("RUNNER"), "WEAR");
	EXPECT_EQ(row_offers("FARM KING"), "GET FREE");
	tap_row("FARM KING");

	play_again();
	EXPECT_EQ(world()->money, 500);
	EXPECT_EQ(text(world()->outfit), "king");
	EXPECT_EQ(world()->outfits.size(), 3);
}

TEST_F(ShopPlay, APetIsBoughtAndTheHorseGetsItsCarts) {
	play_dairy(100'000'000);
	open("STYLE");
	choose_tab("PETS");
	EXPECT_FALSE(sees("HORSE STRENGTH"));
	tap_row("DOG");
	EXPECT_EQ(row_offers("DOG"), "HOME");
	tap_row("DOG");
	EXPECT_EQ(row_offers("RESTING AT HOME"), "CALL");
	tap_row("HORSE");
	EXPECT_TRUE(sees("BUY A CART TO CARRY MORE"));
	tap_row("x HORSE LV1");
	EXPECT_EQ(row_offers("NEEDS HORSE LV2")[0], '(');
	scroll_to(row_button("NEEDS HORSE LV2"));
	shot("style_horse");
	for (int level = 2; level <= 5; level++) {
		Button *train = row_button("HORSE STRENGTH LV");
		scroll_to(train);
		godot::tap(on_screen(train).get_center()); // twice in one frame
		tap_in_list(train);
		EXPECT_EQ(world()->horse_lv, level);
	}
	for (int carts = 0; carts < 9 && !sees("BIGGEST CART"); carts++)
		tap_row("x HORSE LV5");
	EXPECT_TRUE(sees("HORSE STRENGTH MAX") && sees("BIGGEST CART"));

	const int64_t money = world()->money;
	play_again();
	EXPECT_EQ(world()->money, money);
	EXPECT_TRUE(world()->pet_active("horse") && world()->pets.has("dog") && !world()->pet_active("dog"));
	EXPECT_EQ(world()->horse_lv, 5);
}

TEST_F(ShopPlay, ADecorationAddsCharmAndTheNextOneIsDearer) {
	play_dairy(2000);
	open("DECOR");
	EXPECT_EQ(row_offers("FRIENDSHIP STATUE"), "(LOCKED)");
	tap_row("FOUNTAIN");
	expect_text("NOT ENOUGH MONEY");
	tap_row("BIG TREE");
	EXPECT_TRUE(hud()->panel_closed());

	play_again();
	EXPECT_EQ(world()->money, 500);
	open("DECOR");
	EXPECT_TRUE(sees("CHARM 2/50:  +2% CUSTOMER PATIENCE,  +1% PRICES"));
	EXPECT_EQ(row_offers("+2 CHARM   YOU HAVE 1"), "$1880");
}

TEST_F(ShopPlay, AllCashIsCollectedByOneTap) {
	play_dairy(0);
	tap("ALL $");
	expect_text("NO MONEY TO COLLECT");
	lay_cash(till("stall_milk"), 300, 10);
	lay_cash(till("stall_corn"), 45, 10);
	tap("ALL $");
	EXPECT_TRUE(wait_until([&] { return world()->money == 345; }, 4));
}

TEST_F(ShopPlay, TheNextPurchaseIsShownAndMadeOrTravelledTo) {
	play_farm({});
	put_farmer(Vector3(5, 0, 0));
	EXPECT_FALSE(suggests("$")) << "the hint how to walk has its place";
	hud()->set_drag_hint(false);
	ASSERT_TRUE(suggests("$25"));
	tap(hud()->next_button);
	EXPECT_EQ(farmer_at(), Vector3(5, 0, 0)) << "the farm is only saving for it";

	tap("MENU");
	EXPECT_FALSE(hud()->next_button->is_visible());
	open("BOOST");
	EXPECT_FALSE(suggests("$"));
	tap("CLOSE");
	hud()->show_move("coop_a", world());
	EXPECT_FALSE(suggests("$"));
	hud()->show_move("", world());

	world()->money = 25;
	open("BOOST");
	tap("CLOSE");
	ASSERT_TRUE(wait_until([&] { return hud()->next_button->is_visible(); }, 1.2));
	tap(hud()->next_button);
	EXPECT_EQ(farmer_at(), Vector3(5, 0, 0)) << "the tap was meant for the card";
	ASSERT_TRUE(suggests("COOP"));
	shot("next_button");
	tap(hud()->next_button);
	EXPECT_TRUE(wait_until([&] { return world()->level_of("coop_a") == 1; }, 5));

	put_farmer(Vector3(5, 0, 0));
	wait(0.5);
	UnlockTile *workers = world()->tile_of("corn_workers");
	ASSERT_TRUE(workers);
	workers->paid = workers->price - 1; // so that it is the cheapest
	world()->money = 1;
	ASSERT_TRUE(suggests("WORKER"));
	tap(hud()->next_button);
	EXPECT_EQ(world()->level_of("corn_workers"), 1);
	EXPECT_EQ(farmer_at(), Vector3(5, 0, 0)) << "staff is hired from anywhere";

	world()->advisor->set_process_mode(Node::PROCESS_MODE_DISABLED);
	world()->advisor->alerts = { { "NO FEED ON THE STALL", { { "HIRE ANOTHER", nowhere(), AlertFix::HIRE, "corn_seller", 100 } } } };
	world()->money = 100;
	ASSERT_TRUE(suggests("HIRE ANOTHER"));
	tap(hud()->next_button);
	EXPECT_EQ(world()->extra_count("helper"), 1);
	EXPECT_EQ(world()->money, 0);
}

} // namespace
} // namespace godot
