// Where the butchers and the grill cook work. The furniture stands round the same spots that they walk to.

#include "game/models/grill_food.h"
#include "game/models/parts.h"

namespace godot {

using namespace parts;

// --- The butcher ---

static void add_yard_floor(Node3D *parent) {
	const Color tiles = "b9bec2"_c;
	box({ 2.5f, 0.04f, 1.6f }, tiles, { -0.3f, 0.02f, 2.25f }, parent);
	for (int k = 0; k < 8; k++)
		box({ 0.015f, 0.045f, 1.6f }, dim(tiles, 0.82f), { -1.385f + 0.33f * k, 0.021f, 2.25f }, parent); // grout
	for (int k = 0; k < 4; k++)
		box({ 2.5f, 0.045f, 0.015f }, dim(tiles, 0.82f), { -0.3f, 0.021f, 1.55f + 0.4f * k }, parent);
	box({ 0.24f, 0.05f, 0.24f }, "455a64"_c, { -0.1f, 0.025f, 2.6f }, parent); // drain
	for (int k = 0; k < 4; k++)
		box({ 0.2f, 0.055f, 0.02f }, "263238"_c, { -0.1f, 0.026f, 2.52f + 0.05f * k }, parent);
	for (const Vector3 &stain : { Vector3(-0.5f, 0.043f, 2.05f), Vector3(-0.42f, 0.043f, 2.14f), Vector3(0.1f, 0.043f, 2.4f) })
		sphere(0.07f, "7a4a40"_c, stain, parent, { 1.6f, 0.03f, 0.8f }, 7);
}

static void add_hanging_rack(Node3D *parent) {
	const Color wood = "6d4c41"_c, steel = "8a959c"_c;
	const Array &posts = Buildings::rack_post_xs();
	for (int i = 0; i < int(posts.size()); i++) {
		const float x = posts[i];
		box({ 0.16f, 2.5f, 0.16f }, wood, { x, 1.25f, 2.2f }, parent);
		box({ 0.3f, 0.08f, 0.5f }, dim(wood, 0.75f), { x, 0.04f, 2.2f }, parent); // foot
		for (float s : { -1.0f, 1.0f })
			box({ 0.07f, 0.5f, 0.07f }, dim(wood, 0.9f), { x + 0.16f * s, 2.3f, 2.2f }, parent, { 0, 0, -0.75f * s }); // braces
	}
	box({ 1.9f, 0.16f, 0.18f }, dim(wood, 0.92f), { -0.35f, 2.55f, 2.2f }, parent); // beam
	box({ 0.14f, 0.12f, 0.14f }, dim(steel, 0.7f), { -0.35f, 2.42f, 2.2f }, parent); // hoist
	lying_cylinder(0.08f, 0.05f, steel, { -0.35f, 2.3f, 2.2f }, parent, 12); // pulley
	roller(0.08f, 0.22f, dim(steel, 0.85f), { -1.15f, 1.05f, 2.36f }, parent, 10); // winch
	box({ 0.03f, 0.2f, 0.03f }, steel, { -1, 0.97f, 2.36f }, parent); // crank
	box({ 0.12f, 0.03f, 0.03f }, "212121"_c, { -0.95f, 0.88f, 2.36f }, parent);
	box({ 0.05f, 0.08f, 0.5f }, wood.lightened(0.1f), { -1.25f, 1.62f, 2.2f }, parent); // knife rack
	for (float z : { 2.03f, 2.2f, 2.37f }) {
		box({ 0.02f, 0.07f, 0.02f }, "3e2723"_c, { -1.29f, 1.55f, z }, parent);
		box({ 0.012f, 0.2f, 0.04f }, "d7dde0"_c, { -1.29f, 1.42f, z }, parent);
	}
	torus(0.05f, 0.07f, steel, { -1.29f, 1.85f, 2.52f }, parent, 10, 4)->set_rotation({ 0, kRightAngle, 0 }); // hook ring
}

void Buildings::butcher_yard(Node3D *parent) {
	const auto at = [](float x, float y, float z) { return meat_table_pos() + Vector3(x, y, z); };
	add_yard_floor(parent);
	add_hanging_rack(parent);
	cylinder(0.3f, 0.34f, 0.68f, "7a5a44"_c, at(0, 0.34f, 0), parent, 14); // chopping block
	cylinder(0.29f, 0.29f, 0.02f, "caa47c"_c, at(0, 0.69f, 0), parent, 14);
	for (float radius : { 0.21f, 0.13f, 0.05f })
		cylinder(radius, radius, 0.022f, "b48c64"_c, at(0, 0.692f, 0), parent, 12)->set_scale({ 1, 1, 0.98f }); // growth rings
	sphere(0.08f, "8a2a24"_c, at(0.1f, 0.7f, 0.05f), parent, { 1.4f, 0.05f, 1 }, 6); // stain
	box({ 0.24f, 0.16f, 0.015f }, "cfd8dc"_c, at(-0.15f, 0.76f, -0.12f), parent, { 0, 0.5f, 0 }); // cleaver
	box({ 0.18f, 0.04f, 0.04f }, "3e2723"_c, at(-0.32f, 0.82f, -0.2f), parent, { 0, 0.5f, 0.25f });
	cylinder(0.13f, 0.11f, 0.24f, "90a4ae"_c, { 0.65f, 0.12f, 2.75f }, parent, 10); // bucket
	cylinder(0.12f, 0.12f, 0.02f, "7a1f1a"_c, { 0.65f, 0.235f, 2.75f }, parent, 10);
}

// --- The poultry butcher ---

void Buildings::poultry_station(Node3D *parent) {
	const auto at = [](float x, float y, float z) { return poultry_table_pos() + Vector3(x, y, z); };
	const Color steel = "b9c3c8"_c;
	box({ 2.4f, 0.04f, 1.5f }, "dfe4e6"_c, { -0.3f, 0.02f, 2.25f }, parent); // floor
	for (int k = 0; k < 6; k++)
		box({ 0.015f, 0.045f, 1.5f }, "c4cbce"_c, { -1.3f + 0.4f * k, 0.021f, 2.25f }, parent);
	box({ 1.2f, 0.05f, 0.62f }, steel, at(0, 0.84f, 0), parent); // table
	box({ 1.2f, 0.08f, 0.03f }, dim(steel, 0.85f), at(0, 0.8f, 0.31f), parent); // apron
	for (float x : { -0.55f, 0.55f })
		for (float z : { -0.26f, 0.26f })
			box({ 0.05f, 0.82f, 0.05f }, dim(steel, 0.8f), at(x, 0.41f, z), parent);
	box({ 1.1f, 0.03f, 0.52f }, dim(steel, 0.9f), at(0, 0.25f, 0), parent); // shelf
	box({ 0.5f, 0.04f, 0.36f }, "d7b98a"_c, at(-0.2f, 0.885f, 0.02f), parent); // cutting board
	for (int k = 0; k < 3; k++)
		box({ 0.2f, 0.005f, 0.01f }, "a8865a"_c, at(-0.25f + 0.06f * k, 0.908f, 0.02f), parent, { 0, 0.5f, 0 });
	sphere(0.05f, "9b3a30"_c, at(-0.12f, 0.906f, 0.08f), parent, { 1.4f, 0.05f, 1 }, 6); // stain
	box({ 0.2f, 0.012f, 0.12f }, "cfd8dc"_c, at(0.18f, 0.875f, -0.14f), parent, { 0, 0.3f, 0 }); // cleaver
	box({ 0.14f, 0.03f, 0.035f }, "3e2723"_c, at(0.33f, 0.88f, -0.2f), parent, { 0, 0.3f, 0 });
	cylinder(0.24f, 0.2f, 0.42f, "7a8a94"_c, at(-0.95f, 0.21f, 0.45f), parent, 12); // tub of feathers
	for (int k = 0; k < 6; k++)
		sphere(0.07f, k % 2 ? "f5efe6"_c : "b5652b"_c, at(-0.95f, 0.43f, 0.45f) + on_ring(float(k * Math_PI / 3), 0.1f, 0), parent, { 1.2f, 0.5f, 0.8f }, 6);
	box({ 0.05f, 1.7f, 0.05f }, dim(steel, 0.8f), at(0.75f, 0.85f, -0.3f), parent); // rail
	box({ 0.5f, 0.04f, 0.04f }, steel, at(0.6f, 1.68f, -0.3f), parent);
	for (float x : { 0.48f, 0.68f })
		plucked_bird(Models::pivot(parent, at(x, 1.4f, -0.3f), { float(Math_PI), 0, 0 }), 0.55f);
	for (float x : { 0.48f, 0.68f })
		box({ 0.012f, 0.16f, 0.012f }, steel, at(x, 1.6f, -0.3f), parent); // hooks
}

// --- The grill cook ---

static Vector3 at_grill(float x, float y, float z) {
	return Buildings::grill_spot() + Vector3(x, y, z);
}

static void add_coals_and_grate(Node3D *parent) {
	const Color coals[] = { "ff6d00"_c, "ff3d00"_c, "5d4037"_c }, grate = "1f1f1f"_c;
	for (int row = 0; row < 3; row++)
		for (int k = 0; k < 6; k++)
			sphere(0.07f, coals[k % 3], at_grill(-0.5f + 0.2f * k + 0.05f * (row % 2), 0.84f, -0.14f + 0.14f * row), parent, { 1.1f, 0.6f, 1 }, 6);
	for (int k = 0; k < 11; k++)
		box({ 0.018f, 0.02f, 0.48f }, grate, at_grill(-0.55f + 0.11f * k, 0.88f, 0), parent);
	for (float z : { -0.22f, 0.22f })
		box({ 1.2f, 0.02f, 0.02f }, grate, at_grill(0, 0.88f, z), parent);
}

static void add_griddle(Node3D *parent, const Color &iron) {
	box({ 1.2f, 0.05f, 0.5f }, "2b2b2b"_c, at_grill(0, 0.87f, 0), parent);
	box({ 1.2f, 0.04f, 0.05f }, iron.lightened(0.2f), at_grill(0, 0.86f, 0.27f), parent); // grease channel
	box({ 1.24f, 0.12f, 0.03f }, iron.lightened(0.25f), at_grill(0, 0.94f, -0.26f), parent); // splash guard
	for (float x : { -0.4f, 0.0f, 0.4f })
		cylinder(0.03f, 0.03f, 0.06f, "ff6d00"_c, at_grill(x, 0.67f, 0.26f), parent, 6); // knobs
}

static Color garnish_color(const String &product) {
	const struct { const char *product; Color color; } garnishes[] = {
		{ "grilled_fish", "fff176"_c },
		{ "grilled_chicken", "8bc34a"_c },
		{ "steak", "7cb342"_c },
	};
	for (const auto &garnish : garnishes)
		if (product == garnish.product)
			return garnish.color;
	return "e53935"_c; // the burger's tomato
}

static void add_raw_bin(Node3D *parent, const String &product) {
	cylinder(0.24f, 0.2f, 0.36f, "90a4ae"_c, at_grill(-0.95f, 0.18f, 0.05f), parent, 12);
	cylinder(0.22f, 0.22f, 0.02f, product == "grilled_fish" ? "e3f2fd"_c : "cfd8dc"_c, at_grill(-0.95f, 0.355f, 0.05f), parent, 12); // fish lies on ice
	for (int j = 0; j < 3; j++) {
		Node3D *piece = GrillFood::raw_piece(product);
		piece->set_position(at_grill(-0.99f + 0.04f * j, 0.36f + 0.03f * j, -0.03f + 0.08f * j));
		piece->set_rotation({ 0, 0.6f * j, 0 });
		piece->set_scale({ 0.6f, 0.6f, 0.6f });
		parent->add_child(piece);
	}
}

void Buildings::grill_station(Node3D *parent, const String &product) {
	const Color iron = "3a3f44"_c;
	const bool burger = product == "burger";
	box({ 2.6f, 0.04f, 1.4f }, "c9b79a"_c, { 0, 0.02f, 2.05f }, parent); // floor
	for (int k = 0; k < 6; k++)
		box({ 0.015f, 0.045f, 1.4f }, "b3a184"_c, { -1.25f + 0.5f * k, 0.021f, 2.05f }, parent);
	for (float x : { -0.58f, 0.58f })
		for (float z : { -0.2f, 0.2f })
			box({ 0.05f, 0.66f, 0.05f }, dim(iron, 0.8f), at_grill(x, 0.33f, z), parent); // legs
	box({ 1.1f, 0.03f, 0.42f }, dim(iron, 0.9f), at_grill(0, 0.22f, 0), parent); // shelf
	box({ 1.24f, 0.2f, 0.5f }, iron, at_grill(0, 0.74f, 0), parent); // firebox
	box({ 1.28f, 0.03f, 0.54f }, iron.lightened(0.15f), at_grill(0, 0.845f, 0), parent); // rim
	if (burger)
		add_griddle(parent, iron);
	else
		add_coals_and_grate(parent);
	box({ 0.4f, 0.035f, 0.42f }, "8d6e4a"_c, at_grill(0.84f, 0.82f, 0), parent); // side board
	box({ 0.03f, 0.03f, 0.42f }, iron, at_grill(0.66f, 0.8f, 0), parent);
	for (int k = 0; k < 4; k++)
		cylinder(0.13f, 0.11f, 0.025f, "fafafa"_c, at_grill(0.84f, 0.85f + 0.026f * k, -0.06f), parent, 12); // plates
	for (float x : { 0.76f, 0.84f, 0.92f })
		sphere(0.045f, garnish_color(product), at_grill(x, 0.86f, 0.14f), parent, { 1.2f, 1, 1 }, 6);
	add_raw_bin(parent, product);
	if (burger)
		for (int j = 0; j < 3; j++)
			sphere(0.11f, "e0a35a"_c, at_grill(0.84f, 0.95f + 0.07f * j, -0.12f), parent, { 1, 0.5f, 1 }, 10); // buns
	sphere(0.2f, "4e4a44"_c, at_grill(0.95f, 0.2f, 0.45f), parent, { 0.9f, 1.1f, 0.8f }, 8); // sack of charcoal
	cylinder(0.06f, 0.1f, 0.08f, "3a3631"_c, at_grill(0.95f, 0.42f, 0.45f), parent, 8);
}

} // namespace godot
