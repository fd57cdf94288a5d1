// Flower bed, bench, lamp post, and the statues' pedestal.

#include "game/models/decor_bodies.h"

namespace godot::decor_bodies {

using namespace parts;

namespace {

// --- The flower bed ---

constexpr float kSoil = 0.18f; // where the stems begin

void soil_and_stones(Node3D *bed) {
	const Color soil = "4e3426"_c;
	const Color stones[] = { "8f897f"_c, "7c766d"_c, "9d968a"_c, "6f6a63"_c };
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(5);
	cylinder(0.74f, 0.76f, 0.16f, soil.lightened(0.08f), up(0.08f), bed, 16);
	sphere(0.72f, soil, up(0.15f), bed, { 1, 0.1f, 1 }, 14);
	for (int i = 0; i < 20; i++) {
		const float yaw = kFullTurn * i / 20 + rng->randf_range(-0.03f, 0.03f);
		Models::set_yaw(sphere(0.1f, stones[i % 4], around(yaw, 0.8f, 0.09f), bed, { 1.3f, 0.85f, 0.9f }, 7), yaw + kRightAngle);
	}
	for (int i = 0; i < 6; i++)
		sphere(0.03f, "8d7a68"_c, around(rng->randf() * kFullTurn, 0.62f, 0.2f), bed, { 1, 0.5f, 1 }, 5); // pebbles
}

void shrubs(Node3D *bed) {
	for (int i = 0; i < 10; i++) {
		const float yaw = 0.4f + kFullTurn * i / 10;
		sphere(0.15f, i % 2 ? "3f8a3a"_c : "5aa344"_c, around(yaw, 0.5f, 0.2f), bed, { 1, 0.6f, 1 }, 7);
		if (i % 2 == 0)
			for (float turn : { 0.0f, 2.1f, 4.2f })
				ball(0.03f, "fdfdf6"_c, around(yaw, 0.5f, 0.27f) + around(yaw + turn, 0.07f, 0), bed, 5);
	}
}

void flower_spikes(Node3D *bed) {
	const Color colors[] = { "5c6bc0"_c, "7e57c2"_c, "42a5f5"_c };
	for (int k = 0; k < 3; k++) {
		const Vector3 foot = around(0.3f + kFullTurn * k / 3, 0.13f, 0);
		sphere(0.12f, "3f8a3a"_c, foot + up(0.23f), bed, { 1, 0.5f, 1 }, 7);
		cylinder(0.014f, 0.018f, 0.6f, "3e7d36"_c, foot + up(0.48f), bed, 5);
		for (int j = 0; j < 6; j++)
			sphere(0.075f - 0.008f * j, colors[k].lightened(0.05f * j), foot + up(0.54f + 0.065f * j), bed, { 1, 0.8f, 1 }, 7);
	}
}

void tulips(Node3D *bed) {
	const Color heads[] = { "e53935"_c, "ff80ab"_c, "ffca28"_c, "ff7043"_c };
	for (int k = 0; k < 7; k++) {
		const float yaw = kFullTurn * k / 7, height = 0.3f + 0.04f * (k % 3);
		const Vector3 foot = around(yaw, 0.35f, 0);
		cylinder(0.012f, 0.014f, height, "4c9a3c"_c, foot + up(kSoil + height / 2), bed, 5);
		for (float side : { -1, 1 })
			sphere(0.11f, "5aa344"_c, foot + Vector3(0.03f * side, 0.26f, 0), bed, { 0.22f, 1, 0.1f }, 6)->set_rotation({ 0, yaw, 0.35f * side });
		sphere(0.065f, heads[k % 4], foot + up(0.21f + height), bed, { 1, 1.35f, 1 }, 8);
	}
}

void small_flowers(Node3D *bed) {
	for (int i = 0; i < 13; i++) {
		const float yaw = 0.25f + kFullTurn * i / 13, height = i % 2 ? 0.19f : 0.14f;
		const Vector3 top = around(yaw, 0.62f, kSoil + height);
		cylinder(0.01f, 0.012f, height, "4c9a3c"_c, top - up(height / 2), bed, 4);
		if (i % 4 == 3) { // a marigold
			sphere(0.075f, "ff9800"_c, top, bed, { 1, 0.75f, 1 }, 8);
			ball(0.045f, "ffb74d"_c, top + up(0.035f), bed, 6);
			continue;
		}
		const bool pink = i % 4 == 1;
		for (int j = 0; j < 5; j++) {
			const float petal = yaw + kFullTurn * j / 5;
			Models::set_yaw(sphere(0.055f, pink ? "f48fb1"_c : "ffffff"_c, top + around(petal, 0.055f, 0), bed, { 0.5f, 0.22f, 1 }, 6), petal);
		}
		sphere(0.03f, pink ? "fdd835"_c : "ffc107"_c, top + up(0.01f), bed, { 1, 0.7f, 1 }, 6);
	}
}

void butterfly(Node3D *bed, const Vector3 &position, float yaw, const Color &wing) {
	Node3D *body = Models::pivot(bed, position, { 0, yaw, 0 });
	box({ 0.015f, 0.015f, 0.07f }, "3e2723"_c, {}, body);
	for (float side : { -1, 1 })
		Models::set_roll(sphere(0.04f, wing, { 0.035f * side, 0.01f, -0.012f }, body, { 1, 0.12f, 0.8f }, 6), 0.5f * side);
	for (float side : { -1, 1 })
		Models::set_roll(sphere(0.028f, dim(wing, 0.8f), { 0.028f * side, 0.006f, 0.025f }, body, { 1, 0.12f, 0.8f }, 6), 0.5f * side);
}

// --- The bench ---

Color bench_iron() { return "263238"_c; }

// Curled iron, in the upright plane that runs along z through its centre
void scroll(Node3D *parent, const Vector3 &centre, float from_radius, float to_radius, float from_angle, float turns, int segments, float width) {
	const auto point = [&](int i) {
		const float t = float(i) / segments, angle = from_angle + kFullTurn * turns * t;
		return centre + Vector3(0, std::sin(angle), std::cos(angle)) * (from_radius + t * (to_radius - from_radius));
	};
	for (int i = 0; i < segments; i++)
		strut(parent, point(i), point(i + 1), width, width, bench_iron());
	ball(0.9f * width, bench_iron(), point(segments), parent, 6);
}

void bench_frame(Node3D *root, float x) {
	const Color iron = bench_iron();
	strut(root, { x, 0.425f, -0.25f }, { x, 0.425f, 0.2f }, 0.045f, 0.04f, iron); // seat rail
	strut(root, { x, 0.43f, 0.2f }, { x, 0.9f, 0.32f }, 0.045f, 0.045f, iron); // back post
	if (x == 0) { // the middle one doesn't reach the ground
		strut(root, { 0, 0.42f, 0 }, { 0, 0.25f, 0.1f }, 0.035f, 0.035f, iron);
		return;
	}
	strut(root, { x, 0.02f, -0.27f }, { x, 0.44f, -0.21f }, 0.05f, 0.05f, iron); // legs
	strut(root, { x, 0.02f, 0.3f }, { x, 0.44f, 0.19f }, 0.05f, 0.05f, iron);
	scroll(root, { x, 0.06f, -0.31f }, 0.06f, 0.02f, 0.3f, 0.8f, 7, 0.03f); // feet
	box({ 0.07f, 0.02f, 0.09f }, iron, { x, 0.01f, 0.3f }, root);
	scroll(root, { x, 0.24f, 0 }, 0.13f, 0.03f, -0.4f, 0.85f, 9, 0.026f);
	strut(root, { x, 0.7f, 0.24f }, { x, 0.66f, -0.2f }, 0.06f, 0.04f, iron); // arm rest
	scroll(root, { x, 0.6f, -0.22f }, 0.06f, 0.02f, 0, 0.85f, 8, 0.035f);
	strut(root, { x, 0.44f, -0.2f }, { x, 0.56f, -0.2f }, 0.04f, 0.04f, iron);
	ball(0.035f, iron, { x, 0.92f, 0.325f }, root, 6); // finial
}

// --- The lamp post ---

Color lamp_iron() { return "22302b"_c; }
Color lamp_dark_iron() { return "2f3f38"_c; }
Color lamp_gold() { return "c9a227"_c; }

void hanging_basket(Node3D *root) {
	const Color blossoms[] = { "ff5c8a"_c, "ffffff"_c, "ab47bc"_c, "ff7043"_c, "ff5c8a"_c };
	const Vector3 trailing[] = { { 0.240751f, 1.33f, 0.0745945f }, { 0.244225f, 1.31f, -0.0725888f }, { 0.115024f, 1.29f, -0.0020057f } };
	strut(root, { 0.2f, 1.68f, 0 }, { 0.2f, 1.47f, 0 }, 0.008f, 0.008f, "555555"_c); // chain
	sphere(0.1f, "6d4c41"_c, { 0.2f, 1.4f, 0 }, root, { 1, 0.6f, 1 }, 8);
	sphere(0.09f, "4c9a3c"_c, { 0.2f, 1.45f, 0 }, root, { 1, 0.55f, 1 }, 8);
	for (int k = 0; k < 5; k++)
		ball(0.03f, blossoms[k], Vector3(0.2f, 0, 0) + around(kFullTurn * k / 5, 0.07f, 1.47f), root, 6);
	for (const Vector3 &leaf : trailing)
		sphere(0.03f, "5aa344"_c, leaf, root, { 0.8f, 1.6f, 0.8f }, 6);
}

void lantern(Node3D *root) {
	constexpr float kSide = kFullTurn / 6;
	const Color iron = lamp_iron(), gold = lamp_gold();
	cylinder(0.08f, 0.05f, 0.08f, iron, up(1.98f), root, 8);
	cylinder(0.15f, 0.07f, 0.08f, lamp_dark_iron(), up(2.06f), root, 6);
	cylinder(0.155f, 0.155f, 0.025f, gold, up(2.11f), root, 6);
	for (int k = 0; k < 6; k++)
		strut(root, around(k * kSide, 0.15f, 2.11f), around(k * kSide, 0.18f, 2.43f), 0.02f, 0.02f, iron);
	for (int k = 0; k < 6; k++)
		strut(root, around(k * kSide, 0.165f, 2.27f), around((k + 1) * kSide, 0.165f, 2.27f), 0.01f, 0.01f, iron); // glazing bars
	cylinder(0.19f, 0.19f, 0.03f, gold, up(2.44f), root, 6);

	cylinder(0.05f, 0.23f, 0.13f, iron, up(2.52f), root, 6); // roof
	cylinder(0.05f, 0.06f, 0.06f, lamp_dark_iron(), up(2.61f), root, 6);
	ball(0.035f, gold, up(2.67f), root, 6);
	cylinder(0, 0.012f, 0.09f, gold, up(2.74f), root, 5);
	for (int k = 0; k < 6; k++)
		ball(0.018f, gold, around(k * kSide, 0.22f, 2.46f), root, 5);
}

} // namespace

Node3D *flower_bed() {
	Node3D *bed = memnew(Node3D);
	soil_and_stones(bed);
	shrubs(bed);
	flower_spikes(bed);
	tulips(bed);
	small_flowers(bed);
	butterfly(bed, { -0.3f, 0.85f, 0.2f }, 0.8f, "ffb300"_c);
	butterfly(bed, { 0.25f, 0.73f, -0.15f }, 2.8f, "4fc3f7"_c);
	return bed;
}

Node3D *bench() {
	const Color light = "b5763a"_c, dark = "a0662f"_c;
	const Vector3 lean(std::atan2(0.12f, 0.47f), 0, 0); // that of the back posts
	const auto slat_z = [](int k) { return -0.22f + 0.095f * k; };
	Node3D *root = memnew(Node3D);
	for (float x : { -0.64f, 0.0f, 0.64f })
		bench_frame(root, x);
	for (int k = 0; k < 5; k++)
		box({ 1.36f, 0.035f, 0.075f }, k % 2 ? dark : light, { 0, k == 0 ? 0.453f : 0.465f, slat_z(k) }, root); // seat
	for (int k = 0; k < 4; k++)
		box({ 1.36f, 0.08f, 0.03f }, k % 2 ? light : dark, { 0, 0.5334f + 0.1034f * k, 0.2464f + 0.0264f * k }, root, lean); // back
	for (int k = 0; k < 5; k++)
		for (float side : { -1, 1 })
			box({ 0.02f, 0.01f, 0.02f }, bench_iron(), { 0.62f * side, 0.487f, slat_z(k) }, root); // bolts
	box({ 0.22f, 0.05f, 0.034f }, "d4a43a"_c, { 0, 0.8436f, 0.3056f }, root, lean); // name plate
	for (float z : { -0.3f, 0.32f })
		for (float side : { -1, 1 })
			sphere(0.06f, "6aa84f"_c, { 0.7f * side, 0.02f, z }, root, { 1.2f, 0.5f, 1 }, 6); // grass
	return root;
}

Node3D *lamp_post() {
	const Color iron = lamp_iron(), gold = lamp_gold();
	Node3D *root = memnew(Node3D);
	octagon(0.27f, 0.29f, 0.08f, "9e9890"_c, 0.04f, root);
	octagon(0.2f, 0.24f, 0.12f, iron, 0.14f, root);
	cylinder(0.12f, 0.19f, 0.22f, lamp_dark_iron(), up(0.31f), root, 10);
	cylinder(0.09f, 0.12f, 0.28f, iron, up(0.56f), root, 10);
	cylinder(0.115f, 0.115f, 0.04f, gold, up(0.71f), root, 10);
	cylinder(0.042f, 0.055f, 1.22f, iron, up(1.34f), root, 8); // pole
	ring_of_boxes(8, 0, 0.05f, 1.24f, { 0.016f, 1, 0.016f }, lamp_dark_iron(), root); // flutes
	for (float y : { 0.76f, 1.78f })
		cylinder(0.075f, 0.075f, 0.05f, gold, up(y), root, 10);
	box({ 0.44f, 0.03f, 0.03f }, iron, up(1.7f), root); // cross arm
	for (float side : { -1, 1 })
		ball(0.025f, gold, { 0.22f * side, 1.7f, 0 }, root, 6);
	for (float side : { -1, 1 })
		strut(root, { 0.04f * side, 1.58f, 0 }, { 0.16f * side, 1.69f, 0 }, 0.02f, 0.02f, iron); // braces
	hanging_basket(root);
	lantern(root);
	return root;
}

Node3D *pedestal() {
	const Color stone = "cdc5b5"_c, dark = "aaa192"_c;
	const Color blossoms[] = { "ff5c8a"_c, "ffffff"_c, "ffca28"_c, "ab47bc"_c };
	Node3D *root = memnew(Node3D);
	cylinder(0.58f, 0.6f, 0.08f, dark, up(0.04f), root, 16);
	cylinder(0.55f, 0.55f, 0.03f, "4e3426"_c, up(0.095f), root, 16); // soil
	for (int k = 0; k < 14; k++) {
		sphere(0.05f, "4c9a3c"_c, around(kFullTurn * k / 14, 0.49f, 0.13f), root, { 1, 0.6f, 1 }, 6);
		sphere(0.028f, blossoms[k % 4], around(kFullTurn * k / 14, 0.49f, 0.165f), root, { 1, 0.7f, 1 }, 6);
	}
	cylinder(0.41f, 0.43f, 0.12f, dark, up(0.16f), root, 8); // step
	box({ 0.56f, 0.06f, 0.56f }, stone, up(0.25f), root);
	box({ 0.5f, 0.04f, 0.5f }, dark, up(0.3f), root);
	box({ 0.44f, 0.48f, 0.44f }, stone, up(0.56f), root); // die
	ring_of_boxes(4, 0, 0.222f, 0.56f, { 0.32f, 0.34f, 0.02f }, dim(stone, 0.94f), root);
	box({ 0.5f, 0.04f, 0.5f }, dark, up(0.82f), root); // cap
	box({ 0.58f, 0.07f, 0.58f }, stone, up(0.875f), root);
	box({ 0.5f, 0.02f, 0.5f }, dark, up(0.92f), root);
	box({ 0.26f, 0.14f, 0.015f }, "d4a72c"_c, { 0, 0.56f, 0.24f }, root); // plaque
	box({ 0.18f, 0.016f, 0.004f }, "7a5a12"_c, { 0, 0.585f, 0.248f }, root);
	box({ 0.12f, 0.016f, 0.004f }, "7a5a12"_c, { 0, 0.54f, 0.248f }, root);
	return root;
}

} // namespace godot::decor_bodies
