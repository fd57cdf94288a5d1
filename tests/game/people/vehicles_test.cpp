#include "../stations/stations_fixture.h"

#include "game/people/harvester.h"
#include "game/people/supply_van.h"
#include "game/stations/crop_field.h"
#include "game/stations/pile.h"
#include "game/world/zone.h"

namespace godot {

struct Vehicles : StationsTest {
	Node3D *farmer = nullptr;
	Harvester *harvester(int level, const Rect2 &ground = Rect2(10, -17, 7, 10)) {
		CropField *field = put(memnew(CropField));
		field->setup("wheat", ground);
		Harvester *tractor = memnew(Harvester);
		tractor->field = field;
		tractor->pallet = put(memnew(Pile), { 12, 0, -4 });
		tractor->crop = "wheat";
		tractor->farmer = farmer;
		put(tractor);
		if (level > 1)
			tractor->set_level(level);
		return tractor;
	}
	static bool touches(const Harvester *tractor, const Vector3 &person) {
		const Vector3 seen = tractor->model->get_global_transform().affine_inverse().xform(person);
		return std::abs(seen.x) < 1.3f && seen.z > -1.85f && seen.z < 1.2f;
	}
	SupplyVan *van(int level) {
		SupplyVan *supply = memnew(SupplyVan);
		supply->pile = put(memnew(Pile), { 30, 0, -2 });
		supply->pile->max_items = 1;
		supply->zone = Zone::make();
		supply->zone->mode = "give";
		supply->zone->pile = supply->pile;
		supply->zone->pos = supply->pile->get_position();
		supply->kinds = Array::make("flour", "egg");
		supply->level = level;
		supply->apply_capacity();
		return put(supply);
	}
	Camera3D *look_at_road(float x) {
		Camera3D *camera = put(memnew(Camera3D), { x, 14, 9 });
		camera->set_rotation({ -1, 0, 0 });
		camera->make_current();
		look_here();
		return camera;
	}
};

TEST_F(Vehicles, TheHarvesterDrivesItsRowsAtEveryLevelSeenOrNot) {
	for (bool seen : { true, false })
		for (int level = 1; level <= 20; level += seen ? 19 : 1) {
			SCOPED_TRACE("level " + std::to_string(level) + (seen ? ", seen" : ", unseen"));
			seen ? look_here() : look_away();
			Harvester *tractor = harvester(level, Rect2(10, -14, 8, 13.6f));
			ASSERT_EQ(tractor->waypoints.size(), 10u);
			for (int row_end = 1; row_end <= 21; row_end++)
				ASSERT_TRUE(wait_until([&] { return tractor->next == row_end % 10; }, 7)) << row_end;
			EXPECT_GT(tractor->pallet->count(), 40);
			memdelete(tractor->field);
			memdelete(tractor);
		}
}

// On three sides the fence stands 0.6 m from the field.
TEST_F(Vehicles, TheReelStaysInsideTheFieldsFence) {
	for (const int level : { 1, 20 }) {
		Harvester *tractor = harvester(level);
		for (int i = 0; i < 60 * 60; i++) {
			frame();
			for (const float side : { -1.1f, 1.1f }) {
				const Vector3 corner = tractor->model->get_global_transform().xform(Vector3(side, 0, -1.7f));
				ASSERT_TRUE(corner.x > 9.5f && corner.x < 17.5f && corner.z > -17.5f) << text(corner) << " at level " << level << ", " << i / 60 << " s";
			}
		}
		EXPECT_GT(tractor->pallet->count(), 40);
		memdelete(tractor->field);
		memdelete(tractor);
	}
}

TEST_F(Vehicles, TheHarvesterAndTheHandsKeepToTheirPartsOfTheField) {
	for (const int level : { 1, 20 }) {
		Harvester *tractor = harvester(level);
		const float border = -7 - Harvester::kHandsFront;
		for (int i = 0; i < 60 * 60; i++) {
			frame();
			for (const Vector3 &corner : { Vector3(-1.1f, 0, -1.7f), Vector3(1.1f, 0, -1.7f), Vector3(-0.9f, 0, 1.1f), Vector3(0.9f, 0, 1.1f) })
				ASSERT_LT(tractor->model->get_global_transform().xform(corner).z, border + 0.01f) << "at level " << level << ", " << i / 60 << " s";
			ASSERT_GT(tractor->field->random_alive().z, border + 0.2f);
			ASSERT_GT(tractor->field->random_alive({ 12, 0, -16 }, 2.5f).z, border + 0.2f) << "from behind the tractor they come back";
		}
		EXPECT_GT(tractor->pallet->count(), 40);
		memdelete(tractor->field);
		memdelete(tractor);
	}
}

TEST_F(Vehicles, TheHarvesterStopsForTheFarmerAndMowsElsewhere) {
	farmer = put(memnew(Node3D));
	for (const int level : { 1, 20 })
		for (const Vector3 &place : { Vector3(13, 0, -16), Vector3(14, 0, -15), Vector3(16, 0, -14.5f), Vector3(18.5f, 0, -16), Vector3(15, 0, -13) }) {
			farmer->set_position({ 15, 0, 1 });
			Harvester *tractor = harvester(level, Rect2(10, -17, 10, 10));
			step(4);
			while (ground_distance(tractor->get_position(), place) < 3.5f)
				frame();
			farmer->set_position(place);
			float stands_s = 0;
			for (int i = 0; i < 60 * 60; i++) {
				const Vector3 before = tractor->get_position();
				frame();
				ASSERT_FALSE(touches(tractor, place)) << text(place) << " at level " << level << ", " << i / 60 << " s";
				stands_s = tractor->get_position() == before ? stands_s + 1.0f / 60 : 0;
				ASSERT_LT(stands_s, 2) << text(place) << " at level " << level << ", " << i / 60 << " s";
			}
			memdelete(tractor->field);
			memdelete(tractor);
		}
}

TEST_F(Vehicles, EveryThreePlantsAreAGoodAndAFullPalletLosesNone) {
	Harvester *tractor = harvester(1);
	FieldCore *field = tractor->field;
	field->grow_mult = 0;
	tractor->pallet->max_items = 5;
	step(3);
	strip("harvester", { .at = { 13.5f, 0, -14 }, .distance = 14, .from = { 0, 0.9f, 1 } }, 8, 0.8);
	step(10);
	const int plants = field->cells() - field->_alive_count;
	EXPECT_GT(plants, field->cells() / 3);
	EXPECT_EQ(tractor->pallet->count(), 5);
	EXPECT_EQ(tractor->loaded, 10);
	EXPECT_EQ(3 * 15 + tractor->cut, plants);

	tractor->pallet->max_items = 999;
	step(10);
	EXPECT_EQ(goods("wheat"), (field->cells() - field->_alive_count) / 3);
	EXPECT_EQ(tractor->pallet->count(), goods("wheat"));
}

TEST_F(Vehicles, AHarvestersLevelServesFieldAndPalletToo) {
	Harvester *tractor = harvester(5);
	EXPECT_FLOAT_EQ(tractor->speed, 3.36f);
	EXPECT_FLOAT_EQ(tractor->field->grow_mult, 1.6f);
	EXPECT_EQ(tractor->pallet->max_items, 49);
}

TEST_F(Vehicles, AHarvestersYieldFollowsItsLevelHoweverShortTheFrames) {
	for (const int level : { 2, 5, 6 })
		for (const double frame_s : { 1.0 / 120, 0.2 }) {
			Harvester *tractor = harvester(level);
			tractor->field->grow_mult = 0;
			for (double t = 0; t < 10; t += frame_s)
				frame(frame_s);
			const int plants = tractor->field->cells() - tractor->field->_alive_count;
			ASSERT_GT(plants, 100);
			EXPECT_NEAR(3 * (tractor->pallet->count() + tractor->loaded) + tractor->cut, plants * (1 + 0.12 * (level - 1)), 0.51) << level << ", " << frame_s;
			memdelete(tractor);
		}
}

TEST_F(Vehicles, AHarvesterWithoutRowsStandsStill) {
	Harvester *lost = put(memnew(Harvester)), *cramped = harvester(1, Rect2(0, 0, 5, 1.4f));
	lost->set_level(2);
	step(1);
	EXPECT_EQ(lost->get_position(), Vector3());
	EXPECT_TRUE(cramped->get_position().is_equal_approx({ 4.2f, 0, 1.4f }));
}

TEST_F(Vehicles, TheVanComesByItsLevelAndHalfAsOftenAtNight) {
	const struct {
		int level;
		bool night, seen;
		float every_s;
		int each;
	} cases[] = { { 1, false, true, 22, 8 }, { 1, true, true, 44, 8 }, { 5, false, false, 11.48f, 16 }, { 10, false, true, 6, 26 } };
	for (const auto &one : cases) {
		one.seen ? look_here() : look_away();
		FarmNow::night = one.night;
		SupplyVan *supply = van(one.level);
		step(4.2);
		ASSERT_TRUE(wait_until([&] { return supply->pile->count() > 0; }, 1));
		EXPECT_EQ(supply->pile->count_kind("flour"), one.each);
		EXPECT_EQ(supply->pile->count_kind("egg"), one.each);
		EXPECT_TRUE(supply->van->get_global_position().is_equal_approx({ 30, 0, -0.55f }));
		step(one.every_s - 0.4);
		EXPECT_EQ(supply->pile->count(), 2 * one.each) << one.level;
		step(0.9);
		EXPECT_EQ(supply->pile->count(), 4 * one.each) << one.level;
		memdelete(supply);
	}
}

TEST_F(Vehicles, NobodySeesTheVanAppearOrVanish) {
	for (const float x : { 30.0f, 22.0f, 40.0f, 52.0f, 8.0f }) {
		Camera3D *camera = look_at_road(x);
		SupplyVan *supply = van(1);
		bool was_there = false;
		int changes = 0;
		for (int i = 0; i < 60 * 15; i++) {
			const Vector3 before = supply->van->get_global_position();
			frame();
			if (supply->van->is_visible() == was_there)
				continue;
			was_there = !was_there;
			changes++;
			EXPECT_FALSE(camera->is_position_in_frustum(was_there ? supply->van->get_global_position() : before)) << "seen from " << x;
		}
		EXPECT_EQ(changes, 2);
		memdelete(supply);
		memdelete(camera);
	}
}

TEST_F(Vehicles, TheVanWaitsForWhoeverStandsInItsWayAndStillUnloads) {
	look_at_road(30);
	SupplyVan *supply = van(10);
	const Vector3 in_its_way(27, 0, -0.5f), beside_it(24, 0, -2);
	for (int i = 0; i < 60 * 20; i++) {
		frame();
		Vehicle::comes_by(in_its_way, Vector3());
		if (supply->van->is_visible()) {
			ASSERT_LT(supply->van->get_global_position().x, 25.2f);
		}
	}
	EXPECT_FALSE(Vehicle::comes_by(beside_it, Vector3(0, 0, 1))) << "he would stop everybody else, too";
	EXPECT_GT(supply->pile->count(), 0);
	const float from_x = supply->van->get_global_position().x;
	step(0.2);
	EXPECT_LT(supply->van->get_global_position().x, from_x + 0.5f) << "it darts off";
	ASSERT_TRUE(wait_until([&] { return supply->van->get_global_position().x == 30; }, 4));
	EXPECT_TRUE(Vehicle::comes_by(Vector3(30, 0, -2), Vector3(0, 0, 1)));
	EXPECT_FALSE(Vehicle::comes_by(Vector3(30, 0, -2), Vector3(0, 0, -1)));
}

TEST_F(Vehicles, AVanWaitsBehindTheOneBeforeIt) {
	look_at_road(30);
	const SupplyVan *first = van(1);
	step(1);
	const SupplyVan *second = van(1);
	for (int i = 0; i < 60 * 8; i++) {
		frame();
		if (first->van->is_visible() && second->van->is_visible()) {
			ASSERT_GT(first->van->get_global_position().x - second->van->get_global_position().x, 3.6f);
		}
	}
	EXPECT_GT(second->pile->count(), 0);
}

TEST_F(Vehicles, TheVanBringsOnlyWhatThereIsRoomFor) {
	SupplyVan *supply = van(1);
	fill(supply->pile, "flour", 21);
	fill(supply->pile, "egg", 24);
	step(3.9);
	strip("van", { .at = { 30, 0.5f, 0 }, .distance = 15 }, 8, 0.4);
	step(2);
	EXPECT_EQ(supply->pile->count_kind("flour"), 24);
	EXPECT_EQ(supply->pile->count(), 48);
	EXPECT_FALSE(wait_until([&] { return supply->van->is_visible(); }, 30));

	supply->zone->accepts["egg"] = 70;
	supply->level = 3;
	supply->apply_capacity();
	EXPECT_EQ(supply->zone->room("flour"), 16);
	EXPECT_EQ(supply->zone->room("egg"), 46);
	step(40);
	EXPECT_EQ(supply->pile->count(), 80); // the pile's own limit holds too
}

} // namespace godot
