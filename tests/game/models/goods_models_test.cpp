// Goods, crops, money and props: what a picture doesn't show at a glance.

#include "cores/cores_fixture.h"
#include "game/models/models.h"
#include "support/picture.h"

#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>

namespace godot {

namespace {

struct GoodsModels : CoresTest {
	static MeshInstance3D *part(Node3D *model, int i) {
		return Object::cast_to<MeshInstance3D>(Models::mesh_parts(model)[i]);
	}
	static int segments(Node3D *model, int i) {
		const Ref<SphereMesh> ball = part(model, i)->get_mesh();
		return ball.is_valid() ? ball->get_radial_segments() : 0;
	}
	static Color paint(Node3D *model, int i) {
		const Ref<StandardMaterial3D> material = part(model, i)->get_material_override();
		return material->get_albedo();
	}
};

template <class F>
Node3D *group(F &&fill) {
	Node3D *root = memnew(Node3D);
	fill(root);
	return root;
}

} // namespace

TEST_F(GoodsModels, NoPartIsMissing) {
	const struct { const char *kind; int parts; } goods[] = {
		{ "egg", 9 }, { "milk", 13 }, { "wheat", 12 }, { "bread", 7 }, { "berry", 11 }, { "cake", 4 }, { "cocoa", 7 },
		{ "flour", 4 }, { "sunflower", 35 }, { "oil", 11 }, { "mayo", 13 }, { "cookies", 7 }, { "donut", 3 },
		{ "icecream", 4 }, { "fish", 43 }, { "meat", 5 }, { "drumstick", 5 }, { "cheese", 4 }, { "tomato", 61 },
		{ "lettuce", 45 }, { "potato", 61 }, { "grilled_fish", 26 }, { "grilled_chicken", 4 }, { "steak", 19 },
		{ "burger", 20 }, { "choco", 3 }, { "Egg", 0 }, { "no such good", 0 },
	};
	for (const auto &good : goods)
		EXPECT_EQ(Models::mesh_parts(add(Models::item(good.kind))).size(), good.parts) << good.kind;

	const struct { const char *name; Node3D *model; int parts; } others[] = {
		{ "bill", Models::money("bill"), 2 },
		{ "gold", Models::money("gold"), 2 },
		{ "case", Models::money("case"), 3 },
		{ "golden egg", Models::golden_egg(), 2 },
		{ "crown", Models::crown(), 7 },
		{ "fence", Models::fence(2, true), 6 },
		{ "short fence", Models::fence(1, true), 4 },
		{ "hedge", group([](Node3D *root) { Models::hedge_border(root, { 5, 4 }, {}, Color()); }), 23 },
		{ "hay bale", Models::hay_bale(), 83 },
		{ "barrel", Models::barrel(), 4 },
		{ "flower", Models::flower(Color()), 3 },
		{ "scarecrow", Models::scarecrow(), 6 },
		{ "pallet", Models::pallet(), 8 },
		{ "arch", Models::gate_arch(Color()), 10 },
		{ "counter", Models::counter(Color()), 34 },
		{ "tomato plant", group(Models::tomato_plant), 54 },
		{ "potato plant", group(Models::potato_plant), 90 },
		{ "lettuce", group([](Node3D *root) { Models::lettuce(root, 1, 1); }), 25 },
	};
	for (const auto &other : others)
		EXPECT_EQ(Models::mesh_parts(add(other.model)).size(), other.parts) << other.name;
}

TEST_F(GoodsModels, OnlyGoodsAreCoarse) {
	EXPECT_EQ(segments(add(Models::item("egg")), 5), 5);
	EXPECT_FALSE(Models::low_detail);
	EXPECT_EQ(segments(add(Models::golden_egg()), 0), 14);
}

TEST_F(GoodsModels, FencesStandByTheirSeed) {
	Node3D *fence = add(Models::fence(2, true)), *again = add(Models::fence(2, true)), *along_z = add(Models::fence(2, false));
	EXPECT_FLOAT_EQ(part(fence, 0)->get_position().x, -1);
	EXPECT_FLOAT_EQ(part(fence, 2)->get_position().x, 1);
	EXPECT_FLOAT_EQ(part(along_z, 2)->get_position().z, 1);
	EXPECT_EQ(part(fence, 0)->get_position().y, part(again, 0)->get_position().y);
	EXPECT_NE(part(fence, 0)->get_position().y, part(along_z, 0)->get_position().y);
	EXPECT_FLOAT_EQ(part(add(Models::fence(1, true)), 0)->get_position().x, -0.5f) << "a single post stands at the start";

	// 5.6 times 10 is 56 here: in double precision it would be 55, and give other bushes.
	Node3D *hedge = add(group([](Node3D *root) { Models::hedge_border(root, { 5.6f, 4 }, {}, Color()); }));
	EXPECT_FLOAT_EQ(part(hedge, 4)->get_position().x, Models::seeded_rng(56)->randf_range(-0.5f, 0.5f) * 5.6f);
}

TEST_F(GoodsModels, FieldsAreToldWhetherACropHasColours) {
	for (const char *plant : { "wheat", "sunflower", "tomato", "lettuce", "potato" })
		EXPECT_EQ(Models::crop_look(plant).size(), 4) << plant;
	for (const char *good : { "egg", "milk", "berry", "cocoa", "flour" })
		EXPECT_EQ(Models::crop_look(good).size(), 3) << good;
	EXPECT_EQ(Models::crop_mesh("wheat"), Models::crop_mesh("wheat"));

	// What is too small to see on a field is gone: the tie round the stake, the flowers.
	Node3D *tomato = add(group(Models::tomato_plant));
	const int before = Models::mesh_parts(tomato).size();
	Models::trim_crop_parts(tomato);
	EXPECT_LT(Models::mesh_parts(tomato).size(), before);
	for (int i = 0; i < Models::mesh_parts(tomato).size(); i++) {
		EXPECT_NE(paint(tomato, i), "e6d3a3"_c);
		EXPECT_NE(paint(tomato, i), "ffd54f"_c);
	}
}

TEST_F(GoodsModels, FieldsKeepTheFacesOfTheirFlowers) {
	Node3D *flower = add(memnew(Node3D));
	Models::cylinder(0.02f, 0.03f, 0.7f, Color(), {}, flower, 5);
	Models::cylinder(0.1f, 0.1f, 0.04f, Color(), {}, flower, 8);
	Models::trim_crop_parts(flower);
	const Ref<CylinderMesh> stem = part(flower, 0)->get_mesh(), face = part(flower, 1)->get_mesh();
	EXPECT_FALSE(stem->is_cap_top());
	EXPECT_TRUE(face->is_cap_top());
}

TEST_F(GoodsModels, MoneyOfAnyOtherKindIsABill) {
	for (const char *kind : { "bill", "", "Gold" })
		EXPECT_EQ(paint(add(Models::money(kind)), 0), "43a047"_c) << kind;
	EXPECT_EQ(paint(add(Models::money("gold")), 0), "ffb300"_c);
}

TEST_F(GoodsModels, FiveHundredInAStripAddOneDrawCallAKind) {
	const char *const kinds[] = { "egg", "milk", "wheat", "tomato", "cake" };
	batch->set_mat(Models::farm_material(false));
	for (int i = 0; i < 500; i++) {
		const String kind = kinds[i % 5];
		ItemCore *good = add(memnew(ItemCore));
		good->kind = kind;
		good->mesh_node = Models::baked_mesh("item_" + kind, Models::builder([kind] { return Models::item(kind); }), false, false);
		good->add_child(good->mesh_node);
		good->set_as_top_level(true);
		good->place(Vector3(i % 12, i / 120 * 0.3f, i / 12 % 10));
	}
	step(0.1);
	EXPECT_EQ(batch->stats(), Vector2i(500, 5));
	picture(batch);
	EXPECT_EQ(Performance::get_singleton()->get_monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME), 5);
}

} // namespace godot
