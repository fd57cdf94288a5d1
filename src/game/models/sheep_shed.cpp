// Where the wool comes from: a shed of stone and wood, a hay rack, and the shearing board.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

void AddonModels::wool_sack(Node3D *parent, const Vector3 &position) {
	const Color sacking = "c8a36a"_c;
	sphere(0.24f, sacking, position + Vector3(0, 0.28f, 0), parent, { 1, 1.2f, 0.95f }, 8);
	cylinder(0.12f, 0.2f, 0.12f, dim(sacking, 0.9f), position + Vector3(0, 0.55f, 0), parent, 8); // neck
	fleece(parent, position + Vector3(0, 0.62f, 0), { 0.16f, 0.08f, 0.16f }, 7, 2);
	box({ 0.14f, 0.12f, 0.01f }, sacking.lightened(0.15f), position + Vector3(0.05f, 0.3f, 0.23f), parent); // label
}

static Color timber() {
	return "4e3424"_c;
}

static void add_stone_storey(Node3D *root) {
	const Color stone = "a49e93"_c;
	box({ 4.1f, 0.8f, 2.5f }, stone, { 0, 0.4f, -2.3f }, root);
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(21);
	for (int i = 0; i < 26; i++) {
		const float x = rng->randf_range(-1.95f, 1.95f);
		if (std::abs(x) < 0.8f)
			continue; // the doorway
		const float width = rng->randf_range(0.24f, 0.42f), height = rng->randf_range(0.14f, 0.22f);
		const float shade = rng->randf_range(-0.1f, 0.18f), y = rng->randf_range(0.12f, 0.7f);
		box({ width, height, 0.05f }, dim(stone, 1 - shade), { x, y, -1.03f }, root);
	}
	for (float x : { -2.07f, 2.07f })
		for (int i = 0; i < 7; i++) {
			const float height = rng->randf_range(0.14f, 0.22f), length = rng->randf_range(0.26f, 0.4f), shade = rng->randf_range(-0.1f, 0.18f);
			const float y = rng->randf_range(0.12f, 0.7f), z = rng->randf_range(-3.4f, -1.2f);
			box({ 0.05f, height, length }, dim(stone, 1 - shade), { x, y, z }, root);
		}
	box({ 4.16f, 0.06f, 2.56f }, dim(stone, 0.75f), { 0, 0.82f, -2.3f }, root); // ledge
}

static void add_wooden_storey(Node3D *root) {
	const Color wood = "8b5e3c"_c;
	box({ 4, 1, 2.4f }, wood, { 0, 1.32f, -2.3f }, root);
	for (int k = 0; k < 19; k++)
		box({ 0.025f, 1, 0.03f }, dim(wood, 0.78f), { -1.9f + 0.21f * k, 1.32f, -1.09f }, root); // battens
	for (float x : { -2.0f, 2.0f })
		for (float z : { -1.1f, -3.5f })
			box({ 0.16f, 1.05f, 0.16f }, timber(), { x, 1.32f, z }, root); // corner posts
	box({ 4.1f, 0.1f, 0.1f }, timber(), { 0, 1.84f, -1.1f }, root); // front beam
	Buildings::gable_roof(root, { 0, 1.86f, -2.3f }, 4, 2.4f, 0.5f, "5c6670"_c, wood, 5, 0.22f);
}

static void add_sheep_sign(Node3D *root) {
	box({ 0.06f, 0.06f, 0.4f }, timber(), { 0, 1.62f, -0.82f }, root); // arm
	for (float x : { -0.25f, 0.25f })
		box({ 0.015f, 0.1f, 0.015f }, "37474f"_c, { x, 1.56f, -0.7f }, root); // hangers
	Node3D *sign = Models::pivot(root, { 0, 1.4f, -0.7f }, { -0.35f, 0, 0 });
	box({ 0.7f, 0.3f, 0.05f }, "f1e6d0"_c, {}, sign);
	box({ 0.62f, 0.22f, 0.05f }, "6d8f4e"_c, { 0, 0, 0.015f }, sign);
	for (int k = 0; k < 5; k++)
		sphere(0.055f, AddonModels::wool_white(), { -0.08f + 0.065f * (k % 3), -0.02f + 0.05f * (k / 3), 0.05f }, sign, { 1, 1, 0.5f }, 6);
	sphere(0.04f, "3b302a"_c, { 0.14f, 0.01f, 0.06f }, sign, { 1.2f, 1, 0.5f }, 6); // head
}

static void add_doorway(Node3D *root) {
	const Color cream = "f1e6d0"_c;
	box({ 1.5f, 1.3f, 0.08f }, timber(), { 0, 0.72f, -1.02f }, root);
	box({ 1.32f, 1.2f, 0.06f }, "2b211b"_c, { 0, 0.68f, -0.99f }, root);
	add_sheep_sign(root);
	sphere(0.3f, "e2c25e"_c, { 0, 0.04f, -0.95f }, root, { 1.8f, 0.4f, 0.8f }, 8); // spilt hay
	Node3D *door = AddonModels::pivot(root, { 0.66f, 0, -0.98f }, -1.2f);
	box({ 0.66f, 0.8f, 0.05f }, "a0703f"_c, { 0.33f, 0.48f, 0 }, door);
	for (float x : { 0.11f, 0.33f, 0.55f })
		box({ 0.02f, 0.8f, 0.02f }, "7a5230"_c, { x, 0.48f, 0.03f }, door); // grooves
	box({ 0.05f, 0.95f, 0.03f }, cream, { 0.33f, 0.48f, 0.04f }, door, { 0, 0, 0.75f }); // brace
	for (float y : { 0.15f, 0.82f })
		box({ 0.66f, 0.06f, 0.03f }, cream, { 0.33f, y, 0.04f }, door);
}

static void add_loft_window(Node3D *root, float x) {
	box({ 0.56f, 0.46f, 0.06f }, "f1e6d0"_c, { x, 1.38f, -1.08f }, root);
	box({ 0.44f, 0.34f, 0.06f }, "2b211b"_c, { x, 1.38f, -1.06f }, root);
	box({ 0.4f, 0.14f, 0.1f }, "e8c45a"_c, { x, 1.27f, -1.03f }, root); // hay
	for (int j = -1; j <= 1; j++)
		box({ 0.12f, 0.015f, 0.02f }, "f3d27a"_c, { x + 0.12f * j, 1.33f, -0.98f }, root, { 0, 0, 0.4f * j });
}

static void add_weathervane(Node3D *root) {
	const Color iron = "37474f"_c;
	const auto at = [](float x, float y) { return Vector3(1.2f + x, 3.015563f + y, -2.3f); }; // from half a metre above the gable
	cylinder(0.015f, 0.015f, 0.6f, iron, at(0, 0), root, 4);
	box({ 0.4f, 0.02f, 0.02f }, iron, at(0, 0.15f), root); // arrow
	sphere(0.1f, iron, at(0, 0.36f), root, { 1.5f, 1, 0.3f }, 6); // a sheep
	sphere(0.045f, iron, at(0.17f, 0.4f), root, { 1.3f, 1, 0.4f }, 5);
	for (float x : { -0.08f, 0.06f })
		box({ 0.02f, 0.08f, 0.02f }, iron, at(x, 0.26f), root);
}

static void add_hay_rack(Node3D *root) {
	const Color wood = "8d6e4a"_c;
	for (float x : { -1.95f, -0.85f })
		for (float z : { -0.9f, -0.54f })
			box({ 0.07f, 0.9f, 0.07f }, dim(wood, 0.8f), { x, 0.45f, z }, root); // posts
	box({ 1.2f, 0.1f, 0.5f }, wood, { -1.4f, 0.28f, -0.72f }, root);
	for (float s : { -1.0f, 1.0f }) {
		for (int k = 0; k < 8; k++)
			box({ 0.03f, 0.55f, 0.025f }, wood, { -1.89f + 0.14f * k, 0.62f, -0.72f + 0.15f * s }, root, { -0.35f * s, 0, 0 }); // slats
		box({ 1.15f, 0.05f, 0.04f }, dim(wood, 0.9f), { -1.4f, 0.88f, -0.72f + 0.25f * s }, root); // rail
	}
	box({ 1.05f, 0.34f, 0.3f }, "e8c45a"_c, { -1.4f, 0.58f, -0.72f }, root); // hay
	for (int k = 0; k < 6; k++)
		sphere(0.11f, k % 2 ? "f2c14e"_c : "e2b54a"_c, { -1.82f + 0.17f * k, 0.8f, -0.72f }, root, { 1.1f, 0.6f, 1.3f }, 6);
}

static void add_shearing_place(Node3D *root) {
	box({ 1.1f, 0.14f, 0.9f }, "a57b4f"_c, { 1.55f, 0.07f, 0.75f }, root); // board
	for (int k = 0; k < 5; k++)
		box({ 0.015f, 0.145f, 0.9f }, "80593a"_c, { 1.11f + 0.22f * k, 0.072f, 0.75f }, root);
	box({ 0.1f, 1.9f, 0.1f }, timber(), { 2, 0.95f, 0.37f }, root); // gantry
	box({ 0.6f, 0.08f, 0.08f }, timber(), { 1.73f, 1.86f, 0.37f }, root);
	beam(root, { 1.45f, 1.82f, 0.37f }, { 1.45f, 1.15f, 0.45f }, 0.015f, "37474f"_c, 4); // cord
	cylinder(0.07f, 0.07f, 0.18f, "e53935"_c, { 1.45f, 1.1f, 0.45f }, root, 8); // clipper
	AddonModels::fleece(root, { 1.4f, 0.2f, 0.83f }, { 0.32f, 0.06f, 0.24f }, 12, 3);
	Node3D *basket = AddonModels::pivot(root, { 2.3f, 0, 1.07f }, 0);
	cylinder(0.2f, 0.15f, 0.3f, "b88a4e"_c, { 0, 0.15f, 0 }, basket, 10);
	for (float y : { 0.06f, 0.16f, 0.26f })
		cylinder(0.205f, 0.205f, 0.025f, "9a703c"_c, { 0, y, 0 }, basket, 10);
	AddonModels::fleece(basket, { 0, 0.32f, 0 }, { 0.18f, 0.09f, 0.18f }, 9, 8);
}

Node3D *AddonModels::wool_house() {
	Node3D *root = lawn(5.6f, "98c25a"_c);
	for (int k = 0; k < 5; k++)
		sphere(0.4f, "dcc488"_c, { -1.5f + 0.75f * k, 0.04f, -0.2f + 0.5f * std::sin(1.9f * k) }, root, { 1.3f, 0.04f, 1 }, 8); // straw
	add_stone_storey(root);
	add_wooden_storey(root);
	add_doorway(root);
	add_loft_window(root, -1.35f);
	add_loft_window(root, 1.35f);
	add_weathervane(root);
	add_hay_rack(root);
	box({ 1, 0.32f, 0.4f }, "8f9ba1"_c, { 1.4f, 0.16f, -0.72f }, root); // water trough
	box({ 0.9f, 0.04f, 0.3f }, "4fc3f7"_c, { 1.4f, 0.305f, -0.72f }, root);
	add_shearing_place(root);
	wool_sack(root, { -2.35f, 0, 0.6f });
	wool_sack(root, { -2.35f, 0, 1.2f });
	yard_fence(root, -3.5f, 5.6f, 2.8f);
	return root;
}

} // namespace godot
