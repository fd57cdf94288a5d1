// A new player's first minutes, with nothing but a finger on the stick.

#include "play/farm_play.h"

#include "game/management/farm_events.h"
#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/stations/crop_field.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/world/launch.h"
#include "game/world/unlock_tile.h"
#include "game/world/world.h"
#include "game/world/zone.h"

#include <godot_cpp/classes/json.hpp>

namespace godot {

namespace {

struct FirstFarm : FarmPlay {
	StackCore *stack() const { return world()->player->stack; }

	void walk_along(std::initializer_list<Vector2> way) {
		for (const Vector2 &place : way)
			walk_to(on_ground(place));
	}

	// From the road up the lane beside the coop's place, to and fro through the feed, and back
	void fetch_feed() {
		walk_along({ { -3.5f, -1.5f }, { -3.5f, -12 }, { -5, -16.5f } });
		for (float z = -17; z > -23 && !stack()->is_full(); z -= 1.5f)
			walk_along({ { -11, z }, { -4.5f, z } });
		ASSERT_TRUE(stack()->is_full());
		shot("first_harvest");
		walk_along({ { -3.5f, -12 }, { -3.5f, -1.5f } });
	}

	void sell_at(const String &stall, int64_t until_cash) {
		SellCounter *counter = world()->station<SellCounter>(stall);
		const int64_t before = world()->money;
		walk_along({ { -6.5f, 3.4f }, { counter->get_position().x, 4.2f } });
		ASSERT_TRUE(wait_until([&] { return counter->cash_tile->total() >= until_cash; }, 120)) << counter->cash_tile->total();
		shot("first_" + text(stall));
		walk_to(counter->cash_tile->get_position());
		ASSERT_TRUE(wait_until([&] { return world()->money >= before + until_cash; }, 2));
	}
};

TEST_F(FirstFarm, FeedBuysACoopWhoseEggsSellAndAllIsThereTheNextTime) {
	play();
	EXPECT_EQ(world()->money, 0);
	wait(1);
	shot("first_start");
	EXPECT_TRUE(world()->guide_arrow->is_visible());
	EXPECT_LT(world()->guide_arrow->get_position().z, -15) << "it shows the way to the feed";

	fetch_feed();
	EXPECT_EQ(stack()->count_kind("corn"), 14);
	sell_at("stall_corn", 25);
	EXPECT_EQ(stack()->count(), 0);

	const int64_t saved_up = world()->money;
	walk_along({ { -6.5f, 3.4f }, { -6.5f, -3 }, from_above(world()->tile_of("coop_a")->get_position()) });
	ASSERT_TRUE(wait_until([&] { return world()->level_of("coop_a") == 1; }, 5));
	EXPECT_EQ(world()->money, saved_up - 25);
	wait(1);
	shot("first_coop");

	// The hens eat what they were given at first; then there is room for the farmer's.
	Producer *coop = world()->station<Producer>("coop_a");
	walk_along({ { -6.5f, -2 } });
	fetch_feed();
	walk_to(coop->feed_zone->pos);
	ASSERT_TRUE(wait_until([&] { return stack()->count_kind("corn") < 14; }, 120));
	walk_to(coop->zone->pos);
	ASSERT_TRUE(wait_until([&] { return stack()->has_kind("egg"); }, 60));
	walk_along({ { -6.5f, -2 } });
	sell_at("stall_egg", 1);
	ASSERT_GT(stack()->count(), 0);

	world()->save_now();
	const int64_t money = world()->money;
	const Dictionary levels = world()->levels.duplicate(), state = Save::instance->farm["state"]; // with what is on its way
	const Vector3 place = farmer_at();
	ASSERT_FALSE(Dictionary(state["piles"]).is_empty());
	restart();
	ASSERT_TRUE(wait_until([&] { return world() && !world()->building; }, 30));
	EXPECT_EQ(world()->money, money);
	EXPECT_EQ(text(JSON::stringify(world()->levels)), text(JSON::stringify(levels)));
	EXPECT_EQ(text(JSON::stringify(world()->save_state()["piles"])), text(JSON::stringify(state["piles"])));
	EXPECT_EQ(text(JSON::stringify(world()->save_state()["carry"])), text(JSON::stringify(state["carry"])));
	EXPECT_LT(farmer_at().distance_to(place), 0.05f);
}

// The bot knows nothing but the guide's target.
TEST_F(FirstFarm, FollowingTheGuideIsEnoughToGetOn) {
	frame_s = 1.0 / 30;
	play({ "--autoplay" });
	EXPECT_TRUE(wait_until([&] { return world()->level_sum() >= 10; }, 900)) << world()->level_sum() << " levels, at " << text(farmer_at());
}

TEST_F(FirstFarm, TheBotIsNotStuckOnATileOrBeforeABuilding) {
	play_farm({ { "coop_a", 2 }, { "coop_b", 1 } }, { { "money", 3000 } });
	launch.bot_mode = true;
	world()->events->egg_t = 1000; // a golden egg would call it away from its search for a way round
	const auto buys = [&](const String &id, int level) {
		return wait_until([&] {
			const Array offered = world()->tiles.keys();
			for (int i = 0; i < offered.size(); i++)
				if (String(offered[i]) != id)
					world()->drop_tile(offered[i]);
			return world()->level_of(id) == level;
		}, 60);
	};
	EXPECT_TRUE(buys("stack", 3)) << "one after the other in the same place";

	world()->_refresh_tiles();
	world()->tile_of("corn_seller")->set_position({ 0, 0, -15 }); // straight behind the second coop
	put_farmer({ 0, 0, -2 });
	EXPECT_TRUE(buys("corn_seller", 1)) << text(farmer_at());
}

} // namespace

} // namespace godot
