#include "game/stations/land_fixture.h"

#include "game/people/qahwagi.h"
#include "game/stations/ahwa.h"
#include "support/records.h"

namespace godot {

struct CoffeeHouse : LandTest {
	Ahwa *house = nullptr;

	void SetUp() override {
		LandTest::SetUp();
		play_on("coffee", { 358, 0, -12 });
		buy("ahwa");
		house = world()->station<Ahwa>("ahwa");
	}
	// As the schedule would, without the walk
	int seat_guest() {
		Walker *guest = memnew(Walker);
		world()->add_child(guest);
		guest->build(dictionary_of({ { "shirt", Color(0.8f, 0.3f, 0.2f) } }));
		const int seat = house->claim_seat(guest);
		if (seat >= 0)
			house->sit(guest, seat);
		return seat;
	}
	[[nodiscard]] bool gets(int seat, Ahwa::Drink drink, double within_s = 8) {
		return wait_until([&] { return house->seats[seat].served == drink; }, within_s);
	}
};

TEST_F(CoffeeHouse, AGuestIsBroughtCoffeeAndLeavesRested) {
	buy("qahwagi");
	fill(house->stock_zone->pile, "coffee", 1);
	const int seat = seat_guest();
	const Walker *guest = house->seats[seat].guest.get();
	wait(0.4);
	EXPECT_LT(guest->parts[Walker::BODY]->get_position().y, -0.2f);
	close_ups("qahwagi", house->waiters.first(), 12, 0.33);
	ASSERT_TRUE(gets(seat, Ahwa::Drink::COFFEE));
	EXPECT_TRUE(house->seats[seat].cup->is_visible() && !house->seats[seat].glass->is_visible());
	EXPECT_EQ(house->cups, 3);
	EXPECT_EQ(house->stock_zone->pile->count(), 0);
	EXPECT_FALSE(house->seat_done(seat));
	close_ups("coffee_guest", guest, 4, 0.8);
	ASSERT_TRUE(wait_until([&] { return house->seat_done(seat); }, 7.5));

	EXPECT_FLOAT_EQ(house->bonus_for(seat), 0.32f);
	for (const char *trade : { "plumber", "appliance" })
		house->call("set_broken", trade, true);
	EXPECT_FLOAT_EQ(house->bonus_for(seat), 0.128f);
	house->call("set_broken", "plumber", false);
	EXPECT_FLOAT_EQ(house->bonus_for(seat), 0.256f);

	house->leave_seat(seat);
	EXPECT_EQ(guest->parts[Walker::BODY]->get_position().y, 0);
	EXPECT_FALSE(house->seats[seat].cup->is_visible());
	EXPECT_EQ(house->guests(), 0);
}

TEST_F(CoffeeHouse, TwoWaitersShareAFullHouseAndServeTeaWhenTheCoffeeIsOut) {
	buy("qahwagi", 3);
	fill(house->stock_zone->pile, "coffee", 1);
	for (int i = 0; i < 6; i++)
		EXPECT_EQ(seat_guest(), i);
	EXPECT_EQ(seat_guest(), -1);
	go_to({ 0, 0, 3 }); // nobody watches

	const auto served = [this](Ahwa::Drink drink) {
		return std::count_if(house->seats.begin(), house->seats.end(), [drink](const Ahwa::Seat &seat) { return seat.served == drink; });
	};
	ASSERT_TRUE(wait_until([&] { return served(Ahwa::Drink::NONE) == 0; }, 20));
	EXPECT_EQ(served(Ahwa::Drink::COFFEE), 4) << "no cup is brewed twice for one seat";
	EXPECT_EQ(served(Ahwa::Drink::TEA), 2);
	EXPECT_FALSE(house->has_coffee());
}

TEST_F(CoffeeHouse, GuestsHelpThemselvesOnlyWhileNoWaiterIsHired) {
	const int first = seat_guest();
	EXPECT_FALSE(gets(first, Ahwa::Drink::SELF, 7.8));
	EXPECT_TRUE(gets(first, Ahwa::Drink::SELF, 0.4));
	EXPECT_NEAR(house->seats[first].drink_s, 10.36f, 0.1f);

	buy("qahwagi");
	Dictionary tank = dictionary_of({ { "level", 0 } });
	house->set_meta("water", tank);
	const int second = seat_guest();
	wait(12);
	EXPECT_TRUE(house->seats[second].is_thirsty()) << "the waiter has no water";
	tank["level"] = 1;
	EXPECT_TRUE(gets(second, Ahwa::Drink::TEA));
}

TEST_F(CoffeeHouse, TheWaiterTurnsBackWhenHisGuestIsGone) {
	buy("qahwagi");
	const Qahwagi *waiter = house->waiters.first();
	for (Qahwagi::State state : { Qahwagi::State::BREWING, Qahwagi::State::CARRYING }) {
		const int seat = seat_guest();
		ASSERT_EQ(seat, 0) << "a vanished guest's seat is free again";
		ASSERT_TRUE(wait_until([&] { return waiter->state == state; }, 5));
		memdelete(house->seats[seat].guest.get());
		wait(3);
		EXPECT_EQ(waiter->state, Qahwagi::State::IDLE);
		EXPECT_LT(ground_distance(waiter->get_position(), waiter->home()), 0.5f);
	}
	EXPECT_TRUE(gets(seat_guest(), Ahwa::Drink::TEA));
}

TEST_F(CoffeeHouse, LevelsAddTablesAndStock) {
	for (const auto &[level, tables] : { std::pair(1, 3u), { 2, 5u }, { 6, 11u }, { 8, 12u } }) {
		buy("ahwa", level);
		EXPECT_EQ(house->seats.size(), 2 * tables);
		EXPECT_EQ(house->stock_zone->room("coffee"), 10 * level + 10);
	}
	EXPECT_TRUE(world()->zones.has(house->stock_zone));
}

} // namespace godot
