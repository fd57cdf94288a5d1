// The vet's: a white house with teal trim, and a pen for its patients at the side.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

Color teal() { return "2a9d8f"_c; }
Color shingles() { return "2f7f86"_c; }

void add_block(Node3D *root) {
	const Color wall = "f3f5f4"_c;
	box({ 2.9f, 1.78f, 2.2f }, wall, { -0.55f, 0.89f, -0.45f }, root);
	box({ 2.94f, 0.28f, 2.24f }, dim(teal(), 0.8f), { -0.55f, 0.14f, -0.45f }, root); // base band
	box({ 2.95f, 0.08f, 2.25f }, teal(), { -0.55f, 1.72f, -0.45f }, root); // cornice
	for (float x : { -2.0f, 0.9f })
		box({ 0.14f, 1.78f, 0.14f }, "e3e8e7"_c, { x, 0.89f, 0.65f }, root); // corner posts
	for (float y : { 0.6f, 0.95f, 1.3f })
		box({ 0.02f, 0.02f, 2.2f }, "dfe5e4"_c, { 0.905f, y, -0.45f }, root); // grooves
	Buildings::gable_roof(root, { -0.55f, 1.78f, -0.45f }, 2.9f, 2.2f, 0.5f, shingles(), wall, 4, 0.2f);
}

void add_entrance(Node3D *root, Node3D *lights) {
	constexpr struct { float x, bar_x; } kLeaves[] = { { -0.6f, -0.58f }, { -0.2f, -0.22f } };
	box({ 0.9f, 1.24f, 0.05f }, teal(), { -0.4f, 0.62f, 0.675f }, root);
	for (const auto &leaf : kLeaves) {
		box({ 0.37f, 1.1f, 0.04f }, ServiceModels::glass_color(), { leaf.x, 0.6f, 0.695f }, root);
		ServiceModels::glow_box(lights, { 0.35f, 1.08f, 0.004f }, { leaf.x, 0.6f, 0.717f });
		box({ 0.24f, 0.03f, 0.03f }, "cfd8dc"_c, { leaf.bar_x, 0.62f, 0.74f }, root); // push bar
	}
	box({ 0.04f, 1.1f, 0.05f }, teal(), { -0.4f, 0.6f, 0.71f }, root); // mullion
	ServiceModels::paw_print(root, { -0.2f, 0.92f, 0.725f }, 0.045f, "ffffff"_c, 0.01f);
	box({ 1.2f, 0.06f, 0.42f }, "cfd8dc"_c, { -0.4f, 0.03f, 0.85f }, root); // step
	box({ 0.8f, 0.015f, 0.3f }, dim(teal(), 0.7f), { -0.4f, 0.065f, 0.89f }, root); // mat
}

void add_awning(Node3D *root) {
	constexpr float kStripe = 0.21f; // edge to edge: where two colours overlap, they flicker
	for (int i = 0; i < 6; i++) {
		const Color color = i % 2 ? "fafafa"_c : teal();
		const float x = -0.925f + kStripe * i;
		box({ kStripe, 0.05f, 0.5f }, color, { x, 1.4f, 0.89f }, root, { 0.42f, 0, 0 });
		box({ kStripe, 0.12f, 0.03f }, color, { x, 1.25f, 1.12f }, root); // valance
	}
}

void add_flower_window(Node3D *root, Node3D *lights, float x) {
	ServiceModels::window(root, lights, teal(), { x, 0.98f, 0.65f }, 0.6f, 0.52f);
	box({ 0.66f, 0.12f, 0.14f }, dim(teal(), 0.85f), { x, 0.58f, 0.74f }, root);
	for (int i = 0; i < 4; i++) {
		sphere(0.065f, i % 2 ? "4caf50"_c : "388e3c"_c, { x - 0.22f + 0.145f * i, 0.67f, 0.75f }, root, { 1.1f, 0.9f, 1 }, 6);
		ball(0.035f, i % 2 ? "ffffff"_c : "f8bbd0"_c, { x - 0.2f + 0.145f * i, 0.71f, 0.8f }, root, 5);
	}
}

void add_wall_lamp(Node3D *root, Node3D *lights, float x) {
	box({ 0.08f, 0.14f, 0.08f }, dim(teal(), 0.7f), { x, 1.18f, 0.69f }, root); // reaches from the wall to the globe
	sphere(0.055f, "fff8e1"_c, { x, 1.18f, 0.77f }, root, { 1, 1.2f, 1 }, 8);
	ServiceModels::glow_ball(lights, 0.065f, { x, 1.18f, 0.775f });
}

void add_signs(Node3D *root) {
	Node3D *board = ServiceModels::sign_board(root, { -0.85f, 2.04f, 0.79f }, 2.15f, "ffffff"_c, teal(), "VET CLINIC", dim(teal(), 0.9f), 0.24f);
	for (float x : { -0.9f, 0.9f })
		ServiceModels::paw_print(board, { x, 0, 0 }, 0.05f, teal(), 0.02f);

	const Color green = "2fbf5b"_c;
	for (float x : { 0.25f, 0.61f })
		box({ 0.06f, 0.52f, 0.06f }, "90a4ae"_c, { x, 2.56f, -0.46f }, root);
	lying_cylinder(0.4f, 0.05f, dim(green, 0.75f), { 0.43f, 2.98f, -0.43f }, root, 18);
	lying_cylinder(0.35f, 0.06f, "ffffff"_c, { 0.43f, 2.98f, -0.4f }, root, 18);
	ServiceModels::cross_mark(root, { 0.43f, 2.98f, -0.36f }, 0.5f, green, 0.05f);
}

void add_pen(Node3D *root) {
	const Color white = "fafafa"_c;
	constexpr struct { float x, z, height; } kPosts[] = {
		{ 1.05f, 0.55f, 0.58f }, { 1.585f, 0.55f, 0.58f }, { 2.12f, 0.55f, 0.58f },
		{ 2.12f, -0.4f, 0.93f }, { 2.12f, -1.35f, 0.93f }, // these carry the roof
		{ 1.585f, -1.35f, 0.58f },
	};
	box({ 1.07f, 0.02f, 1.9f }, "cdb98a"_c, { 1.585f, 0.01f, -0.4f }, root);
	for (const auto &post : kPosts)
		box({ 0.07f, post.height, 0.07f }, white, { post.x, post.height / 2, post.z }, root);
	for (float y : { 0.22f, 0.46f }) {
		box({ 1.07f, 0.05f, 0.04f }, white, { 1.585f, y, 0.55f }, root);
		box({ 0.04f, 0.05f, 1.9f }, white, { 2.12f, y, -0.4f }, root);
		box({ 1.07f, 0.05f, 0.04f }, white, { 1.585f, y, -1.35f }, root);
	}
	box({ 1.37f, 0.05f, 1.15f }, shingles(), { 1.56f, 1.05f, -0.88f }, root, { 0, 0, -0.22f }); // lean-to roof
	box({ 0.06f, 0.06f, 1.1f }, dim(shingles(), 0.7f), { 2.15f, 0.88f, -0.88f }, root);
}

void add_straw_beds(Node3D *root) {
	const Color straw[] = { "e9c86a"_c, "d9b450"_c, "f0d27c"_c };
	for (float z : { -1.0f, -0.7f })
		for (int i = 0; i < 3; i++)
			sphere(0.18f, straw[i], { 1.5f + 0.2f * i, 0.06f, z }, root, { 1.2f, 0.35f, 1 }, 8);
	for (int i = 0; i < 4; i++)
		box({ 0.22f, 0.015f, 0.015f }, dim(straw[i % 3], 0.9f), { 1.4f + 0.15f * i, 0.12f, i % 2 ? -0.63f : -0.55f }, root, { 0, 0.6f * i, 0 });
}

void add_bowl_and_bone(Node3D *root) {
	cylinder(0.12f, 0.09f, 0.07f, teal(), { 1.55f, 0.035f, 0.15f }, root, 12);
	cylinder(0.1f, 0.1f, 0.01f, "81d4fa"_c, { 1.55f, 0.07f, 0.15f }, root, 12);

	const Color ivory = "fffde7"_c;
	Node3D *bone = Models::pivot(root, { 1.85f, 0.04f, -0.15f }, { 0, 0.5f, 0 });
	Models::set_roll(Models::capsule(0.025f, 0.22f, ivory, {}, bone), kRightAngle);
	for (float x : { -0.1f, 0.1f })
		for (float z : { -0.025f, 0.025f })
			ball(0.035f, ivory, { x, 0, z }, bone, 6);
}

void add_pet_carrier(Node3D *root) {
	Node3D *carrier = Models::pivot(root, { -1.55f, 0, 1.2f }, { 0, 0.35f, 0 });
	box({ 0.52f, 0.2f, 0.38f }, "dfe3e6"_c, { 0, 0.1f, 0 }, carrier);
	box({ 0.52f, 0.14f, 0.38f }, teal(), { 0, 0.27f, 0 }, carrier);
	sphere(0.19f, teal(), { 0, 0.33f, 0 }, carrier, { 1.3f, 0.35f, 0.95f }, 10); // lid
	box({ 0.24f, 0.05f, 0.05f }, "37474f"_c, { 0, 0.42f, 0 }, carrier); // handle
	for (float x : { -0.1f, 0.1f })
		box({ 0.03f, 0.06f, 0.04f }, "37474f"_c, { x, 0.39f, 0 }, carrier);
	box({ 0.3f, 0.24f, 0.02f }, "455a64"_c, { 0, 0.2f, 0.195f }, carrier); // door
	for (float x : { -0.09f, -0.03f, 0.03f, 0.09f })
		box({ 0.018f, 0.2f, 0.02f }, "b0bec5"_c, { x, 0.2f, 0.21f }, carrier);
}

void add_potted_shrub(Node3D *root, float x) {
	cylinder(0.12f, 0.1f, 0.2f, dim(teal(), 0.75f), { x, 0.1f, 1.03f }, root, 10);
	sphere(0.17f, "43a047"_c, { x, 0.32f, 1.03f }, root, { 1, 1.05f, 1 }, 10);
}

} // namespace

Node3D *ServiceModels::vet_clinic() {
	Node3D *root = memnew(Node3D);
	Node3D *lights = night_glow_group(root);
	add_block(root);
	add_entrance(root, lights);
	add_awning(root);
	for (float x : { -1.58f, 0.62f })
		add_flower_window(root, lights, x);
	for (float x : { -1.0f, 0.2f })
		add_wall_lamp(root, lights, x);
	add_signs(root);
	add_pen(root);
	add_straw_beds(root);
	add_bowl_and_bone(root);
	add_pet_carrier(root);
	for (float x : { -1.15f, 0.35f })
		add_potted_shrub(root, x);
	return root;
}

} // namespace godot
