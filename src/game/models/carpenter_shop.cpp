// The carpenter's: a timber workshop with an open front, and its wood lying about.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

Color boards() { return "c8945a"_c; }
Color timber() { return "5a3a22"_c; }
Color bench_wood() { return "b07a45"_c; }
Color cut_wood() { return "dcb47e"_c; }

void add_shell(Node3D *root) {
	box({ 3.6f, 0.12f, 2.85f }, "a39a8c"_c, { -0.35f, 0.06f, -0.22f }, root); // slab
	box({ 3.62f, 0.03f, 0.05f }, "8c8376"_c, { -0.35f, 0.12f, 1.2f }, root); // sill
	box({ 3.3f, 1.7f, 0.12f }, boards(), { -0.35f, 0.97f, -1.44f }, root); // walls
	box({ 0.12f, 1.7f, 2.3f }, boards(), { -1.94f, 0.97f, -0.35f }, root);
	box({ 0.12f, 1.7f, 2.3f }, boards(), { 1.24f, 0.97f, -0.35f }, root);
	box({ 1, 1.7f, 0.12f }, boards(), { -1.5f, 0.97f, 0.74f }, root);
	box({ 3.06f, 1.7f, 0.02f }, dim(boards(), 0.55f), { -0.35f, 0.97f, -1.37f }, root); // their inner faces
	box({ 0.02f, 1.7f, 2.06f }, dim(boards(), 0.6f), { -1.87f, 0.97f, -0.35f }, root);
	box({ 3.06f, 0.01f, 2.18f }, "8a7f70"_c, { -0.35f, 0.125f, -0.35f }, root); // floor
	for (float x : { -1.85f, -1.52f, -1.19f })
		box({ 0.04f, 1.7f, 0.02f }, dim(boards(), 0.72f), { x, 0.97f, 0.805f }, root); // battens
	for (int i = 0; i < 7; i++)
		box({ 0.02f, 1.7f, 0.045f }, dim(boards(), 0.72f), { 1.305f, 0.97f, -1.33f + 0.33f * i }, root);
	for (float x : { -1.925f, -1.0f, 1.225f }) // the outer posts stand just proud of the side walls, or both would flicker
		box({ 0.16f, 1.7f, 0.16f }, timber(), { x, 0.97f, 0.78f }, root);
	box({ 3.4f, 0.22f, 0.2f }, timber(), { -0.35f, 1.71f, 0.8f }, root); // lintel
	box({ 0.08f, 0.5f, 0.08f }, timber(), { -0.82f, 1.42f, 0.8f }, root, { 0, 0, -0.75f }); // knee braces
	box({ 0.08f, 0.5f, 0.08f }, timber(), { 1.04f, 1.42f, 0.8f }, root, { 0, 0, 0.75f });
}

void add_workbench(Node3D *root) {
	box({ 1.8f, 0.08f, 0.55f }, bench_wood(), { 0.2f, 0.86f, 0.3f }, root);
	for (float x : { -0.62f, 1.02f })
		for (float z : { 0.1f, 0.5f })
			box({ 0.08f, 0.74f, 0.08f }, dim(bench_wood(), 0.7f), { x, 0.49f, z }, root);
	box({ 1.7f, 0.04f, 0.45f }, dim(bench_wood(), 0.85f), { 0.2f, 0.32f, 0.3f }, root); // shelf
	cylinder(0.08f, 0.08f, 0.16f, "c62828"_c, { -0.35f, 0.42f, 0.3f }, root, 10); // paint pots
	cylinder(0.07f, 0.07f, 0.14f, "1e88e5"_c, { -0.15f, 0.41f, 0.35f }, root, 10);
	box({ 0.4f, 0.14f, 0.26f }, "8d6e63"_c, { 0.55f, 0.41f, 0.3f }, root); // tool box
	box({ 0.95f, 0.04f, 0.2f }, "e2b77e"_c, { -0.05f, 0.92f, 0.35f }, root, { 0, 0.08f, 0 }); // plank
	box({ 0.22f, 0.07f, 0.08f }, "8d5a35"_c, { 0.6f, 0.935f, 0.42f }, root); // hand plane
	ball(0.035f, "3e2723"_c, { 0.52f, 0.99f, 0.42f }, root, 6);
	box({ 0.14f, 0.14f, 0.18f }, "5f6a70"_c, { 0.98f, 0.97f, 0.5f }, root); // vice
	beam(root, { 0.98f, 0.95f, 0.6f }, { 0.98f, 0.95f, 0.72f }, 0.012f, "90a4ae"_c, 6);
}

void add_tool_board(Node3D *root) {
	constexpr float z = -1.32f;
	box({ 1.5f, 0.62f, 0.03f }, "a8865c"_c, { 0.2f, 1.38f, -1.35f }, root);
	box({ 0.36f, 0.13f, 0.02f }, "b0bec5"_c, { -0.28f, 1.45f, z }, root, { 0, 0, 0.08f }); // saw
	box({ 0.11f, 0.13f, 0.03f }, "8d3b1f"_c, { -0.04f, 1.47f, z }, root);
	box({ 0.03f, 0.3f, 0.03f }, "a0522d"_c, { 0.18f, 1.33f, z }, root); // hammer
	box({ 0.13f, 0.05f, 0.035f }, "546e7a"_c, { 0.18f, 1.49f, z }, root);
	box({ 0.03f, 0.3f, 0.02f }, "fbc02d"_c, { 0.38f, 1.38f, z }, root); // square
	box({ 0.18f, 0.03f, 0.02f }, "fbc02d"_c, { 0.45f, 1.24f, z }, root);
	box({ 0.03f, 0.26f, 0.02f }, "b0bec5"_c, { 0.66f, 1.38f, z }, root, { 0, 0, 0.2f }); // pliers
	box({ 0.03f, 0.26f, 0.02f }, "e53935"_c, { 0.78f, 1.38f, z }, root, { 0, 0, -0.2f });
}

void add_hanging_lamp(Node3D *root, Node3D *lights) {
	box({ 0.015f, 0.3f, 0.015f }, "263238"_c, { 0.2f, 1.65f, 0.2f }, root);
	cylinder(0.05f, 0.16f, 0.1f, "2e5d3a"_c, { 0.2f, 1.45f, 0.2f }, root, 10);
	ball(0.045f, "fff5d6"_c, { 0.2f, 1.39f, 0.2f }, root, 8);
	ServiceModels::glow_ball(lights, 0.06f, { 0.2f, 1.385f, 0.2f });
}

void add_leaning_boards(Node3D *root) {
	for (int i = 0; i < 3; i++)
		box({ 0.06f, 1.25f, 0.16f }, dim("deb27a"_c, 1 - 0.08f * i), { -0.85f + 0.09f * i, 0.72f, -0.95f + 0.05f * i }, root, { 0, 0, 0.16f });
}

// No point comes twice: an outline that runs back on itself may be left without its faces.
Array saw_outline() {
	Array points = Array::make(Vector2(0.18f, 0.07f), Vector2(-0.3f, 0.035f));
	for (int tooth = 0; tooth < 8; tooth++) {
		const float x = -0.3f + 0.06f * tooth, y = -0.035f - 0.035f * (x + 0.3f) / 0.48f;
		points.push_back(Vector2(x, y));
		points.push_back(Vector2(x + 0.03f, y - 0.03f));
	}
	points.push_back(Vector2(0.18f, -0.07f));
	return points;
}

void add_emblem(Node3D *root) {
	for (float x : { 0.4f, 0.8f })
		box({ 0.06f, 0.55f, 0.06f }, timber(), { x, 2.58f, -0.36f }, root);
	lying_cylinder(0.42f, 0.05f, timber(), { 0.6f, 3, -0.32f }, root, 18);
	lying_cylinder(0.37f, 0.06f, "e2b06e"_c, { 0.6f, 3, -0.3f }, root, 18);

	Node3D *saw = scaled_pivot(root, { 0.6f, 3, -0.25f }, { 0, 0, -0.75f }, 1.2f); // built lying, the hammer standing: the same turn crosses them
	ServiceModels::extrude_outline(saw_outline(), 0.02f, "cfd8dc"_c, {}, saw, 1);
	box({ 0.13f, 0.17f, 0.03f }, "8d3b1f"_c, { 0.24f, 0, 0 }, saw);

	Node3D *hammer = scaled_pivot(root, { 0.6f, 3, -0.23f }, { 0, 0, -0.75f }, 1.2f);
	box({ 0.05f, 0.5f, 0.03f }, "a0522d"_c, { 0, -0.04f, 0 }, hammer);
	box({ 0.24f, 0.08f, 0.04f }, "455a64"_c, { 0.03f, 0.22f, 0 }, hammer);
	box({ 0.06f, 0.05f, 0.04f }, "455a64"_c, { -0.12f, 0.2f, 0 }, hammer, { 0, 0, 0.5f }); // claw
}

void add_log_pile(Node3D *root) {
	constexpr struct { float x, y, shade; } kLogs[] = {
		{ 1.6f, 0.12f, 0.95f }, { 1.85f, 0.12f, 1 }, { 2.1f, 0.12f, 1 },
		{ 1.725f, 0.33f, 0.9f }, { 1.975f, 0.33f, 0.95f },
		{ 1.85f, 0.54f, 1 },
	};
	for (const auto &log : kLogs) {
		lying_cylinder(0.12f, 1, dim("6d4c33"_c, log.shade), { log.x, log.y, -0.85f }, root, 8);
		lying_cylinder(0.1f, 0.02f, cut_wood(), { log.x, log.y, -0.34f }, root, 8);
	}
	for (float x : { 1.43f, 2.27f })
		box({ 0.06f, 0.55f, 0.06f }, timber(), { x, 0.27f, -0.3f }, root); // stakes
}

void add_plank_stack(Node3D *root) {
	for (int i = 0; i < 5; i++)
		box({ 0.4f, 0.05f, 0.95f }, dim("e2b77e"_c, 1 - 0.06f * (i % 2)), { 1.8f + 0.02f * (i % 2), 0.05f + 0.065f * i + (i >= 3 ? 0.03f : 0), 0.5f }, root);
	for (float z : { 0.15f, 0.85f })
		box({ 0.44f, 0.03f, 0.05f }, timber(), { 1.8f, 0.21f, z }, root); // under the top two
}

void add_sawhorse(Node3D *root) {
	box({ 0.9f, 0.09f, 0.1f }, bench_wood(), { 0.45f, 0.55f, 1.45f }, root);
	for (float x : { 0.09f, 0.81f }) { // legs, which meet in the beam
		box({ 0.06f, 0.6f, 0.06f }, "8d5a35"_c, { x, 0.27f, 1.37f }, root, { 0.25f, 0, 0 });
		box({ 0.06f, 0.6f, 0.06f }, "8d5a35"_c, { x, 0.27f, 1.53f }, root, { -0.25f, 0, 0 });
	}
	box({ 1.35f, 0.05f, 0.26f }, "e8c38e"_c, { 0.4f, 0.625f, 1.45f }, root, { 0, 0.1f, 0 }); // board
	box({ 0.38f, 0.01f, 0.1f }, "cfd8dc"_c, { 0.65f, 0.655f, 1.47f }, root, { 0, -0.3f, 0 }); // saw
	box({ 0.1f, 0.03f, 0.11f }, "8d3b1f"_c, { 0.88f, 0.66f, 1.4f }, root, { 0, -0.3f, 0 });
}

void add_sawdust(Node3D *root) {
	const Vector3 heaps[] = { { 0.4f, 0, 1.45f }, { 0.7f, 0, 1.58f }, { 0.18f, 0, 1.32f }, { 0, 0.12f, 0.05f }, { 0.6f, 0.12f, -0.05f } };
	for (const Vector3 &heap : heaps)
		sphere(0.12f, "e3c48e"_c, heap, root, { 1.4f, 0.1f, 1 }, 10);
	box({ 0.18f, 0.05f, 0.08f }, cut_wood(), { 0.9f, 0.025f, 1.2f }, root, { 0, 0.6f, 0 }); // offcuts
	box({ 0.12f, 0.05f, 0.08f }, cut_wood(), { -0.05f, 0.025f, 1.55f }, root, { 0, -0.4f, 0 });
}

void add_wall_lamp(Node3D *root, Node3D *lights) {
	box({ 0.05f, 0.05f, 0.16f }, "263238"_c, { -1, 1.5f, 0.92f }, root);
	cylinder(0.07f, 0.05f, 0.12f, "263238"_c, { -1, 1.42f, 1 }, root, 8);
	ServiceModels::glow_ball(lights, 0.055f, { -1, 1.36f, 1 });
}

} // namespace

Node3D *ServiceModels::carpenter_shop() {
	Node3D *root = memnew(Node3D);
	Node3D *lights = night_glow_group(root);
	add_shell(root);
	window(root, lights, "efe2c8"_c, { -1.46f, 1.05f, 0.8f }, 0.52f, 0.5f);
	add_workbench(root);
	add_tool_board(root);
	add_hanging_lamp(root, lights);
	add_leaning_boards(root);
	Buildings::gable_roof(root, { -0.35f, 1.82f, -0.35f }, 3.3f, 2.3f, 0.52f, "8a4b2f"_c, boards(), 4, 0.2f);
	sign_board(root, { -0.35f, 2.08f, 0.94f }, 2.3f, "3e2a1a"_c, timber(), "CARPENTER", "ffe3a3"_c, 0.25f);
	add_emblem(root);
	add_log_pile(root);
	add_plank_stack(root);
	add_sawhorse(root);
	add_sawdust(root);
	add_wall_lamp(root, lights);
	return root;
}

} // namespace godot
