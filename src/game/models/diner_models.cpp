// The diner's table for two, and the tip that guests leave on it.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

static void add_cruets(Node3D *root) {
	box({ 0.1f, 0.012f, 0.06f }, "b0bec5"_c, { 0, 0.746f, -0.24f }, root); // napkin holder
	for (float z : { -0.266f, -0.214f })
		box({ 0.1f, 0.08f, 0.008f }, "cfd8dc"_c, { 0, 0.785f, z }, root);
	box({ 0.09f, 0.09f, 0.04f }, "ffffff"_c, { 0, 0.79f, -0.24f }, root);
	for (float x : { -0.1f, 0.1f }) {
		cylinder(0.016f, 0.018f, 0.06f, x < 0 ? "fafafa"_c : "6d6d6d"_c, { x, 0.77f, -0.22f }, root, 6); // salt, pepper
		sphere(0.016f, "b0bec5"_c, { x, 0.805f, -0.22f }, root, { 1, 0.6f, 1 }, 5);
	}
}

static void add_chair(Node3D *root, float side) {
	const Color iron = "37474f"_c, red = "e53935"_c;
	const float x = 0.62f * side;
	const Vector3 lean(0, 0, -0.12f * side);
	for (float leg_x : { -0.15f, 0.15f })
		for (float z : { -0.15f, 0.15f })
			box({ 0.03f, 0.45f, 0.03f }, iron, { x + leg_x, 0.225f, z }, root);
	box({ 0.38f, 0.05f, 0.38f }, red, { x, 0.45f, 0 }, root); // seat
	box({ 0.39f, 0.02f, 0.39f }, dim(red, 0.75f), { x, 0.425f, 0 }, root);
	for (float z : { -0.15f, 0.15f })
		box({ 0.03f, 0.46f, 0.03f }, iron, { x + 0.17f * side, 0.68f, z }, root, lean);
	box({ 0.04f, 0.2f, 0.36f }, red, { x + 0.2f * side, 0.82f, 0 }, root, lean); // back
	box({ 0.03f, 0.05f, 0.36f }, dim(red, 0.8f), { x + 0.21f * side, 0.93f, 0 }, root, lean);
}

static void add_canopy(Node3D *root) {
	for (int k = 0; k < 8; k++) {
		const Color cloth = k % 2 ? "fafafa"_c : "e53935"_c;
		const float from = float(k * Math_TAU / 8), to = float((k + 1) * Math_TAU / 8);
		AddonModels::triangle({ 0, 2.12f, 0 }, on_ring(from, 0.62f, 1.86f), on_ring(to, 0.62f, 1.86f), cloth, root);
		box({ 0.4712f, 0.07f, 0.01f }, dim(cloth, 0.92f), (on_ring(from, 0.62f, 1.825f) + on_ring(to, 0.62f, 1.825f)) / 2, root, { 0, kRightAngle - (from + to) / 2, 0 }); // valance
		beam(root, { 0, 2.1f, 0 }, on_ring(from, 0.62f, 1.85f), 0.006f, "bdbdbd"_c, 3); // rib
	}
}

Node3D *AddonModels::diner_table() {
	const Color iron = "37474f"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.22f, 0.25f, 0.04f, iron, { 0, 0.02f, 0 }, root, 12); // foot
	cylinder(0.035f, 0.04f, 0.68f, iron, { 0, 0.36f, 0 }, root, 8);
	cylinder(0.4f, 0.4f, 0.04f, "c8955f"_c, { 0, 0.72f, 0 }, root, 18); // top
	cylinder(0.41f, 0.41f, 0.025f, "9a6a3e"_c, { 0, 0.695f, 0 }, root, 18);
	add_cruets(root);
	cylinder(0.018f, 0.018f, 1.4f, "eeeeee"_c, { 0, 1.4f, 0 }, root, 6); // umbrella pole
	ball(0.03f, "fafafa"_c, { 0, 2.14f, 0 }, root, 6);
	add_chair(root, -1);
	add_chair(root, 1);
	add_canopy(root);
	return root;
}

Node3D *AddonModels::diner_tip() {
	Node3D *root = memnew(Node3D);
	for (int i = 0; i < 2; i++) {
		Node3D *bill = pivot(root, { -0.025f + 0.03f * i, 0, -0.01f + 0.025f * i }, 0.3f - 0.5f * i);
		for (float s : { -1.0f, 1.0f })
			box({ 0.12f, 0.004f, 0.03f }, ("5fa860"_c).lightened(0.08f * i), { 0, 0.008f + 0.006f * i, 0.014f * s }, bill, { 0.35f * s, 0, 0 }); // folded in two
		box({ 0.03f, 0.003f, 0.02f }, "c8e6c9"_c, { 0, 0.017f + 0.006f * i, 0.014f }, bill, { 0.35f, 0, 0 });
	}
	for (float y : { 0.003f, 0.009f, 0.015f })
		cylinder(0.017f, 0.017f, 0.006f, "f2c14e"_c, { 0.06f, y, 0.03f }, root, 10); // coins
	cylinder(0.014f, 0.014f, 0.006f, "cfd8dc"_c, { 0.035f, 0.003f, 0.055f }, root, 10);
	return root;
}

} // namespace godot
