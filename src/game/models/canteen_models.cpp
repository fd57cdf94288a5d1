#include "game/models/canteen_models.h"

#include "game/models/parts.h"
#include "support/records.h"

namespace godot {

using namespace parts;

static constexpr float kBenchOffset = 0.48f; // from the middle of its table

static Color teal() {
	return "2f7d8c"_c;
}

Vector3 CanteenModels::seat_pos(int table, int seat) {
	const Vector2 spot = table_spots()[table];
	return { float(spot.x + seat_offsets()[seat % 3]), 0, spot.y + (seat < 3 ? -kBenchOffset : kBenchOffset) };
}

// --- The hall ---

static void add_floor(Node3D *root) {
	const Color tile = "d8d2c4"_c;
	box({ 7.3f, 0.05f, 5.7f }, "9e9a92"_c, { 0, 0.025f, 0 }, root); // slab
	box({ 6.8f, 0.012f, 5.2f }, tile, { 0, 0.056f, 0 }, root);
	for (int i = 0; i < 9; i++)
		for (int j = i % 2; j < 7; j += 2)
			box({ 0.7f, 0.006f, 0.7f }, dim(tile, 0.9f), { -3.05f + 0.76f * i, 0.064f, -2.25f + 0.76f * j }, root);
}

static void add_walls(Node3D *root) {
	const Color wall = "f3ede1"_c;
	box({ 7, 2.5f, 0.16f }, wall, { 0, 1.25f, -2.62f }, root);
	for (float x : { -3.42f, 3.42f })
		box({ 0.16f, 2.5f, 5.4f }, wall, { x, 1.25f, 0 }, root);
	for (float x : { -3.4f, 3.4f })
		box({ 0.22f, 2.5f, 0.22f }, teal(), { x, 1.25f, 2.6f }, root); // corner posts
	box({ 0.5f, 0.75f, 0.16f }, wall, { -3.25f, 0.375f, 2.62f }, root); // parapet
	box({ 5.5f, 0.75f, 0.16f }, wall, { 0.75f, 0.375f, 2.62f }, root);
	box({ 5.54f, 0.06f, 0.24f }, teal(), { 0.75f, 0.78f, 2.62f }, root);
	for (float x : { -3.0f, -2.0f })
		box({ 0.18f, 2.5f, 0.18f }, teal(), { x, 1.25f, 2.6f }, root); // door posts
	box({ 6.7f, 0.22f, 0.02f }, teal(), { 0, 0.95f, -2.53f }, root); // band
	for (float x : { -3.33f, 3.33f })
		box({ 0.02f, 0.22f, 5.1f }, teal(), { x, 0.95f, 0 }, root);
	for (float x : { 0.9f, 2.4f })
		box({ 0.9f, 0.5f, 0.06f }, "9fd0e6"_c, { x, 1.95f, -2.52f }, root); // windows
	for (float x : { 0.9f, 2.4f })
		box({ 1, 0.06f, 0.1f }, teal(), { x, 1.67f, -2.5f }, root);
}

// There is no roof, so that the player sees who eats.
static void add_beams(Node3D *root) {
	for (float z : { 2.6f, -2.62f })
		box({ 7.3f, 0.14f, 0.16f }, dim(teal(), 0.8f), { 0, 2.55f, z }, root);
	for (float x : { -3.2f, -1.0667f, 1.0667f, 3.2f })
		box({ 0.08f, 0.1f, 5.6f }, "8d6e4a"_c, { x, 2.65f, 0 }, root);
	for (float z : { -2.1f, 0.0f, 2.1f })
		box({ 7.1f, 0.04f, 0.06f }, "a1866a"_c, { 0, 2.72f, z }, root);
	box({ 2.9f, 0.6f, 0.08f }, dim(teal(), 0.75f), { -0.5f, 3, -2.62f }, root); // sign board, clear of the flue
	box({ 2.75f, 0.48f, 0.09f }, "fdf6e3"_c, { -0.5f, 3, -2.61f }, root);
	box({ 0.5f, 0.9f, 0.5f }, "90a4ae"_c, { -2.6f, 2.95f, -2.3f }, root); // flue
	box({ 0.6f, 0.08f, 0.6f }, "78909c"_c, { -2.6f, 3.44f, -2.3f }, root);
}

static void add_water_cooler(Node3D *root) {
	box({ 0.42f, 0.95f, 0.42f }, "eceff1"_c, { 3.05f, 0.5f, -2.25f }, root);
	cylinder(0.17f, 0.17f, 0.5f, "81d4fa"_c, { 3.05f, 1.23f, -2.25f }, root, 12); // bottle
	sphere(0.17f, "81d4fa"_c, { 3.05f, 1.48f, -2.25f }, root, { 1, 0.4f, 1 }, 10);
	box({ 0.05f, 0.05f, 0.06f }, "1e88e5"_c, { 2.97f, 0.75f, -2.02f }, root); // taps
	box({ 0.05f, 0.05f, 0.06f }, "e53935"_c, { 3.13f, 0.75f, -2.02f }, root);
	box({ 0.36f, 0.02f, 0.2f }, "90a4ae"_c, { 3.05f, 0.55f, -2 }, root); // drip tray
}

static void add_tray_rack(Node3D *root) {
	const Color steel = CanteenModels::steel_color(), trays[] = { "ff8a65"_c, "4db6ac"_c, "fff176"_c, "ff8a65"_c };
	for (float y : { 0.35f, 0.75f, 1.15f }) {
		box({ 0.9f, 0.03f, 0.4f }, steel, { 2.2f, y, -2.38f }, root);
		for (int k = 0; k < 4; k++)
			box({ 0.36f, 0.015f, 0.28f }, trays[k], { k % 2 ? 2.42f : 1.98f, y + 0.03f + 0.017f * (k / 2), -2.38f }, root);
	}
	for (float side : { -0.42f, 0.42f })
		for (float z : { -2.2f, -2.56f })
			box({ 0.03f, 1.3f, 0.03f }, dim(steel, 0.8f), { 2.2f + side, 0.65f, z }, root); // posts
}

static void add_notice_board_and_fans(Node3D *root) {
	box({ 0.05f, 0.7f, 1.1f }, "263238"_c, { -3.3f, 1.75f, 0.3f }, root);
	for (int k = 0; k < 4; k++)
		box({ 0.055f, 0.05f, k % 2 ? 0.5f : 0.6f }, "fafafa"_c, { -3.3f, 1.95f - 0.14f * k, 0.3f }, root);
	for (float x : { -1.75f, 1.75f }) {
		beam(root, { x, 2.65f, 0.75f }, { x, 2.4f, 0.75f }, 0.02f, "37474f"_c, 4);
		cylinder(0.09f, 0.07f, 0.1f, "eceff1"_c, { x, 2.4f, 0.75f }, root, 10); // motor
		for (int k = 0; k < 3; k++) {
			const float a = float(x + k * Math_TAU / 3); // so that the two fans stand differently
			box({ 0.62f, 0.015f, 0.12f }, "8d6e4a"_c, Vector3(x, 0, 0.75f) + on_ring(a, 0.36f, 2.38f), root, { 0, -a, 0.05f });
		}
	}
}

static void add_plants_and_fridge(Node3D *root) {
	for (float x : { -3.25f, -1.75f }) {
		cylinder(0.16f, 0.12f, 0.3f, "c0663b"_c, { x, 0.21f, 3.02f }, root, 10);
		sphere(0.24f, "4c8a34"_c, { x, 0.51f, 3.02f }, root, { 1, 1.15f, 1 }, 8);
	}
	const Color cans[] = { "fdd835"_c, "43a047"_c, "ff7043"_c, "fdd835"_c };
	box({ 0.5f, 1.6f, 0.6f }, "c62828"_c, { 3.15f, 0.86f, 0.6f }, root);
	box({ 0.02f, 1.3f, 0.48f }, "b3e5fc"_c, { 2.89f, 0.91f, 0.6f }, root); // its door: the cans stick out of it, as glass is opaque
	for (float y : { 0.56f, 0.91f, 1.26f })
		for (int k = 0; k < 4; k++)
			cylinder(0.03f, 0.03f, 0.14f, cans[k], { 2.89f, y, 0.42f + 0.12f * k }, root, 6);
}

static void add_clock_and_menu(Node3D *root) {
	lying_cylinder(0.16f, 0.03f, "fafafa"_c, { -0.2f, 2, -2.52f }, root, 14);
	box({ 0.015f, 0.11f, 0.01f }, "212121"_c, { -0.2f, 2.04f, -2.5f }, root); // hand
	box({ 0.05f, 0.5f, 0.7f }, "6d4c41"_c, { 3.3f, 1.8f, -0.6f }, root);
	box({ 0.055f, 0.4f, 0.6f }, "80cbc4"_c, { 3.3f, 1.8f, -0.6f }, root);
}

Node3D *CanteenModels::building(int level) {
	Node3D *root = memnew(Node3D);
	add_floor(root);
	add_walls(root);
	add_beams(root);
	kitchen(root, level);
	for (int i = 0; i < tables(level); i++)
		table(root, table_spots()[i]);
	add_water_cooler(root);
	add_tray_rack(root);
	if (level >= 4)
		add_notice_board_and_fans(root);
	if (level >= 5)
		add_plants_and_fridge(root);
	if (level >= 6)
		add_clock_and_menu(root);
	return root;
}

// --- The kitchen ---

static void add_serving_counter(Node3D *parent) {
	const Color steel = CanteenModels::steel_color(), dishes[] = { "f5e6c8"_c, "8d5a35"_c, "e5733a"_c };
	box({ 3.6f, 0.9f, 0.5f }, dim(steel, 0.85f), { -1.5f, 0.45f, -1.4f }, parent);
	box({ 3.7f, 0.05f, 0.6f }, steel.lightened(0.2f), { -1.5f, 0.92f, -1.4f }, parent);
	box({ 3.6f, 0.12f, 0.02f }, teal(), { -1.5f, 0.75f, -1.14f }, parent); // band
	box({ 3.4f, 0.02f, 0.3f }, "e1f5fe"_c, { -1.5f, 1.42f, -1.28f }, parent); // glass shelf
	for (float x : { -3.1f, 0.1f })
		box({ 0.03f, 0.5f, 0.03f }, steel, { x, 1.17f, -1.2f }, parent);
	const std::array<Vector3, 3> pots = CanteenModels::pot_spots();
	for (int i = 0; i < 3; i++) {
		cylinder(0.3f, 0.27f, 0.32f, steel.lightened(0.1f), pots[i] + Vector3(0, 0.12f, 0), parent, 14);
		cylinder(0.28f, 0.28f, 0.02f, dishes[i], pots[i] + Vector3(0, 0.275f, 0), parent, 14);
		for (float x : { -0.32f, 0.32f })
			box({ 0.08f, 0.03f, 0.04f }, dim(steel, 0.8f), pots[i] + Vector3(x, 0.22f, 0), parent); // handles
	}
	beam(parent, pots[2] + Vector3(0.1f, 0.25f, 0), pots[2] + Vector3(0.3f, 0.6f, -0.1f), 0.012f, dim(steel, 0.7f), 4); // ladle
	for (int k = 0; k < 5; k++)
		cylinder(0.14f, 0.12f, 0.02f, "fafafa"_c, { 0.05f, 0.96f + 0.022f * k, -1.35f }, parent, 12); // plates
	cylinder(0.2f, 0.15f, 0.12f, "c49a3e"_c, { -3.05f, 1, -1.45f }, parent, 10); // bread basket
	for (float y : { 1.08f, 1.11f })
		for (const Vector3 &roll : { Vector3(-3.1f, y, -1.48f), Vector3(-3, y, -1.42f) })
			sphere(0.07f, "d9a35b"_c, roll, parent, { 1.2f, 0.5f, 1 }, 6);
}

static void add_stove(Node3D *parent) {
	const Color copper = "c87533"_c;
	box({ 1.6f, 0.85f, 0.5f }, "455a64"_c, { -2.4f, 0.43f, -2.37f }, parent);
	box({ 1.62f, 0.04f, 0.52f }, "263238"_c, { -2.4f, 0.87f, -2.37f }, parent);
	for (float x : { -2.9f, -1.9f })
		cylinder(0.14f, 0.14f, 0.02f, "212121"_c, { x, 0.9f, -2.37f }, parent, 10); // burners
	cylinder(0.24f, 0.24f, 0.4f, dim(CanteenModels::steel_color(), 0.9f), { -2.9f, 1.11f, -2.37f }, parent, 12); // stock pot
	cylinder(0.12f, 0.15f, 0.2f, copper, { -1.9f, 1.01f, -2.37f }, parent, 10);
	beam(parent, { -1.78f, 1.05f, -2.37f }, { -1.65f, 1.12f, -2.37f }, 0.015f, copper, 4);
}

static void add_plate_shelf(Node3D *parent) {
	for (float y : { 0.4f, 0.8f, 1.2f }) {
		box({ 0.7f, 0.03f, 0.4f }, "8d6e4a"_c, { -0.9f, y, -2.37f }, parent);
		for (float x : { -1.12f, -0.9f, -0.68f })
			cylinder(0.1f, 0.1f, 0.02f, "d9a35b"_c, { x, y + 0.03f, -2.37f }, parent, 10);
	}
	for (float x : { -1.23f, -0.57f })
		for (float z : { -2.19f, -2.55f })
			box({ 0.03f, 1.3f, 0.03f }, "6d4c41"_c, { x, 0.65f, z }, parent);
}

void CanteenModels::kitchen(Node3D *parent, int level) {
	add_serving_counter(parent);
	add_stove(parent);
	if (level >= 3)
		add_plate_shelf(parent);
}

Dictionary CanteenModels::cook_look() {
	return dictionary_of({ { "skin", "c68642"_c }, { "shirt", "fafafa"_c }, { "pants", "37474f"_c }, { "shoes", "212121"_c }, { "hair", "1b1b1b"_c },
			{ "style", "short" }, { "acc", "chef" }, { "apron", "eef3f5"_c }, { "beard", true } });
}

// --- Tables and meals ---

void CanteenModels::table(Node3D *parent, const Vector2 &spot) {
	const auto at = [&](float x, float y, float z) { return Vector3(spot.x + x, y, spot.y + z); };
	box({ 2.6f, 0.04f, 0.72f }, "e8e4da"_c, at(0, 0.7f, 0), parent);
	box({ 2.55f, 0.03f, 0.74f }, teal(), at(0, 0.67f, 0), parent); // apron
	for (float x : { -1.1f, 1.1f })
		box({ 0.06f, 0.66f, 0.5f }, dim(steel_color(), 0.75f), at(x, 0.33f, 0), parent); // legs
	cylinder(0.06f, 0.07f, 0.2f, "b3e5fc"_c, at(0, 0.82f, 0), parent, 10); // jug
	cylinder(0.02f, 0.02f, 0.06f, "fafafa"_c, at(0.45f, 0.75f, 0), parent, 6); // salt
	cylinder(0.02f, 0.02f, 0.06f, "424242"_c, at(-0.45f, 0.75f, 0), parent, 6); // pepper
	for (float z : { -kBenchOffset, kBenchOffset }) {
		box({ 2.5f, 0.05f, 0.3f }, wood_color(), at(0, 0.43f, z), parent);
		for (float x : { -1.05f, 1.05f })
			box({ 0.05f, 0.41f, 0.24f }, dim(wood_color(), 0.8f), at(x, 0.205f, z), parent);
	}
}

Node3D *CanteenModels::meal_tray() {
	Node3D *root = memnew(Node3D);
	box({ 0.42f, 0.015f, 0.3f }, "ff8a65"_c, { 0, 0.008f, 0 }, root);
	cylinder(0.11f, 0.09f, 0.02f, "fafafa"_c, { -0.05f, 0.025f, 0 }, root, 12); // plate
	sphere(0.07f, "f5e6c8"_c, { -0.08f, 0.035f, 0.01f }, root, { 1, 0.35f, 1 }, 8); // rice
	sphere(0.05f, "e5733a"_c, { 0, 0.035f, -0.02f }, root, { 1, 0.3f, 1 }, 8); // stew
	cylinder(0.07f, 0.07f, 0.012f, "d9a35b"_c, { 0.12f, 0.022f, 0.06f }, root, 10); // bread
	cylinder(0.025f, 0.02f, 0.08f, "dff3f8"_c, { 0.14f, 0.055f, -0.08f }, root, 8); // cup
	return root;
}

Node3D *CanteenModels::table_set() {
	Node3D *root = memnew(Node3D);
	table(root, {});
	Node3D *tray = meal_tray();
	tray->set_position({ -0.85f, 0.72f, -0.18f });
	root->add_child(tray);
	cylinder(0.3f, 0.27f, 0.32f, steel_color().lightened(0.1f), { 0.7f, 0.88f, 0 }, root, 12); // pot
	cylinder(0.28f, 0.28f, 0.02f, "e5733a"_c, { 0.7f, 1.035f, 0 }, root, 12);
	return root;
}

} // namespace godot
