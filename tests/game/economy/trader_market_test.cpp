#include "game/economy/trader_market.h"

#include "game/data/farm_data.h"
#include "game/economy/boosts.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/world/world_fixture.h"

#include <map>

namespace godot {
namespace {

struct Market : WorldTest {
	TraderMarket *market() const { return world()->market; }
};

TEST_F(Market, DealsAreThirtyPerCentOffAndNeverOfAToolAtItsCap) {
	play_farm({ { "coop_a", 1 }, { "stall_egg2", 1 }, { "egg_hauler", 1 } }, { { "tools", dictionary_of({ { "shoes", 6 } }) } });
	std::map<std::string, int64_t> hires;
	for (int i = 0; i < 60; i++) {
		market()->make_offers();
		ASSERT_EQ(market()->offers.size(), 4u) << "eggs, feed, a boost and a hire";
		const MarketOffer &boost = market()->offers[2], &hire = market()->offers[3];
		EXPECT_NEAR(boost.price, 0.7 * boost.qty * world()->boosts->price(boost.kind), 5.01);
		hires[text(TraderMarket::offer_text(hire) + ", " + TraderMarket::deal_text(hire))] = hire.price;
	}
	EXPECT_EQ(hires, (std::map<std::string, int64_t>{ { "+1 EGG HELPER, 30% OFF", 200 }, { "BIGGER STACK +6, 30% OFF", 1100 } }));
}

TEST_F(Market, ItPaysThreeQuartersOfTheBestStallsPriceAndTakesFromTheFarmerFirst) {
	play_farm({ { "coop_a", 1 }, { "stall_egg", 1 }, { "stall_egg2", 3 } }, { { "money", 1000 } });
	market()->offers.clear();
	const double base = FarmData::prices()["egg"];
	EXPECT_EQ(market()->sell_price("egg"), std::llround(0.75 * std::round(1.7 * base)));
	market()->rush_buy("egg");
	carry("egg", 2);
	const int held = market()->held_count("egg");
	EXPECT_EQ(market()->sell("egg", 5), 5 * market()->sell_price("egg"));
	EXPECT_EQ(stack()->count(), 0);
	EXPECT_EQ(market()->held_count("egg"), held - 5);
	EXPECT_EQ(market()->sell("milk", 5), 0);
	market()->offers.push_back({ MarketOffer::GOODS, "egg", "EGGS", 20, 80, 0.65f });
	EXPECT_EQ(market()->sell_price("egg"), 4) << "no more than he asks";
}

TEST_F(Market, WhatAStallLacksIsBroughtToTheStall) {
	play_farm({ { "coop_a", 1 }, { "stall_egg", 1 } }, { { "money", 1000 } });
	SellCounter *stall = world()->station<SellCounter>("stall_egg");
	stall->stock->drop("egg", stall->stock->count());
	const int before = market()->held_count("egg"), room = stall->stock->max_items;
	ASSERT_TRUE(market()->rush_buy("egg", "stall_egg"));
	EXPECT_EQ(stall->stock->count(), std::min(room, 20));
	EXPECT_EQ(market()->held_count("egg"), before + 20 - stall->stock->count());
	ASSERT_TRUE(market()->rush_buy("corn", "@feed"));
	EXPECT_GT(world()->station<Producer>("coop_a")->trough->count(), 10);
}

TEST_F(Market, AFinishedFarmTakesEveryGoodAndKeepsItPastItsPilesCapacity) {
	play({ "--maxfarm", "--calm" });
	for (int i = 0; i < 20; i++) {
		market()->make_offers();
		int meals = 0, animals = 0;
		for (const MarketOffer &offer : market()->offers) {
			meals += Array::make("grilled_fish", "grilled_chicken", "steak", "burger", "breakfast").has(offer.kind);
			animals += Item::is_live(offer.kind);
			EXPECT_TRUE(offer.type != MarketOffer::GOODS || offer.qty == 3 * TraderMarket::pack_size(offer.kind));
		}
		EXPECT_TRUE(meals > 0 && animals > 0);
	}

	world()->money = 1'000'000'000;
	const Array goods = TraderMarket::trade_goods();
	std::vector<int> held;
	for (int i = 0; i < goods.size(); i++) {
		const std::vector<Zone *> zones = market()->zones_for(goods[i]);
		ASSERT_FALSE(zones.empty()) << text(goods[i]);
		Item::fill(zones[0]->pile, goods[i], 200);
		for (size_t pack = 0; pack < zones.size(); pack++)
			ASSERT_TRUE(market()->rush_buy(goods[i]));
		held.push_back(market()->held_count(goods[i]));
	}
	world()->_save();
	world()->emit_signal("go_reload");
	wait_for_reload();
	for (int i = 0; i < goods.size(); i++)
		EXPECT_GE(market()->held_count(goods[i]), held[i]) << text(goods[i]);
}

} // namespace
} // namespace godot
