#include "play/farm_play.h"

#include "game/stations/cash_tile.h"
#include "game/stations/item.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"

namespace godot {

using SellingPlay = FarmPlay;

TEST_F(SellingPlay, AStallTellsTheFarmWhatItSold) {
	play();
	ASSERT_FALSE(world()->counters.empty());
	SellCounter *stall = world()->counters.front();
	for (int i = 0; i < 20; i++)
		stall->stock->add(Item::spawn(stall->product, stall->get_position()));
	world()->player->set_position(stall->get_position() + Vector3(-2, 0, -2));
	ASSERT_TRUE(wait_until([&] { return stall->cash_tile->total() > 0; }, 20));
	wait(0.5);
	shot("first_sale");
	EXPECT_GE(int(World::flow()["sold:" + stall->product]), 2);
	EXPECT_EQ(int(World::flow()["mood:stall10"]), 1);
}

TEST_F(SellingPlay, AVipTruckAlsoWantsAnotherDocksGood) {
	play_farm({ { "coop_a", 2 }, { "land_dairy", 1 }, { "land_mill", 1 }, { "flour_mill", 1 }, { "land_oil", 1 }, { "oil_press", 1 }, { "land_food", 1 }, { "bread_factory", 1 }, { "mayo_factory", 1 } });
	ASSERT_EQ(world()->docks.size(), 2u);
	TruckDepot *dock = world()->docks.front();
	world()->player->set_position(dock->get_position() + Vector3(-2.5f, 0, -2));
	dock->vip_next = true;
	ASSERT_TRUE(wait_until([&] { return dock->vip && dock->state == TruckCore::WAIT; }, 10));
	ASSERT_EQ(dock->order.size(), 2);
	EXPECT_EQ(int(dock->order.values()[1]), 2 * dock->level + 6);
	expect_text("VIP TRUCK! " + World::good_title(dock->kinds[0]) + " + " + World::good_title(dock->order.keys()[1]), 10);
	shot("vip_truck");

	for (int line = 0; line < 2; line++)
		while (dock->zone->room(dock->order.keys()[line]) > 0)
			dock->bed->add(Item::spawn(dock->order.keys()[line], dock->get_position()));
	ASSERT_TRUE(wait_until([&] { return dock->state == TruckCore::LEAVE; }, 1));
	EXPECT_EQ(dock->fast_orders, 1);

	world()->levels["bread_factory_belt"] = 1; // not to the dock yet
	dock->_new_order();
	EXPECT_EQ(dock->order.size(), 2);
	world()->levels["bread_factory_crew"] = 1; // they bring nothing else
	for (int i = 0; i < 20; i++) {
		dock->_new_order();
		ASSERT_EQ(dock->order.size(), 1);
		EXPECT_GE(int(dock->order.values()[0]), (3 * dock->level + 5) * 14 / 10 + 2 * dock->level + 6);
	}
}

} // namespace godot
