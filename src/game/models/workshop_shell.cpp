// The building that every machine stands in: 3.2 by 2.4 metres, with a shop front and a conveyor on each side.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

Node3D *Buildings::machine_building(const Color &color, const String &sign_text, const String &product) {
	const Array style = styles().get(product, Array::make("plaster", "f5efe0"_c, color));
	const String material = style[0];
	const Color wall = style[1], trim = style[2];

	Node3D *root = memnew(Node3D);
	floor_slab(root);
	walls(root, material, wall);
	tiled_roof(root, color, wall);
	chimney(root, material == "stone");
	shop_front(root, trim, color, sign_text);
	side_conveyors(root);
	production_props(root, product, trim);
	return root;
}

void Buildings::floor_slab(Node3D *parent) {
	const Color stone = "8f8a82"_c;
	box({ 3.36f, 0.26f, 2.56f }, stone, { 0, 0.13f, 0 }, parent);
	for (int i = 0; i < 7; i++)
		box({ 0.4f, 0.12f, 0.04f }, i % 2 ? stone.lightened(0.08f) : stone, { -1.45f + 0.48f * i + 0.12f * (i % 2), 0.13f, 1.285f }, parent); // kerb
}

// --- Walls ---

// A line round the front and both sides
static void add_seam(Node3D *parent, float y, float height, const Color &color) {
	box({ 3.22f, height, 0.02f }, color, { 0, y, 1.21f }, parent);
	for (float x : { -1.61f, 1.61f })
		box({ 0.02f, height, 2.42f }, color, { x, y, 0 }, parent);
}

static void add_boards(Node3D *parent, const Color &wall) {
	for (int k = 0; k < 6; k++)
		add_seam(parent, 0.42f + 0.22f * k, 0.03f, dim(wall, 0.78f));
	for (float x : { -1.6f, 1.6f })
		for (float z : { -1.2f, 1.2f })
			box({ 0.14f, 1.5f, 0.14f }, dim(wall, 0.65f), { x, 0.88f, z }, parent); // corner posts
}

static void add_timber_frame(Node3D *parent) {
	const Color timber = "5d4037"_c;
	for (float x : { -1.6f, -0.85f, 0.85f, 1.6f })
		box({ 0.12f, 1.5f, 0.04f }, timber, { x, 0.88f, 1.22f }, parent);
	box({ 3.24f, 0.1f, 0.05f }, timber, { 0, 1.58f, 1.22f }, parent); // top beam
	box({ 3.24f, 0.08f, 0.05f }, timber, { 0, 0.95f, 1.22f }, parent); // rail
	for (float x : { -1.61f, 1.61f })
		box({ 0.05f, 1.5f, 0.12f }, timber, { x, 0.88f, 0 }, parent); // side posts
	for (float s : { -1.0f, 1.0f })
		box({ 0.06f, 0.95f, 0.04f }, timber, { 1.22f * s, 0.63f, 1.222f }, parent, { 0, 0, 0.55f * s }); // braces
}

static void add_bricks(Node3D *parent, const Color &wall) {
	for (int k = 0; k < 7; k++)
		add_seam(parent, 0.38f + 0.19f * k, 0.025f, wall.lightened(0.35f));
	for (int i = 0; i < 9; i++)
		box({ 0.24f, 0.13f, 0.03f }, dim(wall, 0.85f), { std::fmod(0.83f * i, 2.8f) - 1.4f, 0.47f + 0.19f * (i % 6), 1.215f }, parent);
	for (float x : { -1.6f, 1.6f })
		box({ 0.18f, 1.5f, 0.18f }, dim(wall, 0.8f), { x, 0.88f, 1.2f }, parent); // piers
}

static void add_stones(Node3D *parent, const Color &wall) {
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(7);
	for (int i = 0; i < 22; i++) {
		const float x = rng->randf_range(-1.45f, 1.45f), y = rng->randf_range(0.35f, 1.48f), shade = rng->randf_range(-0.08f, 0.18f);
		const float width = rng->randf_range(0.22f, 0.4f), height = rng->randf_range(0.14f, 0.22f);
		box({ width, height, 0.04f }, dim(wall, 1 - shade), { x, y, 1.22f }, parent);
	}
	for (float x : { -1.6f, 1.6f })
		for (int k = 0; k < 4; k++)
			box({ 0.22f, 0.3f, 0.22f }, dim(wall, k % 2 ? 0.83f : 0.88f), { x, 0.42f + 0.34f * k, 1.2f }, parent); // quoins
}

void Buildings::walls(Node3D *parent, const String &material, const Color &wall) {
	box({ 3.2f, 1.5f, 2.4f }, wall, { 0, 0.88f, 0 }, parent);
	if (material == "wood")
		add_boards(parent, wall);
	else if (material == "plaster")
		add_timber_frame(parent);
	else if (material == "brick")
		add_bricks(parent, wall);
	else if (material == "stone")
		add_stones(parent, wall);
}

// --- Roof ---

void Buildings::tiled_roof(Node3D *parent, const Color &color, const Color &wall) {
	constexpr float kPitch = 0.55f, kSin = 0.5226873f, kCos = 0.8525245f;
	constexpr float kSlope = 1.618722f, kRidge = 2.425726f; // length from ridge to eave; height
	const Color tint = roof_tint(color);
	prism(3.2f, 2.4f, 0.7357263f, dim(wall, 0.94f), { 0, 1.63f, 0 }, parent); // gable

	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(uint32_t(tint.to_rgba32()) % 1000);
	for (float s : { -1.0f, 1.0f }) {
		const auto on_slope = [s](float x, float down, float lift) { return Vector3(x, kRidge - down * kSin + lift * kCos, s * (down * kCos + lift * kSin)); };
		const Vector3 tilt(s * kPitch, 0, 0);
		for (int i = 0; i < 8; i++) {
			const float down = (i + 0.5f) * kSlope / 8, lift = 0.04f + 0.01f * i;
			const Color course = dim(tint, 1 - rng->randf_range(-0.04f, 0.1f));
			box({ 3.56f, 0.06f, kSlope / 8 + 0.04f }, course, on_slope(0, down, lift), parent, tilt);
			for (int k = 0; k < 9; k++)
				box({ 0.025f, 0.065f, kSlope / 10 }, dim(course, 0.75f), on_slope(-1.78f + (k + 0.5f + 0.5f * (i % 2)) * 3.56f / 9.5f, down, lift + 0.008f), parent, tilt); // ribs
		}
		const Vector3 eave = on_slope(0, kSlope, 0.02f);
		box({ 3.6f, 0.1f, 0.1f }, dim(tint, 0.65f), eave, parent, tilt); // fascia
		roller(0.055f, 3.56f, "9aa3a8"_c, eave + Vector3(0, -0.07f, 0.05f * s), parent, 6); // gutter
	}
	for (float x : { -1.66f, 1.66f })
		cylinder(0.04f, 0.04f, 1.68f, "8f989d"_c, { x, 0.84f, 1.3f }, parent, 6); // downpipes
	box({ 3.22f, 0.16f, 2.42f }, dim(wall, 0.72f).lerp("7b6a55"_c, 0.4f), { 0, 0.34f, 0 }, parent); // plinth
	box({ 3.62f, 0.14f, 0.22f }, dim(tint, 0.7f), { 0, 2.495726f, 0 }, parent); // ridge cap
}

void Buildings::chimney(Node3D *parent, bool stone) {
	const Color color = stone ? "9e9e9e"_c : "a5523a"_c;
	box({ 0.42f, 1.25f, 0.42f }, color, { 0.95f, 2.15f, -0.4f }, parent);
	box({ 0.52f, 0.12f, 0.52f }, dim(color, 0.7f), { 0.95f, 2.8f, -0.4f }, parent); // cap
	for (float y : { 1.85f, 2.1f, 2.35f })
		box({ 0.43f, 0.03f, 0.43f }, color.lightened(0.25f), { 0.95f, y, -0.4f }, parent);
}

// --- The front ---

static void add_door(Node3D *parent) {
	box({ 0.95f, 1.1f, 0.06f }, "4e342e"_c, { 0, 0.75f, 1.23f }, parent); // frame
	box({ 0.78f, 0.98f, 0.06f }, "8d5a35"_c, { 0, 0.71f, 1.26f }, parent);
	for (float x : { -0.2f, 0.0f, 0.2f })
		box({ 0.02f, 0.98f, 0.02f }, "6d4228"_c, { x, 0.71f, 1.295f }, parent); // battens
	ball(0.05f, "ffd54f"_c, { 0.28f, 0.7f, 1.32f }, parent, 6); // knob
	box({ 1.1f, 0.08f, 0.35f }, "9e9e9e"_c, { 0, 0.22f, 1.4f }, parent); // step
}

static void add_window(Node3D *parent, float x, const Color &shutters, int first_blossom) {
	const Color white = "fafafa"_c, blossoms[] = { "e53935"_c, "ffeb3b"_c, "ec407a"_c, "ffffff"_c };
	box({ 0.66f, 0.6f, 0.05f }, white, { x, 0.98f, 1.23f }, parent);
	box({ 0.52f, 0.46f, 0.05f }, "8ecae6"_c, { x, 0.98f, 1.25f }, parent); // glass
	box({ 0.04f, 0.46f, 0.03f }, white, { x, 0.98f, 1.28f }, parent);
	box({ 0.52f, 0.04f, 0.03f }, white, { x, 0.98f, 1.28f }, parent);
	for (float side : { -0.42f, 0.42f })
		box({ 0.16f, 0.6f, 0.04f }, shutters, { x + side, 0.98f, 1.24f }, parent);
	box({ 0.7f, 0.12f, 0.16f }, "6d4c41"_c, { x, 0.62f, 1.3f }, parent); // flower box
	for (int k = 0; k < 4; k++) {
		ball(0.06f, "43a047"_c, { x - 0.24f + 0.16f * k, 0.71f, 1.32f }, parent, 6);
		ball(0.045f, blossoms[(first_blossom + k) % 4], { x - 0.24f + 0.16f * k, 0.76f, 1.35f }, parent, 6);
	}
}

// Makes the letters smaller until the text is no wider than that, even when the player changes the language.
static void fit_text(Label3D *label, float width) {
	const Ref<Font> font = label->get_font();
	if (font.is_null())
		return;
	float widest = width;
	for (const String &text : { label->get_text(), label->atr(label->get_text()) })
		widest = MAX(widest, font->get_string_size(text, HORIZONTAL_ALIGNMENT_LEFT, -1, label->get_font_size()).x * label->get_pixel_size());
	label->set_pixel_size(label->get_pixel_size() * width / widest);
}

static void add_sign(Node3D *parent, const Color &color, const String &text) {
	Node3D *sign = Models::pivot("Sign", { 0, 1.86f, 1.52f }, parent);
	for (float x : { -1.25f, 1.25f })
		box({ 0.06f, 0.4f, 0.06f }, "4e342e"_c, { x, -0.12f, -0.12f }, sign); // posts
	Node3D *board = Models::pivot(sign, {}, { -0.5585054f, 0, 0 }); // leans back by 32 degrees
	box({ 3.1f, 0.58f, 0.05f }, "4e342e"_c, { 0, 0, -0.03f }, board);
	box({ 3, 0.5f, 0.06f }, dim(color, 0.85f), {}, board);
	Label3D *title = Models::label(text, 44, "ffffff"_c, { 0, 0, 0.045f }, board, false, 10);
	title->set_rotation({});
	title->set_visibility_range_end(0); // as far as its board
	fit_text(title, 2.8f);
}

void Buildings::shop_front(Node3D *parent, const Color &trim, const Color &color, const String &sign_text) {
	add_door(parent);
	add_window(parent, -1, trim, 0);
	add_window(parent, 1, trim, 1);
	add_sign(parent, color, sign_text);
}

void Buildings::side_conveyors(Node3D *parent) {
	for (float x : { -2.05f, 2.05f }) {
		box({ 1, 0.2f, 1.4f }, "455a64"_c, { x, 0.52f, 0 }, parent); // frame
		box({ 0.86f, 0.04f, 1.32f }, "263238"_c, { x, 0.65f, 0 }, parent); // belt
		for (int k = 0; k < 6; k++)
			roller(0.05f, 0.84f, "78909c"_c, { x, 0.66f, -0.55f + 0.22f * k }, parent, 6);
		for (float side : { -0.47f, 0.47f }) {
			box({ 0.07f, 0.12f, 1.42f }, "f9a825"_c, { x + side, 0.7f, 0 }, parent); // rail
			for (float z : { -0.45f, 0.0f, 0.45f })
				box({ 0.075f, 0.1f, 0.08f }, "212121"_c, { x + side, 0.7f, z }, parent, { 0.6f, 0, 0 }); // chevrons
		}
		for (float side : { -0.42f, 0.42f })
			for (float z : { -0.55f, 0.55f })
				box({ 0.1f, 0.42f, 0.1f }, "37474f"_c, { x + side, 0.21f, z }, parent); // legs
		for (float z : { -0.55f, 0.55f })
			box({ 0.95f, 0.05f, 0.05f }, "546e7a"_c, { x, 0.22f, z }, parent, { 0, 0, 0.35f }); // braces
	}
}

} // namespace godot
