// The beekeeper, the orchard hand and the shepherd: what they wear, carry and work with.

#include "game/models/parts.h"
#include "support/records.h"

namespace godot {

using namespace parts;

Dictionary AddonModels::beekeeper_look() {
	return dictionary_of({ { "skin", "e8b48f"_c }, { "shirt", "f6f5ef"_c }, { "pants", "efeee6"_c }, { "overalls", "f6f5ef"_c },
			{ "hair", "5d4037"_c }, { "shoes", "d9cfb8"_c }, { "style", "short" } });
}

Dictionary AddonModels::orchard_hand_look() {
	return dictionary_of({ { "skin", "d9a07a"_c }, { "shirt", "7fa7c9"_c }, { "pants", "3f5f8a"_c }, { "overalls", "4a6f9e"_c },
			{ "hair", "4e342e"_c }, { "shoes", "6d4c2f"_c }, { "style", "long" }, { "hat", "e8c66e"_c } });
}

Dictionary AddonModels::shepherd_look() {
	return dictionary_of({ { "skin", "f0c4a0"_c }, { "shirt", "c0392b"_c }, { "pants", "35577d"_c },
			{ "hair", "8d5524"_c }, { "shoes", "4e342e"_c }, { "style", "cap" }, { "cap", "2e4a3a"_c }, { "beard", true } });
}

// --- On the back ---

static void add_straps(Node3D *load, float x, float y, float z, const Color &color) {
	for (float s : { -1.0f, 1.0f })
		box({ 0.04f, 0.4f, 0.02f }, color, { x * s, y, z }, load);
}

Node3D *AddonModels::honey_frame() {
	const Color wood = "c89b62"_c;
	Node3D *root = memnew(Node3D);
	box({ 0.36f, 0.02f, 0.22f }, dim(wood, 0.8f), { 0, -0.09f, 0.14f }, root); // bottom
	for (float z : { 0.04f, 0.24f })
		box({ 0.36f, 0.22f, 0.02f }, wood, { 0, 0.02f, z }, root);
	for (float x : { -0.17f, 0.17f })
		box({ 0.02f, 0.22f, 0.2f }, dim(wood, 0.94f), { x, 0.02f, 0.14f }, root);
	for (float z : { 0.03f, 0.25f })
		box({ 0.06f, 0.03f, 0.02f }, dim(wood, 0.6f), { 0, 0.07f, z }, root); // hand holds
	for (int frame = 0; frame < 4; frame++) {
		const float z = 0.074f + 0.044f * frame;
		box({ 0.38f, 0.02f, 0.025f }, "e8d2a8"_c, { 0, 0.2f, z }, root); // top bar
		box({ 0.3f, 0.17f, 0.02f }, "f0a81c"_c, { 0, 0.1f, z }, root); // comb
		box({ 0.22f, 0.1f, 0.022f }, "f6d36b"_c, { -0.02f, 0.125f, z }, root); // capped cells
		for (const Vector3 &cell : { Vector3(0.08f, 0.06f, z), Vector3(0.1f, 0.082f, z), Vector3(0.08f, 0.104f, z) })
			lying_cylinder(0.012f, 0.024f, "d48a10"_c, cell, root, 6);
	}
	sphere(0.03f, "e8961a"_c, { 0.1f, 0.13f, 0.24f }, root, { 0.6f, 1.4f, 0.4f }, 5); // drip
	add_straps(root, 0.12f, 0.06f, -0.01f, "5d4037"_c);
	return root;
}

Node3D *AddonModels::fruit_basket(const String &product) {
	Node3D *root = memnew(Node3D);
	bushel_basket(root, { 0, 0, 0.17f }, 0.17f, 0.13f, 0.3f, product);
	add_straps(root, 0.1f, 0.05f, 0, "6d4c2f"_c);
	return root;
}

Node3D *AddonModels::wool_bundle() {
	const Color sacking = "c8a36a"_c;
	Node3D *root = memnew(Node3D);
	sphere(0.17f, sacking, { 0, 0.06f, 0.15f }, root, { 1, 1.25f, 0.85f }, 10);
	box({ 0.09f, 0.07f, 0.02f }, dim(sacking, 0.85f), { -0.07f, -0.02f, 0.285f }, root, { 0, -0.4f, 0.2f }); // patch
	cylinder(0.07f, 0.12f, 0.08f, dim(sacking, 0.9f), { 0, 0.28f, 0.15f }, root, 8); // neck
	cylinder(0.074f, 0.074f, 0.025f, "8d6e4a"_c, { 0, 0.31f, 0.15f }, root, 8); // tie
	fleece(root, { 0, 0.37f, 0.15f }, { 0.16f, 0.08f, 0.13f }, 8, 4);
	add_straps(root, 0.1f, 0.06f, 0, "5d4037"_c);
	return root;
}

// --- In the hand ---

Node3D *AddonModels::smoker() {
	Node3D *root = memnew(Node3D);
	for (float x : { -0.07f, -0.01f })
		box({ 0.015f, 0.12f, 0.07f }, "b5835a"_c, { x, -0.04f, 0 }, root); // boards
	box({ 0.05f, 0.1f, 0.06f }, "b33a2e"_c, { -0.04f, -0.035f, 0 }, root); // bellows
	for (float y : { -0.07f, -0.04f, -0.01f })
		box({ 0.054f, 0.008f, 0.064f }, "8d2a20"_c, { -0.04f, y, 0 }, root);
	cylinder(0.05f, 0.05f, 0.15f, "c5ced3"_c, { 0.05f, -0.15f, 0 }, root, 10); // canister
	for (float y : { -0.2f, -0.15f, -0.1f })
		cylinder(0.058f, 0.058f, 0.014f, "6e7a80"_c, { 0.05f, y, 0 }, root, 10);
	cylinder(0.03f, 0.05f, 0.04f, "aeb8bd"_c, { 0.05f, -0.055f, 0 }, root, 10); // lid
	cylinder(0.012f, 0.028f, 0.05f, "aeb8bd"_c, { 0.05f, -0.02f, -0.015f }, root, 8)->set_rotation({ -0.6f, 0, 0 }); // spout
	beam(root, { -0.015f, -0.1f, 0 }, { 0, -0.15f, 0 }, 0.006f, "78909c"_c, 4); // wire
	for (int k = 0; k < 3; k++)
		ball(0.022f + 0.006f * k, dim("e6e9ec"_c, 1 - 0.04f * k), { 0.05f, 0.02f + 0.03f * k, -0.04f - 0.025f * k }, root, 6); // smoke
	return root;
}

Node3D *AddonModels::shears() {
	const Color steel = "cfd8dc"_c;
	Node3D *root = memnew(Node3D);
	torus(0.022f, 0.034f, "b0bec5"_c, { 0, 0.07f, 0 }, root, 10, 5)->set_rotation({ kRightAngle, 0, 0 }); // spring
	for (float s : { -1.0f, 1.0f }) {
		box({ 0.022f, 0.1f, 0.012f }, "8d5524"_c, { 0.017f * s, 0.01f, 0 }, root, { 0, 0, 0.08f * s }); // handle
		box({ 0.026f, 0.16f, 0.006f }, steel, { 0.012f * s, -0.12f, 0.004f * s }, root, { 0, 0, -0.05f * s }); // blade
		cylinder(0, 0.013f, 0.04f, steel, { 0.006f * s, -0.22f, 0.004f * s }, root, 3)->set_rotation({ 0, 0, float(Math_PI) }); // tip
		box({ 0.004f, 0.15f, 0.007f }, "8a979c"_c, { 0.022f * s, -0.12f, 0.004f * s }, root); // edge
	}
	box({ 0.05f, 0.03f, 0.016f }, "5d4037"_c, { 0, -0.035f, 0 }, root); // joint
	return root;
}

// --- On the head ---

Node3D *AddonModels::veil_hat() {
	const Color felt = "f3efe2"_c, gauze = "f7f5ee"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.44f, 0.44f, 0.03f, felt, { 0, -0.06f, 0 }, root, 16); // brim
	cylinder(0.22f, 0.26f, 0.17f, felt, { 0, 0.03f, 0 }, root, 14);
	sphere(0.22f, felt, { 0, 0.11f, 0 }, root, { 1, 0.35f, 1 }, 12);
	cylinder(0.265f, 0.265f, 0.04f, "e0a21a"_c, { 0, -0.03f, 0 }, root, 14); // band
	for (int k = 0; k < 20; k++) {
		const float a = float(k * Math_TAU / 20);
		const bool before_face = std::sin(a) < -0.5f;
		beam(root, on_ring(a, 0.3f, -0.56f), on_ring(a, 0.41f, -0.075f), before_face ? 0.012f : 0.035f, before_face ? "2d2d2d"_c : gauze, 3);
	}
	for (float y : { -0.18f, -0.32f, -0.46f }) {
		const float veil_radius = 0.3f + 0.11f * (y + 0.56f) / 0.485f;
		torus(veil_radius - 0.008f, veil_radius + 0.004f, "e6e3da"_c, { 0, y, 0 }, root, 18, 3);
	}
	torus(0.27f, 0.31f, gauze, { 0, -0.56f, 0 }, root, 18, 4); // hem
	return root;
}

} // namespace godot
