// Fountain, windmill and gazebo.

#include "game/models/decor_bodies.h"

#include <godot_cpp/classes/cylinder_mesh.hpp>

namespace godot::decor_bodies {

using namespace parts;

namespace {

constexpr float kEighth = kFullTurn / 8;

Color gold() { return "d4a72c"_c; }

// Corner k of an octagon; the front side lies between corners 7 and 0.
Vector3 corner(int k, float radius, float height) {
	return around((k + 0.5f) * kEighth, radius, height);
}

void corner_ribs(Node3D *root, const Vector2 &from, const Vector2 &to, float width, float height, const Color &color) { // from and to: radius and height
	for (int k = 0; k < 8; k++)
		strut(root, corner(k, from.x, from.y), corner(k, to.x, to.y), width, height, color);
}

// --- The fountain ---

Color stone() { return "c9bfac"_c; }
Color dark_stone() { return "b3a893"_c; }
Color light_stone() { return "dbd2c0"_c; }
Color deep_water() { return "3f9fc4"_c; }
Color light_water() { return "72c3df"_c; }

void basin(Node3D *root) {
	cylinder(1.1f, 1.12f, 0.08f, dim(dark_stone(), 0.88f), up(0.04f), root, 16);
	cylinder(1.02f, 1.06f, 0.44f, stone(), up(0.22f), root, 16);
	ring_of_boxes(8, 0, 1.05f, 0.25f, { 0.13f, 0.34f, 0.06f }, dark_stone(), root); // buttresses
	for (int k = 0; k < 16; k++) { // coping
		const float yaw = (k + 0.5f) * kFullTurn / 16;
		box({ 0.41f, 0.1f, 0.16f }, dim(light_stone(), k % 2 ? 1 : 0.95f), around(yaw, 1.03f, 0.49f), root, { 0, yaw, 0 });
	}
	const struct {
		float radius;
		Color color;
	} ripples[] = { { 0.97f, deep_water() }, { 0.9f, light_water() }, { 0.85f, deep_water() }, { 0.8f, "bfe7f5"_c }, { 0.73f, light_water() }, { 0.62f, deep_water() } };
	for (int i = 0; i < 6; i++)
		cylinder(ripples[i].radius, ripples[i].radius, 0.02f, ripples[i].color, up(0.455f + 0.004f * i), root, 18);

	for (int i = 0; i < 3; i++) { // lily pads
		const float yaw = 2.2f + 1.35f * i;
		Models::set_yaw(cylinder(0.09f, 0.09f, 0.015f, "4f9a3c"_c.lightened(0.06f * i), around(yaw, 0.9f, 0.48f), root, 9), yaw);
	}
	const Vector3 lily = around(2.2f, 0.9f, 0);
	for (int j = 0; j < 5; j++)
		sphere(0.025f, "f8bbd0"_c, lily + around(kFullTurn * j / 5, 0.025f, 0.5f), root, { 1, 0.6f, 1 }, 5);
	ball(0.014f, "ffeb3b"_c, lily + up(0.512f), root, 5);
}

void bowls(Node3D *root) {
	octagon(0.27f, 0.33f, 0.24f, dark_stone(), 0.56f, root); // pier
	octagon(0.3f, 0.3f, 0.04f, light_stone(), 0.7f, root);
	cylinder(0.12f, 0.16f, 0.48f, stone(), up(0.94f), root, 10);
	sphere(0.19f, light_stone(), up(0.88f), root, { 1, 0.55f, 1 }, 10);
	cylinder(0.17f, 0.14f, 0.05f, light_stone(), up(1.17f), root, 10);

	cylinder(0.6f, 0.2f, 0.2f, stone(), up(1.28f), root, 14); // the middle bowl
	for (int k = 0; k < 12; k++) {
		const float yaw = k * kFullTurn / 12;
		Models::set_yaw(sphere(0.08f, dark_stone(), around(yaw, 0.45f, 1.27f), root, { 1, 0.7f, 0.5f }, 6), yaw); // scallops
	}
	ring_of_boxes(12, kHalfTurn / 12, 0.6f, 1.41f, { 0.33f, 0.06f, 0.09f }, light_stone(), root);
	cylinder(0.57f, 0.57f, 0.02f, light_water(), up(1.395f), root, 14);
	cylinder(0.4f, 0.4f, 0.02f, deep_water(), up(1.4f), root, 14);

	cylinder(0.06f, 0.09f, 0.36f, stone(), up(1.58f), root, 8);
	sphere(0.1f, light_stone(), up(1.6f), root, { 1, 0.7f, 1 }, 8);
	cylinder(0.3f, 0.09f, 0.13f, stone(), up(1.8f), root, 12); // the top bowl
	ring_of_boxes(8, kHalfTurn / 8, 0.29f, 1.885f, { 0.24f, 0.05f, 0.07f }, light_stone(), root);
	cylinder(0.27f, 0.27f, 0.02f, light_water(), up(1.875f), root, 12);
}

// An open tube, with streams that run down just outside it
void curtain(Node3D *root, float top_radius, float bottom_radius, float height, float y, int streams) {
	const Ref<CylinderMesh> tube = cylinder(top_radius, bottom_radius, height, Color(0.906f, 0.968f, 1, 0.2f), up(y), root, 18)->get_mesh();
	tube->set_cap_top(false);
	tube->set_cap_bottom(false);
	for (int k = 0; k < streams; k++) {
		const float yaw = 0.1f + kFullTurn * k / streams;
		strut(root, around(yaw, top_radius + 0.01f, y + height / 2), around(yaw, bottom_radius + 0.01f, y - height / 2), 0.04f, 0.012f, Color(0.945f, 0.987f, 1, 0.6f));
	}
}

// --- The windmill ---

constexpr float kFace = 0.9238795f; // an octagon's sides are this near to its middle, its corners 1 away

Color timber() { return "7a5230"_c; }
Color mill_green() { return "2f6b4f"_c; }

void brick_tower(Node3D *root) {
	const Color brick = "a4513a"_c;
	const auto radius_at = [](float y) { return 0.96f - 0.08f * (y - 0.08f) / 1.36f; };
	octagon(1, 1.02f, 0.12f, "8f8a83"_c, 0.06f, root);
	octagon(0.88f, 0.96f, 1.36f, brick, 0.76f, root);
	for (float y : { 0.5f, 0.95f })
		octagon(radius_at(y) + 0.008f, radius_at(y) + 0.008f, 0.025f, brick.lightened(0.18f), y, root); // string courses

	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(3);
	for (int i = 0; i < 18; i++) { // single bricks, on every side but the door's
		const float yaw = (i % 7 + 1) * kEighth;
		const float y = rng->randf_range(0.2f, 1.3f);
		const float along_x = rng->randf_range(-0.2f, 0.2f);
		const float along_z = rng->randf_range(-0.2f, 0.2f);
		const Vector3 shift(along_x * std::cos(yaw), 0, -along_z * std::sin(yaw));
		box({ 0.15f, 0.06f, 0.02f }, i % 2 ? "8e4330"_c : brick.lightened(0.1f), around(yaw, radius_at(y) * kFace + 0.006f, y) + shift, root, { 0, yaw, 0 });
	}
}

void mill_door(Node3D *root) {
	constexpr float z = 0.877305f;
	lying_cylinder(0.27f, 0.04f, "cfc8bb"_c, { 0, 0.9f, z }, root, 12);
	box({ 0.54f, 0.9f, 0.04f }, "cfc8bb"_c, { 0, 0.45f, z }, root);
	lying_cylinder(0.21f, 0.04f, mill_green(), { 0, 0.9f, z + 0.015f }, root, 12);
	box({ 0.42f, 0.88f, 0.04f }, mill_green(), { 0, 0.45f, z + 0.015f }, root);
	for (float x : { -0.1f, 0.0f, 0.1f })
		box({ 0.012f, 0.95f, 0.01f }, dim(mill_green(), 0.7f), { x, 0.5f, z + 0.037f }, root);
	ball(0.022f, gold(), { 0.14f, 0.48f, z + 0.045f }, root, 6);
	box({ 0.6f, 0.06f, 0.16f }, "9e9890"_c, { 0, 0.03f, z + 0.105f }, root); // step
}

void mill_gallery(Node3D *root) {
	octagon(1.28f, 1.28f, 0.08f, timber(), 1.48f, root);
	for (int k = 0; k < 8; k++)
		strut(root, around(k * kEighth, 0.86f, 1.05f), around(k * kEighth, 1.15f, 1.44f), 0.05f, 0.05f, dim(timber(), 0.85f)); // brackets
	for (int k = 0; k < 8; k++) { // railing
		const Vector3 from = corner(k, 1.24f, 0), to = corner(k + 1, 1.24f, 0);
		for (float part : { 0.0f, 0.5f })
			box({ 0.04f, 0.42f, 0.04f }, timber(), from.lerp(to, part) + up(1.73f), root);
		strut(root, from + up(1.94f), to + up(1.94f), 0.06f, 0.04f, timber());
		strut(root, from + up(1.72f), to + up(1.72f), 0.03f, 0.03f, timber());
	}
}

void mill_cap(Node3D *root) {
	constexpr float kTilt = 0.105196f; // of its sides
	const Color whitewash = "eee5d2"_c;
	octagon(0.58f, 0.82f, 2.1f, whitewash, 2.57f, root);
	for (int k = 0; k < 7; k++) {
		const float radius = 0.803143f - 0.032f * k;
		octagon(radius, radius + 0.002f, 0.02f, dim(whitewash, 0.88f), 1.72f + 0.28f * k, root); // bands
	}
	corner_ribs(root, { 0.83f, 1.52f }, { 0.59f, 3.62f }, 0.06f, 0.06f, "fbf8f0"_c);
	Decor::window(root, 0, 2.55f, 0.648827f, kTilt, 0.26f, mill_green());
	for (float yaw : { kRightAngle, -kRightAngle })
		Decor::window(root, yaw, 2.15f, 0.691062f, kTilt, 0.26f, mill_green());
}

void mill_roof(Node3D *root) {
	constexpr float z = -0.02f;
	const Color iron = "333333"_c;
	cylinder(0.68f, 0.64f, 0.12f, timber(), up(3.66f), root, 12);
	sphere(0.66f, "b5392b"_c, { 0, 3.72f, z }, root, { 0.96f, 0.78f, 1.18f }, 12); // thatch
	sphere(0.6f, "c44a39"_c, { 0, 3.78f, z }, root, { 0.9f, 0.78f, 1.12f }, 12);
	box({ 0.08f, 0.06f, 1 }, "8e2d22"_c, { 0, 4.24f, z }, root);

	beam(root, { 0, 4.25f, z }, { 0, 4.7f, z }, 0.015f, iron, 6); // weather vane
	ball(0.035f, gold(), { 0, 4.55f, z }, root, 6);
	box({ 0.4f, 0.02f, 0.02f }, iron, { 0, 4.66f, z }, root);
	box({ 0.12f, 0.1f, 0.012f }, iron, { -0.17f, 4.69f, z }, root, { 0, 0, 0.3f });
	Models::set_roll(cylinder(0, 0.035f, 0.08f, iron, { 0.22f, 4.66f, z }, root, 5), -kRightAngle);
}

void tail_pole(Node3D *root) {
	strut(root, { 0, 3.62f, -0.62f }, { 0, 2.02f, -1.36f }, 0.09f, 0.09f, timber());
	for (float side : { -1, 1 })
		strut(root, { 0.4f * side, 3.6f, -0.45f }, { 0, 2.75f, -1.03f }, 0.05f, 0.05f, timber());
	roller(0.17f, 0.04f, dim(timber(), 0.8f), { 0, 1.97f, -1.31f }, root, 10); // winch
	box({ 0.08f, 0.38f, 0.08f }, timber(), { 0, 1.72f, -1.3f }, root);
}

void flower_tub(Node3D *root, const Vector3 &foot) {
	cylinder(0.11f, 0.08f, 0.17f, "c0673e"_c, foot + up(0.085f), root, 8);
	sphere(0.12f, "4c9a3c"_c, foot + up(0.22f), root, { 1, 0.8f, 1 }, 7);
	for (int k = 0; k < 4; k++)
		ball(0.03f, k % 2 ? "ffca28"_c : "ff5c8a"_c, foot + around(0.4f + k * kRightAngle, 0.08f, 0.27f), root, 5);
}

void flour_sack(Node3D *root, const Vector3 &foot, float size) {
	const Color cloth = "e3d5b4"_c;
	sphere(0.15f * size, cloth, foot + up(0.15f * size), root, { 1, 1.15f, 0.85f }, 8);
	cylinder(0.04f * size, 0.07f * size, 0.1f * size, "d8c8a4"_c, foot + up(0.33f * size), root, 6);
	cylinder(0.045f * size, 0.045f * size, 0.025f, "8a6a3a"_c, foot + up(0.33f * size), root, 6); // tie
	sphere(0.05f * size, cloth, foot + up(0.39f * size), root, { 1, 0.6f, 1 }, 6);
	box({ 0.1f, 0.06f, 0.005f }, "8a7a5a"_c, foot + Vector3(0, 0.16f, 0.128f) * size, root); // label
}

// --- The gazebo ---

constexpr float kPosts = 1.12f; // from the middle

Color white() { return "fbfaf6"_c; }
Color cream() { return "e6e3da"_c; }

void gazebo_deck(Node3D *root) {
	const Color wood = "c9a079"_c;
	octagon(1.36f, 1.38f, 0.14f, "a9a39a"_c, 0.07f, root);
	octagon(1.28f, 1.28f, 0.2f, cream(), 0.22f, root);
	octagon(1.25f, 1.25f, 0.02f, wood, 0.325f, root);
	for (int i = -5; i <= 5; i++) { // seams, each a little short of the edge
		const float z = 0.2f * i;
		box({ 2 * MIN(1.1148f, 1.5931f - std::abs(z)), 0.004f, 0.012f }, dim(wood, 0.82f), { 0, 0.337f, z }, root);
	}
	ring_of_boxes(8, 0, 1.185f, 0.22f, { 0.7f, 0.1f, 0.01f }, dim(cream(), 0.75f), root); // skirting
	box({ 0.66f, 0.21f, 0.18f }, cream(), { 0, 0.105f, 1.29f }, root); // steps
	box({ 0.66f, 0.1f, 0.16f }, cream(), { 0, 0.05f, 1.45f }, root);
	box({ 0.66f, 0.01f, 0.18f }, wood, { 0, 0.215f, 1.29f }, root);
}

void gazebo_side(Node3D *root, const Vector3 &from, const Vector3 &to, bool railed) {
	if (railed) {
		strut(root, from + up(0.43f), to + up(0.43f), 0.05f, 0.04f, white());
		strut(root, from + up(0.9f), to + up(0.9f), 0.08f, 0.04f, white());
		for (int i = 1; i <= 5; i++)
			box({ 0.025f, 0.45f, 0.025f }, white(), from.lerp(to, i / 6.0f) + up(0.665f), root);
	}
	strut(root, from + up(2.04f), to + up(2.04f), 0.03f, 0.12f, white()); // ring beam
	for (float part : { 0.25f, 0.5f, 0.75f })
		sphere(0.035f, white(), from.lerp(to, part) + up(1.97f), root, { 1, 0.8f, 0.5f }, 6);
	for (float reach : { 0.25f, -0.25f })
		strut(root, from + up(1.8f), from + (to - from).normalized() * reach + up(2), 0.03f, 0.03f, white()); // knee braces
}

void gazebo_roof(Node3D *root) {
	const Color green = "5e917d"_c;
	octagon(1.24f, 1.24f, 0.12f, white(), 2.18f, root);
	octagon(0.48f, 1.5f, 0.62f, green, 2.55f, root);
	octagon(1.52f, 1.52f, 0.04f, dim(green, 0.8f), 2.25f, root);
	octagon(1.24877f, 1.34748f, 0.06f, dim(green, 0.86f), 2.37f, root); // shingle bands
	octagon(1.002f, 1.10071f, 0.06f, dim(green, 0.86f), 2.52f, root);
	octagon(0.755226f, 0.853935f, 0.06f, dim(green, 0.86f), 2.67f, root);
	corner_ribs(root, { 1.53f, 2.27f }, { 0.5f, 2.87f }, 0.06f, 0.04f, white());

	octagon(0.36f, 0.36f, 0.24f, white(), 2.98f, root); // cupola, with a flat side behind each louvre
	ring_of_boxes(8, 0, 0.335f, 2.98f, { 0.13f, 0.12f, 0.02f }, "40514b"_c, root); // louvres
	octagon(0.44f, 0.44f, 0.04f, cream(), 3.12f, root);
	octagon(0, 0.52f, 0.46f, green, 3.37f, root);
	corner_ribs(root, { 0.53f, 3.15f }, { 0, 3.6f }, 0.04f, 0.03f, white());
	ball(0.07f, gold(), up(3.64f), root, 8);
	cylinder(0, 0.025f, 0.24f, gold(), up(3.8f), root, 6);
}

void gazebo_table(Node3D *root) {
	const Color flowers[] = { "ff5c8a"_c, "ffca28"_c, "ffffff"_c };
	cylinder(0.06f, 0.14f, 0.04f, cream(), up(0.36f), root, 10);
	cylinder(0.035f, 0.035f, 0.66f, white(), up(0.7f), root, 6);
	cylinder(0.3f, 0.3f, 0.04f, white(), up(1.04f), root, 12);
	cylinder(0.04f, 0.05f, 0.12f, "4fa3c7"_c, up(1.12f), root, 6); // vase
	for (int k = 0; k < 3; k++)
		ball(0.04f, flowers[k], around(kFullTurn * k / 3, 0.04f, 1.22f), root, 6);
}

void climbing_rose(Node3D *root, const Vector3 &post, float first_yaw) {
	for (int j = 0; j < 7; j++) {
		const float yaw = first_yaw + 1.9f * j, y = 0.45f + 0.25f * j;
		sphere(0.075f, j % 2 ? "3f8a3a"_c : "4f9a3c"_c, post + around(yaw, 0.06f, y), root, { 1, 0.8f, 1 }, 6);
		ball(0.032f, "e8456b"_c, post + around(yaw, 0.11f, y + 0.03f), root, 5);
	}
}

} // namespace

Node3D *fountain() {
	Node3D *root = memnew(Node3D);
	basin(root);
	bowls(root);
	return root;
}

Node3D *fountain_water() {
	Node3D *root = memnew(Node3D);
	curtain(root, 0.64f, 0.76f, 0.95f, 0.945f, 18);
	curtain(root, 0.32f, 0.41f, 0.5f, 1.65f, 10);
	return root;
}

Node3D *fountain_jet() {
	const Color spray(0.936f, 0.982f, 1, 0.75f);
	Node3D *root = memnew(Node3D);
	cylinder(0.02f, 0.045f, 0.4f, spray, up(0.2f), root, 8);
	sphere(0.08f, spray, up(0.41f), root, { 1, 0.65f, 1 }, 8);
	for (int k = 0; k < 6; k++)
		ball(0.03f, spray, around(k * kFullTurn / 6, 0.1f, 0.34f), root, 6);
	for (int k = 0; k < 6; k++)
		ball(0.022f, spray, around(k * kFullTurn / 6 + 0.5f, 0.17f, 0.19f), root, 6);
	cylinder(0.12f, 0.12f, 0.01f, Color(1, 1, 1, 0.6f), up(0.005f), root, 10); // splash
	return root;
}

Node3D *windmill() {
	const Vector3 hub = Decor::hub_offset();
	Node3D *root = memnew(Node3D);
	brick_tower(root);
	mill_door(root);
	for (float side : { -1, 1 })
		Decor::window(root, kRightAngle * side, 0.85f, 0.842305f, 0, 0.22f, mill_green());
	mill_gallery(root);
	mill_cap(root);
	mill_roof(root);
	beam(root, { 0, hub.y, 0.5f }, hub, 0.08f, "5d4037"_c, 8); // axle
	tail_pole(root);
	for (float side : { -1, 1 })
		flower_tub(root, { 0.48f * side, 0, 1.02f });
	flour_sack(root, { -0.8f, 0, 0.74f }, 1);
	flour_sack(root, { -0.98f, 0, 0.5f }, 0.85f);
	return root;
}

Node3D *windmill_sails() {
	const Color stock = "6d4c41"_c, lath = "8b5a2b"_c;
	Node3D *root = memnew(Node3D);
	for (int k = 0; k < 4; k++) {
		Node3D *arm = Models::pivot(root, {}, { 0, 0, k * kRightAngle });
		box({ 0.08f, 1.45f, 0.07f }, stock, up(0.725f), arm);
		box({ 0.33f, 1.1f, 0.012f }, "f4ead2"_c, { -0.215f, 0.885f, -0.025f }, arm); // cloth
		box({ 0.03f, 1.13f, 0.03f }, lath, { -0.385f, 0.885f, 0 }, arm);
		box({ 0.025f, 1.13f, 0.025f }, lath, { -0.2f, 0.885f, -0.005f }, arm);
		for (int j = 0; j < 9; j++)
			box({ 0.37f, 0.022f, 0.025f }, lath, { -0.21f, 0.34f + 0.13625f * j, 0.008f }, arm);
		box({ 0.1f, 1.03f, 0.018f }, "c9a77c"_c, { 0.09f, 0.925f, -0.015f }, arm); // leading board
	}
	box({ 0.2f, 0.2f, 0.14f }, dim(stock, 0.85f), { 0, 0, 0.02f }, root); // hub
	Models::set_pitch(cylinder(0.13f, 0.15f, 0.16f, "4e342e"_c, { 0, 0, 0.08f }, root, 10), kRightAngle);
	sphere(0.09f, gold(), { 0, 0, 0.17f }, root, { 1, 1, 0.6f }, 8);
	return root;
}

Node3D *gazebo() {
	Node3D *root = memnew(Node3D);
	gazebo_deck(root);
	for (int k = 0; k < 8; k++) { // posts
		box({ 0.14f, 0.12f, 0.14f }, cream(), corner(k, kPosts, 0.39f), root);
		cylinder(0.05f, 0.05f, 1.72f, white(), corner(k, kPosts, 1.25f), root, 8);
		box({ 0.14f, 0.08f, 0.14f }, cream(), corner(k, kPosts, 2.1f), root);
	}
	for (int k = 0; k < 8; k++)
		gazebo_side(root, corner(k, kPosts, 0), corner(k + 1, kPosts, 0), k != 7); // open over the steps
	gazebo_roof(root);
	gazebo_table(root);
	climbing_rose(root, corner(0, kPosts, 0), 0);
	climbing_rose(root, corner(7, kPosts, 0), 7);
	return root;
}

} // namespace godot::decor_bodies
