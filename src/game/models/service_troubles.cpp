// How a place shows that it needs the carpenter, the electrician or the vet: a marker above it, and damage in front of it.

#include "game/models/home_models.h"
#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

Color white() { return "ffffff"_c; }
Color red() { return "e53935"_c; }

// --- Markers ---

// `side` is -1 for the left half, whose jagged end points to the right.
void plank_half(Node3D *root, float side, const Color &color) {
	const Vector2 left_half[] = { { -0.22f, -0.06f }, { 0, -0.06f }, { 0.035f, -0.02f }, { -0.005f, 0 }, { 0.04f, 0.03f }, { 0, 0.06f }, { -0.22f, 0.06f } };
	Array outline;
	for (const Vector2 &point : left_half)
		outline.push_back(Vector2(-side * point.x, point.y));
	Models::set_roll(ServiceModels::extrude_outline(outline, 0.06f, color, { 0.08f * side, 0.53f, 0.07f }, root, 1), 0.4f * side);
}

void broken_plank_marker(Node3D *root) {
	const Color wood = "e2a65e"_c, splinter = wood.lightened(0.15f);
	ServiceModels::map_pin(root, "4e342e"_c);
	plank_half(root, -1, wood);
	plank_half(root, 1, dim(wood, 0.92f));
	for (float side : { -1.0f, 1.0f })
		box({ 0.16f, 0.012f, 0.01f }, dim(wood, 0.65f), { 0.14f * side, 0.6f, 0.105f }, root, { 0, 0, 0.4f * side }); // grain
	box({ 0.025f, 0.06f, 0.03f }, splinter, { -0.03f, 0.48f, 0.09f }, root, { 0, 0, 0.7f });
	box({ 0.025f, 0.06f, 0.03f }, splinter, { 0, 0.51f, 0.09f }, root, { 0, 0, 0.1f });
	box({ 0.025f, 0.06f, 0.03f }, splinter, { 0.03f, 0.48f, 0.09f }, root, { 0, 0, -0.5f });

	lying_cylinder(0.16f, 0.06f, white(), { 0.27f, 0.8f, 0.09f }, root, 16); // badge
	lying_cylinder(0.135f, 0.07f, red(), { 0.27f, 0.8f, 0.1f }, root, 16);
	Node3D *wrench = Models::pivot(root, { 0.27f, 0.8f, 0.14f }, { 0, 0, -0.6f });
	box({ 0.032f, 0.17f, 0.02f }, white(), { 0, -0.03f, 0 }, wrench);
	box({ 0.09f, 0.045f, 0.02f }, white(), { 0.015f, 0.07f, 0 }, wrench); // jaws
	box({ 0.035f, 0.065f, 0.02f }, white(), { 0.065f, 0.07f, 0 }, wrench);
	box({ 0.06f, 0.03f, 0.02f }, white(), { -0.045f, 0.055f, 0 }, wrench, { 0, 0, 0.6f });
}

void high_voltage_marker(Node3D *root) {
	const Color black = "1a1a1a"_c, yellow = "ffd21f"_c;
	// clang-format off
	const struct { float top, half_width, foot, depth; Color color; } triangles[] = {
		{ 0.92f, 0.53f, 0,     0.06f, black },
		{ 0.84f, 0.45f, 0.05f, 0.08f, yellow },
		{ 0.69f, 0.3f,  0.14f, 0.1f,  black },
	};
	// clang-format on
	for (const auto &triangle : triangles) {
		const Array outline = Array::make(Vector2(0, triangle.top), Vector2(-triangle.half_width, triangle.foot), Vector2(triangle.half_width, triangle.foot));
		ServiceModels::extrude_outline(outline, triangle.depth, triangle.color, {}, root, 1);
	}
	ServiceModels::extrude_outline(ServiceModels::bolt_outline(), 0.12f, yellow, { 0, 0.37f, 0 }, root, 0.52f);
}

void sick_face_marker(Node3D *root) {
	const Color green = "8bc34a"_c, sweat = "81d4fa"_c;
	sphere(0.32f, dim(green, 0.65f), { 0, 0.42f, -0.02f }, root, { 1.06f, 1.06f, 0.5f }, 16);
	sphere(0.3f, green, { 0, 0.42f, 0 }, root, { 1, 1, 0.6f }, 16);
	for (float side : { -1.0f, 1.0f }) {
		sphere(0.055f, white(), { 0.1f * side, 0.48f, 0.165f }, root, { 1, 0.55f, 0.4f }, 8); // eye
		sphere(0.03f, "263238"_c, { 0.1f * side, 0.465f, 0.185f }, root, { 1, 0.6f, 0.4f }, 6);
		box({ 0.12f, 0.03f, 0.03f }, dim(green, 0.5f), { 0.1f * side, 0.53f, 0.17f }, root, { 0, 0, -0.35f * side }); // brow
		sphere(0.04f, "aed581"_c, { 0.18f * side, 0.35f, 0.15f }, root, { 1, 0.6f, 0.3f }, 6); // cheek
	}
	for (int i = 0; i < 4; i++)
		box({ 0.06f, 0.025f, 0.03f }, "33691e"_c, { -0.09f + 0.06f * i, 0.3f, 0.165f }, root, { 0, 0, i % 2 ? 0.6f : -0.6f }); // mouth

	Node3D *thermometer = Models::pivot(root, { 0.08f, 0.31f, 0.17f }, { 0, 0, -1.05f });
	Models::capsule(0.03f, 0.34f, white(), { 0, 0.16f, 0 }, thermometer);
	cylinder(0.012f, 0.012f, 0.16f, red(), { 0, 0.08f, 0.024f }, thermometer, 6); // mercury: on the tube, which is opaque
	ball(0.04f, red(), {}, thermometer, 8);

	sphere(0.045f, sweat, { -0.2f, 0.62f, 0.12f }, root, { 0.8f, 1.1f, 0.5f }, 8);
	cylinder(0, 0.035f, 0.06f, sweat, { -0.2f, 0.68f, 0.12f }, root, 6);
	lying_cylinder(0.16f, 0.06f, red(), { 0.27f, 0.74f, 0.1f }, root, 16); // badge
	lying_cylinder(0.13f, 0.07f, white(), { 0.27f, 0.74f, 0.11f }, root, 16);
	ServiceModels::cross_mark(root, { 0.27f, 0.74f, 0.15f }, 0.19f, red(), 0.03f);
}

// --- Damage ---

void broken_boards(Node3D *root) {
	const Color wood = "c8945a"_c, dark = "3e2a1a"_c;
	Node3D *hanging = Models::pivot(root, { 1.05f, 1.58f, 0.98f }, { 0, 0, 0.55f }); // from its last nail
	box({ 0.16f, 0.95f, 0.04f }, dim(wood, 0.92f), { 0, -0.45f, 0 }, hanging);
	box({ 0.02f, 0.12f, 0.045f }, dark, { 0.03f, -0.88f, 0 }, hanging, { 0, 0, 0.5f });
	ball(0.03f, "78909c"_c, { 0, 0, 0.03f }, hanging, 6);
	Node3D *short_one = Models::pivot(root, { 0.55f, 1.55f, 0.99f }, { 0, 0, -0.25f });
	box({ 0.14f, 0.55f, 0.04f }, dim(wood, 0.85f), { 0, -0.26f, 0 }, short_one);
	box({ 0.04f, 0.6f, 0.16f }, dim(wood, 0.86f), { 1.33f, 0.95f, -0.2f }, root, { -0.35f, 0, 0 }); // knocked out of the side wall
	box({ 0.02f, 0.5f, 0.16f }, dark, { 1.315f, 1, 0.05f }, root); // its hole
	for (int i = 0; i < 3; i++)
		box({ 0.16f, 0.02f, 0.02f }, "1f140c"_c, { 0.75f + 0.12f * i, i % 2 ? 1.66f : 1.7f, 0.91f }, root, { 0, 0, i % 2 ? 0.6f : -0.6f }); // crack

	box({ 1, 0.05f, 0.18f }, wood.lightened(0.05f), { 1.1f, 0.05f, 1.25f }, root, { 0, 0.5f, 0.08f }); // on the ground
	box({ 0.4f, 0.05f, 0.16f }, dim(wood, 0.95f), { 1.55f, 0.03f, 0.95f }, root, { 0, -0.4f, 0 });
	for (int i = 0; i < 6; i++) // chips
		box({ i % 2 ? 0.11f : 0.08f, 0.03f, 0.04f }, i % 2 ? wood.lightened(0.1f) : wood, { 0.75f + 0.3f * (i % 3), 0.02f, 1 + 0.4f * (i / 3) }, root, { 0, 1.1f * i, 0 });
	for (int i = 0; i < 3; i++)
		box({ 0.012f, 0.012f, 0.09f }, "90a4ae"_c, { 1.3f + 0.08f * i, 0.01f, 1.45f - 0.05f * i }, root, { 0, 0.9f * i, 0 }); // nails
}

void fallen_lamp_post(Node3D *root) {
	const Color iron = "37474f"_c, steel = "455a64"_c, glass = "cfe8f2"_c, smoke = "6f6f6f"_c;
	Node3D *post = Models::pivot(root, { 1.05f, 0, 1.15f }, { 0, 0, -0.55f });
	cylinder(0.08f, 0.1f, 0.1f, iron, { 0, 0.05f, 0 }, post, 8);
	cylinder(0.035f, 0.04f, 1.2f, steel, { 0, 0.65f, 0 }, post, 8);
	box({ 0.3f, 0.05f, 0.05f }, steel, { -0.12f, 1.25f, 0 }, post); // arm
	Node3D *lamp = Models::pivot(post, { -0.27f, 1.17f, 0 }, { 0, 0, 0.4f });
	cylinder(0.07f, 0.14f, 0.1f, iron, {}, lamp, 8);
	for (int i = 0; i < 3; i++)
		box({ 0.05f, 0.07f, 0.01f }, glass, { -0.05f + 0.05f * i, -0.08f, 0.03f }, lamp, { 0.3f, 0.8f * i, 0.6f }); // broken panes

	ServiceModels::sag_cable(root, Models::place_in(root, lamp).origin, { 1.45f, 0.02f, 1.45f }, -0.08f, "1c1c1c"_c, 0.018f); // torn out of the lamp
	cylinder(0.24f, 0.24f, 0.01f, "3a332c"_c, { 1.45f, 0.005f, 1.45f }, root, 10)->set_scale({ 1, 1, 0.75f }); // scorch
	for (int i = 0; i < 5; i++) { // sparks
		const float angle = i * kFullTurn / 5;
		box({ 0.035f, 0.22f, 0.035f }, i % 2 ? "fff176"_c : white(), Vector3(1.45f, 0, 1.45f) + on_ring(angle, 0.1f, 0.15f), root, { 0.7f * std::sin(angle), 0, -0.7f * std::cos(angle) });
	}
	ball(0.07f, "fff59d"_c, { 1.45f, 0.08f, 1.45f }, root, 6); // flash
	sphere(0.07f, smoke, { 1.57f, 0.3f, 1.4f }, root, { 1.2f, 0.9f, 1 }, 8);
	sphere(0.1f, smoke.lightened(0.1f), { 1.67f, 0.46f, 1.4f }, root, { 1.2f, 0.9f, 1 }, 8);
	for (int i = 0; i < 4; i++)
		box({ 0.04f, 0.01f, 0.03f }, glass, { 0.75f + 0.1f * i, 0.01f, i % 2 ? 1.47f : 1.35f }, root, { 0, float(i), 0 }); // shards
}

void sick_sign(Node3D *root) {
	constexpr float kLean = 0.16f; // the boards meet under the top bar
	Node3D *sign = Models::pivot(root, { 0.95f, 0, 1.3f }, { 0, -0.25f, 0 });
	box({ 0.44f, 0.58f, 0.03f }, white(), { 0, 0.3f, -0.09f }, sign, { kLean, 0, 0 });
	box({ 0.44f, 0.58f, 0.03f }, white(), { 0, 0.3f, 0.09f }, sign, { -kLean, 0, 0 });
	box({ 0.48f, 0.05f, 0.05f }, "2a9d8f"_c, { 0, 0.6f, 0 }, sign);
	Node3D *face = Models::pivot(sign, { 0, 0.3f, 0.115f }, { -kLean, 0, 0 });
	ServiceModels::cross_mark(face, { 0, 0.1f, 0 }, 0.16f, red(), 0.02f);
	ServiceModels::sign_text("SICK!", 0.11f, red(), { 0, -0.09f, 0.015f }, face);
}

void spilled_medicine(Node3D *root) {
	const Color feed[] = { "e9c86a"_c, "d9b450"_c, "f0d27c"_c }, brown = "8d4a1f"_c;
	sick_sign(root);
	for (int i = 0; i < 5; i++)
		sphere(0.14f, feed[i % 3], { 1.4f + 0.17f * (i % 3), 0.05f, 0.95f + 0.2f * (i / 3) }, root, { 1.2f, 0.4f, 1 }, 8);
	for (int i = 0; i < 3; i++)
		box({ 0.2f, 0.012f, 0.012f }, dim(feed[i], 0.9f), { 1.4f + 0.12f * i, 0.11f, 1.1f }, root, { 0, 0.7f * i, 0 }); // straws

	Node3D *bottle = Models::pivot(root, { 1.4f, 0.06f, 1.35f }, { kRightAngle, 0.6f, 0 });
	cylinder(0.05f, 0.05f, 0.14f, brown, {}, bottle, 10);
	cylinder(0.052f, 0.052f, 0.06f, white(), {}, bottle, 10); // label
	cylinder(0.025f, 0.04f, 0.04f, brown, { 0, 0.09f, 0 }, bottle, 8);
	cylinder(0.03f, 0.03f, 0.03f, red(), { 0, 0.125f, 0 }, bottle, 8); // cap
	for (int i = 0; i < 4; i++)
		sphere(0.018f, i % 2 ? white() : "ef9a9a"_c, { 1.5f + 0.05f * i, 0.02f, i % 2 ? 1.5f : 1.45f }, root, { 1, 0.6f, 1 }, 6); // pills
}

} // namespace

Node3D *ServiceModels::trouble_marker(const String &trade) {
	return by_trade(trade, broken_plank_marker, high_voltage_marker, sick_face_marker, HomeModels::trouble_marker);
}

Node3D *ServiceModels::damage_prop(const String &trade) {
	return by_trade(trade, broken_boards, fallen_lamp_post, spilled_medicine, HomeModels::damage_prop);
}

} // namespace godot
