// Where the honey comes from: a hut, six hives, and flowers for the bees.

#include "game/models/parts.h"
#include "support/lasting.h"

namespace godot {

using namespace parts;

const Array &AddonModels::hive_spots() {
	static const Array &spots = lasting(Array::make(Vector3(-2, 0, -0.5f), Vector3(-0.85f, 0, -0.5f), Vector3(0.85f, 0, -0.5f), Vector3(2, 0, -0.5f),
			Vector3(-1.45f, 0, 0.85f), Vector3(1.45f, 0, 0.85f)));
	return spots;
}

const Array &AddonModels::hive_colors() {
	static const Array &colors = lasting(Array::make("9fd8c3"_c, "f6dc85"_c, "9cc9ea"_c, "f4b6c2"_c, "c7b3e5"_c, "f7c59f"_c));
	return colors;
}

// --- Hives and flowers ---

void AddonModels::hive(Node3D *parent, const Vector3 &position, const Color &color, int supers, float yaw) {
	const Color wood = "8d6e4a"_c;
	Node3D *hive = pivot(parent, position, yaw);
	for (float x : { -0.19f, 0.19f })
		for (float z : { -0.16f, 0.16f })
			box({ 0.05f, 0.22f, 0.05f }, dim(wood, 0.8f), { x, 0.11f, z }, hive); // legs
	box({ 0.5f, 0.05f, 0.46f }, wood, { 0, 0.235f, 0 }, hive);
	box({ 0.36f, 0.02f, 0.14f }, wood.lightened(0.15f), { 0, 0.25f, 0.27f }, hive, { 0.3f, 0, 0 }); // landing board

	float top = 0.26f;
	for (int j = 0; j <= supers; j++) { // the brood box, then the supers
		const float height = j == 0 ? 0.24f : 0.15f, grip_y = top + 0.62f * height;
		box({ 0.44f, height - 0.008f, 0.38f }, j % 2 ? color.lightened(0.12f) : color, { 0, top + height / 2, 0 }, hive);
		box({ 0.448f, 0.01f, 0.388f }, dim(color, 0.75f), { 0, top + 0.004f, 0 }, hive); // band
		for (float x : { -0.222f, 0.222f })
			box({ 0.01f, 0.03f, 0.12f }, dim(color, 0.6f), { x, grip_y, 0 }, hive);
		box({ 0.12f, 0.03f, 0.01f }, dim(color, 0.6f), { 0, grip_y, 0.192f }, hive);
		if (j == 0)
			box({ 0.26f, 0.026f, 0.012f }, "2a1f17"_c, { 0, 0.285f, 0.191f }, hive); // entrance
		top += height;
	}
	box({ 0.5f, 0.06f, 0.44f }, "f2eee4"_c, { 0, top + 0.03f, 0 }, hive); // roof
	Buildings::prism(0.52f, 0.46f, 0.08f, "a9b4ba"_c, { 0, top + 0.06f, 0 }, hive);
	box({ 0.54f, 0.02f, 0.03f }, "8a969c"_c, { 0, top + 0.145f, 0 }, hive);
	sphere(0.05f, "9e9890"_c, { 0.1f, top + 0.14f, -0.08f }, hive, { 1.4f, 0.6f, 1 }, 6); // a stone holds it down
}

void AddonModels::lavender(Node3D *parent, const Vector3 &position, float scale) {
	const Color purples[] = { "8e6cc4"_c, "a084d6"_c, "7b5bb5"_c };
	sphere(0.2f * scale, "7f9a6a"_c, position + Vector3(0, 0.07f * scale, 0), parent, { 1.2f, 0.55f, 1.2f }, 7);
	for (int k = 0; k < 11; k++) {
		const Vector3 base = position + on_ring(kGoldenAngle * k, 0.03f + 0.025f * (k % 3), 0.1f) * scale;
		const Vector3 top = position + on_ring(kGoldenAngle * k, 0.14f + 0.05f * (k % 3), k % 2 ? 0.36f : 0.3f) * scale;
		const Vector3 along = (top - base).normalized() * scale, tip = top + along * 0.1f;
		beam(parent, base, top, 0.008f * scale, "6f8a5a"_c, 4);
		beam(parent, top - along * 0.01f, tip, 0.024f * scale, purples[k % 3], 6);
		ball(0.022f * scale, purples[(k + 1) % 3], tip, parent, 5);
	}
}

void AddonModels::flower_patch(Node3D *parent, const Vector3 &position, int seed) {
	const Color yellow = "ffd54f"_c, colors[] = { "ffffff"_c, "e53935"_c, "5c8ee6"_c, yellow, "f48fb1"_c };
	for (int k = 0; k < 4; k++)
		sphere(0.07f, k % 2 ? "5e9e3e"_c : "6aaa44"_c, position + on_ring(1.7f * k, 0.08f, 0.04f), parent, { 1.2f, 0.5f, 1 }, 6); // leaves
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(int64_t(seed));
	for (int k = 0; k < 5; k++) {
		const float x = rng->randf_range(-0.16f, 0.16f), height = rng->randf_range(0.14f, 0.26f), z = rng->randf_range(-0.14f, 0.14f);
		const Vector3 head = position + Vector3(x, height, z);
		const Color petals = colors[(seed % 5 + 5 + k) % 5]; // the seed may be negative
		beam(parent, { head.x, 0.02f, head.z }, head, 0.007f, "4f7f2a"_c, 4);
		sphere(0.035f, petals, head, parent, { 1, 0.3f, 1 }, 7);
		sphere(0.013f, petals == yellow ? "6d4c2f"_c : "ffb300"_c, head + Vector3(0, 0.01f, 0), parent, { 1, 0.6f, 1 }, 5);
	}
}

void AddonModels::skep(Node3D *parent, const Vector3 &position) {
	const auto up = [&](float y) { return position + Vector3(0, y, 0); };
	const Color straw = "d9b45a"_c;
	cylinder(0.2f, 0.24f, 0.3f, "7a5a3a"_c, up(0.15f), parent, 9); // stump
	cylinder(0.19f, 0.19f, 0.01f, "c9a46e"_c, up(0.305f), parent, 9);
	for (int k = 0; k < 5; k++)
		torus(0.15f - 0.032f * k, 0.2f - 0.032f * k, k % 2 ? dim(straw, 0.92f) : straw, up(0.34f + 0.07f * k), parent, 12, 6)->set_scale({ 1, 1.3f, 1 });
	sphere(0.05f, dim(straw, 0.95f), up(0.67f), parent, { 1, 0.8f, 1 }, 7);
	box({ 0.08f, 0.04f, 0.02f }, "3a2a1c"_c, position + Vector3(0, 0.33f, 0.19f), parent); // entrance
}

// --- The yard ---

static void add_hut(Node3D *root) {
	const Color wall = "f6e2a8"_c, timber = "6d4c35"_c;
	box({ 2.9f, 0.22f, 2 }, "9a948a"_c, { 0, 0.11f, -2.3f }, root); // plinth
	box({ 2.8f, 1.3f, 1.9f }, wall, { 0, 0.87f, -2.3f }, root);
	Buildings::slat_row(root, { 0, 0.87f, -1.345f }, { 2.8f, 1.3f, 0 }, dim(wall, 0.9f), 6);
	for (float x : { -1.38f, 1.38f })
		for (float z : { -1.36f, -3.24f })
			box({ 0.12f, 1.32f, 0.12f }, timber, { x, 0.87f, z }, root); // corner posts
	box({ 2.9f, 0.08f, 0.08f }, timber, { 0, 1.52f, -1.36f }, root); // front beam
	Buildings::gable_roof(root, { 0, 1.545f, -2.3f }, 2.8f, 1.9f, 0.6f, "b5502f"_c, wall, 4, 0.2f);
	box({ 0.74f, 0.98f, 0.06f }, timber, { 0, 0.71f, -1.33f }, root); // door
	box({ 0.62f, 0.88f, 0.05f }, "d9822b"_c, { 0, 0.67f, -1.3f }, root);
	for (float x : { -0.1f, 0.1f })
		box({ 0.02f, 0.88f, 0.02f }, "b5651e"_c, { x, 0.67f, -1.27f }, root);
	lying_cylinder(0.1f, 0.03f, "8ecae6"_c, { 0, 0.9f, -1.27f }, root, 10); // porthole
	ball(0.035f, "ffd54f"_c, { 0.22f, 0.65f, -1.25f }, root, 6); // knob
	box({ 0.9f, 0.08f, 0.3f }, "9e9e9e"_c, { 0, 0.2f, -1.2f }, root); // step
}

static void add_hut_window(Node3D *root, float x, int first_bloom) {
	const Color white = "fafafa"_c, blooms[] = { "ffffff"_c, "ab47bc"_c, "ff7043"_c, "ffd54f"_c };
	box({ 0.56f, 0.5f, 0.05f }, white, { x, 0.98f, -1.33f }, root);
	box({ 0.44f, 0.38f, 0.05f }, "8ecae6"_c, { x, 0.98f, -1.31f }, root); // glass
	box({ 0.03f, 0.38f, 0.03f }, white, { x, 0.98f, -1.28f }, root);
	box({ 0.44f, 0.03f, 0.03f }, white, { x, 0.98f, -1.28f }, root);
	for (float side : { -0.36f, 0.36f })
		box({ 0.14f, 0.5f, 0.04f }, "e09b1a"_c, { x + side, 0.98f, -1.32f }, root); // shutters
	box({ 0.6f, 0.1f, 0.14f }, "6d4c41"_c, { x, 0.68f, -1.27f }, root); // flower box
	for (int k = 0; k < 4; k++) {
		ball(0.05f, "43a047"_c, { x - 0.2f + 0.13f * k, 0.76f, -1.25f }, root, 6);
		ball(0.04f, blooms[(first_bloom + k) % 4], { x - 0.2f + 0.13f * k, 0.8f, -1.22f }, root, 6);
	}
}

static void add_bee_sign(Node3D *root) {
	lying_cylinder(0.2f, 0.05f, "8a5a1c"_c, { 0, 1.3f, -1.3f }, root, 6); // one cell of a comb
	lying_cylinder(0.17f, 0.05f, "f2b21c"_c, { 0, 1.3f, -1.28f }, root, 6);
	AddonModels::bee_body(scaled_pivot(root, { 0, 1.3f, -1.22f }, { kRightAngle, 0, 0 }, 1.6f));
}

static void add_spinner(Node3D *root) {
	const auto axis = [](float y) { return Vector3(2.05f, y, -1.9f); };
	for (int k = 0; k < 3; k++) {
		const float a = float(k * Math_TAU / 3);
		beam(root, axis(0) + on_ring(a, 0.2f, 0), axis(0) + on_ring(a, 0.17f, 0.3f), 0.025f, "78909c"_c, 5); // legs
	}
	cylinder(0.24f, 0.24f, 0.5f, "c5ced3"_c, axis(0.55f), root, 12); // drum
	for (float y : { 0.35f, 0.75f })
		cylinder(0.25f, 0.25f, 0.03f, "98a4aa"_c, axis(y), root, 12);
	cylinder(0.25f, 0.25f, 0.03f, "e0e6e9"_c, axis(0.81f), root, 12); // lid
	box({ 0.04f, 0.12f, 0.04f }, "607d8b"_c, axis(0.88f), root); // crank
	box({ 0.3f, 0.03f, 0.03f }, "607d8b"_c, { 2.18f, 0.95f, -1.9f }, root);
	box({ 0.03f, 0.08f, 0.03f }, "d32f2f"_c, { 2.32f, 1, -1.9f }, root);
	lying_cylinder(0.025f, 0.12f, "90a4ae"_c, { 2.05f, 0.36f, -1.64f }, root, 6); // spout
	cylinder(0.11f, 0.09f, 0.16f, "f5f5f5"_c, { 2.05f, 0.08f, -1.54f }, root, 10); // pail
	cylinder(0.1f, 0.1f, 0.01f, "e8961a"_c, { 2.05f, 0.16f, -1.54f }, root, 10);
}

static void add_spare_boxes(Node3D *root) {
	for (int k = 0; k < 3; k++) {
		const Color paint = AddonModels::hive_colors()[k + 2];
		const float x = -2.05f + 0.03f * (k % 2);
		box({ 0.44f, 0.15f, 0.38f }, paint, { x, 0.08f + 0.155f * k, -2.75f }, root, { 0, 0.15f * k, 0 });
		box({ 0.12f, 0.03f, 0.01f }, dim(paint, 0.6f), { x, 0.09f + 0.155f * k, -2.555f }, root); // grip
	}
}

Node3D *AddonModels::honey_house() {
	Node3D *root = lawn(5.4f, "a6cf6c"_c);
	add_hut(root);
	add_hut_window(root, -0.88f, 0);
	add_hut_window(root, 0.88f, 2);
	add_bee_sign(root);
	add_spinner(root);
	skep(root, { -2.1f, 0, -1.75f });
	add_spare_boxes(root);
	lavender(root, { 1.95f, 0, -2.8f }, 1.1f);
	lavender(root, { -1.75f, 0, -1.55f }, 0.85f);
	lavender(root, { 1.7f, 0, -1.5f }, 0.8f);
	for (int i = 0; i < 6; i++)
		hive(root, hive_spots()[i], hive_colors()[i], i % 3 == 0 ? 2 : 1, i % 2 ? 0.08f : -0.08f);
	lavender(root, { -2.4f, 0, 0.2f }, 0.75f);
	lavender(root, { 2.4f, 0, 0.2f }, 0.75f);
	lavender(root, { 0, 0, 1.35f }, 0.7f);
	flower_patch(root, { -0.4f, 0, -0.9f }, 3);
	flower_patch(root, { 0.45f, 0, -0.95f }, 10);
	flower_patch(root, { -2.35f, 0, 1.3f }, -10);
	flower_patch(root, { 2.35f, 0, 1.3f }, 36);
	flower_patch(root, { -0.6f, 0, 1.2f }, 7);
	flower_patch(root, { 0.65f, 0, 1.15f }, 18);
	for (const Vector3 &stone : { Vector3(0, 0.03f, -0.95f), Vector3(0.06f, 0.03f, -0.5f), Vector3(0, 0.03f, -0.05f) })
		cylinder(0.15f, 0.16f, 0.04f, "bdb6a8"_c, stone, root, 7);
	yard_fence(root, -3.3f, 5.4f, 2.7f);
	return root;
}

} // namespace godot
