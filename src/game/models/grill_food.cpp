#include "game/models/grill_food.h"

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

constexpr float kMarkXs[] = { -0.15f, -0.05f, 0.05f, 0.15f }; // where the grill's bars were
constexpr struct {
	float x, y, length;
} kSteakMarks[] = { { -0.14f, 0.058f, 0.1f }, { -0.05f, 0.065f, 0.19f }, { 0.05f, 0.065f, 0.19f }, { 0.14f, 0.058f, 0.1f } }; // sunk into its round top

Color herb() { return "7cb342"_c; }
Color cheese() { return "ffc928"_c; }

void melted_cheese(Node3D *parent) {
	box({ 0.24f, 0.012f, 0.24f }, cheese(), { 0, 0.075f, 0 }, parent, { 0, 0.5f, 0 });
	for (int k = 0; k < 4; k++)
		sphere(0.03f, cheese(), on_ring(0.5f + k * kRightAngle, 0.15f, 0.06f), parent, { 1, 0.6f, 1 }, 6); // drips
}

void whole_burger(Node3D *parent) {
	cylinder(0.12f, 0.13f, 0.05f, "d99a55"_c, { 0, 0.025f, 0 }, parent, 12);
	cylinder(0.14f, 0.14f, 0.018f, herb(), { 0, 0.058f, 0 }, parent, 12); // lettuce
	cylinder(0.125f, 0.125f, 0.045f, "5d3418"_c, { 0, 0.09f, 0 }, parent, 12);
	box({ 0.21f, 0.012f, 0.21f }, cheese(), { 0, 0.118f, 0 }, parent, { 0, 0.5f, 0 });
	cylinder(0.11f, 0.11f, 0.016f, "e53935"_c, { 0, 0.132f, 0 }, parent, 12); // tomato
	sphere(0.13f, "e0a35a"_c, { 0, 0.15f, 0 }, parent, { 1, 0.6f, 1 }, 12);
	for (int i = 0; i < 6; i++)
		sphere(0.012f, "fff8e1"_c, on_ring(kFullTurn * i / 6, 0.07f, 0.225f), parent, { 1.3f, 0.6f, 0.8f }, 4); // sesame
}

} // namespace

void GrillFood::_bind_methods() {
	ClassDB::bind_static_method("GrillFood", D_METHOD("raw_piece", "d"), &GrillFood::raw_piece);
	ClassDB::bind_static_method("GrillFood", D_METHOD("done_piece", "d"), &GrillFood::done_piece);
	ClassDB::bind_static_method("GrillFood", D_METHOD("plated", "d"), &GrillFood::plated);
}

Node3D *GrillFood::raw_piece(const String &product) {
	return piece(product, false);
}

Node3D *GrillFood::done_piece(const String &product) {
	return piece(product, true);
}

Node3D *GrillFood::plated(const String &product) {
	Node3D *dish = memnew(Node3D);
	if (product == "burger") {
		whole_burger(dish);
		Models::fries(dish, { 0.17f, 0, 0.05f }, 0.6f);
	} else if (product == "steak") {
		placed(done_piece(product), { -0.04f, 0, 0 }, dish, 0.7f);
		Models::fries(dish, { 0.12f, 0, 0.04f }, 0.6f);
	} else {
		placed(done_piece(product), {}, dish, 0.7f);
	}
	return dish;
}

Node3D *GrillFood::piece(const String &product, bool grilled) {
	Node3D *root = memnew(Node3D);
	if (product == "grilled_fish") {
		fish_piece(root, grilled ? "c9853d"_c : "7fa7c2"_c, grilled);
	} else if (product == "grilled_chicken") {
		const Color meat = grilled ? "c06a28"_c : "f0b9a0"_c;
		drumstick(root, { 0, 0, -0.07f }, meat, grilled, false);
		drumstick(root, { 0, 0, 0.07f }, meat, grilled, true);
	} else if (product == "steak") {
		steak_piece(root, grilled ? "6b3518"_c : "b3262a"_c, grilled ? "d9a066"_c : "f3e1d0"_c, grilled);
	} else if (product == "burger") {
		patty(root, grilled ? "5d3418"_c : "b8483f"_c, grilled);
		if (grilled)
			melted_cheese(root);
	}
	return root;
}

void GrillFood::fish_piece(Node3D *parent, const Color &color, bool grilled) {
	Models::fish(Models::pivot(parent, { 0, 0.06f, 0 }, { kRightAngle, 0, 0 }), {}, color, 1.5f);
	if (!grilled)
		return;
	for (float x : kMarkXs)
		box({ 0.022f, 0.01f, 0.13f }, "4a2a12"_c, { x, 0.135f, 0 }, parent, { 0, 0.5f, 0 });
	sphere(0.03f, herb(), { -0.02f, 0.145f, 0 }, parent, { 1.6f, 0.4f, 0.6f }, 6);
}

void GrillFood::drumstick(Node3D *parent, const Vector3 &position, const Color &color, bool grilled, bool mirrored) {
	const Color bone = "f7efe2"_c;
	const auto at = [&](float x, float y) { return position + Vector3(mirrored ? -x : x, y, 0); };
	sphere(0.075f, color, at(-0.05f, 0.055f), parent, { 1.6f, 0.75f, 1 }, 10);
	roller(0.018f, 0.14f, bone, at(0.1f, 0.05f), parent, 6);
	ball(0.026f, bone, at(0.17f, 0.05f), parent, 6);
	if (grilled)
		for (float x : { -0.1f, -0.05f, 0.0f })
			box({ 0.016f, 0.008f, 0.1f }, "3e1f0b"_c, at(x, 0.098f), parent, { 0, 0.5f, 0 });
}

void GrillFood::steak_piece(Node3D *parent, const Color &meat, const Color &fat, bool grilled) {
	sphere(0.2f, fat, { 0.01f, 0.03f, 0 }, parent, { 1.2f, 0.17f, 0.85f }, 14);
	sphere(0.19f, meat, { 0, 0.038f, 0 }, parent, { 1.15f, 0.17f, 0.8f }, 14);
	if (!grilled) {
		for (int i = 0; i < 3; i++)
			sphere(0.03f, fat, { 0.08f * (i - 1), 0.068f, i % 2 ? 0.03f : -0.03f }, parent, { 1.6f, 0.15f, 0.6f }, 6); // marbling
		return;
	}
	for (const auto &mark : kSteakMarks)
		box({ 0.025f, 0.016f, mark.length }, "2a1308"_c, { mark.x, mark.y, 0 }, parent, { 0, 0.55f, 0 });
	sphere(0.035f, herb(), { 0.08f, 0.08f, 0.05f }, parent, { 1.5f, 0.3f, 0.6f }, 6);
	sphere(0.025f, "fff3c4"_c, { -0.07f, 0.08f, -0.06f }, parent, { 1.2f, 0.4f, 1 }, 6); // butter
}

void GrillFood::patty(Node3D *parent, const Color &color, bool grilled) {
	cylinder(0.13f, 0.135f, 0.06f, color, { 0, 0.03f, 0 }, parent, 14);
	for (int i = 0; i < 6; i++)
		sphere(0.02f, grilled ? dim(color, 0.75f) : color.lightened(0.12f), on_ring(kFullTurn * i / 6 + 0.3f, 0.08f, 0.062f), parent, { 1.2f, 0.4f, 1 }, 4); // bumps
	if (grilled)
		cylinder(0.136f, 0.136f, 0.012f, dim(color, 0.6f), { 0, 0.004f, 0 }, parent, 14); // seared
}

} // namespace godot
