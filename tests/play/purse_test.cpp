// What a young farm's purse pays for: the tile on which the farmer stops, and what a button buys. Nothing else.

#include "play/panel_play.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/management/farm_advisor.h"

namespace godot {
namespace {

struct Purse : PanelPlay {
	Purse() { frame_s = 1.0 / 60; }

	void walk_by(const Vector3 &way) { walk_to(farmer_at() + way); }
	void expect_spent(int64_t amount) { // and no more, however long he stands there
		wait(4);
		EXPECT_EQ(money - world()->money, amount);
		money = world()->money;
	}
	void expect_suggestion(const String &what) {
		ASSERT_TRUE(wait_until([&] { return can_tap(hud()->next_button) && hud()->next_button->get_text().contains(what); }, 3)) << text(hud()->next_button->get_text());
	}
	int64_t money = 10'000;
};

TEST_F(Purse, PaysForWhatThePlayerMeantToBuyAndForNothingElse) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 }, { "stall_egg2", 1 }, { "security", 1 } }, { { "money", money } });
	hud()->set_drag_hint(false);
	world()->advisor->set_process_mode(Node::PROCESS_MODE_DISABLED);
	const Vector3 place = world()->tile_of("shoes")->get_position();

	put_farmer(place + Vector3(-2.6f, 0, 0));
	hold(KEY_D, 0.9);
	EXPECT_GT(farmer_at().x, place.x + 1.7f);
	expect_spent(0);

	walk_to(place + Vector3(1.2f, 0, 1.2f)); // its corner
	expect_spent(150);
	EXPECT_TRUE(world()->tile_of("shoes")->is_held());
	shot("purse_bought");

	UnlockTile *workers = world()->tile_of("corn_workers");
	workers->paid = workers->price - 1; // so that it is the cheapest
	expect_suggestion("WORKERS");
	tap(hud()->next_button);
	expect_spent(1);

	const UnlockTile *helper = world()->tile_of("corn_feeder");
	world()->advisor->alerts = { { "HUNGRY CHICKENS", { { "HIRE THE FEED HELPER", helper->get_position() } } } };
	const int64_t helper_price = helper->price;
	tap(hud()->alert_button);
	wait(0.6);
	tap(vformat("$%d", helper_price));
	expect_spent(helper_price);
	world()->advisor->alerts.clear();

	const int64_t guard_price = world()->next_cost(FarmData::entry_by_id("guards"));
	open("MARKET");
	choose_tab("MORE");
	tap_row("HIRE A GUARD");
	tap("CLOSE");
	expect_spent(guard_price);

	walk_by({ 1.5f, 0, 0 });
	walk_by({ -1.5f, 0, 0 });
	expect_spent(450);

	const Array others = world()->tiles.keys();
	for (int i = 0; i < others.size(); i++)
		if (String(others[i]) != "shoes")
			world()->drop_tile(others[i]);
	expect_suggestion("FAST SHOES LV3");
	tap(hud()->next_button);
	expect_spent(1000);
}

TEST_F(Purse, PaysAsFarAsATileReachesAndForTheNearerOfTwo) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 2 }, { "stall_egg2", 1 }, { "land_dairy", 1 }, { "barn_a", 1 } }, { { "money", money } });
	world()->advisor->set_process_mode(Node::PROCESS_MODE_DISABLED);
	put_farmer(world()->tile_of("shoes")->get_position() + Vector3(2.1f, 0, 0)); // on its frame
	expect_spent(150);

	const Vector3 workers = world()->tile_of("corn_workers")->get_position(), seller = world()->tile_of("hay_seller")->get_position();
	put_farmer(workers.lerp(seller, 0.6f));
	expect_spent(200);
	EXPECT_EQ(world()->level_of("hay_seller"), 1);
	walk_to(workers.lerp(seller, 0.3f));
	expect_spent(40);
	EXPECT_EQ(world()->level_of("corn_workers"), 1) << "he has stepped off the other";

	put_farmer({ -5.5f, 0, -13.6f });
	expect_spent(0); // the feed lies there, and the frame of its seller's tile reaches under it
	walk_by({ 0.7f, 0, 0 });
	expect_spent(30);
}

TEST_F(Purse, PaysForLandAlsoWhileTheFarmerPushesAgainstItsFence) {
	play_farm({ { "coop_a", 20 }, { "coop_b", 20 }, { "stall_egg2", 1 } }, { { "money", money } });
	put_farmer(world()->tile_of("land_dairy")->get_position() + Vector3(3, 0, 0));
	hold(KEY_A, 3);
	EXPECT_EQ(world()->level_of("land_dairy"), 1);
}

} // namespace
} // namespace godot
