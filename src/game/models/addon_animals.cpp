// The bee and the sheep.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

// --- The bee ---

void AddonModels::bee_body(Node3D *parent) {
	const Color black = "231f1c"_c;
	sphere(0.023f, black, { 0, 0.004f, -0.052f }, parent, { 1, 0.95f, 0.9f }, 8); // head
	for (float s : { -1.0f, 1.0f }) {
		sphere(0.012f, "3d3a38"_c, { 0.014f * s, 0.01f, -0.062f }, parent, { 0.7f, 1.2f, 0.8f }, 5); // eye
		ball(0.004f, "ffffff"_c, { 0.016f * s, 0.016f, -0.07f }, parent, 4);
		beam(parent, { 0.007f * s, 0.022f, -0.065f }, { 0.022f * s, 0.05f, -0.085f }, 0.0025f, black, 3); // antenna
		ball(0.005f, black, { 0.022f * s, 0.05f, -0.086f }, parent, 4);
	}
	sphere(0.031f, "c9952e"_c, { 0, 0.006f, -0.02f }, parent, { 1, 0.95f, 1 }, 8); // thorax
	const struct { float radius, z; } bands[] = { { 0.034f, 0.012f }, { 0.037f, 0.03f }, { 0.034f, 0.048f }, { 0.027f, 0.064f }, { 0.017f, 0.077f } };
	for (int k = 0; k < 5; k++)
		sphere(bands[k].radius, k % 2 ? black : "f6c11c"_c, { 0, 0.002f, bands[k].z }, parent, { 1, 0.92f, 0.75f }, 8);
	cylinder(0, 0.006f, 0.014f, black, { 0, 0, 0.092f }, parent, 4)->set_rotation({ kRightAngle, 0, 0 }); // sting
	const struct { float hip_z, foot_z; } legs[] = { { -0.03f, -0.035f }, { -0.014f, -0.013f }, { 0.002f, 0.009f } };
	for (float s : { -1.0f, 1.0f })
		for (const auto &leg : legs)
			beam(parent, { 0.015f * s, -0.012f, leg.hip_z }, { 0.028f * s, -0.035f, leg.foot_z }, 0.003f, black, 3);
}

Node3D *AddonModels::bee() {
	Node3D *root = memnew(Node3D);
	bee_body(root);
	for (float s : { -1.0f, 1.0f }) {
		Node3D *wing = Models::pivot(s < 0 ? "WingL" : "WingR", { 0.012f * s, 0.03f, -0.022f }, root);
		sphere(0.04f, "eef6ff"_c, { 0.034f * s, 0.006f, 0.012f }, wing, { 1, 0.1f, 0.55f }, 8)->set_rotation({ 0, -0.5f * s, 0 });
		sphere(0.026f, "dfeefa"_c, { 0.028f * s, 0.002f, 0.034f }, wing, { 1, 0.1f, 0.5f }, 6)->set_rotation({ 0, -0.8f * s, 0 });
	}
	return root;
}

// --- The sheep ---

namespace {

struct Coat {
	Vector3 centre, half_size;
	Color tones[3];
	int puffs;
	float spread, shrink; // how far down the body the puffs go; how deep they sit in it
	float thigh_radius;

	Vector3 puff_place(int i) const {
		const float up = 1 - spread * (i + 0.5f) / puffs, ring = std::sqrt(MAX(0.0f, 1 - up * up));
		return centre + half_size * on_ring(kGoldenAngle * i, ring, up) * shrink;
	}
};

Coat add_woolly_body(Node3D *root) {
	const Color white = AddonModels::wool_white(), cream = AddonModels::wool_cream(), bright = AddonModels::wool_bright();
	const Coat coat = { { 0, 0.98f, 0.05f }, { 0.48f, 0.4f, 0.72f }, { white, cream, bright }, 44, 1.55f, 0.85f, 0.15f };
	sphere(1, cream, coat.centre, root, coat.half_size * 0.95f, 10);
	for (int i = 0; i < coat.puffs; i++)
		ball(0.19f + 0.03f * (i % 3), coat.tones[i % 3], coat.puff_place(i), root, 8);
	sphere(0.3f, bright, { 0, 1, -0.55f }, root, { 1.1f, 1, 0.8f }, 8); // chest
	sphere(0.32f, white, { 0, 1.02f, 0.67f }, root, { 1.1f, 1, 0.8f }, 8); // rump
	sphere(0.35f, dim(cream, 0.95f), { 0, 0.76f, 0.05f }, root, { 1, 0.6f, 1.6f }, 8); // belly
	return coat;
}

Coat add_shorn_body(Node3D *root) {
	const Color skin = "e8d3c3"_c;
	const Coat coat = { { 0, 0.94f, 0.05f }, { 0.34f, 0.31f, 0.66f }, { skin, dim(skin, 0.95f), "efe2d6"_c }, 18, 1.4f, 0.93f, 0.1f };
	sphere(1, skin, coat.centre, root, coat.half_size, 10);
	for (int i = 0; i < coat.puffs; i++)
		sphere(0.09f, coat.tones[i % 3], coat.puff_place(i), root, { 1, 0.5f, 1 }, 6);
	return coat;
}

void add_leg(Node3D *root, const Coat &coat, int i) {
	const Color dark = "2f2925"_c;
	Node3D *leg = Models::pivot(vformat("Leg%d", i), { i % 2 ? 0.22f : -0.22f, 0.66f, i < 2 ? -0.42f : 0.48f }, root);
	sphere(coat.thigh_radius, coat.tones[i % 3], { 0, -0.02f, 0 }, leg, { 1, 1.2f, 1 }, 7);
	cylinder(0.055f, 0.045f, 0.56f, dark, { 0, -0.32f, 0 }, leg, 7);
	sphere(0.05f, dark, { 0, -0.33f, 0 }, leg, { 1, 0.8f, 1 }, 6); // knee
	for (float x : { -0.024f, 0.024f })
		box({ 0.045f, 0.06f, 0.09f }, "1a1613"_c, { x, -0.62f, -0.01f }, leg); // hoof
}

void add_face(Node3D *head, const Coat &coat) {
	const Color dark = "3b302a"_c;
	Node3D *face = scaled_pivot(head, { 0, 0.24f, -0.38f }, { 0.3f, 0, 0 }, 1.3f);
	sphere(0.15f, dark, {}, face, { 0.9f, 0.95f, 1.2f }, 10); // skull
	sphere(0.1f, dark, { 0, -0.04f, -0.15f }, face, { 0.95f, 0.9f, 1.1f }, 8); // muzzle
	sphere(0.06f, "4a3d36"_c, { 0, -0.06f, -0.24f }, face, { 1.3f, 0.8f, 0.6f }, 6); // nose
	for (float s : { -1.0f, 1.0f }) {
		sphere(0.016f, "140f0c"_c, { 0.035f * s, -0.04f, -0.27f }, face, { 1, 0.7f, 0.6f }, 4); // nostril
		sphere(0.036f, "efe6d8"_c, { 0.1f * s, 0.04f, -0.06f }, face, { 0.7f, 1, 1 }, 6); // eye
		sphere(0.026f, "120d0a"_c, { 0.115f * s, 0.04f, -0.075f }, face, { 0.7f, 1, 1 }, 6);
		ball(0.009f, "ffffff"_c, { 0.128f * s, 0.055f, -0.088f }, face, 4);
		sphere(0.08f, dark, { 0.17f * s, 0.04f, 0.03f }, face, { 1.6f, 0.4f, 0.75f }, 6)->set_rotation({ 0, 0, 0.35f * s }); // ear
		sphere(0.05f, "c78f85"_c, { 0.18f * s, 0.026f, 0.02f }, face, { 1.5f, 0.3f, 0.6f }, 5)->set_rotation({ 0, 0, 0.35f * s });
	}
	for (int k = 0; k < 4; k++)
		ball(0.07f, coat.tones[k % 3], on_ring(0.3f + k * kRightAngle, 0.06f, 0.13f) + Vector3(0, 0, 0.02f), face, 6); // forelock
}

} // namespace

Node3D *AddonModels::sheep(bool shorn) {
	Node3D *root = memnew(Node3D);
	const Coat coat = shorn ? add_shorn_body(root) : add_woolly_body(root);
	for (int i = 0; i < 4; i++)
		add_leg(root, coat, i);
	Node3D *tail = Models::pivot("Tail", { 0, 1.08f, 0.82f }, root);
	sphere(0.1f, wool_white(), { 0, -0.06f, 0.04f }, tail, { 0.9f, 1.3f, 0.8f }, 7);
	sphere(0.07f, wool_bright(), { 0, -0.16f, 0.05f }, tail, { 0.9f, 1.1f, 0.8f }, 6);
	Node3D *head = Models::pivot("Head", { 0, 1.1f, -0.62f }, root);
	sphere(0.24f, wool_white(), { 0, 0.08f, -0.1f }, head, { 1, 1.1f, 1 }, 8);
	add_face(head, coat);
	return root;
}

} // namespace godot
