// The lake behind the farm and the drawing of the tanks.

#include "game/world/world_fixture.h"

#include "game/data/farm_data.h"
#include "game/management/farm_water.h"
#include "game/models/models.h"
#include "support/records.h"

namespace godot {

struct Lake : WorldTest {
	static AABB sand(const FarmWater *water) {
		const MeshInstance3D *bed = Object::cast_to<MeshInstance3D>(water->lake->get_child(0));
		return bed->get_global_transform().xform(bed->get_mesh()->get_aabb());
	}
};

TEST_F(Lake, LiesBehindTheOwnedLandAndIsOnlyBuiltAnewWhenThatGrows) {
	play();
	FarmWater *water = world()->water;
	const Dictionary owned = world()->open_regions;
	world()->open_regions = Dictionary();
	water->_build_lake();
	EXPECT_FALSE(water->lake);

	world()->open_regions = owned;
	water->_build_lake();
	const WeakNode<Node3D> first = water->lake;
	ASSERT_TRUE(first);
	EXPECT_NEAR(sand(water).position.x, FarmData::region_x("service") - 13.5f, 0.01f);
	water->_build_lake();
	EXPECT_TRUE(water->lake == first);
	put_farmer({ FarmData::region_x("service"), 0, -36 });
	wait(0.2);
	shot("lake");

	const Dictionary last = FarmData::regions().back();
	world()->open_regions[last["id"]] = true;
	water->_build_lake();
	EXPECT_NEAR(sand(water).get_end().x, float(last["x"]) + 13.5f, 0.01f);
	EXPECT_TRUE(wait_until([&] { return !first; }, 1));
}

TEST_F(Lake, EveryTankIsDrawnBesideItsSpot) {
	play();
	FarmWater *water = world()->water;
	water->tanks = Array::make(dictionary_of({ { "at", Vector3(1, 0, 2) } }), dictionary_of({ { "at", Vector3(-4, 0, 0) } }));
	water->_place_tanks();
	ASSERT_EQ(water->tank_mesh->get_instance_count(), 2);
	EXPECT_TRUE(water->tank_mesh->get_instance_transform(1).origin.is_equal_approx({ -3.25f, 0, -0.35f }));

	water->tanks.pop_front();
	water->_place_tanks();
	EXPECT_EQ(water->tank_mesh->get_instance_count(), 1);
}

} // namespace godot
