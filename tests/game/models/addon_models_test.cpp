// Add-on goods, plants, roofs and shared parts: what a picture doesn't show at a glance.

#include "support/fixture.h"
#include "game/models/coffee_models.h"
#include "game/models/parts.h"

#include <godot_cpp/classes/box_mesh.hpp>

namespace godot {

namespace {

using namespace parts;

struct AddonModelsTest : KestovaTest {
	// What a builder adds to a node. It is freed with the tree.
	template <class F>
	Node3D *built(F &&build) {
		Node3D *model = add(memnew(Node3D));
		build(model);
		return model;
	}
	static MeshInstance3D *part(Node3D *model, int i) {
		return Object::cast_to<MeshInstance3D>(Models::mesh_parts(model)[i]);
	}
	static Transform3D place(Node3D *model, int i) { return Models::place_in(model, part(model, i)); }
};

// Positive when every face looks outward, for a body that is closed or open at y = 0
float volume(const Ref<Mesh> &mesh) {
	const Array arrays = mesh->surface_get_arrays(0);
	const PackedVector3Array corners = arrays[Mesh::ARRAY_VERTEX], normals = arrays[Mesh::ARRAY_NORMAL];
	float sum = 0;
	for (int i = 0; i + 2 < int(corners.size()); i += 3) {
		const Vector3 a = corners[i], b = corners[i + 2], c = corners[i + 1]; // the engine's faces run clockwise
		EXPECT_GT((b - a).cross(c - a).dot(normals[i]), 0) << "the normal of face " << i / 3;
		sum += a.dot(b.cross(c)) / 6;
	}
	return sum;
}

Array turned(const Array &outline) {
	Array other = outline.duplicate();
	other.reverse();
	return other;
}

} // namespace

TEST_F(AddonModelsTest, NoPartIsMissing) {
	const struct { const char *kind; int parts; } goods[] = {
		{ "water", 5 }, { "honey", 63 }, { "apple", 54 }, { "orange", 46 }, { "juice", 45 }, { "apple_juice", 45 },
		{ "orange_juice", 45 }, { "wool", 27 }, { "blanket", 51 }, { "breakfast", 41 }, { "corn", 40 }, { "hay", 38 },
		{ "medicine", 22 }, { "bean", 33 }, { "coffee", 30 }, { "Honey", 0 }, { "", 0 },
	};
	for (const auto &good : goods)
		EXPECT_EQ(Models::mesh_parts(add(Models::item_model(good.kind))).size(), good.parts) << good.kind;

	const struct { const char *name; Node3D *model; int parts; } others[] = {
		{ "corn plant", built(AddonModels::corn_plant), 52 },
		{ "hay plant", built(AddonModels::hay_plant), 71 },
		{ "coffee bush", built([](Node3D *root) { CoffeeModels::bush(root, {}, 23, 1.45f); }), 81 },
		{ "fresh beans", built([](Node3D *root) { CoffeeModels::drying_rack(root, {}, 1, 1, false); }), 32 },
		{ "dried beans", built([](Node3D *root) { CoffeeModels::drying_rack(root, {}, 1, 1, true); }), 58 },
		{ "picker's basket", add(CoffeeModels::bean_basket()), 18 },
		{ "gable roof", built([](Node3D *root) { Buildings::gable_roof(root, {}, 2.9f, 2.2f, 0.5f, Color(), Color(), 4, 0.2f); }), 51 },
		{ "short gable roof", built([](Node3D *root) { Buildings::gable_roof(root, {}, 1, 1, 0.5f, Color(), Color(), 1, 0.1f); }), 19 },
		{ "barn roof", built([](Node3D *root) { Buildings::barn_roof(root, {}, 2.4f, 4, Color(), Color(), Color(), 0.2f); }), 88 },
		{ "awning", built([](Node3D *root) { Buildings::striped_awning(root, Color(), 0); }), 16 },
		{ "no slats", built([](Node3D *root) { Buildings::slat_row(root, {}, { 1, 1, 0 }, Color(), 0); }), 0 },
		{ "table", built([](Node3D *root) { Buildings::small_table(root, {}, Color()); }), 5 },
		{ "oil jar", built([](Node3D *root) { Buildings::oil_jar(root, Color()); }), 4 },
		{ "plucked bird", built([](Node3D *root) { Buildings::plucked_bird(root, 1); }), 5 },
		{ "paw", built([](Node3D *root) { ServiceModels::paw_print(root, {}, 1, Color(), 0.1f); }), 5 },
		{ "cable", built([](Node3D *root) { ServiceModels::sag_cable(root, {}, { 1, 0, 0 }, 0.1f, Color(), 0.1f); }), 5 },
		{ "sign", built([](Node3D *root) { ServiceModels::sign_board(root, {}, 1, Color(), Color(), "VET", Color(), 0.1f); }), 4 },
		{ "window", built([](Node3D *root) { ServiceModels::window(root, ServiceModels::night_glow_group(root), Color(), {}, 1, 1); }), 7 },
	};
	for (const auto &other : others)
		EXPECT_EQ(Models::mesh_parts(other.model).size(), other.parts) << other.name;
}

TEST_F(AddonModelsTest, EveryDrawIsSeeded) {
	const auto yard = [](Node3D *root) {
		Node3D *house = CoffeeModels::bean_house();
		root->add_child(house);
		for (const char *kind : { "hay", "wool", "bean" })
			root->add_child(Models::item_model(kind));
		Buildings::barn_roof(root, {}, 2.4f, 4, Color(), Color(), Color(), 0.2f);
	};
	Node3D *one = built(yard), *other = built(yard);
	for (int i = 0; i < Models::mesh_parts(one).size(); i++)
		ASSERT_EQ(place(one, i), place(other, i)) << "part " << i;
}

TEST_F(AddonModelsTest, SimpleFruitIsABallWithAStem) {
	{
		const AddonModels::SimpleFruit plain;
		for (const char *kind : { "apple", "orange" })
			EXPECT_EQ(Models::mesh_parts(add(Models::item_model(kind))).size(), 13 + 8 * 2) << kind;
	}
	EXPECT_FALSE(AddonModels::simple_fruit);
}

TEST_F(AddonModelsTest, FacesLookOutward) {
	EXPECT_FLOAT_EQ(volume(part(built([](Node3D *root) { Buildings::prism(3, 2, 1, Color(), {}, root); }), 0)->get_mesh()), 3);

	const float barn = (0.19f * 0.24f / 2 + 0.31f * (0.24f + 0.36f) / 2) * 2 * 4 * 4 * 2.4f;
	EXPECT_NEAR(volume(part(built([](Node3D *root) { Buildings::barn_roof(root, {}, 2.4f, 4, Color(), Color(), Color(), 0.2f); }), 0)->get_mesh()), barn, 1e-3);

	for (const Array &outline : { ServiceModels::bolt_outline(), turned(ServiceModels::bolt_outline()) }) {
		const Ref<Mesh> bolt = part(built([&](Node3D *root) { ServiceModels::extrude_outline(outline, 0.5f, Color(), {}, root, 2); }), 0)->get_mesh();
		EXPECT_EQ(PackedVector3Array(bolt->surface_get_arrays(0)[Mesh::ARRAY_VERTEX]).size(), 72);
		EXPECT_NEAR(volume(bolt), 0.1312f * 4 * 0.5f, 1e-4);
	}
}

TEST_F(AddonModelsTest, BarnRoofsHaveARailOnEachKnee) {
	Node3D *roof = built([](Node3D *root) { Buildings::barn_roof(root, {}, 2.4f, 4, Color(), Color(), Color(), 0.2f); });
	std::vector<Vector3> rails;
	for (int i = 0; i < Models::mesh_parts(roof).size(); i++) {
		const Ref<BoxMesh> board = part(roof, i)->get_mesh();
		if (board.is_valid() && board->get_size().x == 0.1f && board->get_size().y == 0.1f)
			rails.push_back(place(roof, i).origin);
	}
	ASSERT_EQ(rails.size(), 2u);
	EXPECT_LT(rails[0].x, -0.31f * 4);
	EXPECT_FLOAT_EQ(rails[1].x, -rails[0].x);
	EXPECT_FLOAT_EQ(rails[1].y, rails[0].y);
}

TEST_F(AddonModelsTest, BeamsReachFromEndToEnd) {
	const Vector3 from(1, 2, 3);
	for (const Vector3 &to : { Vector3(-2, 0, 5), Vector3(1, 7, 3), Vector3(1, -7, 3), from }) {
		Node3D *root = built([&](Node3D *parent) { beam(parent, from, to, 0.1f, Color(), 4); });
		const Vector3 half(0, from.distance_to(to) / 2, 0);
		const Vector3 low = place(root, 0).xform(-half), high = place(root, 0).xform(half);
		EXPECT_LT(MIN(low.distance_to(from) + high.distance_to(to), low.distance_to(to) + high.distance_to(from)), 1e-4);
	}
}

TEST_F(AddonModelsTest, OnlyTheFlourMillTurns) {
	EXPECT_EQ(Buildings::anim("bread"), nullptr);
	Node3D *sails = add(Buildings::anim("flour")), *others = add(Buildings::anim("flour"));
	EXPECT_EQ(part(sails, 0)->get_mesh(), part(others, 0)->get_mesh());
}

TEST_F(AddonModelsTest, WindowsAreLitAtNight) {
	Node3D *shop = built([](Node3D *root) { ServiceModels::window(root, ServiceModels::night_glow_group(root), Color(), {}, 1, 1); });
	Node3D *lights = Object::cast_to<Node3D>(shop->get_node_or_null(NodePath("NightGlow")));
	ASSERT_NE(lights, nullptr);
	EXPECT_FALSE(lights->is_visible());
	EXPECT_EQ(Models::mesh_parts(lights).size(), 1);
}

} // namespace godot
