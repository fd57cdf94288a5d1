// The work day's rules, tried on staff whose only job is to say whether they are busy.

#include "game/world/rebuild_fixture.h"

#include "game/management/farm_schedule.h"
#include "game/sky/farm_sky.h"
#include "game/stations/ahwa.h"
#include "game/stations/canteen.h"
#include "game/stations/worker_homes.h"

#include <map>

namespace godot {

namespace {

using State = DayPlan::State;

struct Hand : Walker {
	bool can_break() override { return !busy; }
	bool quiet() override { return !busy; }
	bool urgent() override { return needed; }
	bool busy = false, needed = false;
};

struct Schedule : RebuildTest {
	static constexpr Vector3 kOutOfSight = Vector3(200, 0, -10);
	static constexpr float kBeforeCoffee = 5, kLunchTime = 153;

	void open(Entries houses, float clock = kBeforeCoffee) {
		frame_s = 0.1;
		play_farm(houses);
		look_away();
		set_time(clock);
	}
	void look_away() { // so that walks take no time
		put_farmer({ FarmData::region_x("service"), 0, 0 });
		wait(0.5);
	}
	FarmSchedule *schedule() const { return world()->schedule; }
	void set_time(float t) { world()->sky->t = t; }
	const DayPlan &plan(const Walker *w) const { return *schedule()->plan_of(w); }

	Hand *hire(const String &id, const Vector3 &at = kOutOfSight) {
		Hand *hand = memnew(Hand);
		hand->staff_id = id;
		hand->set_position(at);
		world()->add_child(hand);
		hand->build(Dictionary());
		hand->make_staff(3.3f, 4);
		hand->rest_tick(0);
		hands.add(hand);
		return hand;
	}
	std::vector<Hand *> hire_team(int size) {
		std::vector<Hand *> team;
		for (int i = 1; i <= size; i++)
			team.push_back(hire(vformat("team%d#%d", size, i)));
		work(0.5);
		return team;
	}

	bool work_until(const std::function<bool()> &done, double seconds) {
		for (double t = 0; t < seconds && !done(); t += frame_s) {
			frame(frame_s);
			for (Walker *hand : hands)
				hand->rest_tick(frame_s);
		}
		return done();
	}
	void work(double seconds) {
		work_until([] { return false; }, seconds);
	}
	bool reaches(const Hand *hand, State state, double within_s) {
		return work_until([&] { return plan(hand).state == state; }, within_s);
	}

	WeakList<Walker> hands;
};

TEST_F(Schedule, EveryThirdOfATeamIsOnNightDutyAndTheOthersSleepInTurns) {
	open({ { "worker_homes", 1 } });
	const std::vector<std::vector<Vector2>> nights = {
		{ {}, { 345, 452 } },
		{ {}, { 345, 398.5f }, { 398.5f, 452 } },
		{ {}, { 345, 452 }, { 348, 452 }, {} },
		{ {}, { 345, 398.5f }, { 348, 398.5f }, {}, { 398.5f, 452 } },
	};
	for (const std::vector<Vector2> &night : nights) {
		const std::vector<Hand *> team = hire_team(night.size());
		for (size_t i = 0; i < team.size(); i++) {
			const ClockSpan sleep = plan(team[i]).times[DayPlan::SLEEP];
			EXPECT_EQ(Vector2(sleep.from, sleep.until), night[i]) << text(team[i]->staff_id);
			EXPECT_EQ(plan(team[i]).night, night[i] == Vector2());
		}
	}

	const Hand *second = hire("mill#2_1"), *carrier = hire("mill#2c"), *other_carrier = hire("mill#3c");
	Hand *tenth = hire("mill#10");
	const Hand *third = hire("mill#3");
	work(0.5);
	EXPECT_TRUE(plan(tenth).night && !plan(second).night && !plan(third).night) << "ids sort as text";
	EXPECT_TRUE(plan(carrier).night && !plan(other_carrier).night) << "a team of their own";
	tenth->queue_free();
	EXPECT_TRUE(work_until([&] { return plan(second).night; }, 3));
}

TEST_F(Schedule, WithoutAHomeNobodyRestsAndThoseAwayComeBack) {
	open({ { "canteen", 1 } }, kLunchTime);
	Hand *hand = hire("a#1");
	EXPECT_FALSE(reaches(hand, State::LEAVING, 2));
	EXPECT_EQ(text(schedule()->phase_text()), "");

	raise("worker_homes", 1);
	ASSERT_TRUE(reaches(hand, State::STAYING, 2));
	EXPECT_EQ(text(schedule()->phase_text()), "LUNCH BREAK");
	schedule()->homes->queue_free();
	ASSERT_TRUE(reaches(hand, State::WORKING, 0.3));
	EXPECT_EQ(hand->get_position(), kOutOfSight);
	EXPECT_EQ(schedule()->canteen->free_seats(), schedule()->seat_count());
}

TEST_F(Schedule, LunchIsEatenAtTheBestPlaceThereIsAndOnceADay) {
	const struct {
		const char *house;
		int before; // how many have taken seats before
		DayPlan::Place place;
		bool seated;
		float bonus;
	} lunches[] = {
		{ "canteen", 0, DayPlan::Place::CANTEEN, true, 0.2f },
		{ "canteen", 12, DayPlan::Place::CANTEEN, false, 0.12f },
		{ "ahwa", 0, DayPlan::Place::AHWA, true, 0.08f }, // it helps itself to a drink
		{ "ahwa", 6, DayPlan::Place::HOME, false, 0.12f },
	};
	for (const auto &lunch : lunches) {
		SCOPED_TRACE(text(vformat("%s after %d", lunch.house, lunch.before)));
		open({ { "worker_homes", 1 }, { lunch.house, 1 } }, kLunchTime);
		for (int i = 0; i < lunch.before; i++)
			hire(vformat("early%d#1", i));
		const Hand *hand = hire("a#1");
		ASSERT_TRUE(reaches(hand, State::STAYING, 1));
		EXPECT_EQ(plan(hand).place, lunch.place);
		EXPECT_EQ(hand->is_visible(), lunch.seated);
		ASSERT_TRUE(reaches(hand, State::WORKING, 21));
		EXPECT_FLOAT_EQ(hand->rest_mult, 1 + lunch.bonus);
		EXPECT_FALSE(reaches(hand, State::LEAVING, 2));
	}
}

TEST_F(Schedule, ALongWayIsHoppedAndTheJobGoesOnWhereItWasLeft) {
	open({ { "worker_homes", 1 }, { "canteen", 1 } });
	const Vector3 job(60, 0, -6), next(61, 0, -9);
	put_farmer({ 9, 0, -20 });
	Hand *hand = hire("a#1", job);
	hand->walk_by({ next });
	Item *egg = Item::spawn("egg", job);
	hand->stack->add(egg);
	wait(0.5);
	set_time(kLunchTime);
	ASSERT_TRUE(work_until([&] { return !hand->is_visible(); }, 5));
	EXPECT_NEAR(hand->get_position().z, 1.2f, 1.1f) << "it goes out of sight on the road";
	ASSERT_TRUE(work_until([&] { return hand->is_visible(); }, 6.1));
	EXPECT_FALSE(work_until([&] { return egg->is_visible(); }, 4)) << "what it carries is put away for the break";
	ASSERT_TRUE(reaches(hand, State::STAYING, 15));
	EXPECT_EQ(hand->get_position(), schedule()->canteen->seat_pos(0));

	ASSERT_TRUE(reaches(hand, State::WORKING, 35));
	EXPECT_EQ(hand->get_position(), job);
	EXPECT_EQ(text(Variant(hand->path)), text(Variant(Array::make(next))));
	EXPECT_TRUE(hand->is_visible() && hand->stack->is_visible());
	put_farmer(job);
	EXPECT_TRUE(work_until([&] { return egg->is_visible(); }, 1));
}

TEST_F(Schedule, EveryCanteenIsEnteredByItsOwnDoor) {
	const Dictionary annex = dictionary_of({ { "type", "canteen" }, { "n", 1 }, { "region", "dairy" }, { "slot", 1 }, { "k", 1 } });
	frame_s = 1 / 30.0;
	play_farm({ { "land_dairy", 1 }, { "worker_homes", 1 }, { "canteen", 1 }, { "x_canteen_1", 1 } }, { { "extras", Array::make(annex) } });
	set_time(kBeforeCoffee);
	for (Canteen *house : schedule()->all_canteens()) {
		SCOPED_TRACE(text(house->site));
		put_farmer(house->door() + Vector3(0, 0, 6));
		set_time(kBeforeCoffee);
		std::vector<Hand *> team;
		for (int i = 0; i < 12; i++)
			team.push_back(hire(vformat("%d#%d", int(house->site.x), i), house->door() + Vector3(0.2f * i, 0, 16)));
		set_time(kLunchTime);
		int inside = 0;
		const float front_z = house->site.z + 2.6f * house->site_scale;
		std::map<const Hand *, Vector3> before;
		EXPECT_TRUE(work_until([&] {
			for (const Hand *hand : team) {
				const Vector3 at = hand->get_position(), from = std::exchange(before[hand], at);
				if (from.z > front_z && at.z <= front_z) {
					inside++;
					EXPECT_NEAR(at.x, house->door().x, 0.5f) << "through the wall";
				}
			}
			return house->guests() == 12;
		}, 20));
		EXPECT_EQ(inside, 12);
	}
}

TEST_F(Schedule, ACrowdFillsTheRoadAndComesFromBeyondTheView) {
	open({ { "worker_homes", 1 }, { "canteen", 1 } });
	put_farmer({ 12, 0, 0 });
	for (int i = 0; i < 30; i++)
		hire(vformat("crowd%d#1", i), { 60, 0, -3 });
	set_time(kLunchTime);
	float north = INFINITY, south = -INFINITY;
	std::map<const Walker *, bool> seen;
	const auto watch = [&] {
		for (const Walker *hand : hands) {
			const Vector3 at = hand->get_position();
			const bool was_seen = std::exchange(seen[hand], hand->is_visible());
			EXPECT_TRUE(was_seen || !hand->is_visible() || !World::in_view(at, 0)) << "out of nothing at " << text(at);
			if (at.x > 12 && at.x < 20 && hand->is_visible()) {
				north = std::min(north, at.z);
				south = std::max(south, at.z);
			}
		}
		return schedule()->canteen->guests() == 12;
	};
	EXPECT_TRUE(work_until(watch, 30));
	EXPECT_GT(south - north, 1.5f);
	EXPECT_GE(north, 0.1f);
	EXPECT_LE(south, 2.3f);
}

TEST_F(Schedule, NobodyVanishesBeforeAFarmerWhoWalksAlong) {
	open({ { "worker_homes", 1 }, { "canteen", 1 } });
	const Hand *hand = hire("a#1", { 60, 0, -6 });
	put_farmer({ 60, 0, 0 });
	set_time(kLunchTime);
	EXPECT_TRUE(work_until([&] {
		put_farmer({ hand->get_position().x + 5, 0, 0 });
		EXPECT_TRUE(hand->is_visible()) << text(hand->get_position());
		return HasFailure() || plan(hand).state == State::STAYING;
	}, 40));
}

TEST_F(Schedule, ABusyWorkerIsGivenTimeToFinishAndThenSentOff) {
	const struct {
		int team;
		float clock, waits_s;
	} cases[] = { { 1, kLunchTime, 5 }, { 2, 346, 15 }, { 1, 242, 15 + 40 } };
	for (const auto &c : cases) {
		open({ { "worker_homes", 1 }, { "ahwa", 1 } });
		Hand *hand = hire_team(c.team).back();
		hand->busy = true;
		set_time(c.clock);
		EXPECT_FALSE(work_until([&] { return plan(hand).is_away(); }, c.waits_s - 2.5)) << c.clock;
		EXPECT_TRUE(work_until([&] { return plan(hand).is_away(); }, 5)) << c.clock;
	}
}

TEST_F(Schedule, TheNightShiftCoversUntilTheSleeperIsBack) {
	open({ { "worker_homes", 1 } });
	const std::vector<Hand *> team = hire_team(3);
	set_time(390);
	ASSERT_TRUE(reaches(team[1], State::STAYING, 6));
	EXPECT_TRUE(team[0]->covering && !team[2]->covering);
	EXPECT_EQ(team[0]->stack->capacity, 8);
	EXPECT_TRUE(work_until([&] { return schedule()->homes->sleepers == 1; }, 1));
	expect_text("WORKERS GO HOME TO SLEEP");

	ASSERT_TRUE(reaches(team[1], State::WORKING, 20));
	EXPECT_FLOAT_EQ(team[1]->rest_mult, 1.45f);
	ASSERT_TRUE(reaches(team[2], State::STAYING, 20));
	team[2]->queue_free();
	EXPECT_TRUE(work_until([&] { return !team[0]->covering && !team[1]->covering && schedule()->homes->sleepers == 0; }, 2));
}

TEST_F(Schedule, APhaseIsNotAnnouncedAgainWhenThePlayerComesBack) {
	open({ { "worker_homes", 1 }, { "canteen", 1 } }, kLunchTime);
	expect_text("LUNCH WHISTLE!");
	world()->save_now();
	world()->emit_signal("go_reload");
	wait_for_farm();
	wait(2);
	EXPECT_EQ(schedule()->phase(), FarmSchedule::Phase::LUNCH);
	EXPECT_FALSE(sees("LUNCH WHISTLE!"));
	set_time(390);
	expect_text("WORKERS GO HOME TO SLEEP", 8); // after NIGHT MARKET!
}

TEST_F(Schedule, SleepThatAnUrgentJobCutsShortIsMadeUpFor) {
	open({ { "worker_homes", 1 } });
	Hand *sleeper = hire_team(2).back();
	set_time(440);
	ASSERT_TRUE(reaches(sleeper, State::STAYING, 2));
	sleeper->needed = true;
	ASSERT_TRUE(reaches(sleeper, State::WORKING, 1));
	EXPECT_FALSE(reaches(sleeper, State::STAYING, 14));
	EXPECT_EQ(sleeper->rest_mult, 1);

	sleeper->needed = false;
	ASSERT_TRUE(reaches(sleeper, State::STAYING, 2));
	EXPECT_FALSE(reaches(sleeper, State::WORKING, 19));
	ASSERT_TRUE(reaches(sleeper, State::WORKING, 2));
	EXPECT_FLOAT_EQ(sleeper->rest_mult, 1 + 0.45f * 0.6f);
	EXPECT_FALSE(reaches(sleeper, State::STAYING, 3));
}

TEST_F(Schedule, NobodyGoesToACoffeeHouseThatTheBankHasFrozen) {
	open({ { "worker_homes", 1 }, { "ahwa", 1 } }, 136);
	world()->mark_mortgaged("coffee", true);
	const Hand *hand = hire("a#1");
	EXPECT_FALSE(reaches(hand, State::LEAVING, 5));
	set_time(kLunchTime);
	ASSERT_TRUE(reaches(hand, State::STAYING, 2));
	EXPECT_EQ(plan(hand).place, DayPlan::Place::HOME);
	ASSERT_TRUE(reaches(hand, State::WORKING, 12));

	world()->mark_mortgaged("coffee", false);
	set_time(300);
	ASSERT_TRUE(reaches(hand, State::STAYING, 2));
	EXPECT_EQ(plan(hand).place, DayPlan::Place::AHWA);
}

TEST_F(Schedule, CoffeeWithoutASeatIsOwedUntilOneIsFreeOrTheWhistleBlows) {
	open({ { "worker_homes", 1 }, { "ahwa", 1 }, { "canteen", 1 } });
	Ahwa *house = schedule()->ahwa.get();
	const Hand *lucky = hire("a#1"), *unlucky = hire("b#1");
	while (house->claim_seat(world()->player) >= 0) {
	}
	set_time(136);
	work(5);
	EXPECT_EQ(plan(unlucky).owed, DayPlan::MORNING_COFFEE);

	house->leave_seat(0);
	ASSERT_TRUE(work_until([&] { return house->guests() == 1; }, 2));
	if (plan(unlucky).is_away())
		std::swap(lucky, unlucky);
	EXPECT_TRUE(work_until([&] { return schedule()->phase_text() == "COFFEE BREAK"; }, 1));
	set_time(151.5f);
	ASSERT_TRUE(reaches(unlucky, State::STAYING, 3));
	EXPECT_EQ(plan(unlucky).tag, DayPlan::LUNCH);
	EXPECT_EQ(plan(unlucky).owed, DayPlan::NONE);
	EXPECT_TRUE(reaches(lucky, State::RETURNING, 6)) << "a late coffee is a short one";
}

TEST_F(Schedule, ABonusIsSavedUntilItRunsOutAndASmallerOneLeavesItAlone) {
	frame_s = 0.1;
	play_farm({ { "worker_homes", 1 } }, { { "sched", json(R"({"bonus": {"a#1": [0.3456, 30], "gone#1": [0.1, 7], "odd#1": "x"}})") } });
	look_away();
	set_time(kLunchTime);
	const Hand *hand = hire("a#1");
	ASSERT_TRUE(reaches(hand, State::WORKING, 10));
	EXPECT_EQ(as_json(saved_now()["sched"]), as_json(json(R"({"bonus": {"a#1": [0.35, 20], "gone#1": [0.1, 7]}, "cups": 0, "night_peak": 0, "lunch_peak": 0})")));
	EXPECT_TRUE(work_until([&] { return hand->rest_mult == 1; }, 22));
	EXPECT_FALSE(read_dictionary(schedule()->to_save(), "bonus").has("a#1"));
}

TEST_F(Schedule, ACrowdAtLunchOrAtNightBringsAnAnnexThatTakesItsShare) {
	const struct {
		const char *type;
		float clock;
	} shortages[] = { { "canteen", kLunchTime }, { "homes", 360 } };
	for (const auto &shortage : shortages) {
		const char *type = shortage.type;
		const float clock = shortage.clock;
		SCOPED_TRACE(type);
		open({ { "land_dairy", 1 }, { "land_mill", 1 }, { "worker_homes", 8 }, { "canteen", 3 } });
		const bool beds = clock > kLunchTime;
		const int room = beds ? schedule()->bed_count() : schedule()->seat_count();
		for (int i = 0; i < room + room / 10 + 1; i++) {
			hire(vformat("crew%d#2", i));
			if (beds) // his cover
				hire(vformat("crew%d#1", i));
		}
		work(7);
		EXPECT_TRUE(world()->extras.is_empty());

		set_time(clock);
		ASSERT_TRUE(work_until([&] { return !world()->unbuilt_annex(type).is_empty(); }, 15));
		const String annex = world()->unbuilt_annex(type);
		EXPECT_EQ(world()->extras.size(), 1);
		world()->money = world()->tile_of(annex)->price;
		ASSERT_EQ(text(world()->buy_tile(annex)), "");
		EXPECT_FALSE(schedule()->needs_more(type));

		wait(3); // the camera shows the new house
		look_away();
		set_time(470);
		ASSERT_TRUE(work_until([&] { return world()->sky->t < 10; }, 15));
		set_time(clock);
		EXPECT_TRUE(work_until([&] { return beds ? schedule()->extra_homes.first()->sleepers > 0 : schedule()->extra_canteens.first()->guests() > 0; }, 10));
	}
}

} // namespace

} // namespace godot
