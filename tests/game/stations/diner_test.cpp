#include "game/stations/land_fixture.h"

#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/stations/customer.h"
#include "game/stations/diner_waiter.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"

#include <godot_cpp/classes/label3d.hpp>

#include <algorithm>
#include <utility>

namespace godot {

struct Diner : LandTest {
	using Place = DinerTables::Place;
	DinerTables *diner = nullptr;

	void SetUp() override {
		LandTest::SetUp();
		play_on("diner", { 340, 0, 7.5f });
		buy("diner_kitchen");
		buy("diner_tables");
		diner = world()->station<DinerTables>("diner_tables");
	}
	// The guest who has waited longest, once this many have sat down
	Place seated(size_t guests = 1) {
		EXPECT_TRUE(wait_until([&] { return diner->waiting_places().size() >= guests; }, 40));
		return diner->waiting_places().at(0);
	}
	Customer *guest_at(const Place &place) { return diner->seat_at(place).guest.get(); }
	void hand_plate(const Place &place) { diner->serve(place.table, place.seat, Item::spawn("breakfast", diner->beside_seat(place))); }
	DinerWaiter *hire() {
		buy("diner_waiter");
		return find<DinerWaiter>();
	}
	[[nodiscard]] bool comes_to(const DinerWaiter *waiter, DinerWaiter::State state) {
		return wait_until([=] { return waiter->state == state; }, 15);
	}
};

// From frame to frame he neither turns nor drops nor folds his legs by more than somebody who walks.
TEST_F(Diner, AGuestTurnsIntoHisSeatAndGetsUpAgainWithoutAJump) {
	const auto &tables = diner->tables;
	const auto taken = [&] { return std::ranges::find_if(tables, [](const DinerTables::Table &table) { return bool(table.seats[0].guest); }); };
	ASSERT_TRUE(wait_until([&] { return taken() != tables.end(); }, 20));
	const Place place{ int(taken() - tables.begin()), 0 };
	const WeakNode<Customer> guest = guest_at(place);
	const auto yaw = [&] { return guest->model->get_rotation().y; };
	const auto height = [&] { return guest->parts[Walker::BODY]->get_position().y; };
	const auto legs = [&] { return guest->parts[Walker::LEG_L]->get_rotation().x; };
	const auto watch_until = [&](const std::function<bool()> &is_over) {
		return wait_until([&, old_yaw = yaw(), old_height = height(), old_legs = legs()]() mutable {
			EXPECT_LT(std::abs(angle_between(std::exchange(old_yaw, yaw()), yaw())), 0.8f);
			EXPECT_LT(std::abs(std::exchange(old_height, height()) - height()), 0.1f);
			EXPECT_LT(std::abs(std::exchange(old_legs, legs()) - legs()), 0.7f);
			return is_over();
		}, 20);
	};
	EXPECT_TRUE(watch_until([&] { return diner->seat_at(place).seated; }));
	EXPECT_TRUE(watch_until([&] { return legs() > 1.34f && height() < -0.29f; }));
	hand_plate(place);
	EXPECT_TRUE(watch_until([&] { return guest->mind->leaving && ground_distance(guest->get_position(), diner->seat_pos(place.table, place.seat)) > 1; }));
	EXPECT_LT(legs(), 0.8f);
	EXPECT_GT(height(), -0.05f);
}

TEST_F(Diner, AGuestPaysAndTipsByMood) {
	const struct { float waited_s; bool vip; int64_t total; const char *says; } cases[] = {
		{ 0, false, 578, "+$578\nTIP $116" },
		{ 0, true, 1733, "+$1733\nTIP $347" },
		{ 40, false, 355, "+$355\nTIP $32" },
		{ 500, false, 185, "+$185" },
	};
	world()->decor_charm = 25; // prices are a tenth higher
	for (const auto &c : cases) {
		SCOPED_TRACE(c.says);
		const Place place = seated();
		Customer *guest = guest_at(place);
		EXPECT_EQ(guest->get_position(), diner->seat_pos(place.table, place.seat));
		guest->mind->wait = c.waited_s;
		guest->mind->vip = c.vip;
		const int64_t before = diner->tips->total();
		hand_plate(place);
		const WeakNode<Item> plate = diner->seat_at(place).plate;
		wait(4.8);
		EXPECT_EQ(diner->tips->total(), before);
		ASSERT_TRUE(wait_until([&] { return guest->mind->leaving; }, 0.6));

		EXPECT_EQ(diner->tips->total() - before, c.total);
		EXPECT_EQ(text(guest->face_label->get_text()), c.says);
		EXPECT_GT(guest->face_label->get_scale().x, 0.9f) << "the text of the serving has shrunk it";
		EXPECT_EQ(diner->tables[place.table].tip->is_visible(), c.total > 185);
		const WeakNode<Customer> leaving = guest;
		EXPECT_TRUE(wait_until([&] { return !leaving; }, 12));
		EXPECT_FALSE(plate);
		EXPECT_FALSE(diner->tables[place.table].tip->is_visible());
	}
	EXPECT_EQ(int(World::flow()["sold:breakfast"]), 4);
}

TEST_F(Diner, TheFarmerServesTheTableThatHeStandsAtOnce) {
	seated(4);
	fill(world()->player->stack, "breakfast", 3);
	wait(0.5);
	EXPECT_EQ(world()->player->stack->count(), 3);

	const DinerTables::Table &table = diner->tables[0];
	go_to(table.pos + Vector3(0, 0, 1.2f));
	EXPECT_TRUE(wait_until([&] { return table.seats[0].served && table.seats[1].served; }, 0.2)); // one at each slow tick
	EXPECT_EQ(world()->player->stack->count(), 1);

	int steps = 0; // four a second would mean that it thinks itself out of view
	for (int i = 0; i < 30; i++) {
		const float before = table.seats[0].eat_s;
		frame(frame_s);
		steps += table.seats[0].eat_s != before;
	}
	EXPECT_GT(steps, 5);
}

TEST_F(Diner, AGuestWhoVanishesTakesHisPlateAlong) {
	const Place place = seated(4);
	hand_plate(place);
	const WeakNode<Item> plate = diner->seat_at(place).plate;
	memdelete(guest_at(place));
	ASSERT_TRUE(wait_until([&] { return diner->seat_at(place).is_hungry(); }, 20));
	EXPECT_FALSE(plate);
	wait(6);
	EXPECT_TRUE(diner->seat_at(place).is_hungry());
	EXPECT_EQ(diner->tips->total(), 0);
}

TEST_F(Diner, TablesComeInPairsUpToTwelve) {
	const size_t blockers = world()->player->blockers.size();
	for (const auto &[level, tables] : { std::pair(1, 2u), { 4, 8u }, { 7, 12u } }) {
		diner->set_level(level);
		EXPECT_EQ(diner->tables.size(), tables);
	}
	EXPECT_EQ(world()->player->blockers.size(), blockers + 10);
}

TEST_F(Diner, TheWaiterFetchesThreePlatesAndServesTheLongestWaitFirst) {
	const Place first = seated(4);
	DinerWaiter *waiter = hire();
	wait(1);
	EXPECT_EQ(waiter->state, DinerWaiter::State::IDLE) << "the kitchen is empty";
	EXPECT_TRUE(waiter->can_break() && !waiter->quiet());

	fill(diner->kitchen_pile(), "breakfast", 5);
	ASSERT_TRUE(comes_to(waiter, DinerWaiter::State::TO_GUEST));
	EXPECT_EQ(waiter->stack->count(), 3);
	EXPECT_TRUE(diner->seat_at(first).claimed);
	close_ups("diner_waiter", waiter, 12, 0.75);
	ASSERT_TRUE(wait_until([&] { return int(World::staff_jobs().get(waiter->staff_id, 0)) == 5; }, 40));
	EXPECT_EQ(diner->kitchen_pile()->count() + waiter->stack->count(), 0);
	wait(5.5);
	EXPECT_EQ(int(World::flow()["sold:breakfast"]), 5);
}

TEST_F(Diner, ItRunsWhileTheFarmerIsAway) {
	hire();
	fill(diner->kitchen_pile(), "breakfast", 4);
	go_to({ 0, 0, 3 });
	ASSERT_FALSE(Quorvel::in_view(diner->tables[0].pos, 20));
	EXPECT_TRUE(wait_until([] { return int(World::flow().get("sold:breakfast", 0)) == 4; }, 70));
}

TEST_F(Diner, GuestsStillSitWhenTheyAreSeenAgain) {
	const auto all_sit = [&] {
		for (const Place &place : diner->waiting_places())
			EXPECT_LT(guest_at(place)->parts[Walker::BODY]->get_position().y, -0.2f);
	};
	const Vector3 here = farmer_at();
	seated(1);
	go_to({ 0, 0, 3 });
	seated(4);
	go_to(here);
	wait(1);
	all_sit();
	shot("guests_sit");
}

TEST_F(Diner, TheWaiterKeepsThePlateOfAGuestWhomTheFarmerServed) {
	const Place place = seated();
	fill(diner->kitchen_pile(), "breakfast", 1);
	DinerWaiter *waiter = hire();
	ASSERT_TRUE(comes_to(waiter, DinerWaiter::State::TO_GUEST));
	hand_plate(place);
	frame(frame_s);
	EXPECT_EQ(waiter->state, DinerWaiter::State::IDLE);
	EXPECT_FALSE(waiter->can_break()) << "with a plate in hand";
	EXPECT_TRUE(wait_until([] { return int(World::flow().get("sold:breakfast", 0)) == 2; }, 25));
}

TEST_F(Diner, AWaiterWhoIsSentToRestGivesHisOrderUp) {
	const Place place = seated();
	fill(diner->kitchen_pile(), "breakfast", 1);
	DinerWaiter *waiter = hire();
	for (DinerWaiter::State state : { DinerWaiter::State::TO_KITCHEN, DinerWaiter::State::TO_GUEST }) {
		ASSERT_TRUE(comes_to(waiter, state));
		static_cast<Walker *>(waiter)->release_claims();
		EXPECT_FALSE(diner->seat_at(place).claimed);

		const int plates = waiter->stack->count(); // he comes back from his break, somewhere else
		waiter->path.clear();
		waiter->set_position({ 345, 0, 6 });
		wait(0.6);
		EXPECT_EQ(waiter->stack->count(), plates) << "nothing is fetched or served from afar";
	}
	EXPECT_TRUE(wait_until([&] { return diner->seat_at(place).served; }, 10));
}

} // namespace godot
