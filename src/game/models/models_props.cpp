// Small things that stand about on the farm, in its yards and stalls.

#include "game/models/models.h"
#include "game/models/parts.h"

namespace godot {

Node3D *Models::fence(float length, bool along_x) {
	Node3D *root = memnew(Node3D);
	const auto across = [along_x](float run, float y, float thick) { return along_x ? Vector3(run, y, thick) : Vector3(thick, y, run); };
	const Ref<RandomNumberGenerator> rng = seeded_rng(int(length * 100) - along_x + 2);

	const int gaps = int(length / 1.2f);
	for (int i = 0; i <= gaps; i++) {
		const float t = i * length / MAX(gaps, 1) - length / 2;
		const float h = 0.7f + rng->randf_range(-0.04f, 0.04f);
		set_yaw(box({ 0.12f, h, 0.12f }, "7d5f40"_c, across(t, h / 2, 0), root, true), rng->randf_range(-0.05f, 0.05f));
		box({ 0.16f, 0.04f, 0.16f }, "6b5036"_c, across(t, h + 0.02f, 0), root, true);
	}
	box(across(length, 0.08f, 0.06f), "9c7a55"_c, { 0, 0.3f, 0 }, root, true);
	box(across(length, 0.08f, 0.06f), "9c7a55"_c.lightened(0.06f), { 0, 0.55f, 0 }, root, true);
	return root;
}

Node3D *Models::land_fence() {
	Node3D *root = memnew(Node3D);
	for (const auto &[back, front] : { std::pair(-31.5f, -1.8f), { 2.6f, 5.7f } }) // the road passes between them, and the vans beside it
		parts::placed(fence(front - back, false), { 0, 0, (back + front) / 2 }, root);
	return root;
}

// Edges a plot and sets bushes round it.
void Models::hedge_border(Node3D *parent, const Vector2 &size, const Vector3 &centre, const Color &color) {
	const float w = size.x, d = size.y;
	const Color edge = dim(color, 0.85f);
	for (int side : { -1, 1 }) {
		box({ w + 0.3f, 0.03f, 0.15f }, edge, centre + Vector3(0, 0.02f, side * (d / 2 + 0.07f)), parent, false);
		box({ 0.15f, 0.03f, d + 0.3f }, edge, centre + Vector3(side * (w / 2 + 0.07f), 0.02f, 0), parent, false);
	}

	const Ref<RandomNumberGenerator> rng = seeded_rng(int(w * 10));
	for (int k = 0; k < 16; k++) {
		const float t = rng->randf_range(-0.5f, 0.5f);
		const Vector3 bush[] = {
			{ t * w, 0.03f, d / 2 + 0.24f },
			{ t * w, 0.03f, -(d / 2 + 0.24f) },
			{ w / 2 + 0.24f, 0.03f, t * d },
			{ -(w / 2 + 0.24f), 0.03f, t * d },
		};
		sphere(0.13f, k % 2 ? "6aa84f"_c : "5d9a44"_c, centre + bush[k % 4], parent, { 1.2f, 0.35f, 1 }, 6);
	}
	for (int i = 0; i < 3; i++) { // bare patches
		const float x = rng->randf_range(-0.35f, 0.35f) * w;
		const float z = rng->randf_range(0, 0.4f) * d;
		sphere(0.35f, dim(color, 0.88f), centre + Vector3(x, 0.035f, z), parent, { 1.4f, 0.03f, 1 }, 8);
	}
}

Node3D *Models::hay_bale() {
	const Color straw = "e9c35a"_c;
	const Color tufts[] = { "f8dc86"_c, "c99a35"_c, "fbe7a1"_c, "d8ad48"_c };
	Node3D *root = memnew(Node3D);
	const Ref<RandomNumberGenerator> rng = seeded_rng(11);

	box({ 1.3f, 0.7f, 0.9f }, straw, { 0, 0.35f, 0 }, root, true);
	for (int i = 0; i < 6; i++)
		box({ 0.025f, 0.71f, 0.91f }, dim(straw, 0.88f), { -0.55f + 0.22f * i, 0.35f, 0 }, root, true); // seams

	for (int k = 0; k < 46; k++) {
		const Color color = straw.lerp(tufts[k % 4], 0.7f);
		const float s = rng->randf_range(0.18f, 0.42f);
		const float x = rng->randf_range(-0.55f, 0.55f);
		if (k < 30) { // on top
			const float z = rng->randf_range(-0.4f, 0.4f);
			set_yaw(box({ s, 0.018f, 0.022f }, color, { x, 0.705f, z }, root, true), rng->randf_range(-0.6f, 0.6f));
		} else { // at the front
			const float y = rng->randf_range(0.08f, 0.64f);
			box({ s, 0.018f, 0.022f }, color, { x, y, 0.455f }, root, true)->set_rotation({ 0, 0, rng->randf_range(-0.5f, 0.5f) });
		}
	}
	for (int i = 0; i < 14; i++) { // straws that stick out of the ends
		const float y = rng->randf_range(0.08f, 0.64f);
		const float z = rng->randf_range(-0.4f, 0.4f);
		set_yaw(box({ 0.12f, 0.016f, 0.02f }, "f3d27a"_c, { i < 7 ? -0.68f : 0.68f, y, z }, root, true), rng->randf_range(-0.7f, 0.7f));
	}

	for (float x : { -0.32f, 0.32f }) { // twine
		box({ 0.03f, 0.02f, 0.92f }, "8a6a3a"_c, { x, 0.711f, 0 }, root, true);
		for (float z : { 0.456f, -0.456f })
			box({ 0.03f, 0.72f, 0.02f }, "8a6a3a"_c, { x, 0.35f, z }, root, true);
	}
	for (int i = 0; i < 10; i++) { // on the ground
		const float a = float(Math_TAU) * rng->randf();
		const float s = rng->randf_range(0.12f, 0.3f);
		set_yaw(box({ s, 0.01f, 0.02f }, "e2bd5c"_c, { 0.8f * std::cos(a), 0.008f, 0.6f * std::sin(a) }, root, false), float(Math_TAU) * rng->randf());
	}
	return root;
}

Node3D *Models::barrel() {
	Node3D *root = memnew(Node3D);
	cylinder(0.38f, 0.38f, 0.9f, "a0612d"_c, { 0, 0.45f, 0 }, root, 12);
	for (float y : { 0.2f, 0.7f })
		cylinder(0.4f, 0.4f, 0.06f, "5d5d5d"_c, { 0, y, 0 }, root, 12); // hoops
	cylinder(0.33f, 0.33f, 0.02f, "c98a4b"_c, { 0, 0.91f, 0 }, root, 12);
	return root;
}

Node3D *Models::flower(const Color &color) {
	Node3D *root = memnew(Node3D);
	cylinder(0.02f, 0.02f, 0.3f, "3e8e41"_c, { 0, 0.15f, 0 }, root, 4);
	sphere(0.09f, color, { 0, 0.32f, 0 }, root, { 1, 0.5f, 1 }, 8);
	sphere(0.04f, "ffd54f"_c, { 0, 0.35f, 0 }, root, { 1, 1, 1 }, 6);
	return root;
}

Node3D *Models::scarecrow() {
	Node3D *root = memnew(Node3D);
	cylinder(0.05f, 0.05f, 2, "7a4b2a"_c, { 0, 1, 0 }, root, 6);
	box({ 1.4f, 0.08f, 0.08f }, "7a4b2a"_c, { 0, 1.45f, 0 }, root, true); // arms
	box({ 0.6f, 0.7f, 0.3f }, "c0392b"_c, { 0, 1.3f, 0 }, root, true);
	sphere(0.25f, "f2c14e"_c, { 0, 1.95f, 0 }, root, { 1, 1, 1 }, 12);
	cylinder(0.4f, 0.4f, 0.04f, "d4a017"_c, { 0, 2.15f, 0 }, root, 12); // hat
	cylinder(0.18f, 0.22f, 0.25f, "d4a017"_c, { 0, 2.28f, 0 }, root, 10);
	return root;
}

Node3D *Models::pallet() {
	const Color wood = "9c5a2b"_c;
	Node3D *root = memnew(Node3D);
	for (int i = 0; i < 5; i++)
		box({ 0.5f, 0.1f, 2.6f }, i % 2 ? wood.lightened(0.05f) : wood, { -1.04f + 0.52f * i, 0.12f, 0 }, root, true);
	for (float z : { -1.1f, 0.0f, 1.1f })
		box({ 2.6f, 0.08f, 0.2f }, dim(wood, 0.8f), { 0, 0.04f, z }, root, true);
	return root;
}

// The entrance of a farm, with a board in the player's colour.
Node3D *Models::gate_arch(const Color &color) {
	Node3D *root = memnew(Node3D);
	for (float side : { -1.0f, 1.0f }) {
		box({ 0.3f, 2.6f, 0.3f }, "8d5524"_c, { 1.3f * side, 1.3f, 0 }, root, true);
		box({ 0.38f, 0.08f, 0.38f }, "6d3f1a"_c, { 1.3f * side, 2.98f, 0 }, root, true);
		box({ 0.36f, 0.12f, 0.36f }, "6d3f1a"_c, { 1.3f * side, 0.06f, 0 }, root, true);
		box({ 0.1f, 0.6f, 0.1f }, "7a4a1f"_c, { 1.08f * side, 2.25f, 0 }, root, true)->set_rotation({ 0, 0, 0.75f * side }); // brace
	}
	box({ 3.3f, 0.6f, 0.3f }, "5d3a1a"_c, { 0, 2.7f, 0 }, root, true);
	box({ 3.2f, 0.5f, 0.35f }, color, { 0, 2.7f, 0 }, root, true);
	return root;
}

static void cash_register(Node3D *root) {
	Node3D *till = Models::pivot(root, { -1.05f, 1, 0 }, {});
	Models::box({ 0.55f, 0.3f, 0.45f }, "4fc3f7"_c, { 0, 0.15f, 0 }, till, true);
	Models::box({ 0.45f, 0.04f, 0.3f }, "263238"_c, { 0, 0.31f, 0 }, till, true);
	for (float x : { -0.12f, 0.0f, 0.12f })
		Models::box({ 0.08f, 0.03f, 0.06f }, "eceff1"_c, { x, 0.34f, 0.05f }, till, true); // keys
	Models::box({ 0.4f, 0.22f, 0.04f }, "01579b"_c, { 0, 0.38f, 0.18f }, till, true);
	Models::box({ 0.32f, 0.12f, 0.02f }, "a5d6a7"_c, { 0, 0.4f, 0.205f }, till, true);
	Models::box({ 0.5f, 0.06f, 0.35f }, "37474f"_c, { 0, -0.02f, 0 }, till, true);
}

// A sell stall. Its front looks along +z.
Node3D *Models::counter(const Color &color) {
	const Color wood = "a1673a"_c, white = "fafafa"_c;
	Node3D *root = memnew(Node3D);
	box({ 3, 0.8f, 1 }, wood, { 0, 0.5f, 0 }, root, true);
	for (int i = 0; i < 9; i++)
		box({ 0.025f, 0.8f, 0.02f }, dim(wood, 0.8f), { -1.4f + 0.35f * i, 0.5f, 0.505f }, root, true); // planks
	for (int i = 0; i < 6; i++)
		box({ 0.5f, 0.42f, 0.03f }, i % 2 ? white : color, { -1.25f + 0.5f * i, 0.62f, 0.53f }, root, true);
	box({ 3.05f, 0.06f, 0.05f }, dim(color, 0.7f), { 0, 0.84f, 0.54f }, root, true);
	box({ 3.1f, 0.12f, 0.08f }, dim(wood, 0.7f), { 0, 0.06f, 0.48f }, root, true); // kick board

	box({ 3.2f, 0.1f, 1.2f }, wood.lightened(0.15f), { 0, 0.95f, 0 }, root, true);
	box({ 3.24f, 0.05f, 1.24f }, dim(wood, 0.75f), { 0, 0.89f, 0 }, root, true);
	box({ 3.2f, 0.45f, 0.1f }, color, { 0, 1.2f, 0.55f }, root, true); // sign
	box({ 3.22f, 0.07f, 0.13f }, white, { 0, 1.43f, 0.55f }, root, true);
	box({ 0.1f, 0.45f, 1.2f }, color, { 1.55f, 1.2f, 0 }, root, true); // and round the corner
	box({ 0.13f, 0.07f, 1.22f }, white, { 1.55f, 1.43f, 0 }, root, true);
	for (float x : { -1.55f, 1.55f })
		cylinder(0.06f, 0.06f, 0.9f, dim(wood, 0.7f), { x, 0.45f, 0.5f }, root, 8);
	cash_register(root);
	return root;
}

Node3D *Models::patio_table(const Color &color) {
	Node3D *root = memnew(Node3D);
	cylinder(0.55f, 0.55f, 0.06f, "fafafa"_c, { 0, 0.75f, 0 }, root, 14);
	cylinder(0.05f, 0.05f, 0.75f, "757575"_c, { 0, 0.37f, 0 }, root, 6);
	cylinder(0.04f, 0.04f, 2.2f, "eeeeee"_c, { 0, 1.1f, 0 }, root, 6); // parasol
	cylinder(0, 0.72f, 0.32f, color, { 0, 2.15f, 0 }, root, 8);
	cylinder(0, 0.3f, 0.14f, "fafafa"_c, { 0, 2.33f, 0 }, root, 8);
	for (float x : { -0.85f, 0.85f })
		cylinder(0.22f, 0.22f, 0.45f, dim(color, 0.8f), { x, 0.22f, 0 }, root, 10); // stools
	return root;
}

} // namespace godot
