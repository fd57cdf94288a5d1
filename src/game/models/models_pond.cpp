// The fish pond's yard. One generator places its stones, reeds and pads: keep the order of the draws.

#include "game/models/parts.h"
#include "support/maths.h"

namespace godot {

using namespace parts;

namespace {

constexpr float kStretchX = 1.05f, kStretchZ = 0.78f; // the pond is an oval
constexpr float kDockAngle = 1.25f, kDockGap = 0.32f; // no stones lie there

using Dice = const Ref<RandomNumberGenerator> &;

Vector3 on_shore(float angle, float radius, float height) {
	return Models::pond_center() + on_ring(angle, radius, height) * Vector3(kStretchX, 1, kStretchZ);
}

void water_and_banks(Node3D *root) {
	const auto at = [](float y) { return Models::pond_center() + Vector3(0, y, 0); };
	const auto bank = [](MeshInstance3D *ring, float height) {
		ring->set_scale({ kStretchX, height, kStretchZ });
		ring->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	};
	cylinder(2.15f, 2.15f, 0.02f, "33503f"_c, at(0.01f), root, 28)->set_scale({ kStretchX, 1, kStretchZ });
	cylinder(1.3f, 1.3f, 0.02f, "23392f"_c, at(0.02f), root, 24)->set_scale({ kStretchX, 1, kStretchZ });
	bank(torus(2, 2.5f, "7d6a4c"_c, at(0.08f), root, 36, 8), 0.6f); // mud
	bank(torus(2.38f, 2.75f, "6aa84f"_c, at(0.03f), root, 36, 6), 0.35f); // grass
}

void rim_stones(Node3D *root, Dice rng) {
	for (int i = 0; i < 20; i++) {
		const float angle = i * kFullTurn / 20 + rng->randf_range(-0.12f, 0.12f);
		if (std::abs(angle_between(kDockAngle, angle)) < kDockGap)
			continue;
		const float reach = rng->randf_range(2.28f, 2.5f);
		const float size = rng->randf_range(0.09f, 0.2f) * (i % 7 == 0 ? 1.6f : 1);
		Color color = dim("8f8a80"_c, 1 - rng->randf_range(0, 0.25f));
		if (i % 4 == 1)
			color = color.lerp("6f8f4a"_c, 0.35f); // moss
		const float long_side = rng->randf_range(1.1f, 1.6f);
		const float short_side = rng->randf_range(0.9f, 1.3f);
		Models::set_yaw(sphere(size, color, on_shore(angle, reach, 0.12f + 0.3f * size), root, { long_side, 0.65f, short_side }, 6), rng->randf() * kFullTurn);
		if (i % 3 == 0)
			sphere(size / 2, color.lightened(0.08f), on_shore(angle + 0.09f, reach + 0.12f, 0.1f), root, { 1.3f, 0.7f, 1 }, 5); // pebble
	}
}

void reed_clump(Node3D *root, const Vector3 &foot, Dice rng) {
	for (int i = 0; i < 11; i++) {
		const float x = rng->randf_range(-0.3f, 0.3f);
		const float z = rng->randf_range(-0.2f, 0.2f);
		const float height = rng->randf_range(0.5f, 0.95f);
		const Color color = dim("5e8c31"_c, 1 - rng->randf_range(0, 0.2f));
		const float pitch = rng->randf_range(-0.25f, 0.25f);
		const float yaw = rng->randf() * kFullTurn;
		const float roll = rng->randf_range(-0.25f, 0.25f);
		shadowless_box({ 0.035f, height, 0.012f }, color, foot + Vector3(x, height / 2, z), root)->set_rotation({ pitch, yaw, roll });
	}
	for (int i = 0; i < 4; i++) { // cattails
		const float x = rng->randf_range(-0.22f, 0.22f);
		const float z = rng->randf_range(-0.15f, 0.15f);
		const float height = rng->randf_range(0.8f, 1.05f);
		cylinder(0.012f, 0.014f, height, "6b8e23"_c, foot + Vector3(x, height / 2, z), root, 4);
		Models::capsule(0.035f, 0.17f, "6d4c2f"_c, foot + Vector3(x, height - 0.05f, z), root);
	}
}

void lilies(Node3D *root, Dice rng) {
	const Vector2 pads[] = { { -1.45f, -0.1f }, { -1.1f, -0.35f }, { 1.5f, -1.2f }, { -1, -1.55f }, { 0.2f, -1.75f } };
	const Vector3 origin = Models::pond_center() + Vector3(0, 0, 0.6f);
	for (const Vector2 &place : pads) {
		Node3D *pad = Models::pivot(root, origin + on_ground(place, 0.21f), { 0, rng->randf() * kFullTurn, 0 });
		const float radius = rng->randf_range(0.16f, 0.24f);
		cylinder(radius, radius, 0.015f, "3f8f3a"_c, {}, pad, 12);
		shadowless_box({ radius, 0.02f, 0.04f }, "2f6f54"_c, { radius / 2, 0.002f, 0 }, pad); // slit
	}
	for (const Vector2 &place : { pads[0], pads[2] }) { // lotus flowers
		const Vector3 centre = origin + on_ground(place, 0.24f);
		for (int k = 0; k < 6; k++) {
			Node3D *petal = Models::pivot(root, centre, { 0, k * kFullTurn / 6, 0 });
			Models::set_pitch(sphere(0.05f, k % 2 ? "fce4ec"_c : "f8bbd0"_c, { 0, 0.02f, 0.05f }, petal, { 0.6f, 0.35f, 1.2f }, 5), -0.5f);
		}
		ball(0.03f, "ffd54f"_c, centre + Vector3(0, 0.04f, 0), root, 5);
	}
}

void dock(Node3D *root) {
	const Color wood = "a07850"_c;
	constexpr float kPlank = 1.95f / 9;
	for (int j = 0; j < 9; j++)
		box({ 0.74f, 0.05f, kPlank - 0.025f }, dim(wood, 1 - 0.08f * (j % 3)), { 1.05f, 0.275f, (j + 0.5f) * kPlank - 0.05f }, root);
	for (float x : { 0.71f, 1.39f }) {
		box({ 0.06f, 0.05f, 1.95f }, dim(wood, 0.75f), { x, 0.23f, 0.925f }, root); // stringer
		for (float z : { 0.0f, 0.925f, 1.85f })
			cylinder(0.045f, 0.05f, 0.42f, "6d4c41"_c, { x, 0.19f, z }, root, 6);
	}
	cylinder(0.1f, 0.085f, 0.18f, "8d9aa3"_c, { 1.29f, 0.39f, 0.35f }, root, 10); // bucket
	cylinder(0.088f, 0.088f, 0.01f, "355d6e"_c, { 1.29f, 0.48f, 0.35f }, root, 10); // its water, just above the solid top
	torus(0.05f, 0.1f, "c8a96e"_c, { 0.83f, 0.32f, 1.2f }, root, 64, 32)->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF); // rope
	cylinder(0.75f, 0.75f, 0.02f, "b9925e"_c, { 1.05f, 0.012f, 2.15f }, root, 14)->set_scale({ 1, 1, 0.7f }); // sand
}

void fish_shed(Node3D *root) {
	const Color wood = "8d6e63"_c;
	box({ 2.2f, 1.2f, 1 }, wood, { -1.4f, 0.6f, -2.85f }, root);
	Buildings::slat_row(root, { -1.4f, 0.6f, -2.34f }, { 2.2f, 1.2f, 0 }, dim(wood, 0.82f), 5);
	box({ 0.5f, 0.8f, 0.05f }, "4e342e"_c, { -1.85f, 0.4f, -2.33f }, root); // door
	box({ 0.4f, 0.32f, 0.05f }, "b3e5fc"_c, { -0.95f, 0.75f, -2.33f }, root);
	Buildings::gable_roof(root, { -1.4f, 1.2f, -2.85f }, 2.2f, 1, 0.5f, "3f6f8f"_c, wood, 3, 0.15f);
	box({ 0.6f, 0.5f, 0.02f }, "cfd8dc"_c, { -0.15f, 0.7f, -2.32f }, root, { 0, 0, 0.08f }); // sign
	for (float x : { -0.32f, -0.15f, 0.02f })
		ball(0.05f, "ff7043"_c, { x, 0.55f, -2.3f }, root, 6);

	box({ 0.9f, 0.4f, 0.5f }, dim(wood, 0.9f), { 1.75f, 0.2f, -3 }, root); // crate
	for (int i = 0; i < 3; i++)
		Models::fish(Models::pivot(root, { 1.5f + 0.25f * i, 0.43f, -3 }, { 0, (i - 1) * 0.3f, 0 }), {}, Models::fish_colors()[i], 0.9f);
	Models::set_yaw(sphere(0.5f, "3d6e8c"_c, { 0.6f, 0.12f, -3.05f }, root, { 1.9f, 0.35f, 0.75f }, 10), 0.15f); // basin
}

} // namespace

Node3D *Models::pond_house() {
	Node3D *root = memnew(Node3D);
	const Ref<RandomNumberGenerator> rng = seeded_rng(21);
	water_and_banks(root);
	rim_stones(root, rng);
	for (float angle : { 3.55f, 5.75f, 2.55f })
		reed_clump(root, on_shore(angle, 2.05f, 0), rng);
	lilies(root, rng);
	dock(root);
	fish_shed(root);
	placed(fence(5.4f, true), { 0, 0, -3.5f }, root);
	return root;
}

} // namespace godot
