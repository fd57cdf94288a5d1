// The pharmacy and its keeper.

#include "game/models/parts.h"
#include "support/records.h"

namespace godot {

using namespace parts;

static Color green() {
	return "2fa055"_c;
}

static void add_shell(Node3D *root) {
	const Color wall = "f5f7f6"_c;
	box({ 3.2f, 0.1f, 2.8f }, "c9c4bb"_c, { -0.55f, 0.05f, -0.3f }, root); // slab
	box({ 2.9f, 1.78f, 2.2f }, wall, { -0.55f, 0.89f, -0.45f }, root);
	box({ 2.94f, 0.3f, 2.24f }, dim(green(), 0.75f), { -0.55f, 0.15f, -0.45f }, root); // plinth
	box({ 2.95f, 0.1f, 2.25f }, green(), { -0.55f, 1.72f, -0.45f }, root); // eave band
	for (float x : { -2.0f, 0.9f })
		box({ 0.14f, 1.78f, 0.14f }, "e6ebe9"_c, { x, 0.89f, 0.65f }, root); // corner posts
	Buildings::gable_roof(root, { -0.55f, 1.78f, -0.45f }, 2.9f, 2.2f, 0.5f, "2f7a4a"_c, wall, 4, 0.2f);
}

static void add_medicine_shelf(Node3D *root, int row) {
	const Color white = "fafafa"_c, palette[] = { "e53935"_c, "1e88e5"_c, "fdd835"_c, "ffffff"_c, "43a047"_c, "ff7043"_c, "ab47bc"_c, "8d4a1e"_c };
	const float y = 0.58f + 0.27f * row;
	box({ 1.21f, 0.025f, 0.1f }, white, { -1.25f, y, 0.71f }, root);
	for (int k = 0; k < 7; k++) {
		const Color color = palette[(2 * row + 3 * k) % 8];
		const float x = -1.765f + 0.17f * k;
		if ((row + k) % 3 == 0) {
			cylinder(0.035f, 0.035f, 0.12f, color, { x, y + 0.07f, 0.72f }, root, 8); // bottle
			cylinder(0.025f, 0.025f, 0.03f, white, { x, y + 0.145f, 0.72f }, root, 6);
			continue;
		}
		const float height = k % 2 ? 0.11f : 0.14f;
		box({ 0.1f, height, 0.05f }, color, { x, y + 0.015f + height / 2, 0.72f }, root);
		box({ 0.06f, 0.02f, 0.005f }, white, { x, y + 0.1f, 0.746f }, root); // label
	}
}

static void add_shop_window(Node3D *root, Node3D *lights) {
	box({ 1.37f, 1, 0.05f }, green(), { -1.25f, 0.92f, 0.675f }, root);
	box({ 1.25f, 0.88f, 0.04f }, dim(ServiceModels::glass_color(), 0.75f), { -1.25f, 0.92f, 0.685f }, root);
	ServiceModels::glow_box(lights, { 1.23f, 0.86f, 0.004f }, { -1.25f, 0.92f, 0.708f });
	for (int row = 0; row < 3; row++)
		add_medicine_shelf(root, row);
	box({ 0.04f, 0.88f, 0.03f }, green(), { -1.25f, 0.92f, 0.75f }, root); // middle bar
	box({ 1.45f, 0.07f, 0.14f }, dim(green(), 0.9f), { -1.25f, 0.42f, 0.72f }, root); // sill
}

static void add_door(Node3D *root, Node3D *lights) {
	box({ 0.8f, 1.24f, 0.05f }, green(), { 0.35f, 0.72f, 0.675f }, root);
	box({ 0.66f, 1.1f, 0.04f }, ServiceModels::glass_color(), { 0.35f, 0.7f, 0.695f }, root);
	ServiceModels::glow_box(lights, { 0.64f, 1.08f, 0.004f }, { 0.35f, 0.7f, 0.717f });
	box({ 0.4f, 0.03f, 0.03f }, "cfd8dc"_c, { 0.35f, 0.72f, 0.74f }, root); // push bar
	ServiceModels::cross_mark(root, { 0.35f, 1, 0.725f }, 0.16f, green(), 0.01f);
	box({ 1, 0.06f, 0.38f }, "cfd8dc"_c, { 0.35f, 0.13f, 0.85f }, root); // step
}

static void add_awning(Node3D *root) {
	for (int i = 0; i < 10; i++) {
		const Color stripe = i % 2 ? "fafafa"_c : green();
		const float x = (i + 0.5f) * 0.26f - 1.85f;
		box({ 0.265f, 0.05f, 0.5f }, stripe, { x, 1.55f, 0.89f }, root, { 0.42f, 0, 0 });
		box({ 0.265f, 0.12f, 0.03f }, stripe, { x, 1.4f, 1.12f }, root); // valance
	}
}

static void add_side_sign(Node3D *root, Node3D *lights) {
	box({ 0.3f, 0.05f, 0.05f }, "90a4ae"_c, { 1.1f, 1.7f, 0.4f }, root); // bracket
	box({ 0.06f, 0.62f, 0.48f }, dim(green(), 0.7f), { 1.28f, 1.45f, 0.4f }, root);
	for (float s : { -1.0f, 1.0f }) {
		ServiceModels::cross_mark(AddonModels::pivot(root, { 1.28f + 0.035f * s, 1.45f, 0.4f }, kRightAngle * s), {}, 0.52f, "3ddc6e"_c, 0.02f);
		Node3D *lit = AddonModels::pivot(lights, { 1.28f + 0.048f * s, 1.45f, 0.4f }, kRightAngle * s);
		ServiceModels::glow_box(lit, { 0.5f, 0.17f, 0.004f }, {});
		ServiceModels::glow_box(lit, { 0.17f, 0.5f, 0.004f }, {});
	}
}

static void add_roof_sign(Node3D *root) {
	for (float x : { 0.25f, 0.61f })
		box({ 0.06f, 0.52f, 0.06f }, "90a4ae"_c, { x, 2.56f, -0.46f }, root); // posts
	lying_cylinder(0.4f, 0.05f, dim(green(), 0.75f), { 0.43f, 2.98f, -0.43f }, root, 18);
	lying_cylinder(0.35f, 0.06f, "ffffff"_c, { 0.43f, 2.98f, -0.4f }, root, 18);
	ServiceModels::cross_mark(root, { 0.43f, 2.98f, -0.36f }, 0.5f, green(), 0.05f);
}

static void add_supply_boxes(Node3D *root) {
	for (int k = 0; k < 4; k++) {
		const Vector3 foot(1.55f + 0.42f * (k % 2), 0.24f * (k / 2), -0.9f + 0.05f * (k % 2)), turn(0, 0.1f * (k - 1), 0);
		box({ 0.38f, 0.24f, 0.32f }, "d7b98a"_c, foot + Vector3(0, 0.12f, 0), root, turn);
		box({ 0.385f, 0.03f, 0.06f }, "a88a5c"_c, foot + Vector3(0, 0.245f, 0), root, turn); // tape
		ServiceModels::cross_mark(root, foot + Vector3(0, 0.13f, 0.165f), 0.1f, green(), 0.01f);
	}
}

static void add_bench_and_plants(Node3D *root) {
	box({ 0.9f, 0.05f, 0.3f }, "a57b4f"_c, { 1.6f, 0.42f, 0.55f }, root);
	box({ 0.9f, 0.22f, 0.04f }, "a57b4f"_c, { 1.6f, 0.6f, 0.4f }, root, { -0.15f, 0, 0 }); // back
	for (float x : { 1.2f, 2.0f })
		box({ 0.05f, 0.42f, 0.28f }, "37474f"_c, { x, 0.21f, 0.55f }, root);
	for (int i = 0; i < 3; i++) {
		const float x = 1.25f + 0.32f * i;
		const bool middle = i == 1;
		cylinder(0.12f, 0.09f, 0.2f, middle ? "fafafa"_c : "e2725b"_c, { x, 0.1f, 1.15f }, root, 10); // pot
		sphere(0.15f, middle ? "43a047"_c : "66bb6a"_c, { x, 0.3f, 1.15f }, root, { 1, 0.9f, 1 }, 8);
		if (middle)
			for (float a : { 0.0f, 2.1f, 4.2f })
				ball(0.03f, "ab47bc"_c, Vector3(x, 0, 1.15f) + on_ring(a, 0.08f, 0.42f), root, 5); // flowers
	}
}

Node3D *AddonModels::pharmacy() {
	Node3D *root = memnew(Node3D);
	Node3D *lights = ServiceModels::night_glow_group(root);
	add_shell(root);
	add_shop_window(root, lights);
	add_door(root, lights);
	add_awning(root);
	add_side_sign(root, lights);
	ServiceModels::sign_board(root, { -0.85f, 2.04f, 0.79f }, 2.15f, "ffffff"_c, green(), "PHARMACY", dim(green(), 0.85f), 0.25f);
	add_roof_sign(root);
	add_supply_boxes(root);
	add_bench_and_plants(root);
	box({ 0.08f, 0.14f, 0.04f }, dim(green(), 0.7f), { 0.9f, 1.18f, 0.71f }, root); // wall lamp
	sphere(0.055f, "fff8e1"_c, { 0.9f, 1.18f, 0.77f }, root, { 1, 1.2f, 1 }, 8);
	ServiceModels::glow_ball(lights, 0.065f, { 0.9f, 1.18f, 0.775f });
	return root;
}

Dictionary AddonModels::pharmacist_look() {
	return dictionary_of({ { "skin", "e0ac85"_c }, { "shirt", "f7f9f9"_c }, { "pants", "2e7d5b"_c }, { "hair", "2d1e17"_c }, { "shoes", "eceff1"_c }, { "style", "bun" } });
}

} // namespace godot
