#include "game/map/map_scenery.h"

#include "game/map/shared_map.h"
#include "support/fixture.h"
#include "support/maths.h"

namespace godot {

struct Landscape : KestovaTest {
	MapScenery::Lights lights;

	// The box of every mesh, in order
	std::vector<AABB> build(const String &theme) {
		Node3D *parent = add(memnew(Node3D));
		lights = MapScenery::build(theme, parent, SharedMap::map_rect(), SharedMap::kRoadWidth, {});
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

TEST_F(Landscape, LeavesRoomForBoughtLandAndLetsItNarrowTheRoad) {
	const Rect2 land(845, -55, 7, 61), more(845, 49, 100, 61); // half a road wide, and far beyond it
	for (const char *theme : { "desert", "city", "volcano" }) {
		Node3D *parent = add(memnew(Node3D));
		MapScenery::roads(parent, SharedMap::map_rect(), SharedMap::kRoadWidth, SharedMap::gate(), { land, more });
		MapScenery::build(theme, parent, SharedMap::map_rect(), SharedMap::kRoadWidth, { land, more });
		int in_the_way = 0, on_narrow_road = 0;
		for (int i = 0; i < parent->get_child_count(); i++)
			if (const auto *part = Object::cast_to<MeshInstance3D>(parent->get_child(i))) {
				const PackedVector3Array points = part->get_mesh()->surface_get_arrays(0)[Mesh::ARRAY_VERTEX];
				for (int64_t p = 0; p < points.size(); p++) {
					const Vector2 at = from_above(points[p]);
					in_the_way += land.grow(-0.01f).has_point(at) || more.grow(-0.01f).has_point(at);
					on_narrow_road += Rect2(852, -50, 7, 40).has_point(at);
				}
			}
		EXPECT_EQ(in_the_way, 0) << theme;
		EXPECT_GT(on_narrow_road, 0) << theme;
	}
}

TEST_F(Landscape, RoadPiecesAreCutToFit) {
	MapScenery::Batch batch;
	MapScenery::road_strip(batch, Ref<Mesh>(), { -20.5f, 0 }, { 20.5f, 0 });
	ASSERT_EQ(batch.size(), 2u);
	EXPECT_EQ(batch[0].at, Vector2i(-1, 0));
	ASSERT_EQ(batch[1].props.size(), 2u);
	EXPECT_NEAR(batch[1].props[1].place.xform(Vector3(10, 0, 0)).x, 20.5f, 1e-4);

	batch.clear();
	MapScenery::road_strip(batch, Ref<Mesh>(), { 0, 0 }, { 0, 90 });
	const Vector3 size = batch[0].props[0].place.xform(AABB({}, { 20, 0, 14 })).size;
	EXPECT_NEAR(size.x, 14, 1e-3);
	EXPECT_NEAR(size.z, 18, 1e-3);
}

// The other side of a trade receives these times.
TEST_F(Landscape, TrucksKeepToTheRightOfTheMiddleRoad) {
	const struct {
		int from, to;
		float x, seconds;
	} cases[] = { { 0, 1, 372, 30 }, { 1, 0, 372, 30 }, { 1, 3, 368.2f, 20 }, { 3, 1, 375.8f, 20 }, { 0, 3, 368.2f, 36.5f }, { 0, 2, 368.2f, 40 } };
	for (const auto &c : cases) {
		const PackedVector3Array route = SharedMap::ship_path(c.from, c.to);
		EXPECT_FLOAT_EQ(route[1].x, c.x);
		EXPECT_EQ(route[1].x, route[2].x);
		EXPECT_FLOAT_EQ(SharedMap::ship_duration(c.from, c.to), c.seconds);
	}
}

} // namespace godot
