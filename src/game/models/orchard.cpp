// The apple and the orange orchard: a packing shed, five trees, a ladder and a barrow.

#include "game/models/parts.h"
#include "support/lasting.h"

namespace godot {

using namespace parts;

const Array &AddonModels::tree_spots() {
	static const Array &spots = lasting(Array::make(Vector3(-1.85f, 0, -0.4f), Vector3(1.85f, 0, -0.4f), Vector3(-1.85f, 0, 0.9f), Vector3(1.85f, 0, 0.9f)));
	return spots;
}

// --- Trees and tools ---

static void add_trunk(Node3D *tree, float height) {
	const Color bark = "6f4a2c"_c;
	sphere(0.48f, "7a5a3a"_c, { 0, 0.03f, 0 }, tree, { 1, 0.07f, 1 }, 10); // mound
	cylinder(0.08f, 0.12f, 0.42f * height, bark, { 0, 0.21f * height, 0 }, tree, 8);
	for (int k = 0; k < 3; k++) {
		const float a = float(0.5 + Math_TAU * k / 3);
		sphere(0.07f, dim(bark, 0.92f), on_ring(a, 0.1f, 0.03f), tree, { 1.8f, 0.6f, 0.8f }, 6)->set_rotation({ 0, -a, 0 }); // roots
	}
	for (int k = 0; k < 4; k++)
		beam(tree, { 0, 0.36f * height, 0 }, on_ring(0.4f + k * kRightAngle, 0.36f, 0.36f * height + 0.44f), 0.04f, bark, 5); // branches
}

static void add_crown(Node3D *tree, float y, bool apple) {
	const Color dark = apple ? "3f7d2c"_c : "2e6a2a"_c, mid = apple ? "4c9135"_c : "387a30"_c, light = apple ? "5aa33e"_c : "458a38"_c;
	sphere(0.53f, dim(dark, 0.88f), { 0, y, 0 }, tree, { 1, 0.8f, 1 }, 10);
	for (int k = 0; k < 6; k++)
		sphere(0.32f, dim(k % 2 ? mid : dark, 0.95f), on_ring(float(k * Math_PI / 3), 0.42f, y - 0.1f), tree, { 1, 0.85f, 1 }, 8);
	for (int k = 0; k < 4; k++)
		sphere(0.3f, k % 2 ? light : mid, on_ring(0.6f + k * kRightAngle, 0.26f, y + 0.2f), tree, { 1, 0.9f, 1 }, 8);
	sphere(0.27f, light.lightened(0.08f), { 0, y + 0.39f, 0 }, tree, { 1, 0.85f, 1 }, 8);
}

void AddonModels::fruit_tree(Node3D *parent, const Vector3 &position, const String &product, int seed, float height) {
	const bool apple = product == "apple";
	const float fruit_radius = apple ? 0.07f : 0.075f, crown_y = height - 0.66f;
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(seed);
	Node3D *tree = pivot(parent, position, float(rng->randf() * Math_TAU));
	add_trunk(tree, height);
	add_crown(tree, crown_y, apple);

	const SimpleFruit plain;
	for (int k = 0; k < 18; k++) {
		const float rise = -0.35f + 0.2f * (k % 6), reach = rise < 0.3f ? 0.71f : 0.6f;
		fruit_by_kind(product, tree, on_ring(kGoldenAngle * k, reach * std::cos(rise), crown_y + 0.82f * reach * std::sin(rise)), fruit_radius, k, false, 7);
	}
	for (int k = 0; k < 2; k++)
		fruit_by_kind(product, tree, on_ring(float(rng->randf() * Math_TAU), 0.45f, 0.8f * fruit_radius), fruit_radius, k, false, 6); // windfalls
}

void AddonModels::ladder(Node3D *parent, const Vector3 &foot, const Vector3 &top) {
	const Color wood = "b08454"_c;
	const Vector3 across = Vector3(foot.z - top.z, 0, top.x - foot.x).normalized();
	const auto rail = [&](float side, float part) { return (foot + across * (0.17f * side)).lerp(top + across * (0.136f * side), part); };
	for (float side : { -1.0f, 1.0f })
		beam(parent, rail(side, 0), rail(side, 1), 0.025f, wood, 5);
	for (int k = 0; k < 7; k++)
		beam(parent, rail(-1, 0.1f + 0.13f * k), rail(1, 0.1f + 0.13f * k), 0.016f, dim(wood, 0.88f), 4);
}

void AddonModels::bushel_basket(Node3D *parent, const Vector3 &position, float top_radius, float bottom_radius, float height, const String &product) {
	const float rim = height - 0.12f;
	wicker_basket(parent, position, top_radius, bottom_radius, height, 4);
	fruit_by_kind(product, parent, position + Vector3(0, rim + 0.06f, 0), 0.062f, 0, true, 7);
	for (int k = 1; k < 7; k++)
		fruit_by_kind(product, parent, position + on_ring(kGoldenAngle * k, 0.55f * top_radius, rim + 0.02f), 0.062f, k, false, 7);
}

void AddonModels::place_good(Node3D *parent, const Vector3 &position, float yaw, const String &kind, float scale) {
	const SimpleFruit plain;
	Node3D *crate = scaled_pivot(parent, position, { 0, yaw, 0 }, scale);
	kind == "orange" ? oranges(crate) : apples(crate);
}

// --- The yard ---

namespace {

struct OrchardLook {
	bool barn; // upright battens and an apple on the sign; else slats and an orange
	Color lawn, walls, trim, roof, barrow;
	int first_seed; // of the four trees in the yard
};

OrchardLook orchard_look(const String &product) {
	if (product == "orange")
		return { false, "b4cf6a"_c, "f5e3bf"_c, "2f7d6d"_c, "c8643c"_c, "1e6aa8"_c, 24 };
	return { true, "9fca62"_c, "b8452f"_c, "f5f1e8"_c, "56636b"_c, "2e7d6d"_c, 17 };
}

void add_shed(Node3D *root, const OrchardLook &look) {
	box({ 2.9f, 0.18f, 2 }, "9a948a"_c, { 0, 0.09f, -2.3f }, root); // plinth
	box({ 2.8f, 1.35f, 1.9f }, look.walls, { 0, 0.85f, -2.3f }, root);
	if (look.barn)
		for (int k = 0; k < 13; k++)
			box({ 0.025f, 1.35f, 0.03f }, dim(look.walls, 0.8f), { -1.32f + 0.22f * k, 0.85f, -1.345f }, root);
	else
		Buildings::slat_row(root, { 0, 0.85f, -1.345f }, { 2.8f, 1.35f, 0 }, dim(look.walls, 0.94f), 3);
	for (float x : { -1.38f, 1.38f })
		for (float z : { -1.36f, -3.24f })
			box({ 0.12f, 1.36f, 0.12f }, look.trim, { x, 0.85f, z }, root); // corner posts
	box({ 2.9f, 0.08f, 0.08f }, look.trim, { 0, 1.52f, -1.36f }, root); // front beam
	Buildings::gable_roof(root, { 0, 1.545f, -2.3f }, 2.8f, 1.9f, 0.6f, look.roof, look.walls, 4, 0.2f);
}

void add_shed_front(Node3D *root, const OrchardLook &look, const String &product) {
	box({ 1.3f, 1.08f, 0.05f }, look.trim, { 0, 0.72f, -1.33f }, root); // door frame
	box({ 1.16f, 0.98f, 0.05f }, "3a2a20"_c, { 0, 0.68f, -1.31f }, root);
	AddonModels::place_good(root, { -0.38f, 0, -1.05f }, 0.1f, product, 0.6f);
	AddonModels::place_good(root, { -0.36f, 0.19f, -1.06f }, -0.15f, product, 0.6f);
	AddonModels::place_good(root, { 0.42f, 0, -1.05f }, -0.2f, product, 0.6f);
	box({ 1.4f, 0.05f, 0.05f }, "37474f"_c, { 0.5f, 1.28f, -1.28f }, root); // the door's rail
	box({ 0.6f, 1, 0.05f }, dim(look.walls, 0.85f), { 0.95f, 0.72f, -1.27f }, root); // the door, slid open
	box({ 0.05f, 1.1f, 0.03f }, look.trim, { 0.95f, 0.72f, -1.24f }, root, { 0, 0, 0.5f });
	box({ 0.06f, 0.4f, 0.06f }, "4e342e"_c, { 0, 1.56f, -1.25f }, root); // sign post
	if (look.barn)
		AddonModels::fruit(root, { 0, 1.8f, -1.2f }, 0.22f, "d32f2f"_c, true, 12);
	else
		AddonModels::orange_fruit(root, { 0, 1.8f, -1.2f }, 0.22f, "f5870f"_c, true, 12);
	for (float x : { -1.0f, 1.0f }) {
		box({ 0.42f, 0.42f, 0.05f }, look.trim, { x, 1, -1.33f }, root); // window
		box({ 0.32f, 0.32f, 0.05f }, "8ecae6"_c, { x, 1, -1.31f }, root);
		box({ 0.03f, 0.32f, 0.03f }, look.trim, { x, 1, -1.28f }, root);
	}
}

void add_barrow(Node3D *root, const Color &tub, const String &product) {
	const Color iron = "37474f"_c;
	const Vector3 load[] = { { -0.1f, 0.47f, -0.1f }, { 0, 0.47f, 0.08f }, { 0.1f, 0.47f, -0.1f }, { -0.1f, 0.51f, 0.08f }, { 0, 0.51f, -0.1f } };
	Node3D *barrow = AddonModels::pivot(root, { -2.05f, 0, -2 }, 0.3f);
	cylinder(0.3f, 0.2f, 0.22f, tub, { 0, 0.36f, 0 }, barrow, 8)->set_scale({ 0.8f, 1, 1.25f });
	for (int k = 0; k < 5; k++)
		AddonModels::fruit_by_kind(product, barrow, load[k], 0.07f, k, false, 6);
	roller(0.12f, 0.05f, iron, { 0, 0.12f, -0.42f }, barrow, 10); // wheel
	for (float s : { -1.0f, 1.0f })
		beam(barrow, { 0.12f * s, 0.14f, -0.42f }, { 0.2f * s, 0.45f, 0.55f }, 0.02f, "8d6e4a"_c, 4); // handles
	for (float x : { -0.15f, 0.15f })
		box({ 0.03f, 0.25f, 0.03f }, iron, { x, 0.13f, 0.25f }, barrow); // legs
}

} // namespace

Node3D *AddonModels::orchard_house(const String &product) {
	const OrchardLook look = orchard_look(product);
	Node3D *root = lawn(5.4f, look.lawn);
	add_shed(root, look);
	add_shed_front(root, look, product);
	place_good(root, { 2, 0, -2 }, 0.2f, product, 0.85f);
	place_good(root, { 2.02f, 0.27f, -2 }, -0.1f, product, 0.85f);
	place_good(root, { 2.05f, 0, -2.75f }, 1.4f, product, 0.85f);
	add_barrow(root, look.barrow, product);
	fruit_tree(root, { -2.15f, 0, -2.95f }, product, 99, 2);
	for (int i = 0; i < 4; i++)
		fruit_tree(root, tree_spots()[i], product, look.first_seed + 31 * i, 2.35f + 0.22f * (i % 2));
	const Vector3 last_tree = tree_spots()[3];
	ladder(root, last_tree + Vector3(-0.55f, 0, 0.5f), last_tree + Vector3(-0.2f, 1.75f, 0.15f));
	bushel_basket(pivot(root, { -0.55f, 0, 0.6f }, 0.4f), { 0, 0.12f, 0 }, 0.16f, 0.12f, 0.22f, product);
	yard_fence(root, -3.3f, 5.4f, 2.7f);
	return root;
}

} // namespace godot
