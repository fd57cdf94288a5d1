#include "game/map/map_scenery.h"

#include "game/map/shared_map.h"
#include "support/fixture.h"

namespace godot {

struct Landscape : KestovaTest {
	MapScenery::Lights lights;

	// The box of every mesh, in order
	std::vector<AABB> build(const String &theme) {
		Node3D *parent = add(memnew(Node3D));
		lights = MapScenery::build(theme, parent, SharedMap::map_rect(), SharedMap::kRoadWidth);
		std::vector<AABB> boxes;
		for (int i = 0; i < parent->get_child_count(); i++)
			if (const auto *part = Object::cast_to<MeshInstance3D>(parent->get_child(i)))
				boxes.push_back(part->get_aabb());
		memdelete(parent);
		return boxes;
	}
};

TEST_F(Landscape, IsTheSameForEveryMember) {
	const struct {
		const char *theme;
		size_t glow, halo;
	} cases[] = { { "mountains", 0, 0 }, { "desert", 0, 0 }, { "city", 1, 1 }, { "volcano", 1, 0 } };
	for (const auto &c : cases) {
		SCOPED_TRACE(c.theme);
		const std::vector<AABB> first = build(c.theme);
		EXPECT_GT(first.size(), 80u);
		EXPECT_LT(first.size(), 250u) << "props are merged by the cell";
		seed_random(77);
		EXPECT_TRUE(build(c.theme) == first);
		EXPECT_EQ(lights.glow.size(), c.glow);
		EXPECT_EQ(lights.halo.size(), c.halo);
	}
}

TEST_F(Landscape, RoadPiecesAreCutToFitAlongXAndNarrowedAlongZ) {
	MapScenery::Batch batch;
	MapScenery::road_strip(batch, Ref<Mesh>(), { -20.5f, 0 }, { 20.5f, 0 });
	ASSERT_EQ(batch.size(), 2u);
	EXPECT_EQ(batch[0].at, Vector2i(-1, 0));
	ASSERT_EQ(batch[1].props.size(), 2u);
	EXPECT_NEAR(batch[1].props[1].place.xform(Vector3(10, 0, 0)).x, 20.5f, 1e-4);

	batch.clear();
	MapScenery::road_strip(batch, Ref<Mesh>(), { 0, 0 }, { 0, 90 });
	const Vector3 size = batch[0].props[0].place.xform(AABB({}, { 20, 0, 14 })).size;
	EXPECT_NEAR(size.x, 12.6f, 1e-3);
	EXPECT_NEAR(size.z, 20, 1e-3);
}

// The other side of a trade is told these times.
TEST_F(Landscape, TrucksTakeTheMiddleRoad) {
	const struct {
		int from, to, points;
		float seconds;
	} cases[] = { { 0, 1, 4, 30 }, { 1, 0, 4, 30 }, { 1, 3, 5, 20 }, { 0, 3, 5, 36.5f }, { 0, 2, 5, 40 } };
	for (const auto &c : cases) {
		const PackedVector3Array route = SharedMap::ship_path(c.from, c.to);
		EXPECT_EQ(route.size(), c.points);
		EXPECT_EQ(route[1].x, 372);
		EXPECT_FLOAT_EQ(SharedMap::ship_duration(c.from, c.to), c.seconds);
	}
}

} // namespace godot
