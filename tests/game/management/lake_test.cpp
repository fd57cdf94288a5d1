// The lake behind the farm and the drawing of the tanks.

#include "game/world/world_fixture.h"

#include "game/data/farm_data.h"
#include "game/management/farm_water.h"
#include "game/models/models.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

struct Lake : WorldTest {
	static AABB sand(const FarmWater *water) {
		const MeshInstance3D *bed = Object::cast_to<MeshInstance3D>(water->lake->get_child(0));
		return bed->get_global_transform().xform(bed->get_mesh()->get_aabb());
	}
};

TEST_F(Lake, LiesBehindTheOwnedLandAndIsRebuiltOnlyWhenThatGrows) {
	play();
	frame_s = 0.1;
	const FarmWater *water = world()->water;
	wait(3.5);
	const WeakNode<Node3D> first = water->lake;
	ASSERT_TRUE(first);
	EXPECT_NEAR(sand(water).position.x, FarmData::region_x("service") - 13.5f, 0.01f);
	wait(3.5);
	EXPECT_TRUE(water->lake == first);

	const Dictionary last = FarmData::regions().back();
	world()->open_regions[last["id"]] = true;
	ASSERT_TRUE(wait_until([&] { return !first; }, 4));
	EXPECT_NEAR(sand(water).get_end().x, float(last["x"]) + 13.5f, 0.01f);
}

TEST_F(Lake, IsThereWhenTheCameraFliesOverNewLand) {
	play();
	wait(3.5);
	world()->open_region("mill", false);
	EXPECT_NEAR(sand(world()->water).get_end().x, FarmData::region_x("mill") + 13.5f, 0.01f);
}

TEST_F(Lake, TheGroundReachesAsFarAsTheCameraSees) {
	play({ "--maxfarm" });
	Save::instance->zoom = 2;
	const Rect2 land = world()->player->home_area;
	for (const float x : { land.position.x, land.get_end().x }) {
		put_farmer({ x, 0, land.position.y });
		wait(1);
		shot(x < 0 ? "far_west" : "far_east");
		for (const float side : { 0.0f, Quorvel::view.size.x }) {
			const Vector3 corner = on_ground(Quorvel::view.position + Vector2(side, 0));
			EXPECT_TRUE(std::ranges::any_of(find_all<MeshInstance3D>(world()), [&](const MeshInstance3D *part) {
				return part->get_layer_mask() == 2 && part->get_global_transform().xform(part->get_mesh()->get_aabb()).grow(0.2f).has_point(corner);
			})) << text(corner);
		}
	}
}

} // namespace godot
