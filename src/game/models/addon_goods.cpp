// The goods of the later producers and their workshops. Each stands on the ground and shows its front to +z.

#include "game/models/addon_models.h"

#include "game/models/parts.h"

namespace godot {

using namespace parts;

// --- What goods are made of ---

void AddonModels::honey_jar(Node3D *parent, const Vector3 &base, float radius, float height) {
	const Color honey = "e8961a"_c, red = "d8342b"_c;
	const auto up = [&](float y) { return base + Vector3(0, y, 0); };
	cylinder(radius, 0.94f * radius, height, honey, up(0.5f * height), parent, 10);
	box({ 0.25f * radius, 0.8f * height, 0.01f }, "ffc94a"_c, up(0.5f * height) + Vector3(-0.45f, 0, 0.86f) * radius, parent); // shine
	cylinder(1.02f * radius, 1.02f * radius, 0.42f * height, "fff3d6"_c, up(0.46f * height), parent, 10); // label
	lying_cylinder(0.34f * radius, 0.012f, "e09b1a"_c, up(0.46f * height) + Vector3(0, 0, 1.02f * radius), parent, 6); // seal
	cylinder(0.82f * radius, 0.98f * radius, 0.1f * height, dim(honey, 0.88f), up(1.04f * height), parent, 10); // neck
	cylinder(0.88f * radius, 1.1f * radius, 0.2f * height, red, up(1.12f * height - 0.005f), parent, 10); // lid
	sphere(0.9f * radius, red, up(1.2f * height), parent, { 1, 0.3f, 1 }, 10);
	cylinder(0.92f * radius, 0.92f * radius, 0.05f * height, "f3e5c8"_c, up(1.09f * height), parent, 10); // cloth
	for (int k = 0; k < 4; k++)
		box({ 0.28f * radius, 0.01f, 0.28f * radius }, "fff8ee"_c, base + on_ring(0.4f + k * float(Math_PI / 2), 0.45f * radius, 1.225f * height), parent);
}

void AddonModels::twine_bands(Node3D *parent, const Vector3 &centre, const Vector2 &radii, std::initializer_list<float> offsets) {
	const Color twine = "9c7642"_c;
	for (float x : offsets) {
		MeshInstance3D *band = torus(0.86f, 1, twine, centre + Vector3(x, 0, 0), parent, 16, 4);
		band->set_rotation({ 0, 0, float(Math_PI / 2) });
		band->set_scale({ radii.x, 0.03f, radii.y });
		sphere(0.025f, dim(twine, 0.8f), centre + Vector3(x, radii.x, 0), parent, { 1, 0.6f, 1.4f }, 5); // knot
	}
}

void AddonModels::folded_blanket(Node3D *parent, const Vector3 &position, float yaw, float width, float thickness, float depth, const Color &body, const Color &stripe) {
	Node3D *blanket = pivot(parent, position, yaw);
	const float half = thickness / 2, flat = depth - half, fold = depth / 2 - half; // the fold is the round front edge
	const Vector3 roll(0, 0, float(Math_PI / 2));
	box({ width, thickness, flat }, body, { 0, half, -half / 2 }, blanket);
	cylinder(half, half, width, dim(body, 0.94f), { 0, half, fold }, blanket, 8)->set_rotation(roll);
	for (float z : { -0.28f, 0.12f })
		box({ width + 0.004f, thickness + 0.004f, 0.026f }, stripe, { 0, half, z * depth }, blanket);
	for (float x : { -0.32f, 0.0f, 0.32f }) { // seams that run over the fold
		box({ 0.022f, thickness + 0.006f, flat + 0.004f }, body.lerp(stripe, 0.75f), { x * width, half, -half / 2 }, blanket);
		cylinder(half + 0.003f, half + 0.003f, 0.022f, body.lerp(stripe, 0.75f), { x * width, half, fold }, blanket, 8)->set_rotation(roll);
	}
	for (int k = 0; k < 4; k++) // fringe
		box({ 0.012f, half, 0.02f }, stripe, { width / 2 + 0.008f, half, (0.2f * k - 0.35f) * depth }, blanket);
}

void AddonModels::fried_egg(Node3D *parent, const Vector3 &position, float size, float yaw) {
	Node3D *egg = pivot(parent, position, yaw);
	for (int k = 0; k < 3; k++)
		sphere(0.05f * size, "fbfaf6"_c, on_ring(2.1f * k, 0.02f * size, 0), egg, { 1.15f, 0.16f, 1 }, 8);
	sphere(0.026f * size, "ffb300"_c, Vector3(0.008f, 0.006f, 0) * size, egg, { 1, 0.62f, 1 }, 8); // yolk
	sphere(0.008f * size, "fff3c4"_c, Vector3(0, 0.021f, 0.006f) * size, egg, { 1, 0.5f, 1 }, 4); // shine
}

void AddonModels::toast(Node3D *parent, const Vector3 &position, const Vector3 &rotation, float size) {
	const Color crust = "b5732f"_c, crumb = "e8b263"_c;
	Node3D *slice = Models::pivot(parent, position, rotation);
	box(Vector3(0.11f, 0.02f, 0.1f) * size, crust, {}, slice);
	box(Vector3(0.096f, 0.024f, 0.088f) * size, crumb, { 0, 0, 0.002f * size }, slice);
	cylinder(0.05f * size, 0.05f * size, 0.02f * size, crust, { 0, 0, -0.045f * size }, slice, 10)->set_scale({ 1.1f, 1, 0.55f });
	cylinder(0.043f * size, 0.043f * size, 0.024f * size, crumb, { 0, 0, -0.043f * size }, slice, 10)->set_scale({ 1.1f, 1, 0.5f });
	box(Vector3(0.03f, 0.012f, 0.024f) * size, "ffe082"_c, Vector3(0.01f, 0.016f, 0.01f) * size, slice); // butter
}

void AddonModels::corn_cob(Node3D *parent, const Vector3 &position, const Vector3 &rotation, float size) {
	Node3D *cob = Models::pivot(parent, position, rotation);
	cob->set_scale({ size, size, size });
	cylinder(0.035f, 0.045f, 0.2f, "f2b21c"_c, { 0, 0.1f, 0 }, cob, 8);
	sphere(0.035f, "f2b21c"_c, { 0, 0.2f, 0 }, cob, { 1, 0.8f, 1 }, 8);
	for (int k = 0; k < 4; k++) { // rows of kernels
		const float a = 0.4f + k * float(Math_PI / 2);
		box({ 0.008f, 0.19f, 0.012f }, "f7cf55"_c, on_ring(a, 0.042f, 0.1f), cob, { 0, -a, 0 });
	}
	for (int k = 0; k < 3; k++) { // husk
		const float a = k * float(Math_TAU / 3);
		sphere(0.05f, k % 2 ? "9cc45a"_c : "b3d36e"_c, on_ring(a, 0.035f, 0.02f), cob, { 0.45f, 1.6f, 0.25f }, 6)
				->set_rotation({ 0.5f * std::sin(a), -a, -0.5f * std::cos(a) });
	}
	sphere(0.02f, "a0673a"_c, { 0, 0.235f, 0 }, cob, { 0.8f, 1.3f, 0.8f }, 5); // silk
}

// --- The goods ---

void AddonModels::corn_sack(Node3D *parent) {
	const Color burlap = "c8a36a"_c, kernels[] = { "f7c531"_c, "e8a91a"_c, "fbd75b"_c };
	const Vector3 flat_front(0, kHalfTurn, 0); // with five segments one of them faces the label
	sphere(0.2f, burlap, { 0, 0.15f, 0 }, parent, { 1.3f, 0.78f, 1.05f }, 10)->set_rotation(flat_front);
	cylinder(0.2f, 0.25f, 0.12f, burlap, { 0, 0.2f, 0 }, parent, 10)->set_rotation(flat_front);
	torus(0.17f, 0.235f, burlap.lightened(0.1f), { 0, 0.27f, 0 }, parent, 12, 5); // rolled rim
	box({ 0.16f, 0.09f, 0.01f }, "e8dcc0"_c, { 0, 0.12f, 0.212f }, parent); // label
	sphere(0.035f, "f2b21c"_c, { 0, 0.12f, 0.22f }, parent, { 0.6f, 1, 0.3f }, 6);

	sphere(0.18f, "f2b21c"_c, { 0, 0.27f, 0 }, parent, { 1, 0.35f, 1 }, 10); // heap
	for (int i = 0; i < 14; i++) {
		const float ring = 0.03f + 0.012f * i;
		sphere(0.016f, kernels[i % 3], on_ring(kGoldenAngle * i, ring, 0.31f + 0.025f * (1 - ring / 0.2f)), parent, { 1, 0.7f, 1 }, 4);
	}
	corn_cob(parent, { -0.1f, 0.3f, 0.02f }, { 0, 0.5f, float(Math_PI / 2) - 0.1f }, 0.75f);
	corn_cob(parent, { 0.1f, 0.3f, -0.02f }, { 0, 2.7f, float(Math_PI / 2) - 0.1f }, 0.75f);
}

void AddonModels::hay_bale(Node3D *parent) {
	const Color hay = "e9c35a"_c, straws[] = { "f8dc86"_c, "c99a35"_c, "fbe7a1"_c, "d8ad48"_c };
	box({ 0.56f, 0.32f, 0.42f }, hay, { 0, 0.16f, 0 }, parent);
	for (float x : { -0.22f, -0.11f, 0.0f, 0.11f, 0.22f })
		box({ 0.012f, 0.325f, 0.425f }, dim(hay, 0.88f), { x, 0.16f, 0 }, parent);

	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(4);
	for (int i = 0; i < 18; i++) {
		const float length = rng->randf_range(0.08f, 0.18f), x = rng->randf_range(-0.24f, 0.24f);
		if (i < 11) { // on top
			const float z = rng->randf_range(-0.18f, 0.18f), yaw = rng->randf_range(-0.7f, 0.7f);
			box({ length, 0.01f, 0.012f }, straws[i % 4], { x, 0.325f, z }, parent, { 0, yaw, 0 });
		} else { // on the front
			const float y = rng->randf_range(0.04f, 0.29f), roll = rng->randf_range(-0.5f, 0.5f);
			box({ length, 0.01f, 0.012f }, straws[i % 4], { x, y, 0.212f }, parent, { 0, 0, roll });
		}
	}
	for (float x : { -0.29f, 0.29f }) {
		for (int i = 0; i < 4; i++) {
			const float y = rng->randf_range(0.05f, 0.28f), z = rng->randf_range(-0.18f, 0.18f), yaw = rng->randf_range(-0.6f, 0.6f);
			box({ 0.06f, 0.01f, 0.012f }, "f3d27a"_c, { x, y, z }, parent, { 0, yaw, 0 });
		}
	}
	for (float x : { -0.13f, 0.13f }) { // straps
		box({ 0.02f, 0.012f, 0.43f }, "8a6a3a"_c, { x, 0.326f, 0 }, parent);
		for (float z : { 0.213f, -0.213f })
			box({ 0.02f, 0.33f, 0.012f }, "8a6a3a"_c, { x, 0.16f, z }, parent);
	}
}

void AddonModels::medicine_kit(Node3D *parent) {
	const Color green = "2fbf5b"_c, red = "e53935"_c, brown = "8d4a1e"_c;
	box({ 0.3f, 0.17f, 0.22f }, "fafafa"_c, { -0.08f, 0.085f, 0 }, parent);
	box({ 0.302f, 0.03f, 0.222f }, green, { -0.08f, 0.03f, 0 }, parent);
	ServiceModels::cross_mark(parent, { -0.08f, 0.1f, 0.112f }, 0.09f, green, 0.01f);
	ServiceModels::cross_mark(Models::pivot(parent, { -0.08f, 0.172f, 0 }, { float(-Math_PI / 2), 0, 0 }), {}, 0.1f, green, 0.008f); // on the lid
	box({ 0.12f, 0.004f, 0.03f }, "cfd8dc"_c, { -0.08f, 0.172f, -0.08f }, parent); // handle

	cylinder(0.06f, 0.06f, 0.13f, brown, { 0.16f, 0.065f, -0.06f }, parent, 10); // bottle
	cylinder(0.062f, 0.062f, 0.06f, "ffffff"_c, { 0.16f, 0.07f, -0.06f }, parent, 10); // label
	box({ 0.03f, 0.01f, 0.005f }, red, { 0.16f, 0.07f, 0.002f }, parent);
	box({ 0.01f, 0.03f, 0.005f }, red, { 0.16f, 0.07f, 0.002f }, parent);
	cylinder(0.03f, 0.045f, 0.03f, brown, { 0.16f, 0.145f, -0.06f }, parent, 10); // shoulder
	cylinder(0.035f, 0.035f, 0.04f, "2e7d32"_c, { 0.16f, 0.18f, -0.06f }, parent, 10); // cap

	Node3D *blister = Models::pivot(parent, { 0.02f, 0.078f, 0.128f }, { -0.15f, 0, 0 }); // leans on the box: goods are stacked
	box({ 0.08f, 0.15f, 0.008f }, "cfd8dc"_c, {}, blister);
	for (int column = 0; column < 2; column++)
		for (int row = 0; row < 4; row++)
			sphere(0.014f, (column + row) % 2 ? "fafafa"_c : "ffcc80"_c, { column ? 0.02f : -0.02f, 0.035f * row - 0.052f, 0.006f }, blister, { 1, 1, 0.5f }, 5);
}

void AddonModels::water(Node3D *good) {
	const Color blue = "1e88e5"_c;
	box({ 0.42f, 0.36f, 0.26f }, blue, { 0, 0.18f, 0 }, good);
	box({ 0.44f, 0.03f, 0.28f }, dim(blue, 0.75f), { 0, 0.2f, 0 }, good);
	box({ 0.24f, 0.05f, 0.06f }, dim(blue, 0.65f), { -0.05f, 0.4f, 0 }, good); // handle
	cylinder(0.045f, 0.045f, 0.07f, "eceff1"_c, { 0.15f, 0.39f, 0 }, good, 8); // cap
	box({ 0.3f, 0.12f, 0.005f }, "bbdefb"_c, { 0, 0.18f, 0.132f }, good); // label
}

void AddonModels::honey(Node3D *good) {
	Models::crate(good, "b9864f"_c, 0.12f);
	for (int i = 0; i < 6; i++) // packing
		sphere(0.07f, "e3c27a"_c, { 0.2f * std::cos(1.05f * i), 0.1f, 0.16f * std::sin(1.05f * i) }, good, { 1.4f, 0.5f, 1 }, 5);
	for (float x : { -0.14f, 0.14f })
		for (float z : { -0.115f, 0.115f })
			AddonModels::honey_jar(good, { x, 0.05f, z }, 0.092f, 0.19f);

	const Vector3 lean(float(Math_PI / 2) - 0.4f, 0, 0);
	cylinder(0.06f, 0.06f, 0.03f, "f2b21c"_c, { 0, 0.27f, 0 }, good, 6)->set_rotation(lean); // a piece of comb
	for (const Vector3 &cell : { Vector3(-0.02f, 0.27f, 0.004f), Vector3(0, 0.282f, 0.004f), Vector3(0.02f, 0.27f, 0.004f) })
		cylinder(0.016f, 0.016f, 0.034f, "d48a10"_c, cell, good, 6)->set_rotation(lean);
}

static void fruit_crate(Node3D *good, const String &kind) {
	Models::post_crate(good, "c89b62"_c, 0.16f);
	for (int i = 0; i < 6; i++)
		AddonModels::fruit_by_kind(kind, good, { 0.17f * (i % 3 - 1), 0.13f, i < 3 ? -0.1f : 0.1f }, 0.088f, i, false, 8);
	AddonModels::fruit_by_kind(kind, good, { -0.085f, 0.21f, 0.01f }, 0.08536f, 1, true, 8);
	AddonModels::fruit_by_kind(kind, good, { 0.085f, 0.21f, 0.01f }, 0.08536f, 2, false, 8);
}
void AddonModels::apples(Node3D *good) { fruit_crate(good, "apple"); }
void AddonModels::oranges(Node3D *good) { fruit_crate(good, "orange"); }

static void juice_bottle(Node3D *good, float x, float z, bool orange) {
	const Color juice = orange ? "f7901e"_c : "e6ad2a"_c, glass = "dff1ee"_c;
	cylinder(0.082f, 0.085f, 0.22f, juice, { x, 0.14f, z }, good, 10);
	cylinder(0.086f, 0.086f, 0.08f, "fffaf0"_c, { x, 0.15f, z }, good, 10); // label
	sphere(orange ? 0.03f : 0.028f, orange ? "f5870f"_c : "c8261e"_c, { x, 0.15f, z + 0.083f }, good, { 1, 1, 0.5f }, 6);
	box({ 0.02f, 0.008f, 0.012f }, "4c9135"_c, { x + 0.012f, 0.18f, z + 0.09f }, good); // the fruit's leaf
	cylinder(0.034f, 0.08f, 0.06f, glass, { x, 0.28f, z }, good, 10); // shoulder
	cylinder(0.032f, 0.034f, 0.05f, glass, { x, 0.33f, z }, good, 8); // neck
	cylinder(0.038f, 0.038f, 0.035f, orange ? "2e7d32"_c : "c62828"_c, { x, 0.37f, z }, good, 8); // cap
	box({ 0.02f, 0.18f, 0.008f }, juice.lightened(0.35f), { x - 0.04f, 0.15f, z + 0.074f }, good); // shine
}

static void juice_crate(Node3D *good, const Color &color, bool corners_orange, bool others_orange) {
	Models::post_crate(good, color, 0.14f);
	for (float x : { -0.14f, 0.14f })
		for (float z : { -0.115f, 0.115f })
			juice_bottle(good, x, z, x * z > 0 ? corners_orange : others_orange);
}
void AddonModels::apple_juice(Node3D *good) { juice_crate(good, "b8453a"_c, false, false); }
void AddonModels::orange_juice(Node3D *good) { juice_crate(good, "7fa65a"_c, true, true); }
void AddonModels::mixed_juice(Node3D *good) { juice_crate(good, "7fa65a"_c, true, false); }

void AddonModels::wool(Node3D *good) {
	AddonModels::fleece(good, { 0, 0.17f, 0 }, { 0.27f, 0.16f, 0.21f }, 22, 5);
	AddonModels::twine_bands(good, { 0, 0.17f, 0 }, { 0.175f, 0.255f }, { -0.12f, 0.12f });
}

void AddonModels::blanket(Node3D *good) {
	const Color twine = "a07a46"_c;
	AddonModels::folded_blanket(good, { -0.012f, 0.004f, 0 }, -0.06f, 0.5f, 0.086f, 0.4f, "c0392b"_c, "f4e1c1"_c);
	AddonModels::folded_blanket(good, { 0, 0.092f, 0 }, 0, 0.5f, 0.086f, 0.4f, "2a8a95"_c, "f2d16b"_c);
	AddonModels::folded_blanket(good, { 0.012f, 0.18f, 0 }, 0.06f, 0.5f, 0.086f, 0.4f, "e8a33d"_c, "7a3f9e"_c);
	for (float x : { -0.13f, 0.13f }) {
		box({ 0.016f, 0.01f, 0.42f }, twine, { x, 0.272f, 0 }, good);
		for (float z : { 0.207f, -0.207f })
			box({ 0.016f, 0.27f, 0.01f }, twine, { x, 0.135f, z }, good);
	}
	for (float side : { -1.0f, 1.0f }) // a bow
		sphere(0.03f, twine, { 0.13f + 0.03f * side, 0.283f, 0 }, good, { 1.2f, 0.35f, 0.8f }, 6)->set_rotation({ 0, 0.4f * side, 0 });
	ball(0.014f, dim(twine, 0.8f), { 0.13f, 0.285f, 0 }, good, 5);
}

void AddonModels::breakfast(Node3D *good) {
	const Color wood = "b5835a"_c;
	box({ 0.58f, 0.022f, 0.46f }, wood, { 0, 0.011f, 0 }, good);
	for (float z : { 0.235f, -0.235f })
		box({ 0.6f, 0.05f, 0.025f }, dim(wood, 0.85f), { 0, 0.03f, z }, good);
	for (float x : { 0.29f, -0.29f })
		box({ 0.025f, 0.05f, 0.46f }, dim(wood, 0.85f), { x, 0.03f, 0 }, good);

	cylinder(0.16f, 0.13f, 0.022f, "fafafa"_c, { -0.08f, 0.033f, 0 }, good, 14); // plate
	cylinder(0.12f, 0.12f, 0.004f, "e8eef0"_c, { -0.08f, 0.045f, 0 }, good, 14);
	AddonModels::fried_egg(good, { -0.12f, 0.05f, 0.05f }, 1, 0.3f);
	AddonModels::fried_egg(good, { -0.02f, 0.05f, 0.04f }, 0.95f, 1.7f);
	AddonModels::toast(good, { -0.1f, 0.066f, -0.075f }, { 0.15f, 0.4f, 0.05f }, 1);
	AddonModels::toast(good, { -0.03f, 0.075f, -0.06f }, { 0.2f, -0.3f, -0.08f }, 1);
	sphere(0.012f, "e53935"_c, { -0.17f, 0.058f, -0.02f }, good, { 1, 0.6f, 1 }, 5); // tomato
	sphere(0.014f, "66bb6a"_c, { -0.18f, 0.056f, 0.02f }, good, { 1.4f, 0.4f, 1 }, 5); // herbs
	for (float x : { 0.1f, 0.13f })
		box({ 0.016f, 0.006f, 0.17f }, "cfd8dc"_c, { x, 0.025f, 0.06f }, good); // knife and fork

	sphere(0.055f, "f4c24a"_c, { 0.18f, 0.072f, -0.12f }, good, { 1, 0.9f, 1 }, 10); // honey pot
	cylinder(0.055f, 0.055f, 0.012f, "c17a12"_c, { 0.18f, 0.072f, -0.12f }, good, 10);
	cylinder(0.04f, 0.045f, 0.02f, "f4c24a"_c, { 0.18f, 0.122f, -0.12f }, good, 10);
	ball(0.012f, "c17a12"_c, { 0.18f, 0.137f, -0.12f }, good, 5);
	beam(good, { 0.18f, 0.082f, -0.12f }, { 0.23f, 0.182f, -0.09f }, 0.006f, "a0743e"_c, 4); // dipper

	cylinder(0.048f, 0.042f, 0.15f, "e3f2f4"_c, { 0.18f, 0.097f, 0.08f }, good, 10); // a glass of juice
	cylinder(0.046f, 0.04f, 0.12f, "ff9a1f"_c, { 0.18f, 0.084f, 0.08f }, good, 10);
	cylinder(0.049f, 0.049f, 0.012f, "f3fbfc"_c, { 0.18f, 0.168f, 0.08f }, good, 10);
	beam(good, { 0.18f, 0.102f, 0.08f }, { 0.21f, 0.222f, 0.07f }, 0.007f, "e53935"_c, 4); // straw
	cylinder(0.032f, 0.032f, 0.008f, "ffb74d"_c, { 0.22f, 0.172f, 0.08f }, good, 8)->set_rotation({ 0, 0, float(Math_PI / 2) }); // orange slice
}

} // namespace godot
