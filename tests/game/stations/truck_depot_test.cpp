#include "game/stations/stations_fixture.h"

#include "game/stations/cash_tile.h"
#include "game/stations/sell_counter.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"

#include <gmock/gmock.h>

#include <set>

namespace godot {

namespace {

struct Trucks : StationsTest {
	TruckDepot *open_dock(const Array &kinds, const Vector3 &at = Vector3()) {
		TruckDepot *dock = memnew(TruckDepot);
		dock->kinds = kinds;
		return put(dock, at);
	}
	bool comes_to(TruckDepot *dock, TruckCore::State state, double seconds) {
		return wait_until([=] { return dock->state == state; }, seconds);
	}
	// An order of ten eggs, worth 40, with a good time of 50 seconds
	TruckDepot *waiting_for_ten_eggs() {
		TruckDepot *dock = open_dock(Array::make("egg"));
		EXPECT_TRUE(comes_to(dock, TruckCore::ARRIVE, 4.1));
		dock->order["egg"] = 10;
		dock->_good_time = 50;
		dock->order_changed();
		EXPECT_TRUE(comes_to(dock, TruckCore::WAIT, 2.3));
		return dock;
	}
};

} // namespace

TEST_F(Trucks, PayTheLessTheLongerTheyWait) {
	const struct {
		double after_s;
		int eggs;
		const char *order_board, *pay_board, *color;
		int64_t paid;
	} orders[] = {
		{ 10.5, 10, "EGGS 9/10", "$72   0:40", "c5f542", 72 },
		{ 55.5, 10, "EGGS 9/10", "$54   0:25", "ffca28", 54 },
		{ 90.5, 10, "EGGS 9/10", "$36   1:50", "ff5252", 36 },
		{ 199.5, 7, "EGGS 6/10", "$36   0:01", "ff5252", 11 }, // 40 % of what was loaded
	};
	for (const auto &order : orders) {
		SCOPED_TRACE(order.after_s);
		FarmNow::flow().clear();
		TruckDepot *dock = waiting_for_ten_eggs();
		EXPECT_EQ(dock->zone->room("egg"), 10);
		fill(dock->bed, "egg", order.eggs - 1);
		step(order.after_s, 0.05);
		EXPECT_EQ(reads(dock->order_board), order.order_board);
		EXPECT_EQ(reads(dock->pay_board), order.pay_board);
		EXPECT_EQ(dock->pay_board->get_modulate(), Color::html(order.color));

		fill(dock->bed, "egg", 1);
		ASSERT_TRUE(comes_to(dock, TruckCore::LEAVE, 1));
		EXPECT_EQ(dock->cash_tile->total(), order.paid);
		EXPECT_EQ(dock->deliveries, order.eggs == 10);
		EXPECT_EQ(flow("ship:egg"), order.eggs == 10 ? 10 : 0);
		EXPECT_EQ(dock->zone->room("egg"), 0);
		EXPECT_EQ(dock->order.size(), 1) << "the zone had a copy";

		ASSERT_TRUE(comes_to(dock, TruckCore::AWAY, 2.5));
		EXPECT_EQ(goods("egg"), 0);
		EXPECT_FALSE(comes_to(dock, TruckCore::ARRIVE, 7.9));
		EXPECT_TRUE(comes_to(dock, TruckCore::ARRIVE, 0.2));
		memdelete(dock);
	}
}

TEST_F(Trucks, OrderMoreWithLevelAndDeliveries) {
	TruckDepot *dock = open_dock(Array::make("egg"));
	const struct {
		int level, deliveries;
		bool vip, night;
		std::set<int> counts;
		float time_factor;
	} cases[] = {
		{ 1, 0, false, false, { 8, 9, 10 }, 1 },
		{ 4, 50, false, true, { 25, 26, 27 }, 1.4f },
		{ 1, 0, true, false, { 11, 12, 14 }, 0.8f },
	};
	for (const auto &row : cases) {
		dock->level = row.level, dock->deliveries = row.deliveries, dock->vip = row.vip;
		FarmNow::night = row.night;
		std::set<int> counts;
		for (int i = 0; i < 40; i++) {
			dock->_new_order();
			counts.insert(dock->order["egg"]);
			EXPECT_FLOAT_EQ(dock->_good_time, (25 + 2.5f * int(dock->order["egg"])) * row.time_factor);
		}
		EXPECT_EQ(counts, row.counts);
	}
}

TEST_F(Trucks, TradersOrderWhatTheStallsNearbySell) {
	World *world = memnew(World); // only its lists
	for (const auto &[product, x] : { std::pair("egg", 0), { "egg", 8 }, { "milk", 30 }, { "bread", 31 } }) {
		SellCounter *stall = memnew(SellCounter);
		stall->product = product;
		world->counters.push_back(put(stall, Vector3(x, 0, 0)));
		const Ref<Zone> maker = memnew(Zone);
		maker->makes = product;
		world->zones.push_back(maker);
	}
	const auto ordered_at = [&](float x) {
		TruckDepot *dock = open_dock(Array(), { x, 0, 0 });
		dock->world = world;
		std::set<std::string> ordered;
		for (int i = 0; i < 30; i++) {
			dock->_new_order();
			for (int line = 0; line < dock->order.size(); line++)
				ordered.insert(text(dock->order.keys()[line]));
		}
		return ordered;
	};
	EXPECT_THAT(ordered_at(0), testing::ElementsAre("egg", "milk"));
	EXPECT_THAT(ordered_at(200), testing::ElementsAre("bread", "egg", "milk"));
	memdelete(world);
}

TEST_F(Trucks, AVipTruckIsGoldenOnceAndCarriesItsLoadAway) {
	TruckDepot *dock = open_dock(Array::make("cheese"));
	const Node3D *plain = dock->body;
	dock->vip_next = true;
	dock->stars = 2;
	const View view = { .at = { 0.5f, 2, 2 }, .distance = 15, .from = { 0.3f, 1, 1 } };
	step(5);
	strip("truck_comes", view, 4, 0.5);
	EXPECT_NE(dock->body, plain);
	EXPECT_EQ(reads(dock->vip_label), "VIP");
	const int count = dock->order["cheese"];
	fill(dock->bed, "cheese", count - 1);
	step(1);
	shot("truck_waits", view);
	const double plain_reward = dock->_delivered_value() / (count - 1) * count * 1.8;
	EXPECT_NEAR(dock->reward(), plain_reward * 2.2 * 1.3, 1);

	fill(dock->bed, "cheese", 1);
	strip("truck_goes", view, 4, 0.4);
	EXPECT_NEAR(good_at(dock->bed->items, 4)->get_global_position().z, dock->bed->slot_global(4).z, 1);
	EXPECT_GT(dock->body->get_position().z, 4);
	ASSERT_TRUE(comes_to(dock, TruckCore::WAIT, 15));
	EXPECT_EQ(dock->bed->get_parent(), plain);
	EXPECT_EQ(reads(dock->vip_label), "");
}

} // namespace godot
