// What tells one workshop from another: the things in front of its door, and the emblem on its ridge.

#include "game/models/coffee_models.h"
#include "game/models/parts.h"
#include "support/lasting.h"

namespace godot {

using namespace parts;

namespace {

struct Workshop {
	Node3D *root;
	const String &product;
	Color trim;

	Node3D *new_emblem() const { return Buildings::emblem_anchor(root); }
	void add_awning() const { Buildings::striped_awning(root, trim, 1.2f); }
	void raise_sign() const { root->get_node<Node3D>("Sign")->set_position({ 0, 2.12f, 1 }); } // somebody working there would hide it
	void add_table() const { Buildings::small_table(root, Buildings::right_spot(), "a1662f"_c); }
};

Vector3 left(float x, float y, float z) {
	return Buildings::left_spot() + Vector3(x, y, z);
}

Vector3 right(float x, float y, float z) {
	return Buildings::right_spot() + Vector3(x, y, z);
}

constexpr float kOnTable[] = { -0.18f, 0, 0.18f }; // x of the three things that a small table shows

void bakery(const Workshop &shop) {
	Node3D *root = shop.root;
	const Color brick = "b5653e"_c;
	box({ 0.62f, 0.32f, 0.5f }, "8f8a82"_c, left(0, 0.16f, 0), root); // oven
	sphere(0.3f, brick, left(0, 0.32f, 0), root, { 1, 0.9f, 0.85f }, 12);
	for (int k = 0; k < 3; k++)
		box({ 0.5f - 0.1f * k, 0.025f, 0.03f }, brick.lightened(0.25f), left(0, 0.4f + 0.08f * k, 0.24f - 0.04f * k), root); // arches
	box({ 0.24f, 0.2f, 0.08f }, "3e2723"_c, left(0, 0.44f, 0.24f), root); // mouth
	box({ 0.18f, 0.08f, 0.08f }, "ff8f00"_c, left(0, 0.39f, 0.27f), root); // fire
	cylinder(0.05f, 0.05f, 0.36f, "5d5d5d"_c, left(0.12f, 0.72f, -0.08f), root, 8); // flue
	shop.add_table();
	for (float x : kOnTable)
		Models::capsule(0.07f, 0.28f, "c47a3a"_c, right(x, 0.58f, -0.06f), root)->set_rotation({ kRightAngle, 0, 0 }); // loaves
	for (float x : kOnTable)
		box({ 0.02f, 0.02f, 0.16f }, "f2d1a0"_c, right(x, 0.65f, -0.06f), root); // their scores
	Models::capsule(0.04f, 0.5f, "d9a066"_c, right(0, 0.56f, 0.13f), root)->set_rotation({ 0, 0, kRightAngle }); // rolling pin
	torus(0.1f, 0.2f, "b86b2e"_c, { 0, 1.33f, 1.5f }, root, 10, 6)->set_rotation({ kRightAngle, 0, 0 }); // bread ring
}

void windmill(const Workshop &shop) {
	Node3D *root = shop.root;
	const auto tower = [](float y) { return Vector3(-0.6f, y, -0.55f); };
	cylinder(0.62f, 0.95f, 4.4f, "f3ede1"_c, tower(2.2f), root, 12);
	for (int k = 0; k < 3; k++)
		cylinder(0.92f - 0.08f * k, 0.93f - 0.08f * k, 0.08f, "b9b2a6"_c, tower(0.4f + 1.15f * k), root, 12); // bands
	box({ 0.22f, 0.32f, 0.05f }, "4e342e"_c, { -0.6f, 2.6f, 0.202f }, root); // windows
	box({ 0.22f, 0.32f, 0.05f }, "4e342e"_c, { -0.6f, 3.7f, 0.114f }, root);
	box({ 0.28f, 0.05f, 0.08f }, "8d6e63"_c, { -0.6f, 2.42f, 0.222f }, root); // sills
	box({ 0.28f, 0.05f, 0.08f }, "8d6e63"_c, { -0.6f, 3.52f, 0.134f }, root);
	cylinder(1, 1, 0.08f, "8d6e63"_c, tower(3.3f), root, 14); // gallery
	for (int k = 0; k < 10; k++)
		box({ 0.04f, 0.3f, 0.04f }, "6d4c41"_c, tower(3.48f) + on_ring(float(Math_TAU * k / 10), 0.95f, 0), root);
	cylinder(0.66f, 0.66f, 0.12f, "5d4037"_c, tower(4.45f), root, 12); // cap
	cylinder(0, 0.72f, 0.75f, "6d4c41"_c, tower(4.88f), root, 12);
	ball(0.07f, "ffd54f"_c, tower(5.3f), root, 6); // finial
	lying_cylinder(0.08f, 0.5f, "4e342e"_c, { -0.6f, 4.5f, 0.25f }, root, 6); // the axle, on whose end Buildings::anim turns
	for (const Vector3 &place : { right(-0.15f, 0.14f, 0), right(0.15f, 0.14f, 0), right(-0.15f, 0.38f, 0) }) {
		MeshInstance3D *sack = Models::capsule(0.14f, 0.42f, "f5f0e6"_c, place, root);
		sack->set_rotation({ kRightAngle, 0, 0 });
		sack->set_scale({ 1, 1, 0.8f });
		box({ 0.16f, 0.05f, 0.1f }, "8d6e63"_c, place + Vector3(0, 0.12f, -0.1f), root); // tie
	}
}

void oil_press(const Workshop &shop) {
	Node3D *root = shop.root;
	const Color iron = "5d5d5d"_c, yellow = "fbc02d"_c, pipe = "8d8d8d"_c;
	for (float x : { -0.14f, 0.14f }) {
		cylinder(0.14f, 0.14f, 0.46f, "8d5a35"_c, left(x, 0.23f, 0), root, 10); // barrel
		for (float y : { 0.09f, 0.37f })
			cylinder(0.15f, 0.15f, 0.03f, iron, left(x, y, 0), root, 10);
	}
	const auto tank = [](float y) { return Vector3(-2.15f, y, -1.45f); };
	for (float x : { -0.28f, 0.28f })
		for (float z : { -0.28f, 0.28f })
			cylinder(0.04f, 0.05f, 0.32f, iron, tank(0.16f) + Vector3(x, 0, z), root, 6); // legs
	cylinder(0.46f, 0.46f, 0.08f, "6d6d6d"_c, tank(0.34f), root, 12);
	cylinder(0.42f, 0.42f, 2, yellow, tank(1.38f), root, 14);
	cylinder(0, 0.44f, 0.32f, dim(yellow, 0.88f), tank(2.54f), root, 14);
	for (float y : { 0.75f, 1.4f, 2.05f })
		cylinder(0.43f, 0.43f, 0.06f, dim(yellow, 0.7f), tank(y), root, 14); // bands
	for (float x : { -2.24f, -2.06f })
		box({ 0.025f, 2.1f, 0.025f }, "78909c"_c, { x, 1.4f, -1 }, root); // ladder
	for (int k = 0; k < 9; k++)
		box({ 0.18f, 0.02f, 0.02f }, "90a4ae"_c, { -2.15f, 0.5f + 0.22f * k, -1 }, root);
	roller(0.05f, 0.6f, pipe, { -1.53f, 0.55f, -1.25f }, root, 8);
	cylinder(0.05f, 0.05f, 0.5f, pipe, { -1.25f, 0.78f, -1.25f }, root, 8); // riser
	ball(0.07f, dim(pipe, 0.8f), { -1.25f, 0.55f, -1.25f }, root, 6); // elbow
	Buildings::oil_jar(shop.new_emblem(), "f9a825"_c);
}

void mayo_kitchen(const Workshop &shop) {
	const Color lid = "1e88e5"_c;
	shop.add_table();
	for (float x : kOnTable) {
		cylinder(0.07f, 0.07f, 0.18f, "fff9c4"_c, right(x, 0.6f, 0), shop.root, 8);
		cylinder(0.07f, 0.07f, 0.04f, lid, right(x, 0.71f, 0), shop.root, 8);
	}
	Node3D *emblem = shop.new_emblem();
	cylinder(0.32f, 0.32f, 0.6f, "fff59d"_c, { 0, 0.3f, 0 }, emblem, 12);
	cylinder(0.33f, 0.33f, 0.14f, lid, { 0, 0.66f, 0 }, emblem, 12);
	cylinder(0.33f, 0.33f, 0.22f, "ffffff"_c, { 0, 0.3f, 0.02f }, emblem, 12); // label
}

void cookie_shop(const Workshop &shop) {
	const Color dough = "c58b52"_c;
	Node3D *emblem = shop.new_emblem();
	lying_cylinder(0.46f, 0.14f, dough, { 0, 0.46f, 0 }, emblem, 16);
	for (int k = 0; k < 6; k++)
		sphere(0.06f, "4e342e"_c, { 0.27f * std::cos(1.1f * k), 0.46f + 0.27f * std::sin(1.1f * k), 0.07f }, emblem, { 1, 1, 0.6f }, 6); // chips
	shop.add_table();
	for (float x : kOnTable)
		cylinder(0.08f, 0.08f, 0.04f, dough, right(x, 0.55f, 0), shop.root, 10);
}

void donut_shop(const Workshop &shop) {
	const Color sprinkles[] = { "fff176"_c, "4fc3f7"_c, "ffffff"_c };
	Node3D *emblem = shop.new_emblem();
	torus(0.17f, 0.48f, "e0a35a"_c, { 0, 0.5f, 0 }, emblem, 16, 8)->set_rotation({ kRightAngle, 0, 0 });
	MeshInstance3D *icing = torus(0.17f, 0.48f, "f06292"_c, { 0, 0.5f, 0.06f }, emblem, 16, 8);
	icing->set_rotation({ kRightAngle, 0, 0 });
	icing->set_scale({ 0.98f, 0.7f, 0.98f });
	for (int k = 0; k < 8; k++) {
		const float a = 0.3f + k * kRightAngle / 2;
		box({ 0.09f, 0.03f, 0.03f }, sprinkles[k % 3], { 0.33f * std::cos(a), 0.5f + 0.33f * std::sin(a), 0.22f }, emblem, { 0, 0, 2 * a });
	}
	shop.add_awning();
}

void cake_shop(const Workshop &shop) {
	const Color sponge = "fff3e0"_c, icing = "f48fb1"_c;
	Node3D *emblem = shop.new_emblem();
	cylinder(0.42f, 0.42f, 0.26f, sponge, { 0, 0.13f, 0 }, emblem, 16);
	cylinder(0.43f, 0.43f, 0.06f, icing, { 0, 0.27f, 0 }, emblem, 16);
	cylinder(0.3f, 0.3f, 0.22f, sponge, { 0, 0.41f, 0 }, emblem, 14);
	cylinder(0.31f, 0.31f, 0.05f, icing, { 0, 0.53f, 0 }, emblem, 14);
	cylinder(0.03f, 0.03f, 0.2f, "4fc3f7"_c, { 0, 0.65f, 0 }, emblem, 6); // candle
	sphere(0.04f, "ffb300"_c, { 0, 0.78f, 0 }, emblem, { 1, 1.6f, 1 }, 6);
	for (int k = 0; k < 6; k++)
		ball(0.05f, "e53950"_c, on_ring(float(k * Math_PI / 3), 0.36f, 0.32f), emblem, 6); // cherries
	shop.add_awning();
}

void ice_cream_shop(const Workshop &shop) {
	Node3D *emblem = shop.new_emblem();
	cylinder(0.26f, 0, 0.7f, "e0a96d"_c, { 0, 0.35f, 0 }, emblem, 10);
	ball(0.26f, "f8bbd0"_c, { 0, 0.78f, 0 }, emblem, 12);
	ball(0.22f, "81d4fa"_c, { 0, 1.08f, 0 }, emblem, 12);
	ball(0.06f, "e53935"_c, { 0, 1.32f, 0 }, emblem, 6); // cherry
	shop.add_awning();
}

void butchery(const Workshop &shop) {
	shop.add_awning();
	Buildings::butcher_yard(shop.root);
	shop.root->get_node<Node3D>("Sign")->set_position({ 0, 2.34f, 0.56f }); // further up the roof than the others, or the beam would hide half of it
	for (int k = 0; k < 4; k++)
		Models::capsule(0.05f, 0.3f, "a1452f"_c, { -0.42f + 0.28f * k, 1.22f, 1.82f }, shop.root); // sausages
}

void poultry_shop(const Workshop &shop) {
	const Color bone = "fff8e1"_c;
	Node3D *emblem = shop.new_emblem();
	sphere(0.3f, "d4883a"_c, { -0.12f, 0.42f, 0 }, emblem, { 1.5f, 1, 1 }, 12)->set_rotation({ 0, 0, 0.5f });
	cylinder(0.07f, 0.07f, 0.4f, bone, { 0.3f, 0.72f, 0 }, emblem, 8)->set_rotation({ 0, 0, -1 });
	ball(0.09f, bone, { 0.45f, 0.82f, 0 }, emblem, 8);
	shop.add_awning();
	Buildings::poultry_station(shop.root);
	shop.raise_sign();
}

void dairy(const Workshop &shop) {
	Node3D *emblem = shop.new_emblem();
	Buildings::prism(0.4f, 0.95f, 0.5f, "ffca28"_c, {}, emblem)->set_rotation({ 0, kRightAngle, 0 });
	for (const Vector3 &hole : { Vector3(-0.2f, 0.12f, 0.2f), Vector3(0, 0.24f, 0.2f), Vector3(0.2f, 0.12f, 0.2f) })
		sphere(0.06f, "f9a825"_c, hole, emblem, { 1, 1, 0.3f }, 6);
	for (float x : { -0.15f, 0.15f }) {
		cylinder(0.12f, 0.14f, 0.42f, "cfd8dc"_c, right(x, 0.21f, 0), shop.root, 10); // milk can
		cylinder(0.07f, 0.09f, 0.1f, "b0bec5"_c, right(x, 0.47f, 0), shop.root, 10);
	}
}

// --- The grills ---

void fish_emblem(Node3D *emblem) {
	Models::fish(scaled_pivot(emblem, { 0, 0.26f, 0 }, {}, 2.6f), {}, "4fc3f7"_c, 1);
}

void chicken_emblem(Node3D *emblem) {
	const Color bone = "fff8e1"_c;
	sphere(0.27f, "bf6a2a"_c, { -0.1f, 0.4f, 0 }, emblem, { 1.5f, 1, 1 }, 12)->set_rotation({ 0, 0, 0.5f });
	cylinder(0.06f, 0.06f, 0.36f, bone, { 0.27f, 0.68f, 0 }, emblem, 8)->set_rotation({ 0, 0, -1 });
	ball(0.08f, bone, { 0.41f, 0.77f, 0 }, emblem, 8);
}

void steak_emblem(Node3D *emblem) {
	sphere(0.36f, "8d3b1f"_c, { 0, 0.42f, 0 }, emblem, { 1.3f, 1, 0.35f }, 12)->set_rotation({ 0, 0, 0.3f });
	sphere(0.12f, "fff8e1"_c, { 0.18f, 0.5f, 0.11f }, emblem, { 1, 1, 0.3f }, 8); // bone
}

void burger_emblem(Node3D *emblem) {
	const Color bun = "e0a35a"_c;
	cylinder(0.45f, 0.42f, 0.14f, bun, { 0, 0.07f, 0 }, emblem, 16);
	cylinder(0.5f, 0.5f, 0.05f, "7cb342"_c, { 0, 0.17f, 0 }, emblem, 12); // lettuce
	cylinder(0.46f, 0.46f, 0.14f, "5d3a1a"_c, { 0, 0.26f, 0 }, emblem, 16); // patty
	box({ 0.75f, 0.04f, 0.75f }, "ffca28"_c, { 0, 0.35f, 0 }, emblem, { 0, 0.4f, 0 }); // cheese
	sphere(0.46f, bun, { 0, 0.38f, 0 }, emblem, { 1, 0.55f, 1 }, 14);
	for (int k = 0; k < 5; k++)
		sphere(0.03f, "fff8e1"_c, on_ring(float(Math_TAU * k / 5), 0.2f, 0.6f) + Vector3(0, 0, 0.05f), emblem, { 1, 0.5f, 1.5f }, 4); // sesame
}

template <void (*add_emblem)(Node3D *)>
void grill(const Workshop &shop) {
	Buildings::grill_station(shop.root, shop.product);
	shop.raise_sign();
	add_emblem(shop.new_emblem());
	shop.add_awning();
}

// A workshop that is built elsewhere
template <void (*furnish)(Node3D *parent, const Color &trim)>
void addon(const Workshop &shop) {
	furnish(shop.root, shop.trim);
}

struct Look {
	const char *product, *material;
	HexColor wall, trim;
	void (*furnish)(const Workshop &);
};
// clang-format off
constexpr Look kLooks[] = {
	{ "bread",           "wood",    "d9a066", "8d3b1f", bakery },
	{ "flour",           "stone",   "b9b2a6", "6d4c41", windmill },
	{ "oil",             "wood",    "c98f4f", "f9a825", oil_press },
	{ "mayo",            "plaster", "fff6d5", "f9a825", mayo_kitchen },
	{ "cookies",         "brick",   "a5523a", "6d4c41", cookie_shop },
	{ "donut",           "plaster", "ffe3ec", "ec407a", donut_shop },
	{ "cake",            "plaster", "f3e5f5", "ab47bc", cake_shop },
	{ "icecream",        "plaster", "e1f5fe", "29b6f6", ice_cream_shop },
	{ "meat",            "brick",   "9e4a3a", "c62828", butchery },
	{ "drumstick",       "plaster", "fff3e0", "ff7043", poultry_shop },
	{ "cheese",          "stone",   "d8cfbf", "fbc02d", dairy },
	{ "grilled_fish",    "wood",    "b7c9d6", "0288d1", grill<fish_emblem> },
	{ "grilled_chicken", "brick",   "b5653e", "ef6c00", grill<chicken_emblem> },
	{ "steak",           "wood",    "8d6e63", "4e342e", grill<steak_emblem> },
	{ "burger",          "plaster", "fff8e1", "e53935", grill<burger_emblem> },
	{ "juice",           "plaster", "fff1d6", "fb8c00", addon<AddonModels::juice_workshop> },
	{ "blanket",         "wood",    "c9a27e", "8e5aa8", addon<AddonModels::blanket_workshop> },
	{ "breakfast",       "plaster", "e3f4ef", "e53935", addon<AddonModels::breakfast_workshop> },
	{ "coffee",          "wood",    "d7b98f", "6d4c41", addon<CoffeeModels::roastery> },
};
// clang-format on

} // namespace

const Dictionary &Buildings::styles() {
	static const Dictionary &table = lasting([] {
		Dictionary rows;
		for (const Look &look : kLooks)
			rows[look.product] = Array::make(look.material, Color::hex(look.wall.rgb << 8 | 255), Color::hex(look.trim.rgb << 8 | 255));
		return rows;
	}());
	return table;
}

void Buildings::production_props(Node3D *parent, const String &product, const Color &trim) {
	for (const Look &look : kLooks)
		if (product == look.product)
			look.furnish({ parent, product, trim });
}

} // namespace godot
