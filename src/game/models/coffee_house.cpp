// The coffee house: a terrace under vines, the kiosk, the tables, and what the waiter brings to them.

#include "game/models/coffee_models.h"

#include "game/models/parts.h"
#include "support/records.h"

namespace godot {

using namespace parts;

// --- The terrace ---

static void add_paving(Node3D *root, float width, float depth) {
	box({ width, 0.04f, depth }, "d9c7a6"_c, { 0, 0.02f, 0 }, root);
	const int columns = int(width / 0.9f), rows = int(depth / 0.9f);
	for (int i = 0; i < columns; i++)
		for (int j = 0; j < rows; j++) {
			const Vector3 place((i + 0.5f) * width / columns - width / 2, 0.045f, (j + 0.5f) * depth / rows - depth / 2);
			if ((i + j) % 2)
				box({ 0.3f, 0.012f, 0.3f }, "2f6f8f"_c, place, root, { 0, kRightAngle / 2, 0 });
			else
				box({ 0.62f, 0.012f, 0.62f }, "b8553a"_c, place, root);
		}
}

static void add_pergola(Node3D *root, float width, float depth) {
	const Color wood = "6d4c41"_c, leaves[] = { "4c8a34"_c, "5aa33e"_c, "3f7d2c"_c };
	const float side = width / 2 - 0.15f, front = depth / 2 - 0.15f, back = 0.4f - depth / 2;
	for (float x : { -side, 0.0f, side })
		box({ 0.1f, 2.4f, 0.1f }, wood, { x, 1.2f, front }, root);
	for (float x : { -side, side })
		box({ 0.1f, 2.4f, 0.1f }, wood, { x, 1.2f, back }, root);
	for (float z : { front, back })
		box({ width, 0.08f, 0.1f }, dim(wood, 0.9f), { 0, 2.4f, z }, root);
	for (float x : { -side, 0.0f, side })
		box({ 0.08f, 0.08f, front - back }, dim(wood, 0.9f), { x, 2.4f, (front + back) / 2 }, root); // they carry the rafters
	const auto rafter_z = [&](int k) { return back + k * (front - back) / 6; };
	for (int k = 0; k < 7; k++)
		box({ width, 0.05f, 0.05f }, wood.lightened(0.1f), { 0, 2.46f, rafter_z(k) }, root);

	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(41);
	for (int k = 0; k < 22; k++) { // the vine climbs along the rafters
		const float x = rng->randf_range(0.3f - width / 2, width / 2 - 0.3f), radius = rng->randf_range(0.18f, 0.3f);
		sphere(radius, leaves[k % 3], { x, 2.5f, rafter_z(k % 7) }, root, { 1.4f, 0.35f, 1 }, 6);
	}
}

static void add_string_lights(Node3D *root, float width, float depth) {
	const Color bulbs[] = { "ffd54f"_c, "ef5350"_c, "66bb6a"_c, "42a5f5"_c };
	for (int i = 0; i < 14; i++) {
		const float sag = 0.12f * std::sin(float((i % 7) * Math_PI / 6)); // two spans
		sphere(0.045f, bulbs[i % 4], { 0.3f - width / 2 + i * (width - 0.6f) / 13, 2.32f - sag, depth / 2 - 0.1f }, root, { 1, 1.2f, 1 }, 6);
	}
}

Node3D *CoffeeModels::floor(float width, float depth) {
	Node3D *root = memnew(Node3D);
	add_paving(root, width, depth);
	add_pergola(root, width, depth);
	add_string_lights(root, width, depth);
	return root;
}

// --- The kiosk ---

static Color kiosk_green() {
	return "1b7a5a"_c;
}

static Color copper() {
	return "c87533"_c;
}

static void add_booth(Node3D *root) {
	const Color cream = "f1e3c6"_c, green = kiosk_green();
	box({ 4.8f, 0.16f, 2 }, "9a948a"_c, { 0, 0.08f, 0 }, root); // base
	box({ 4.6f, 2.3f, 0.14f }, cream, { 0, 1.15f, -0.83f }, root);
	for (float s : { -1.0f, 1.0f }) {
		box({ 0.14f, 2.3f, 1.8f }, cream, { 2.23f * s, 1.15f, 0 }, root);
		box({ 0.6f, 2.3f, 0.14f }, cream, { 2 * s, 1.15f, 0.83f }, root);
	}
	box({ 3.4f, 0.95f, 0.14f }, cream, { 0, 0.475f, 0.83f }, root); // counter
	box({ 3.5f, 0.06f, 0.4f }, "6d4c41"_c, { 0, 0.98f, 0.84f }, root);
	box({ 4.6f, 0.32f, 0.16f }, cream, { 0, 2.14f, 0.83f }, root); // lintel
	box({ 4.62f, 0.3f, 1.82f }, green, { 0, 0.3f, 0 }, root); // skirting
	for (float s : { -1.0f, 1.0f }) {
		box({ 0.12f, 2.3f, 0.18f }, green, { 2.26f * s, 1.15f, 0.88f }, root); // corner trim
		box({ 0.08f, 1, 0.18f }, green, { 1.68f * s, 1.5f, 0.88f }, root); // window post
	}
	box({ 3.44f, 0.08f, 0.18f }, green, { 0, 1.96f, 0.88f }, root); // window head
	box({ 4.9f, 0.12f, 2.1f }, "e3d3b2"_c, { 0, 2.36f, 0 }, root); // roof
	box({ 4.9f, 0.16f, 0.08f }, dim(green, 0.9f), { 0, 2.5f, 1.01f }, root);
}

static void add_glass_shelf(Node3D *root, float y, bool with_jars) {
	box({ 4, 0.04f, 0.24f }, "8d6e4a"_c, { 0, y, -0.66f }, root);
	for (int k = 0; k < 12; k++) {
		const float x = -1.6f + 0.29f * k;
		if (with_jars && k % 3 == 0)
			cylinder(0.06f, 0.07f, 0.12f, copper(), { x, y + 0.08f, -0.66f }, root, 8);
		else
			cylinder(0.028f, 0.022f, 0.085f, "cfe8ea"_c, { x, y + 0.06f, -0.66f }, root, 6);
	}
}

static void add_brewing_bench(Node3D *root) {
	const Color steel = "cfd8dc"_c;
	box({ 1, 0.75f, 0.4f }, "8d6e4a"_c, { -1, 0.375f, -0.56f }, root);
	cylinder(0.12f, 0.12f, 0.05f, "37474f"_c, { -1.2f, 0.78f, -0.56f }, root, 10);
	cylinder(0.1f, 0.12f, 0.16f, steel, { -1.2f, 0.88f, -0.56f }, root, 10); // urn
	beam(root, { -1.1f, 0.92f, -0.56f }, { -1, 0.99f, -0.54f }, 0.012f, steel, 4);
	for (float x : { -0.75f, -0.59f }) {
		cylinder(0.05f, 0.06f, 0.1f, copper(), { x, 0.8f, -0.54f }, root, 8);
		beam(root, { x + 0.05f, 0.82f, -0.54f }, { x + 0.16f, 0.85f, -0.54f }, 0.01f, "8d5524"_c, 4); // handle
	}
}

static void add_water_supply(Node3D *root) {
	cylinder(0.3f, 0.3f, 0.5f, "90a4ae"_c, { 1.55f, 2.67f, -0.25f }, root, 12); // tank
	cylinder(0.31f, 0.31f, 0.04f, "78909c"_c, { 1.55f, 2.92f, -0.25f }, root, 12);
	beam(root, { 1.8f, 2.5f, -0.25f }, { 1.8f, 1.05f, -0.25f }, 0.03f, "b0bec5"_c, 6);
	beam(root, { 1.8f, 1.05f, -0.25f }, { 1.5f, 1.05f, 0.25f }, 0.03f, "b0bec5"_c, 6);
	box({ 0.5f, 0.06f, 0.34f }, "eceff1"_c, { 1.35f, 1, 0.2f }, root); // sink
}

static void add_radio(Node3D *root) {
	box({ 0.34f, 0.2f, 0.14f }, "8d5524"_c, { 0.9f, 1.11f, 0.8f }, root);
	box({ 0.14f, 0.12f, 0.01f }, "d7ccc8"_c, { 0.83f, 1.11f, 0.871f }, root); // grille
	lying_cylinder(0.035f, 0.012f, "3e2723"_c, { 0.99f, 1.13f, 0.872f }, root, 8); // knobs
	lying_cylinder(0.025f, 0.012f, "3e2723"_c, { 0.99f, 1.06f, 0.872f }, root, 8);
	beam(root, { 1.02f, 1.21f, 0.8f }, { 1.15f, 1.56f, 0.75f }, 0.006f, "cfd8dc"_c, 3); // aerial
}

static void add_awning_and_lantern(Node3D *root) {
	for (int k = 0; k < 8; k++) {
		const Color stripe = k % 2 ? "fafafa"_c : kiosk_green();
		const float x = -1.575f + 0.45f * k;
		box({ 0.46f, 0.05f, 0.6f }, stripe, { x, 1.92f, 1.14f }, root, { 0.45f, 0, 0 });
		box({ 0.46f, 0.12f, 0.03f }, stripe, { x, 1.74f, 1.42f }, root); // valance
	}
	beam(root, { -2, 2.2f, 0.95f }, { -2, 2.2f, 1.35f }, 0.015f, "3e2723"_c, 4); // bracket
	beam(root, { -2, 2.2f, 1.35f }, { -2, 2, 1.35f }, 0.008f, "3e2723"_c, 3); // chain
	cylinder(0, 0.09f, 0.1f, CoffeeModels::brass_color(), { -2, 1.95f, 1.35f }, root, 6);
	cylinder(0.08f, 0.06f, 0.22f, "ffb74d"_c, { -2, 1.79f, 1.35f }, root, 6);
	cylinder(0.06f, 0, 0.08f, CoffeeModels::brass_color(), { -2, 1.64f, 1.35f }, root, 6);
}

static void add_kiosk_sign(Node3D *root) {
	for (float x : { -0.9f, 0.9f })
		box({ 0.06f, 0.5f, 0.06f }, "4e342e"_c, { x, 2.62f, 0.88f }, root); // posts
	box({ 2.3f, 0.62f, 0.06f }, dim(kiosk_green(), 0.85f), { 0, 2.92f, 0.92f }, root);
	box({ 2.18f, 0.5f, 0.07f }, "fdf6e3"_c, { 0, 2.92f, 0.93f }, root);
	for (float s : { -1.0f, 1.0f }) {
		cylinder(0.06f, 0.09f, 0.16f, copper(), { 0.85f * s, 2.87f, 0.97f }, root, 8); // coffee pot
		beam(root, { 0.92f * s, 2.9f, 0.97f }, { 1.03f * s, 2.94f, 0.97f }, 0.012f, "5d4037"_c, 4);
	}
}

Node3D *CoffeeModels::kiosk() {
	Node3D *root = memnew(Node3D);
	add_booth(root);
	add_glass_shelf(root, 1.25f, false);
	add_glass_shelf(root, 1.65f, true);
	add_brewing_bench(root);
	add_water_supply(root);
	add_radio(root);
	for (int k = 0; k < 4; k++)
		add_glass(root, { -0.35f + 0.17f * k, 1.01f, 0.82f });
	add_awning_and_lantern(root);
	add_kiosk_sign(root);
	return root;
}

Node3D *CoffeeModels::stock_stand() {
	Node3D *root = memnew(Node3D);
	box({ 1.4f, 0.12f, 0.9f }, "a1887f"_c, { 0, 0.06f, 0 }, root);
	for (float z : { -0.35f, 0.0f, 0.35f })
		box({ 1.4f, 0.02f, 0.12f }, "8d6e63"_c, { 0, 0.13f, z }, root);
	return root;
}

// --- The tables ---

void CoffeeModels::hookah(Node3D *parent, const Vector3 &position, const Color &vase) {
	const auto up = [&](float y) { return position + Vector3(0, y, 0); };
	const Color brass = brass_color();
	sphere(0.11f, vase, up(0.12f), parent, { 1, 1.05f, 1 }, 10);
	cylinder(0.04f, 0.07f, 0.08f, vase.lightened(0.15f), up(0.25f), parent, 8); // neck
	cylinder(0.02f, 0.025f, 0.36f, brass, up(0.47f), parent, 6); // stem
	for (float y : { 0.32f, 0.46f, 0.58f })
		sphere(0.035f, brass.lightened(0.1f), up(y), parent, { 1, 0.6f, 1 }, 8);
	cylinder(0.07f, 0.07f, 0.012f, dim(brass, 0.85f), up(0.66f), parent, 10); // ash plate
	cylinder(0.045f, 0.03f, 0.06f, "a1502e"_c, up(0.7f), parent, 8); // bowl
	cylinder(0.05f, 0.05f, 0.006f, "cfd8dc"_c, up(0.733f), parent, 8); // foil
	ball(0.016f, "ff7043"_c, position + Vector3(0.012f, 0.742f, 0.01f), parent, 5); // coals
	ball(0.014f, "ffab40"_c, position + Vector3(-0.015f, 0.742f, -0.005f), parent, 5);
	const Vector3 hose[] = { { 0.03f, 0.3f, 0.06f }, { 0.14f, 0.22f, 0.12f }, { 0.24f, 0.3f, 0.1f }, { 0.3f, 0.46f, 0.04f }, { 0.33f, 0.6f, -0.02f } };
	for (int k = 0; k < 4; k++)
		beam(parent, position + hose[k], position + hose[k + 1], 0.012f, k % 2 ? "4a148c"_c : "6a1b9a"_c, 4);
	cylinder(0.012f, 0.016f, 0.07f, brass, up(0.035f) + hose[4], parent, 6); // mouthpiece
}

void CoffeeModels::backgammon(Node3D *parent, const Vector3 &position, float yaw) {
	const Color wood = "7b4a26"_c, white = "fafafa"_c;
	Node3D *board = AddonModels::pivot(parent, position, yaw);
	box({ 0.36f, 0.025f, 0.26f }, wood, { 0, 0.012f, 0 }, board);
	box({ 0.33f, 0.006f, 0.23f }, "e8d2a6"_c, { 0, 0.027f, 0 }, board); // field
	box({ 0.012f, 0.03f, 0.26f }, dim(wood, 0.8f), { 0, 0.02f, 0 }, board); // bar
	for (float z : { -0.07f, 0.07f })
		for (int k = 0; k < 6; k++)
			box({ 0.014f, 0.004f, 0.085f }, k % 2 ? "8d2b1f"_c : "3e2a1a"_c, { 0.95f * (0.026f * k - 0.15f), 0.031f, z }, board); // points
	for (int i = 0; i < 5; i++) {
		const float inward = 0.028f * (i % 2), y = 0.035f + 0.008f * (i / 2);
		cylinder(0.013f, 0.013f, 0.008f, white, { -0.12f + inward, y, -0.08f }, board, 8); // checkers
		cylinder(0.013f, 0.013f, 0.008f, "3e2723"_c, { 0.1f - inward, y, 0.08f }, board, 8);
	}
	box({ 0.016f, 0.016f, 0.016f }, white, { 0.05f, 0.04f, -0.01f }, board); // dice
	box({ 0.016f, 0.016f, 0.016f }, white, { 0.075f, 0.04f, -0.01f }, board, { 0, 0.5f, 0 });
}

static void add_stool(Node3D *root, float side) {
	const Color wood = "9c6b3c"_c;
	const float x = 0.58f * side, back = 0.745f * side;
	for (float leg_x : { -0.15f, 0.15f })
		for (float z : { -0.15f, 0.15f })
			box({ 0.035f, 0.42f, 0.035f }, dim(wood, 0.85f), { x + leg_x, 0.21f, z }, root);
	box({ 0.36f, 0.04f, 0.36f }, wood, { x, 0.43f, 0 }, root);
	box({ 0.3f, 0.025f, 0.3f }, "d9b45a"_c, { x, 0.455f, 0 }, root); // woven seat
	for (int k = 0; k < 4; k++)
		box({ 0.3f, 0.028f, 0.02f }, "c49a3e"_c, { x, 0.457f, -0.11f + 0.073f * k }, root);
	for (float z : { -0.15f, 0.15f })
		box({ 0.035f, 0.5f, 0.035f }, dim(wood, 0.85f), { back, 0.68f, z }, root);
	for (float y : { 0.68f, 0.85f })
		box({ 0.03f, 0.06f, 0.32f }, wood, { back, y, 0 }, root);
}

Node3D *CoffeeModels::table(bool with_hookah, bool with_backgammon) {
	const Color iron = "3a3a3a"_c, china = "fafafa"_c;
	Node3D *root = memnew(Node3D);
	for (float x : { -0.18f, 0.18f })
		for (float z : { -0.18f, 0.18f })
			box({ 0.03f, 0.62f, 0.03f }, iron, { x, 0.31f, z }, root);
	box({ 0.44f, 0.03f, 0.44f }, iron, { 0, 0.63f, 0 }, root); // apron
	box({ 0.48f, 0.03f, 0.48f }, "eeeae2"_c, { 0, 0.66f, 0 }, root);
	box({ 0.36f, 0.015f, 0.36f }, "e2ddd2"_c, { 0, 0.026f, 0 }, root); // foot plate
	add_stool(root, -1);
	add_stool(root, 1);
	cylinder(0.04f, 0.035f, 0.02f, "b3e5fc"_c, { 0.12f, 0.685f, -0.14f }, root, 8); // dish
	cylinder(0.035f, 0.03f, 0.04f, china, { -0.14f, 0.695f, -0.15f }, root, 8); // sugar pot
	sphere(0.034f, china, { -0.14f, 0.715f, -0.15f }, root, { 1, 0.35f, 1 }, 6);
	if (with_backgammon)
		backgammon(root, { 0, 0.675f, 0.03f }, 0.1f);
	if (with_hookah)
		hookah(root, { 0.45f, 0, 0.42f }, "2f8f8a"_c);
	return root;
}

// --- The drinks and their waiter ---

void CoffeeModels::add_glass(Node3D *parent, const Vector3 &point) {
	const auto up = [&](float y) { return point + Vector3(0, y, 0); };
	cylinder(0.045f, 0.045f, 0.008f, "f5f5f5"_c, up(0.004f), parent, 10); // saucer
	cylinder(0.028f, 0.022f, 0.085f, "dfeef0"_c, up(0.05f), parent, 8);
	cylinder(0.028f, 0.024f, 0.06f, "a8401d"_c, up(0.04f), parent, 8); // the tea goes round it: glass is opaque
	cylinder(0.03f, 0.03f, 0.006f, "eef7f8"_c, up(0.093f), parent, 8); // rim
	beam(parent, point + Vector3(0.01f, 0.07f, 0), point + Vector3(0.022f, 0.13f, 0.008f), 0.004f, "cfd8dc"_c, 3); // spoon
}

void CoffeeModels::add_coffee_cup(Node3D *parent, const Vector3 &point) {
	const auto up = [&](float y) { return point + Vector3(0, y, 0); };
	cylinder(0.048f, 0.048f, 0.008f, "fafafa"_c, up(0.004f), parent, 10); // saucer
	cylinder(0.03f, 0.022f, 0.05f, "fafafa"_c, up(0.033f), parent, 10);
	cylinder(0.031f, 0.031f, 0.014f, "2e7d32"_c, up(0.05f), parent, 10); // band
	cylinder(0.028f, 0.028f, 0.004f, "8d5a3b"_c, up(0.059f), parent, 10); // coffee
}

Node3D *CoffeeModels::tray(bool coffee) {
	const Color brass = brass_color();
	Node3D *root = memnew(Node3D);
	cylinder(0.2f, 0.2f, 0.015f, brass, {}, root, 14);
	torus(0.19f, 0.21f, dim(brass, 0.88f), { 0, 0.01f, 0 }, root, 14, 4); // rim
	for (float z : { -0.16f, 0.16f })
		beam(root, { 0, 0.01f, z }, { 0, 0.32f, 0 }, 0.008f, dim(brass, 0.8f), 3); // arms
	torus(0.025f, 0.04f, dim(brass, 0.8f), { 0, 0.33f, 0 }, root, 8, 3)->set_rotation({ kRightAngle, 0, 0 }); // the ring that it hangs from
	(coffee ? add_coffee_cup : add_glass)(root, { 0.06f, 0.008f, 0 });
	cylinder(0.03f, 0.03f, 0.06f, ("90caf9"_c).lightened(0.6f), { -0.08f, 0.04f, 0.03f }, root, 8); // water
	return root;
}

Dictionary CoffeeModels::qahwagi_look() {
	return dictionary_of({ { "skin", "c68642"_c }, { "shirt", "efe3c8"_c }, { "pants", "e3d5b5"_c }, { "apron", "fafafa"_c },
			{ "hair", "1b1b1b"_c }, { "shoes", "4e342e"_c }, { "style", "short" } });
}

} // namespace godot
