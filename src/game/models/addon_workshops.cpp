// The workshops for juice, blankets, breakfast and coffee: a machine left of the door, goods on the right, an emblem above.

#include "game/models/coffee_models.h"
#include "game/models/parts.h"

namespace godot {

using namespace parts;

// --- Juice ---

void AddonModels::juice_press(Node3D *parent, const Vector3 &position) {
	const auto at = [&](float x, float y, float z) { return position + Vector3(x, y, z); };
	const Color wood = "9a6a3e"_c, dark = "5d4037"_c, steel = "8a8f93"_c, juice = "ff9a1f"_c;
	for (float x : { -0.25f, 0.25f })
		for (float z : { -0.18f, 0.18f })
			box({ 0.06f, 0.3f, 0.06f }, dark, at(x, 0.15f, z), parent); // legs
	box({ 0.62f, 0.07f, 0.48f }, wood, at(0, 0.32f, 0), parent);
	box({ 0.08f, 0.04f, 0.16f }, dim(wood, 0.9f), at(0, 0.31f, 0.3f), parent); // spout
	for (int k = 0; k < 12; k++) {
		const float a = float(k * Math_TAU / 12);
		box({ 0.05f, 0.32f, 0.02f }, wood.lightened(0.12f), position + on_ring(a, 0.17f, 0.52f), parent, { 0, kRightAngle - a, 0 }); // staves
	}
	for (float y : { 0.42f, 0.62f })
		torus(0.17f, 0.19f, "546e7a"_c, at(0, y, 0), parent, 12, 4); // hoops
	cylinder(0.16f, 0.16f, 0.04f, "d6a24a"_c, at(0, 0.66f, 0), parent, 10); // follower plate
	for (float x : { -0.27f, 0.27f })
		box({ 0.07f, 0.95f, 0.07f }, dark, at(x, 0.75f, 0), parent); // uprights
	box({ 0.64f, 0.1f, 0.1f }, dark, at(0, 1.2f, 0), parent);
	cylinder(0.17f, 0.17f, 0.06f, wood, at(0, 0.72f, 0), parent, 10); // pressing block
	for (int k = 0; k < 6; k++)
		cylinder(0.04f, 0.04f, 0.03f, k % 2 ? steel : "6d7276"_c, at(0, 0.78f + 0.06f * k, 0), parent, 8); // screw
	cylinder(0.03f, 0.03f, 0.2f, steel, at(0, 1.32f, 0), parent, 6);
	roller(0.022f, 0.55f, steel, at(0, 1.4f, 0), parent, 6); // handle
	cylinder(0.11f, 0.09f, 0.2f, "8d6e4a"_c, at(0, 0.1f, 0.36f), parent, 10); // jug
	cylinder(0.1f, 0.1f, 0.01f, juice, at(0, 0.2f, 0.36f), parent, 10);
	cylinder(0.012f, 0.012f, 0.1f, juice, at(0, 0.25f, 0.36f), parent, 5); // stream
}

void AddonModels::juice_workshop(Node3D *parent, const Color &trim) {
	const Vector3 right = Buildings::right_spot();
	Buildings::striped_awning(parent, trim, 1.2f);
	AddonModels::juice_press(scaled_pivot(parent, Buildings::left_spot() + Vector3(-0.05f, 0, 0), { 0, 0.2f, 0 }, 0.8f), {});
	AddonModels::place_good(parent, right + Vector3(-0.12f, 0, 0.05f), 0.15f, "apple", 0.75f);
	AddonModels::place_good(parent, right + Vector3(-0.1f, 0.24f, 0.03f), -0.1f, "orange", 0.75f);
	AddonModels::place_good(parent, right + Vector3(0.38f, 0, -0.1f), 1.45f, "orange", 0.7f);

	Node3D *emblem = Buildings::emblem_anchor(parent);
	AddonModels::orange_fruit(emblem, { 0, 0.45f, 0 }, 0.4f, "f5870f"_c, false, 14);
	for (float yaw : { 0.3f, 2.1f })
		Models::leaf(emblem, { 0, 0.83f, 0 }, yaw, -0.5f, 0.32f, 0.14f, "3d8b33"_c);
	cylinder(0.15f, 0.12f, 0.5f, "e3f2f4"_c, { 0.5f, 0.25f, 0.1f }, emblem, 12); // glass
	cylinder(0.15f, 0.125f, 0.4f, "ff9a1f"_c, { 0.5f, 0.21f, 0.1f }, emblem, 12); // the juice goes round it: glass is opaque
	beam(emblem, { 0.5f, 0.3f, 0.1f }, { 0.6f, 0.72f, 0.06f }, 0.022f, "e53935"_c, 6); // straw
	cylinder(0.11f, 0.11f, 0.03f, "ffb74d"_c, { 0.37f, 0.48f, 0.16f }, emblem, 12)->set_rotation({ kRightAngle, 0, 0.3f }); // slice
}

// --- Blankets ---

void AddonModels::spinning_wheel(Node3D *parent, const Vector3 &position) {
	const Color wood = "a0703f"_c, band = "f5f1e8"_c;
	const Vector3 hub(0.12f, 0.66f, 0);
	Node3D *wheel = pivot(parent, position, 0.25f);
	box({ 0.62f, 0.05f, 0.18f }, wood, { 0, 0.3f, 0 }, wheel, { 0, 0, -0.12f }); // bench
	for (const Vector3 &leg : { Vector3(-0.26f, 0.15f, 0.07f), Vector3(-0.26f, 0.15f, -0.07f), Vector3(0.26f, 0.12f, 0) })
		cylinder(0.02f, 0.025f, 0.3f, dim(wood, 0.8f), leg, wheel, 5);
	for (float z : { -0.06f, 0.06f })
		box({ 0.04f, 0.42f, 0.04f }, dim(wood, 0.85f), { 0.12f, 0.47f, z }, wheel); // posts
	torus(0.24f, 0.28f, wood.lightened(0.1f), hub, wheel, 18, 5)->set_rotation({ kRightAngle, 0, 0 });
	for (int k = 0; k < 8; k++)
		box({ 0.018f, 0.48f, 0.018f }, dim(wood, 0.9f), hub, wheel, { 0, 0, k * kRightAngle / 4 }); // spokes
	ball(0.04f, dim(wood, 0.7f), hub, wheel, 6);
	box({ 0.04f, 0.2f, 0.04f }, dim(wood, 0.85f), { -0.24f, 0.4f, 0 }, wheel); // spindle post
	roller(0.045f, 0.14f, "b05cc8"_c, { -0.24f, 0.52f, 0 }, wheel, 8); // bobbin
	beam(wheel, { 0.12f, 0.93f, 0 }, { -0.24f, 0.56f, 0 }, 0.005f, band, 3);
	beam(wheel, { 0.12f, 0.39f, 0 }, { -0.24f, 0.48f, 0 }, 0.005f, band, 3);
	box({ 0.18f, 0.025f, 0.24f }, wood, { 0, 0.05f, 0.12f }, wheel, { 0.2f, 0, 0 }); // treadle
	cylinder(0.015f, 0.015f, 0.7f, dim(wood, 0.8f), { -0.3f, 0.65f, -0.05f }, wheel, 5); // distaff
	fleece(wheel, { -0.3f, 0.98f, -0.05f }, { 0.09f, 0.14f, 0.09f }, 6, 1);
}

static void hang_blanket(Node3D *parent, float x, const Color &main, const Color &trim) {
	box({ 0.4f, 0.5f, 0.025f }, main, { x, 1.27f, 1.34f }, parent);
	for (float y : { 1.18f, 1.36f })
		box({ 0.4f, 0.035f, 0.03f }, trim, { x, y, 1.34f }, parent);
	for (float side : { -0.09f, 0.09f })
		box({ 0.035f, 0.5f, 0.03f }, trim, { x + side, 1.27f, 1.34f }, parent);
	for (int k = 0; k < 5; k++)
		box({ 0.015f, 0.05f, 0.015f }, trim, { x - 0.17f + 0.085f * k, 0.995f, 1.34f }, parent); // tassels
	for (float side : { -0.13f, 0.13f })
		box({ 0.02f, 0.06f, 0.03f }, "a1825a"_c, { x + side, 1.52f, 1.345f }, parent); // pegs
}

void AddonModels::blanket_workshop(Node3D *parent, const Color &) {
	const Vector3 right = Buildings::right_spot();
	AddonModels::spinning_wheel(parent, Buildings::left_spot() + Vector3(-0.05f, 0, 0.05f));
	AddonModels::wool(AddonModels::pivot(parent, right + Vector3(-0.15f, 0, 0), 0));
	AddonModels::wool(AddonModels::pivot(parent, right + Vector3(0.17f, 0, 0), 0.2f));
	AddonModels::wool(AddonModels::pivot(parent, right + Vector3(-0.15f, 0.33f, 0), 0.4f));
	for (float x : { -1.58f, 1.58f })
		box({ 0.05f, 0.05f, 0.16f }, "4e342e"_c, { x, 1.52f, 1.27f }, parent); // brackets
	beam(parent, { -1.58f, 1.52f, 1.34f }, { 1.58f, 1.52f, 1.34f }, 0.008f, "f5f1e8"_c, 3); // clothes line
	hang_blanket(parent, -1.18f, "c0392b"_c, "f4e1c1"_c);
	hang_blanket(parent, -0.7f, "2a8a95"_c, "f2d16b"_c);
	hang_blanket(parent, 0.7f, "e8a33d"_c, "7a3f9e"_c);
	hang_blanket(parent, 1.18f, "7a3f9e"_c, "f4e1c1"_c);

	const Color yarn = "b05cc8"_c;
	Node3D *emblem = Buildings::emblem_anchor(parent);
	ball(0.38f, yarn, { 0, 0.4f, 0 }, emblem, 14);
	for (int k = 0; k < 5; k++)
		torus(0.37f, 0.4f, k % 2 ? yarn.lightened(0.12f) : dim(yarn, 0.9f), { 0, 0.4f, 0 }, emblem, 18, 4)->set_rotation({ 0.5f + 0.6f * k, 0.9f * k, 0.3f * k });
	for (float s : { -1.0f, 1.0f })
		beam(emblem, { -0.3f * s, 0.5f, 0.1f }, { 0.45f * s, 1, -0.1f }, 0.02f, "d7b37a"_c, 5)->set_name("Needle");
	for (float x : { -0.47f, 0.47f })
		ball(0.045f, "f2c14e"_c, { x, 1.03f, -0.11f }, emblem, 6);
}

// --- Breakfast ---

static void add_slate(Node3D *leaf) {
	box({ 0.4f, 0.6f, 0.02f }, "2e3b33"_c, { 0, 0.39f, 0.025f }, leaf);
	box({ 0.3f, 0.022f, 0.01f }, "ffd54f"_c, { -0.02f, 0.6f, 0.038f }, leaf); // heading
	const struct { float width, y; } lines[] = { { 0.22f, 0.52f }, { 0.26f, 0.46f }, { 0.18f, 0.4f }, { 0.24f, 0.3f }, { 0.2f, 0.24f } };
	for (const auto &line : lines)
		box({ line.width, 0.022f, 0.01f }, "fafafa"_c, { -0.02f, line.y, 0.038f }, leaf);
	sphere(0.035f, "ff7043"_c, { 0.13f, 0.2f, 0.04f }, leaf, { 1, 1, 0.4f }, 6);
}

void AddonModels::menu_board(Node3D *parent, const Vector3 &position) {
	const Color wood = "8d6e4a"_c;
	Node3D *board = pivot(parent, position, 0.15f);
	for (float s : { -1.0f, 1.0f }) {
		Node3D *leaf = Models::pivot(board, { 0, 0, 0.22f * s }, { -0.3f * s, 0, 0 });
		box({ 0.48f, 0.74f, 0.04f }, wood, { 0, 0.37f, 0 }, leaf);
		if (s > 0)
			add_slate(leaf);
	}
	box({ 0.5f, 0.05f, 0.06f }, dim(wood, 0.8f), { 0, 0.72f, 0 }, board); // top bar
}

static void add_neon_sign(Node3D *emblem) {
	const Color pink = "ff5fa2"_c, blue = "7fe3ff"_c, china = "fafafa"_c;
	Node3D *sign = Models::pivot(emblem, { 0.1f, 0.3f, 0.1f }, { -0.2617994f, 0, 0 });
	for (float x : { -0.4f, 0.4f })
		box({ 0.06f, 0.4f, 0.06f }, "37474f"_c, { x, -0.15f, -0.04f }, sign); // legs
	box({ 1.2f, 0.56f, 0.07f }, "1f3350"_c, { 0, 0.2f, 0 }, sign);
	for (float y : { -0.05f, 0.45f })
		box({ 1.16f, 0.035f, 0.03f }, pink, { 0, y, 0.045f }, sign);
	for (float x : { -0.56f, 0.56f })
		box({ 0.035f, 0.5f, 0.03f }, pink, { x, 0.2f, 0.045f }, sign);
	lying_cylinder(0.17f, 0.03f, "fffdf5"_c, { -0.3f, 0.2f, 0.05f }, sign, 12)->set_scale({ 1.1f, 1, 0.9f }); // plate
	lying_cylinder(0.075f, 0.04f, "ffb300"_c, { -0.28f, 0.19f, 0.06f }, sign, 10); // yolk
	cylinder(0.12f, 0.1f, 0.2f, blue, { 0.22f, 0.17f, 0.06f }, sign, 10)->set_scale({ 1, 1, 0.2f }); // neon cup
	torus(0.04f, 0.065f, blue, { 0.36f, 0.19f, 0.06f }, sign, 10, 4)->set_rotation({ kRightAngle, 0, 0 });
	for (int k = -1; k <= 1; k++)
		box({ 0.025f, 0.09f, 0.02f }, "fff59d"_c, { 0.22f + 0.06f * k, 0.38f, 0.05f }, sign, { 0, 0, 0.3f * k }); // its steam
	cylinder(0.24f, 0.2f, 0.04f, china, { -0.15f, 0.5f, 0 }, sign, 14); // the cup on top
	cylinder(0.17f, 0.12f, 0.24f, china, { -0.15f, 0.64f, 0 }, sign, 14);
	cylinder(0.172f, 0.172f, 0.05f, "e53935"_c, { -0.15f, 0.68f, 0 }, sign, 14);
	cylinder(0.15f, 0.15f, 0.01f, "5d3a1a"_c, { -0.15f, 0.76f, 0 }, sign, 14); // coffee
	torus(0.05f, 0.08f, china, { 0.04f, 0.64f, 0 }, sign, 10, 5)->set_rotation({ kRightAngle, 0, 0 });
	for (const Vector3 &puff : { Vector3(-0.19f, 0.86f, 0), Vector3(-0.11f, 0.94f, 0) })
		sphere(0.05f, "eef2f4"_c, puff, sign, { 0.6f, 1.4f, 0.6f }, 6);
}

void AddonModels::breakfast_workshop(Node3D *parent, const Color &trim) {
	const Vector3 right = Buildings::right_spot();
	const Color toppings[] = { "ffffff"_c, "ffd54f"_c, "f48fb1"_c };
	Buildings::striped_awning(parent, trim, 1.2f);
	box({ 3.24f, 0.08f, 0.04f }, "cfd8dc"_c, { 0, 0.36f, 1.225f }, parent); // rail
	for (int i = 0; i < 4; i++)
		for (int j = 0; j < 4; j++)
			box({ 0.24f, 0.012f, 0.22f }, (i + j) % 2 ? "f5f5f5"_c : "263238"_c, { -0.36f + 0.24f * i, 0.006f, 1.56f + 0.22f * j }, parent);
	AddonModels::menu_board(parent, Buildings::left_spot() + Vector3(-0.05f, 0, 0));
	box({ 0.62f, 0.3f, 0.28f }, "e53935"_c, right + Vector3(0, 0.15f, 0), parent); // counter
	box({ 0.58f, 0.04f, 0.24f }, "5d4037"_c, right + Vector3(0, 0.3f, 0), parent);
	for (int k = 0; k < 5; k++) {
		ball(0.08f, "43a047"_c, right + Vector3(-0.22f + 0.11f * k, 0.36f, 0), parent, 6);
		ball(0.045f, toppings[k % 3], right + Vector3(-0.22f + 0.11f * k, 0.42f, 0.04f), parent, 6);
	}
	add_neon_sign(Buildings::emblem_anchor(parent));
}

// --- Coffee ---

static void add_roaster(Node3D *parent) {
	const auto at = [](float x, float y, float z) { return Buildings::left_spot() + Vector3(x - 0.05f, y, z); };
	for (float x : { -0.24f, 0.24f })
		box({ 0.05f, 0.5f, 0.05f }, "37474f"_c, at(x, 0.25f, 0), parent); // legs
	box({ 0.44f, 0.06f, 0.3f }, "263238"_c, at(0, 0.12f, 0), parent);
	box({ 0.3f, 0.04f, 0.2f }, "ff6f00"_c, at(0, 0.16f, 0), parent); // burner
	roller(0.17f, 0.42f, "5d4037"_c, at(0, 0.52f, 0), parent, 12); // drum
	for (float x : { -0.15f, 0.0f, 0.15f })
		roller(0.175f, 0.025f, "8d8a85"_c, at(x, 0.52f, 0), parent, 12);
	beam(parent, at(0.21f, 0.52f, 0), at(0.32f, 0.52f, 0), 0.015f, "90a4ae"_c, 4); // crank
	beam(parent, at(0.32f, 0.52f, 0), at(0.32f, 0.66f, 0.06f), 0.015f, "90a4ae"_c, 4);
	cylinder(0.035f, 0.035f, 0.08f, "4e342e"_c, at(0.32f, 0.7f, 0.06f), parent, 6);
	cylinder(0.03f, 0.04f, 0.5f, "455a64"_c, at(-0.1f, 0.92f, -0.05f), parent, 6); // chimney
}

static void add_cup_emblem(Node3D *emblem) {
	const Color china = "fafafa"_c, roast = CoffeeModels::bean_color();
	cylinder(0.3f, 0.26f, 0.05f, china, { 0, 0.05f, 0 }, emblem, 16); // saucer
	cylinder(0.24f, 0.17f, 0.34f, china, { 0, 0.25f, 0 }, emblem, 16);
	cylinder(0.245f, 0.245f, 0.06f, "6d4c41"_c, { 0, 0.33f, 0 }, emblem, 16); // band
	cylinder(0.22f, 0.22f, 0.01f, "3b2414"_c, { 0, 0.42f, 0 }, emblem, 16); // coffee
	torus(0.07f, 0.11f, china, { 0.27f, 0.25f, 0 }, emblem, 10, 5)->set_rotation({ kRightAngle, 0, 0 });
	for (int k = 0; k < 3; k++)
		sphere(0.06f - 0.008f * k, "eef2f4"_c, { -0.06f + 0.06f * k, 0.52f + 0.12f * k, 0 }, emblem, { 0.7f, 1.5f, 0.7f }, 6); // steam
	for (float s : { -1.0f, 1.0f }) {
		Node3D *bean = AddonModels::pivot(emblem, { 0.38f * s, 0.03f, 0.18f }, 0.5f * s);
		sphere(0.072f, roast, {}, bean, { 1, 0.55f, 0.72f }, 6);
		box({ 0.12f, 0.006f, 0.006f }, dim(roast, 0.55f), { 0, 0.0384f, 0 }, bean); // crease
	}
}

void CoffeeModels::roastery(Node3D *parent, const Color &trim) {
	const Vector3 right = Buildings::right_spot();
	Buildings::striped_awning(parent, trim, 1.2f);
	add_roaster(parent);
	bean_sack(scaled_pivot(parent, right + Vector3(-0.15f, 0, -0.05f), {}, 0.75f));
	bean_sack(scaled_pivot(parent, right + Vector3(0.17f, 0, -0.05f), { 0, 0.3f, 0 }, 0.75f));
	bean_sack(scaled_pivot(parent, right + Vector3(-0.15f, 0.26f, -0.05f), { 0, 0.6f, 0 }, 0.75f));
	add_cup_emblem(Buildings::emblem_anchor(parent));
}

} // namespace godot
