#include "stations_fixture.h"

#include "game/models/models.h"
#include "game/people/walker.h"
#include "game/stations/canteen.h"
#include "game/stations/worker_homes.h"

namespace godot {

struct StaffHouses : StationsTest {
	Walker *worker() {
		Walker *w = put(memnew(Walker));
		w->build(Dictionary());
		return w;
	}
	static Label3D *label(const Node *house, const String &start) {
		for (int i = 0; i < house->get_child_count(); i++)
			if (Label3D *one = Object::cast_to<Label3D>(house->get_child(i)); one && one->is_visible() && one->get_text().begins_with(start))
				return one;
		return nullptr;
	}
	static int shown(const Node *house, const String &key) {
		const Ref<Mesh> mesh = Models::baked_cache()[key];
		int n = 0;
		for (int i = 0; i < house->get_child_count(); i++)
			if (const MeshInstance3D *one = Object::cast_to<MeshInstance3D>(house->get_child(i)))
				n += one->is_visible() && one->get_mesh() == mesh;
		return n;
	}
};

TEST_F(StaffHouses, TheCanteenGrowsWithItsLevel) {
	Canteen *canteen = put(memnew(Canteen));
	const struct {
		int level, seats;
		float meal_s, bonus;
	} levels[] = { { 1, 12, 10, 0.2f }, { 3, 24, 8, 0.28f }, { 7, 24, 5, 0.44f }, { 1, 24, 10, 0.2f } }; // seats stay
	for (const auto &row : levels) {
		canteen->set_level(row.level);
		frame();
		EXPECT_EQ(canteen->free_seats(), row.seats);
		EXPECT_FLOAT_EQ(canteen->meal_time(), row.meal_s);
		EXPECT_FLOAT_EQ(canteen->bonus(), row.bonus);
		EXPECT_EQ(shown(canteen, vformat("canteen_%d", MIN(row.level, 6))), 1);
	}
	EXPECT_TRUE(canteen->door().is_equal_approx({ 6.5f, 0, -24.2f }));
}

TEST_F(StaffHouses, SeatsAreClaimedSatOnAndComeFreeAgain) {
	Canteen *canteen = memnew(Canteen);
	canteen->site = { 30, 0, -10 };
	canteen->site_scale = 0.9f;
	put(canteen);
	std::vector<Walker *> staff;
	for (int i = 0; i < 12; i++)
		EXPECT_EQ(canteen->claim_seat(staff.emplace_back(worker())), i);
	EXPECT_EQ(canteen->claim_seat(worker()), -1);
	for (int i : { 0, 2, 4, 6, 7, 11 })
		canteen->sit(staff[i], i);
	canteen->inside = 3;
	step(2);
	EXPECT_EQ(canteen->guests(), 6);
	EXPECT_EQ(shown(canteen, "canteen_meal"), 6);
	EXPECT_TRUE(label(canteen, "+3"));
	EXPECT_TRUE(staff[4]->get_position().is_equal_approx(Vector3(30 - 1.75f * 0.9f, 0, -10 + 0.38f * 0.9f)));
	EXPECT_NEAR(std::cos(staff[4]->model->get_rotation().y), 1, 0.001f); // both look at the table
	EXPECT_NEAR(std::cos(staff[0]->model->get_rotation().y), -1, 0.001f);
	shot("canteen", { .at = canteen->site + Vector3(0, 1, 0), .distance = 11, .from = { 0.25f, 0.6f, 1 } });

	look_away();
	memdelete(staff[2]); // fired at the table
	canteen->leave_seat(7);
	canteen->leave_seat(12);
	step(1);
	EXPECT_EQ(staff[7]->parts[Walker::BODY]->get_position().y, 0);
	EXPECT_EQ(canteen->guests(), 4);
	EXPECT_EQ(shown(canteen, "canteen_meal"), 4);
	EXPECT_EQ(canteen->claim_seat(staff[7]), 2);
	EXPECT_EQ(canteen->free_seats(), 1);
}

TEST_F(StaffHouses, RestIsAsGoodAsBedsAndRepairsAllow) {
	WorkerHomes *homes = put(memnew(WorkerHomes));
	const struct {
		int level, sleepers;
		bool plumber, appliance;
		int beds;
		float quality;
	} cases[] = {
		{ 1, 0, false, false, 16, 1 },
		{ 1, 32, false, false, 16, 0.5f },
		{ 1, 50, true, false, 16, 0.2f },
		{ 3, 8, true, true, 32, 0.35f },
		{ 5, 50, false, false, 50, 1.05f },
		{ 9, 1, false, true, 90, 1.25f * 0.7f },
	};
	for (const auto &one : cases) {
		homes->set_level(one.level);
		homes->sleepers = one.sleepers;
		homes->call("set_broken", "plumber", one.plumber);
		homes->call("set_broken", "appliance", one.appliance);
		EXPECT_EQ(homes->beds(), one.beds);
		EXPECT_FLOAT_EQ(homes->rest_quality(), one.quality);
	}
}

TEST_F(StaffHouses, RepairServicesFindTheHomesByName) {
	WorkerHomes *homes = memnew(WorkerHomes);
	homes->site_scale = 0.9f;
	put(homes);
	EXPECT_EQ(Array(homes->call("svc_trades")), Array::make("plumber", "appliance"));
	EXPECT_TRUE(Vector3(homes->call("svc_anchor")).is_equal_approx({ 1, 3.78f, -25 }));
	EXPECT_TRUE(Vector3(homes->call("svc_spot")).is_equal_approx({ 3.07f, 0, -21.95f }));
	EXPECT_TRUE(Vector3(homes->call("svc_damage_pos", "plumber")).is_equal_approx({ 2.8f, 0, -1.25f }));
	EXPECT_TRUE(homes->entry_point().is_equal_approx({ 1, 0, -22.05f }));
}

TEST_F(StaffHouses, SleepersLieInTheBunks) {
	WorkerHomes *homes = put(memnew(WorkerHomes));
	homes->set_level(2);
	homes->at_home = 10;
	for (int sleepers : { 0, 10, 3 }) {
		homes->sleepers = sleepers;
		step(0.5);
		EXPECT_EQ(shown(homes, "home_sleeper"), MIN(sleepers, 6));
		EXPECT_EQ(label(homes, "Zzz") != nullptr, sleepers > 0);
	}
	shot("homes", { .at = homes->site + Vector3(0, 1, 0), .distance = 12, .from = { -0.25f, 0.6f, 1 } });
}

} // namespace godot
