#include "game/management/services_fixture.h"

#include "game/economy/farm_gifts.h"
#include "game/economy/farm_tips.h"
#include "game/management/road_lights.h"
#include "game/stations/ahwa.h"
#include "game/stations/pile.h"
#include "game/stations/worker_homes.h"
#include "support/hearing.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/label3d.hpp>

namespace godot {

namespace {

// clang-format off
struct Trouble { const char *place, *trade, *with_help, *without; };
constexpr Trouble kTroubles[] = {
	{ "coop_a",        "carpenter", "BROKEN BOARDS! CARPENTER ON THE WAY",    "BUILD A CARPENTER IN SERVICES" },
	{ "flour_mill",    "carpenter", "BROKEN BOARDS! CARPENTER ON THE WAY",    "BUILD A CARPENTER IN SERVICES" },
	{ "barn_a",        "electric",  "THE HEATER BROKE! THE ANIMALS ARE COLD", "THE HEATER BROKE! THE ANIMALS ARE COLD" },
	{ "bread_factory", "electric",  "POWER CUT! ELECTRICIAN ON THE WAY",      "BUILD AN ELECTRICIAN IN SERVICES" },
	{ "belt",          "electric",  "POWER CUT! ELECTRICIAN ON THE WAY",      "BUILD AN ELECTRICIAN IN SERVICES" },
	{ "road",          "electric",  "POWER CUT! ELECTRICIAN ON THE WAY",      "BUILD AN ELECTRICIAN IN SERVICES" },
	{ "worker_homes",  "plumber",   "A PIPE IS LEAKING! PLUMBER ON THE WAY",  "BUILD A PLUMBER IN SERVICES" },
	{ "ahwa",          "appliance", "BROKE! REPAIRMAN ON THE WAY",            "BUILD APPLIANCE REPAIR IN SERVICES" },
};
// clang-format on

struct Repairs : ServicesTest {
	void farm_of_all_troubles() {
		calm_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "barn_a", 1 }, { "land_mill", 1 }, { "flour_mill", 1 }, { "land_food", 1 }, { "bread_factory", 1 },
				{ "food_depot", 1 }, { "bread_factory_belt", 1 }, { "worker_homes", 1 }, { "land_coffee", 1 }, { "ahwa", 1 } });
		make_winter();
		wait(3); // the road gets its lamps
	}
	Node3D *place(const String &name) const {
		if (name == "belt")
			return find<Conveyor>();
		return name == "road" ? find<RoadLights>() : world()->station<Node3D>(name);
	}
	static bool works(Node3D *station) {
		if (const WorkerHomes *homes = Object::cast_to<WorkerHomes>(station))
			return homes->issues.is_empty();
		if (const Ahwa *ahwa = Object::cast_to<Ahwa>(station))
			return ahwa->broken.is_empty();
		return station->can_process();
	}
};

TEST_F(Repairs, EachTradeWalksToItsTroubleAndMendsIt) {
	farm_of_all_troubles();
	raise("coffee_grinder", 1);
	const Rect2 grinder = Machine::solids_for("coffee", place("coffee_grinder")->get_position())[0]; // before the coffee house
	for (const Trouble &trouble : kTroubles) {
		SCOPED_TRACE(trouble.place);
		const String shop = vformat("svc_%s_1", trouble.trade);
		raise(shop, 1);
		services()->xp[shop] = 14;
		ServiceWorker *worker = worker_of(shop);
		Node3D *station = place(trouble.place);

		break_down(station, trouble.trade);
		const FarmServices::Breakdown signs = *services()->breakdown_of(station);
		EXPECT_FALSE(works(station));
		EXPECT_TRUE(signs.alert);
		expect_text(trouble.with_help, 15);

		ASSERT_TRUE(wait_until([&] {
			EXPECT_FALSE(grinder.has_point(from_above(worker->get_position())));
			return worker->state == ServiceWorker::State::WORKING;
		}, 90));
		EXPECT_LT(ground_distance(worker->get_position(), FarmServices::work_spot(station)), 0.5f);
		look_at(worker, std::string(trouble.trade) + "_at_" + trouble.place);
		EXPECT_EQ(worker->count_label->get_text().to_int(), int(std::ceil(worker->work_left)));

		ASSERT_TRUE(wait_until([&] { return !is_broken(station); }, 20));
		expect_text("FIXED!", 15);
		frame();
		EXPECT_TRUE(works(station));
		EXPECT_FALSE(signs.alert || signs.damage || worker->busy());
		EXPECT_EQ(text(worker->level_label->get_text()), "LV16");
	}
	const ServiceWorker *carpenter = worker_of("svc_carpenter_1");
	EXPECT_EQ(carpenter->state, ServiceWorker::State::IDLE);
	EXPECT_LT(carpenter->get_position().distance_to(carpenter->home), 2);
}

TEST_F(Repairs, WithoutHelpATroubleEndsAfterThreeMinutesAndWorkGoesOn) {
	farm_of_all_troubles();
	Producer *coop = house("coop_a");
	Machine *mill = world()->station<Machine>("flour_mill");
	feed(coop);
	Item::fill(mill->input, "wheat", 10);

	double waited_s = 0;
	for (const Trouble &trouble : kTroubles) {
		break_down(place(trouble.place), trouble.trade);
		for (; !sees(trouble.without); waited_s += frame_s) {
			ASSERT_LT(waited_s, 100) << trouble.without;
			frame(frame_s);
		}
	}
	for (const char *tip : { "breakdown", "services", "homes_fix" })
		EXPECT_TRUE(world()->tips->seen.has(tip) || world()->tips->queue.has(tip)) << tip;
	const auto made = [&] { return std::pair(coop->tray->count(), mill->output->count()); };
	const auto before = made();
	wait(178 - waited_s);
	EXPECT_EQ(services()->broken.size(), std::size(kTroubles));
	EXPECT_EQ(made(), before);

	ASSERT_TRUE(wait_until([&] { return services()->broken.empty(); }, waited_s + 4));
	for (const Trouble &trouble : kTroubles)
		EXPECT_TRUE(works(place(trouble.place))) << trouble.place;
	EXPECT_TRUE(wait_until([&] { return made().first > before.first && made().second > before.second; }, 30));
	EXPECT_TRUE(services()->xp.is_empty());
	EXPECT_TRUE(logged(" by=-"));
}

TEST_F(Repairs, ABrokenMillNeitherSmokesNorRattles) {
	calm_farm({ { "land_mill", 1 }, { "flour_mill", 1 } });
	Machine *mill = world()->station<Machine>("flour_mill");
	Item::fill(mill->input, "wheat", 10);
	put_farmer(mill->get_position() + Vector3(0, 0, 6));
	const auto smokes = [&] { return mill->smoke->is_visible(); };
	const auto rattles = [&] { return !sounding_under(world(), "mill_loop").empty(); };
	ASSERT_TRUE(wait_until(rattles, 3) && smokes());
	break_down(mill, "carpenter");
	wait(2);
	EXPECT_FALSE(smokes());
	EXPECT_FALSE(wait_until(rattles, 1));
	services()->job_done(mill);
	EXPECT_TRUE(wait_until(rattles, 3) && wait_until(smokes, 3));
}

TEST_F(Repairs, ATradeWithoutItsShopSparesAYoungOrPoorFarm) {
	calm_farm({ { "coop_a", 1 }, { "land_dairy", 1 } });
	const auto open = [this](double played_s, int64_t money) {
		world()->gifts->clock = played_s;
		world()->money = money;
		std::string trades;
		for (const char *trade : { "carpenter", "electric", "vet", "plumber", "appliance" })
			if (services()->trade_open(trade))
				trades += trade[0];
		return trades;
	};
	EXPECT_EQ(open(5000, 1e6), "") << "one land is too few";
	raise("land_mill", 1);
	EXPECT_EQ(open(1199, 1e6), "");
	EXPECT_EQ(open(1200, 399), "");
	EXPECT_EQ(open(1200, 400), "c");
	EXPECT_EQ(open(1200, 1e6), "ce");
	raise("svc_vet_1", 1);
	raise("svc_plumber_1", 1);
	EXPECT_EQ(open(0, 0), "") << "no pharmacy, no homes";
	raise("svc_pharmacy_1", 1);
	raise("worker_homes", 1);
	EXPECT_EQ(open(0, 0), "vp");

	EXPECT_EQ(services()->break_candidates("electric").size(), find_all<RoadLights>().size()) << "heaters break in winter only";
}

TEST_F(Repairs, TheClockRunsInRealSecondsAndTriesAgainSooner) {
	calm_farm({ { "coop_a", 1 } });
	services()->t_next = 5;
	Engine::get_singleton()->set_time_scale(4);
	wait(4);
	EXPECT_NEAR(services()->t_next, 1, 0.9);
	wait(2);
	Engine::get_singleton()->set_time_scale(1);
	EXPECT_NEAR(services()->t_next, 59, 1.5) << "nothing could break";

	raise("svc_carpenter_1", 1);
	make_winter();
	ASSERT_TRUE(wait_until([&] { return is_broken(house("coop_a")); }, 60 / 1.6 + 1));
	EXPECT_NEAR(services()->t_next, 300, 2);
}

TEST_F(Repairs, PractisedShopsAreSentFirstAndKeepTheirLevel) {
	calm_farm({ { "coop_a", 1 }, { "coop_b", 1 }, { "coop_c", 1 }, { "svc_carpenter_1", 1 }, { "svc_carpenter_2", 1 } },
			{ { "services", json(R"({ "t_next": "soon", "xp": { "svc_carpenter_2": 5, "svc_carpenter_1": [] } })") } });
	ServiceWorker *novice = worker_of("svc_carpenter_1"), *master = worker_of("svc_carpenter_2");
	EXPECT_EQ(text(master->level_label->get_text()), "LV6");
	for (const char *coop : { "coop_a", "coop_b", "coop_c" })
		break_down(house(coop), "carpenter");
	EXPECT_EQ(master->target.get(), house("coop_a"));
	EXPECT_NEAR(master->work_left, 39.5, 0.1);
	EXPECT_EQ(novice->work_left, 60);

	EXPECT_TRUE(wait_until([&] { return master->target.get() == house("coop_c"); }, 60)) << "straight from the first job";
	services()->t_next = 123;
	play_again();
	EXPECT_TRUE(services()->broken.empty());
	EXPECT_NEAR(services()->t_next, 123, 5);
	EXPECT_EQ(text(worker_of("svc_carpenter_2")->level_label->get_text()), "LV7");
}

TEST_F(Repairs, WhatIsMendedUnderAMortgageWorksOnceThatIsLifted) {
	calm_farm({ { "land_dairy", 1 }, { "barn_a", 1 }, { "barn_b", 1 } });
	Producer *mended = house("barn_a"), *still_broken = house("barn_b");
	break_down(mended, "carpenter");
	break_down(still_broken, "carpenter");
	world()->mark_mortgaged("dairy", true);
	services()->job_done(mended);
	EXPECT_FALSE(mended->can_process());
	world()->mark_mortgaged("dairy", false);
	EXPECT_TRUE(mended->can_process());
	EXPECT_FALSE(still_broken->can_process());
}

TEST_F(Repairs, NobodyComesToLandThatTheBankHasFrozen) {
	calm_farm({ { "land_dairy", 1 }, { "barn_a", 1 }, { "barn_b", 1 }, { "svc_pharmacy_1", 1 }, { "svc_vet_1", 1 } });
	break_down(house("barn_a"), "carpenter");
	break_down(house("barn_b"), "vet");
	EXPECT_TRUE(worker_of("svc_vet_1")->busy());
	world()->mark_mortgaged("dairy", true);
	raise("svc_carpenter_1", 1);
	wait(300);
	EXPECT_FALSE(worker_of("svc_carpenter_1")->busy() || worker_of("svc_vet_1")->busy() || sees("THE VET NEEDS"));
	EXPECT_TRUE(is_broken(house("barn_a")) && services()->needs_med(house("barn_b"))) << "nothing gets worse";
	EXPECT_TRUE(services()->break_candidates("carpenter").empty());

	world()->mark_mortgaged("dairy", false);
	wait(3);
	EXPECT_TRUE(worker_of("svc_carpenter_1")->busy() && sees("THE VET NEEDS"));
	world()->money = 100'000;
	services()->buy_medicine(house("barn_b"));
	EXPECT_TRUE(wait_until([&] { return !is_broken(house("barn_b")); }, 200)) << "the vet comes again";
}

TEST_F(Repairs, AStationThatVanishesIsForgotten) {
	calm_farm({ { "svc_electric_1", 1 } });
	wait(3);
	break_down(find<RoadLights>(), "electric");
	const WeakNode<Node3D> marker = services()->broken[0].alert;
	find<RoadLights>()->queue_free();
	wait(3);
	EXPECT_TRUE(services()->broken.empty());
	EXPECT_FALSE(marker || worker_of("svc_electric_1")->busy());
	EXPECT_TRUE(services()->xp.is_empty());
}

} // namespace

} // namespace godot
