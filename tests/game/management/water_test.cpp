// Tanks, and those who fill them.

#include "game/world/rebuild_fixture.h"

#include "game/management/farm_schedule.h"
#include "game/management/water_worker.h"
#include "game/sky/farm_sky.h"
#include "game/stations/ahwa.h"
#include "game/stations/crop_field.h"
#include "game/stations/machine.h"
#include "game/stations/pile.h"
#include "game/stations/producer.h"

#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/multi_mesh.hpp>
#include <godot_cpp/classes/multi_mesh_instance3d.hpp>

#include <algorithm>

namespace godot {

namespace {

struct Water : RebuildTest {
	// Nobody carries water until `hire` is called.
	void open(Entries levels) {
		frame_s = 0.1;
		play({ "--money=0" });
		for (const auto &[id, level] : levels)
			raise(id, level);
		world()->_refresh_tiles(); // the first comes for free
		for (WaterWorker *worker : water()->workers)
			worker->queue_free();
		wait(3.5);
	}
	WaterWorker *hire() {
		water()->set_watermen(vformat("water_workers#%d", water()->worker_count() + 1), { 0, 0, -20 });
		return find_all<WaterWorker>().back();
	}
	FarmWater *water() const { return world()->water; }
	Node3D *place(const String &id) const { return world()->crop_fields.has(id) ? live_in<Node3D>(world()->crop_fields[id]) : world()->station<Node3D>(id); }
	FarmWater::Tank tank(const String &id) const { return water()->tank_of(place(id)); }
};

TEST_F(Water, FrozenLandLacksNone) {
	open({ { "land_dairy", 1 }, { "barn_a", 1 } });
	tank("barn_a")->set_level(0);
	wait(3.5);
	EXPECT_TRUE(water()->shortage());
	EXPECT_EQ(water()->status().low, 1);
	world()->mark_mortgaged("dairy", true);
	EXPECT_EQ(water()->status().low, 0);
	EXPECT_FALSE(water()->best_tank({}));
	wait(200);
	EXPECT_FALSE(water()->shortage() || sees("WATER SHORTAGE"));
}

TEST_F(Water, ADryTankStopsItsPlaceUntilAWorkerComes) {
	open({ { "coop_a", 2 }, { "bread_factory", 1 } });
	for (Walker *walker : find_all<Walker>())
		if (!walker->staff_id.is_empty()) // the bakery's helper
			walker->queue_free();
	const Producer *coop = world()->station<Producer>("coop_a");
	const Machine *bakery = world()->station<Machine>("bread_factory");
	CropField *field = Object::cast_to<CropField>(place("field_corn"));
	for (const char *id : { "coop_a", "bread_factory", "field_corn" })
		tank(id)->set_level(0);
	Item::fill(coop->trough, "corn", 20);
	Item::fill(bakery->input, "flour", 5);
	Item::fill(bakery->input, "egg", 5);
	field->collect_at(field->random_alive(), 2);
	wait(3); // for what was under way
	const auto yields = [&] { return std::array{ coop->tray->count() + coop->catch_pending, bakery->output->count(), field->_alive_count }; };
	const auto before = yields();

	expect_text("STOPPED - NO WATER", 35);
	wait(2);
	EXPECT_EQ(yields(), before);
	EXPECT_EQ(water()->status().dry.size(), 3u);
	EXPECT_EQ(text(tank("coop_a")->label->get_text()), "NO WATER");
	EXPECT_NE(log().find("WATER dry: CHICKEN FEED"), std::string::npos);
	put_farmer(tank("coop_a")->at + Vector3(2, 0, 1));
	wait(0.3);
	shot("dry_tank");

	hire();
	EXPECT_TRUE(wait_until([&] { return yields()[0] > before[0] && yields()[1] > before[1] && yields()[2] > before[2]; }, 150));
	EXPECT_TRUE(water()->status().dry.empty());
	EXPECT_NE(log().find("WATER back: BAKERY"), std::string::npos);
}

TEST_F(Water, APlaceDrinksOnlyWhileItWorks) {
	open({ { "coop_a", 1 }, { "flour_mill", 1 }, { "bread_factory", 1 }, { "ahwa", 1 } });
	frame_s = 1 / 128.0; // however long the slow tick's queue is, it comes soon after each half second
	EXPECT_FALSE(tank("flour_mill"));
	std::vector<Vector3> drawn;
	for (const MultiMeshInstance3D *row : find_all<MultiMeshInstance3D>(water()))
		for (int i = 0; i < row->get_multimesh()->get_instance_count(); i++)
			drawn.push_back(row->get_multimesh()->get_instance_transform(i).origin);
	EXPECT_EQ(drawn.size(), water()->tanks.size());
	for (const FarmWater::Tank &tank : water()->tanks)
		EXPECT_TRUE(std::ranges::count(drawn, tank->barrel_pos()) == 1) << text(tank->title);

	Producer *coop = world()->station<Producer>("coop_a");
	const auto drunk_in_5_s = [&] {
		const double before = tank("coop_a")->level();
		wait(5);
		return before - tank("coop_a")->level();
	};
	EXPECT_NEAR(drunk_in_5_s(), 5 * (0.012 + 0.002 * coop->animal_count()), 0.015);
	coop->set_process_mode(Node::PROCESS_MODE_DISABLED);
	EXPECT_EQ(drunk_in_5_s(), 0);
	coop->set_process_mode(Node::PROCESS_MODE_INHERIT);
	Item::fill(coop->tray, "egg", 1000);
	EXPECT_EQ(drunk_in_5_s(), 0);
	for (const char *idle : { "field_corn", "bread_factory", "ahwa" })
		EXPECT_EQ(tank(idle)->fullness(), 1) << idle;

	for (int cup = 0; cup < 80; cup++) {
		EXPECT_FALSE(FarmWater::is_dry(place("ahwa")));
		FarmWater::use_water(place("ahwa"), 0.1f);
	}
	EXPECT_TRUE(FarmWater::is_dry(place("ahwa")));
}

TEST_F(Water, TheTankInGreatestNeedIsServedFirst) {
	open({ { "coop_a", 1 }, { "barn_c", 1 } });
	const FarmWater::Tank near = tank("coop_a"), far = tank("barn_c");
	const struct {
		double near, far;
		int reserved; // at the near one
		FarmWater::Tank best;
	} cases[] = {
		{ 1.5, 0, 0, far }, { 1.9, 1.7, 0, far }, { 3.5, 3, 0, near }, { 4.5, 6, 0, near },
		{ 4.9, 6, 0, nullptr }, { 3, 6, 3, nullptr }, { 0, 4, 6, far },
	};
	for (const auto &c : cases) {
		near->set_level(c.near);
		near->reserved = c.reserved;
		far->set_level(c.far);
		EXPECT_EQ(water()->best_tank(near->at), c.best) << c.near << " and " << c.far;
	}
	place("barn_c")->set_process_mode(Node::PROCESS_MODE_DISABLED);
	EXPECT_FALSE(water()->best_tank(near->at));
}

TEST_F(Water, OneWorkerGoesForATankAndKeepsWhatIsLeftOver) {
	open({});
	const FarmWater::Tank thirsty = tank("field_corn");
	thirsty->set_level(4.5);
	const WaterWorker *first = hire(), *second = hire();
	wait(1);
	EXPECT_EQ(thirsty->reserved, 1);
	EXPECT_FALSE(second->target);
	put_farmer({ first->farm->fill_spot(thirsty->at.x).x + 2, 0, -31 });
	ASSERT_TRUE(wait_until([&] { return first->stack->count() == 3; }, 20));
	shot("lake");
	EXPECT_NEAR(first->model->get_global_position().y, 0.27, 0.01) << "on the deck";

	ASSERT_TRUE(wait_until([&] { return !first->target; }, 20));
	EXPECT_EQ(thirsty->level(), 6);
	EXPECT_EQ(thirsty->reserved, 0);
	EXPECT_EQ(first->stack->count(), 2);
	EXPECT_EQ(first->model->get_global_position().y, 0);
	EXPECT_TRUE(wait_until([&] { return second->get_position().distance_to(water()->idle_spot(1)) < 3; }, 5));
}

TEST_F(Water, AfterALoadEveryWorkerStandsByHimself) {
	play_farm({ { "coop_a", 1 }, { "land_dairy", 1 }, { "land_mill", 1 }, { "water_workers", 26 } });
	const std::vector<WaterWorker *> workers = find_all<WaterWorker>();
	ASSERT_EQ(workers.size(), 26u);
	for (int second = 0; second < 5; second++) {
		for (const WaterWorker *one : workers)
			for (const WaterWorker *other : workers)
				EXPECT_TRUE(one == other || one->get_position().distance_to(other->get_position()) > 0.8f) << one->index << " and " << other->index;
		wait(1);
	}
}

TEST_F(Water, NoBarrelStandsWhereACrewWorks) {
	open({ { "butcher", 1 }, { "poultry_plant", 1 }, { "fish_rest", 1 } });
	for (const char *id : { "butcher", "poultry_plant", "fish_rest" }) {
		world()->open_region(entry(id)["region"], true);
		Machine *house = world()->station<Machine>(id);
		put_farmer(house->get_position() + Vector3(0, 0, 7));
		const Array goods = house->recipe.keys();
		for (int i = 0; i < goods.size(); i++)
			Item::fill(house->input, goods[i], 4);
		float nearest = INFINITY;
		EXPECT_TRUE(wait_until([&] {
			nearest = std::min(nearest, ground_distance(house->crew->get_global_position(), tank(id)->barrel_pos()));
			return house->output->count() > 0;
		}, 60)) << id;
		shot(std::string("crew_") + id);
		EXPECT_GT(nearest, 0.6f) << id;
	}
}

TEST_F(Water, AReservationIsGivenBackHoweverTheTripEnds) {
	open({ { "worker_homes", 1 }, { "ahwa", 1 } });
	const FarmWater::Tank thirsty = tank("ahwa"); // a long way off
	thirsty->set_level(0);
	const auto sets_off = [&] { return wait_until([&] { return thirsty->reserved == 4; }, 60); };
	const auto gives_back = [&] { return wait_until([&] { return thirsty->reserved == 0; }, 8); };
	world()->sky->t = 0;

	WaterWorker *worker = hire();
	ASSERT_TRUE(sets_off());
	worker->queue_free();
	ASSERT_TRUE(gives_back());

	worker = hire();
	ASSERT_TRUE(sets_off());
	world()->sky->t = FarmSchedule::kLunch.from;
	ASSERT_TRUE(gives_back());
	EXPECT_TRUE(world()->schedule->plan_of(worker)->is_away());

	ASSERT_TRUE(wait_until([&] { return worker->state == WaterWorker::State::TO_TANK && !world()->schedule->plan_of(worker)->is_away(); }, 120));
	world()->zones.clear(); // no farm loses a station in play: the next save would look for its piles
	place("ahwa")->queue_free();
	EXPECT_TRUE(gives_back());
	EXPECT_TRUE(wait_until([&] { return !thirsty->label && water()->tanks.size() == 1; }, 4));
}

TEST_F(Water, WorkersAreForHireFromAShortageUntilThreeMinutesAfter) {
	frame_s = 1 / 16.0;
	play({ "--money=5000", "--watermen=2" });
	raise("coop_a", 1);
	world()->_refresh_tiles();
	EXPECT_EQ(water()->worker_count(), 1) << "the first is free";
	wait(4);
	EXPECT_FALSE(world()->tile_of("water_workers"));

	tank("field_corn")->set_level(2.9);
	ASSERT_TRUE(wait_until([&] { return world()->tile_of("water_workers"); }, 4));
	for (const int price : { 600, 930 }) {
		ASSERT_EQ(world()->tile_of("water_workers")->price, price);
		ASSERT_EQ(text(world()->buy_tile("water_workers")), "");
		world()->_refresh_tiles();
		EXPECT_EQ(water()->worker_count(), 2) << "the switch allows no more";
	}
	EXPECT_FALSE(wait_until([&] { return !world()->tile_of("water_workers"); }, 175));
	EXPECT_TRUE(wait_until([&] { return !world()->tile_of("water_workers"); }, 45));
}

} // namespace

} // namespace godot
