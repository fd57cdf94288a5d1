// What other code relies on in yards, gifts, pets and decorations, beyond the names of their nodes.

#include "game/models/decor_bodies.h"
#include "game/models/farmhouse_model.h"
#include "game/models/grill_food.h"
#include "game/models/home_models.h"
#include "game/models/icon_models.h"
#include "game/models/pet_models.h"
#include "support/fixture.h"
#include "support/weak_node.h"

namespace godot {

struct FarmModels : KestovaTest {
	static AABB extent(const Node *model) { return IconModels::bounds(model, Transform3D()); }

	static int parts_of_color(const Node *model, const Color &color) {
		const Array parts = Models::mesh_parts(model);
		int count = 0;
		for (int i = 0; i < int(parts.size()); i++) {
			const Ref<StandardMaterial3D> material = live_in<MeshInstance3D>(parts[i])->get_material_override();
			count += material->get_albedo().to_rgba32() == color.to_rgba32();
		}
		return count;
	}
	static int groups_at(const Node *model, const Vector3 &place) {
		int count = 0;
		for (int i = 0; i < model->get_child_count(); i++) {
			const Node3D *child = Object::cast_to<Node3D>(model->get_child(i));
			count += !Object::cast_to<MeshInstance3D>(child) && child->get_position().is_equal_approx(place);
		}
		return count;
	}
	Array merged(Node3D *model) { return Models::merge_all(add(model))->surface_get_arrays(0); }
};

TEST_F(FarmModels, WhatIsScatteredAtRandomLiesTheSameEveryTime) {
	for (Node3D *(*build)() : { Models::calf_pen, Models::pond_house, FarmhouseModel::build, decor_bodies::flower_bed, decor_bodies::windmill }) {
		const Array first = merged(build());
		seed_random(99);
		const Array second = merged(build());
		EXPECT_TRUE(PackedVector3Array(first[Mesh::ARRAY_VERTEX]) == PackedVector3Array(second[Mesh::ARRAY_VERTEX]));
		EXPECT_TRUE(PackedColorArray(first[Mesh::ARRAY_COLOR]) == PackedColorArray(second[Mesh::ARRAY_COLOR]));
	}
}

TEST_F(FarmModels, TheCalvesGetAFeederInPlaceOfTheBarnsBale) {
	const Vector3 bale(-1.9f, 0, 0.9f), feeder(-1.9f, 0, 1.05f);
	EXPECT_EQ(groups_at(add(Models::barn(Color(), Color(), Color())), bale), 1);
	const Node3D *pen = add(Models::calf_pen());
	EXPECT_EQ(groups_at(pen, bale), 0);
	EXPECT_EQ(groups_at(pen, feeder), 1);
}

TEST_F(FarmModels, TheCarcassIsCutFromFrontToBack) {
	const Node3D *carcass = add(Models::carcass());
	ASSERT_EQ(carcass->get_child_count(), 4);
	for (int i = 1; i < 4; i++)
		EXPECT_GT(extent(carcass->get_child(i)).get_center().z, extent(carcass->get_child(i - 1)).get_center().z);
}

TEST_F(FarmModels, NothingSticksThroughTheFloorOfATrucksBed) {
	const Array arrays = merged(Models::truck("43a047"_c));
	const PackedVector3Array points = arrays[Mesh::ARRAY_VERTEX];
	const AABB room({ -0.82f, 0.82f, -0.3f }, { 1.64f, 0.5f, 2.3f });
	for (const Vector3 &point : points)
		EXPECT_FALSE(room.has_point(point)) << text(String(point));
}

TEST_F(FarmModels, AGiftsItemStandsOnItsMiddleAndFitsIt) {
	const float tops[] = { 0.59f, 0.66f, 0.77f, 0.77f, 0.77f };
	for (int tier = 1; tier <= 5; tier++) {
		for (const char *item : { "gold_egg", "milk", "steak", "wheat" }) {
			const Node3D *gift = add(IconModels::gift(tier, item));
			const AABB box = extent(gift->get_child(-1));
			EXPECT_NEAR(box.position.y, tops[tier - 1], 1e-4) << item;
			EXPECT_NEAR(Vector2(box.get_center().x, box.get_center().z).length(), 0, 1e-4) << item;
			EXPECT_NEAR(MAX(box.size.y / 0.42f, MAX(box.size.x, box.size.z) / 0.5f), 1, 1e-4) << item;
		}
	}
}

TEST_F(FarmModels, ARibbonStandsOutFromItsPaper) {
	const struct {
		Color tint, paper, ribbon;
	} cases[] = {
		{ "e3f2fd"_c, "e53935"_c, "fafafa"_c }, // too pale to be paper
		{ "ffb74d"_c, dim("ffb74d"_c, 0.95f), "d32f2f"_c },
		{ "a1452f"_c, dim("a1452f"_c, 0.95f), "fafafa"_c },
	};
	for (const auto &wrap : cases) {
		Node3D *gift = add(memnew(Node3D));
		IconModels::gift_box(gift, wrap.tint);
		EXPECT_EQ(parts_of_color(gift, wrap.paper), 1);
		EXPECT_EQ(parts_of_color(gift, wrap.ribbon), 4);
	}
}

TEST_F(FarmModels, AHomeGainsBedsUpToLevelFourAndComfortsUpToEight) {
	int parts_before = 0;
	for (int level = 0; level <= 10; level++) {
		const Node3D *home = add(HomeModels::house(level));
		const int parts = int(Models::mesh_parts(home).size());
		EXPECT_EQ(parts > parts_before, level <= 8) << level;
		EXPECT_EQ(parts_of_color(home, "eeeeee"_c), 2 * MIN(level + 1, 5)) << "mattresses at level " << level;
		parts_before = parts;
	}
	EXPECT_TRUE(HomeModels::bed_pos(4, 1).is_equal_approx({ 1, 1.42f, -1.45f }));
}

TEST_F(FarmModels, AnUnknownKindGivesAnEmptyModel) {
	for (Node3D *(*build)(const String &) : { HomeModels::service_shop, HomeModels::service_tool, HomeModels::service_kit, HomeModels::trouble_marker,
				 HomeModels::damage_prop, GrillFood::raw_piece, GrillFood::done_piece, GrillFood::plated })
		EXPECT_TRUE(Models::mesh_parts(add(build("carpenter"))).is_empty());
	EXPECT_TRUE(HomeModels::service_look("carpenter").is_empty());
	EXPECT_EQ(add(Decor::build("carpenter", nullptr))->get_child_count(), 0);
}

TEST_F(FarmModels, PetsOfAKindShareTheirMeshesButNotTheirJoints) {
	int built = 0;
	const Callable build = Models::builder([&built] { return built++, PetModels::dog(); });
	Node3D *one = add(PetModels::rigged("two_dogs", build)), *other = add(PetModels::rigged("two_dogs", build));
	EXPECT_EQ(built, 1);
	const Array parts = Models::mesh_parts(one), others = Models::mesh_parts(other);
	ASSERT_EQ(parts.size(), 13) << "one mesh a joint";
	for (int i = 0; i < 13; i++)
		EXPECT_EQ(live_in<MeshInstance3D>(parts[i])->get_mesh(), live_in<MeshInstance3D>(others[i])->get_mesh());
	Models::set_pitch(one->get_node<Node3D>("Body/Neck"), 1);
	EXPECT_EQ(other->get_node<Node3D>("Body/Neck")->get_rotation(), Vector3());

	PetModels::reset_statics();
	add(PetModels::rigged("two_dogs", build));
	EXPECT_EQ(built, 2);
}

TEST_F(FarmModels, WhatWalksRollsOrRocksTouchesTheGround) {
	for (Node3D *model : { PetModels::dog(), PetModels::horse(), PetModels::plain("dog"), PetModels::plain("cat"), PetModels::plain("pig"),
				 PetModels::cart(1), PetModels::cart(3), PetModels::cart(99), Models::fox(), Models::truck(Color()), FarmhouseModel::chair() })
		EXPECT_NEAR(extent(add(model)).position.y, 0, 0.015) << "model " << model->get_index();
}

TEST_F(FarmModels, SailsTurnOnAndOnAndTheJetSwellsOnceTheyAreAnimated) {
	Node3D *mill = add(Decor::build("windmill", nullptr)), *fountain = add(Decor::build("fountain", nullptr));
	const Node3D *hub = live_in<Node3D>(mill->get_meta("hub")), *jet = live_in<Node3D>(fountain->get_meta("jet"));
	step(0.3);
	EXPECT_EQ(hub->get_rotation(), Vector3());
	EXPECT_EQ(jet->get_scale(), Vector3(1, 1, 1));

	for (Node3D *decoration : { mill, fountain, add(Decor::build("bench", nullptr)) })
		Decor::animate(decoration);
	step(1.1);
	EXPECT_NEAR(jet->get_scale().y, 0.85f, 0.01);
	step(0.55);
	EXPECT_NEAR(jet->get_scale().y, 1.15f, 0.01);
	step(7.5 - 1.65); // a turn and a quarter, clockwise: the top sail points right
	EXPECT_NEAR(hub->get_basis().get_column(1).x, 1, 0.01);
}

TEST_F(FarmModels, StatuesAndWaterWearTheirOwnMaterialsOverSharedMeshes) {
	const auto child = [this](const char *id, int index) { return Object::cast_to<MeshInstance3D>(add(Decor::build(id, nullptr))->get_child(index)); };
	const MeshInstance3D *gold = child("statue", 1), *pink = child("friends", 2);
	const MeshInstance3D *hen = add(Models::baked_mesh("animal_egg", Models::builder([] { return Models::hen(false); }), true, false));
	EXPECT_EQ(gold->get_mesh(), hen->get_mesh());
	EXPECT_EQ(pink->get_mesh(), hen->get_mesh());
	EXPECT_NE(gold->get_material_override(), pink->get_material_override());
	EXPECT_EQ(hen->get_material_override().ptr(), Models::farm_material(false).ptr());

	const Array water = child("fountain", 1)->get_mesh()->surface_get_arrays(0);
	const PackedVector3Array normals = water[Mesh::ARRAY_NORMAL];
	const PackedColorArray colors = water[Mesh::ARRAY_COLOR];
	for (int i = 0; i < int(colors.size()); i++) {
		ASSERT_LT(colors[i].a, 1);
		ASSERT_FALSE(colors[i].a < 0.3f && std::abs(normals[i].y) > 0.9f) << "a curtain has a lid";
	}
}

} // namespace godot
