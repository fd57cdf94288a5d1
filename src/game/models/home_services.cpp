// The two trades that repair the workers' homes: their shops, their workers' gear, and the damage that they repair.

#include "game/models/home_models.h"

#include "game/models/parts.h"
#include "support/lasting.h"
#include "support/records.h"

namespace godot {

using namespace parts;

namespace {

constexpr float kGround = 0.17f; // damage lies on a home's floor

Color water() { return HomeModels::water_color(); }
Color copper() { return "b87333"_c; }
Color iron() { return "37474f"_c; }

// Returns a place on its red face.
Node3D *alert_disc(Node3D *root, float radius, float roll) {
	lying_cylinder(radius, 0.04f, "ffffff"_c, { 0.27f, 0.82f, 0.09f }, root, 14);
	lying_cylinder(radius - 0.025f, 0.04f, "e53935"_c, { 0.27f, 0.82f, 0.1f }, root, 14);
	return Models::pivot(root, { 0.27f, 0.82f, 0.125f }, { 0, 0, roll });
}

// Returns its tip.
MeshInstance3D *water_drop(Node3D *parent, const Vector3 &centre, float radius, const Vector3 &scale, float tip_radius, float tip_height) {
	sphere(radius, water(), centre, parent, scale, 10);
	return cylinder(0, tip_radius, tip_height, water(), centre + Vector3(0, 0.18f, 0), parent, 10);
}

// --- The plumber ---

void plumber_sign(Node3D *shop) {
	Node3D *sign = Models::pivot(shop, { -0.35f, 2.7f, 0.3f }, { -0.3f, 0, 0 });
	Node3D *wrench = Models::pivot(sign, { 0, 0, 0.06f }, { 0, 0, -0.7f });
	box({ 0.14f, 0.95f, 0.07f }, "d32f2f"_c, {}, wrench);
	box({ 0.3f, 0.1f, 0.09f }, "90a4ae"_c, { 0.07f, 0.46f, 0 }, wrench); // jaws
	box({ 0.09f, 0.26f, 0.09f }, "90a4ae"_c, { -0.06f, 0.58f, 0 }, wrench);
	box({ 0.32f, 0.1f, 0.09f }, "90a4ae"_c, { 0.06f, 0.68f, 0 }, wrench);
	box({ 0.2f, 0.09f, 0.11f }, "78909c"_c, { 0, 0.33f, 0 }, wrench); // nut
	Models::set_roll(cylinder(0.07f, 0.07f, 0.8f, copper(), { 0, 0, -0.03f }, sign, 8), 0.7f);
	water_drop(sign, { -0.45f, 0.3f, 0.06f }, 0.17f, { 0.8f, 1.05f, 0.4f }, 0.12f, 0.18f);
	for (float x : { -0.85f, 0.05f })
		box({ 0.05f, 0.6f, 0.05f }, iron(), { x, 2.4f, 0.2f }, shop);
	box({ 0.95f, 0.05f, 0.05f }, iron(), { -0.4f, 2.69f, 0.21f }, shop); // the sign hangs on this
}

void plumber_shop(Node3D *shop) {
	const Color grout = "eaf4fb"_c;
	Node3D *glow = ServiceModels::night_glow_group(shop);
	box({ 3.12f, 0.25f, 2.32f }, "cfd3d6"_c, { -0.4f, 0.125f, -0.45f }, shop);
	box({ 3, 1.85f, 2.2f }, "5aa0d6"_c, { -0.4f, 1.175f, -0.45f }, shop);
	for (int i = 1; i <= 7; i++)
		box({ 3.01f, 0.018f, 0.02f }, grout, { -0.4f, 0.25f + 1.85f * i / 8, 0.656f }, shop);
	for (int i = 1; i <= 9; i++)
		box({ 0.018f, 1.8f, 0.02f }, grout, { -1.9f + 0.3f * i, 1.175f, 0.656f }, shop);
	box({ 3.2f, 0.14f, 2.4f }, "455a64"_c, { -0.4f, 2.17f, -0.45f }, shop);

	box({ 1.3f, 1.45f, 0.06f }, "263238"_c, { -0.9f, 0.95f, 0.68f }, shop); // garage door, its shutter half up
	for (int i = 0; i < 6; i++)
		box({ 1.36f, 0.1f, 0.05f }, "b0bec5"_c, { -0.9f, 1.63f - 0.12f * i, 0.72f }, shop);
	ServiceModels::glow_box(glow, { 1.2f, 0.6f, 0.01f }, { -0.9f, 0.55f, 0.716f });
	ServiceModels::window(shop, glow, "fafafa"_c, { 0.45f, 1.2f, 0.65f }, 0.7f, 0.6f);
	for (int i = 0; i < 3; i++) { // pipes, in front of the doorway
		const float y = 0.35f + 0.12f * i;
		beam(shop, { -1.45f, y, 0.75f }, { -0.35f, y, 0.75f }, 0.04f, i % 2 ? copper() : "cfd8dc"_c, 6);
	}

	for (int i = 0; i < 6; i++) // a stack of pipes
		lying_cylinder(0.07f, 1.3f, i % 2 ? copper() : "e0e0e0"_c, { 1.7f - 0.14f * (i % 3), 0.07f + 0.14f * (i / 3), -0.25f }, shop, 8);
	box({ 0.12f, 0.28f, 0.9f }, "6d4c41"_c, { 1.83f, 0.14f, -0.25f }, shop);
	cylinder(0.24f, 0.24f, 1, "fafafa"_c, { 1.6f, 0.5f, 1.2f }, shop, 12); // water heater
	cylinder(0.25f, 0.25f, 0.06f, "1e88e5"_c, { 1.6f, 1.02f, 1.2f }, shop, 12);
	ball(0.04f, "e53935"_c, { 1.6f, 0.75f, 1.42f }, shop, 6);
	beam(shop, { 1.6f, 1.02f, 1.2f }, { 1.6f, 1.2f, 0.9f }, 0.025f, copper(), 6);
	plumber_sign(shop);
}

void pipe_wrench(Node3D *root) {
	cylinder(0.025f, 0.025f, 0.3f, "d32f2f"_c, { 0, -0.08f, 0 }, root, 6);
	box({ 0.05f, 0.12f, 0.05f }, "90a4ae"_c, { 0, -0.28f, 0 }, root);
	box({ 0.05f, 0.04f, 0.12f }, "78909c"_c, { 0, -0.36f, -0.035f }, root); // jaws
	box({ 0.05f, 0.04f, 0.1f }, "78909c"_c, { 0, -0.27f, -0.075f }, root);
}

void plumber_kit(Node3D *root) {
	const Color blue = "1e5aa8"_c;
	for (int i = 0; i < 3; i++)
		box({ 0.06f, 1, 0.06f }, i % 2 ? copper() : "eceff1"_c, { 0.08f * (i - 1), 0.05f, -0.01f }, root, { 0, 0, 0.3f }); // pipes
	box({ 0.44f, 0.22f, 0.24f }, blue, { 0, 0, 0.14f }, root); // toolbox
	box({ 0.46f, 0.05f, 0.26f }, dim(blue, 0.8f), { 0, 0.12f, 0.14f }, root);
	box({ 0.24f, 0.04f, 0.05f }, iron(), { 0, 0.2f, 0.14f }, root);
	for (float x : { -0.1f, 0.1f })
		box({ 0.03f, 0.05f, 0.04f }, iron(), { x, 0.165f, 0.14f }, root); // the handle's feet
	Node3D *plunger = Models::pivot(root, { 0.18f, 0.15f, 0.22f }, { 0, 0, -0.25f });
	cylinder(0.015f, 0.015f, 0.45f, "a0703f"_c, { 0, 0.12f, 0 }, plunger, 5);
	cylinder(0.08f, 0.06f, 0.08f, "c62828"_c, { 0, 0.37f, 0 }, plunger, 8);
}

void leak_marker(Node3D *root) {
	ServiceModels::map_pin(root, "0d47a1"_c);
	water_drop(root, { 0, 0.5f, 0.06f }, 0.15f, { 1, 1, 0.45f }, 0.14f, 0.2f)->set_scale({ 1, 1, 0.45f }); // a round tip would stick out of the pin's back
	ball(0.04f, "e3f2fd"_c, { -0.05f, 0.53f, 0.13f }, root, 6);
	Node3D *wrench = alert_disc(root, 0.15f, -0.7f);
	box({ 0.035f, 0.14f, 0.015f }, "ffffff"_c, { 0, -0.025f, 0 }, wrench);
	box({ 0.09f, 0.03f, 0.015f }, "ffffff"_c, { 0, 0.04f, 0 }, wrench);
	for (float x : { -0.032f, 0.032f })
		box({ 0.026f, 0.05f, 0.015f }, "ffffff"_c, { x, 0.07f, 0 }, wrench);
}

void burst_pipe(Node3D *root) {
	const Color spray = water().lightened(0.3f);
	cylinder(0.6f, 0.6f, 0.01f, water().lightened(0.15f), { 0, kGround, 0 }, root, 14)->set_scale({ 1.3f, 1, 0.8f }); // puddles
	cylinder(0.3f, 0.3f, 0.01f, water().lightened(0.35f), { 0.35f, kGround + 0.002f, 0.2f }, root, 10);
	beam(root, { -0.5f, 0.6f, -0.3f }, { 0, 0.6f, -0.3f }, 0.04f, copper(), 8);
	beam(root, { 0.08f, 0.6f, -0.3f }, { 0.5f, 0.62f, -0.32f }, 0.04f, copper(), 8);
	for (int i = 0; i < 6; i++) {
		const float angle = -0.6f + 0.24f * i;
		sphere(0.045f, spray, { 0.04f + 0.35f * std::sin(angle), 0.6f + 0.35f * std::cos(angle), -0.25f }, root, { 0.8f, 1.3f, 0.8f }, 6);
	}
	for (int i = 0; i < 3; i++)
		ball(0.035f, water(), { -0.1f + 0.1f * i, 0.35f - 0.06f * i, -0.2f + 0.05f * i }, root, 6); // falling drops
}

// --- The appliance repairman ---

void appliance_roof(Node3D *shop) {
	const Color metal = "b0bec5"_c;
	beam(shop, { -1.5f, 2.3f, -0.85f }, { -1.5f, 2.75f, -0.85f }, 0.025f, metal, 5); // satellite dish
	cylinder(0.32f, 0.05f, 0.12f, "eceff1"_c, { -1.5f, 2.79f, -0.81f }, shop, 12)->set_rotation({ 0.9f, 0.4f, 0 });
	beam(shop, { 0.55f, 2.3f, -1.05f }, { 0.55f, 3.2f, -1.05f }, 0.02f, metal, 5); // aerial
	for (int i = 0; i < 4; i++)
		box({ 0.6f - 0.06f * i, 0.02f, 0.02f }, metal, { 0.55f, 2.8f + 0.12f * i, -1.05f }, shop);

	Node3D *plug = Models::pivot(shop, { -0.35f, 2.7f, 0.35f }, { -0.3f, 0, 0 });
	box({ 0.42f, 0.36f, 0.14f }, "fafafa"_c, {}, plug);
	box({ 0.3f, 0.12f, 0.12f }, "eceff1"_c, { 0, -0.24f, 0 }, plug);
	for (float x : { -0.1f, 0.1f })
		box({ 0.05f, 0.22f, 0.05f }, "ffd54f"_c, { x, 0.28f, 0 }, plug); // prongs
	ServiceModels::extrude_outline(ServiceModels::bolt_outline(), 0.06f, "e65100"_c, { 0, 0, 0.08f }, plug, 0.32f);
	beam(plug, { 0, -0.3f, 0 }, { 0.35f, -0.5f, 0.02f }, 0.025f, iron(), 5);
	for (float x : { -0.65f, -0.05f })
		box({ 0.05f, 0.55f, 0.05f }, iron(), { x, 2.42f, 0.25f }, shop);
	box({ 0.65f, 0.05f, 0.05f }, iron(), { -0.35f, 2.68f, 0.26f }, shop); // the sign hangs on this
}

void appliance_shop(Node3D *shop) {
	const Color screens[] = { "4fc3f7"_c, "81c784"_c, "ffb74d"_c };
	Node3D *glow = ServiceModels::night_glow_group(shop);
	box({ 3.12f, 0.25f, 2.32f }, "a59d92"_c, { -0.45f, 0.125f, -0.45f }, shop);
	box({ 3, 1.9f, 2.2f }, "f0d9a8"_c, { -0.45f, 1.2f, -0.45f }, shop);
	box({ 3.02f, 0.2f, 0.04f }, "e65100"_c, { -0.45f, 2.05f, 0.66f }, shop);
	box({ 3.2f, 0.14f, 2.4f }, "5d4037"_c, { -0.45f, 2.22f, -0.45f }, shop);

	// The glass is opaque, so the sill and its TVs stand just in front of it.
	box({ 1.9f, 1.15f, 0.05f }, "3e2723"_c, { -0.9f, 1.1f, 0.675f }, shop);
	box({ 1.8f, 1.05f, 0.03f }, dim("9fd0e6"_c, 0.65f), { -0.9f, 1.1f, 0.695f }, shop);
	box({ 1.8f, 0.05f, 0.25f }, "8d6e4a"_c, { -0.9f, 0.72f, 0.74f }, shop);
	for (int i = 0; i < 3; i++) {
		const float x = -1.5f + 0.6f * i;
		box({ 0.48f, 0.34f, 0.12f }, "212121"_c, { x, 0.92f, 0.72f }, shop);
		box({ 0.4f, 0.26f, 0.01f }, screens[i], { x, 0.93f, 0.782f }, shop);
		ServiceModels::glow_box(glow, { 0.4f, 0.26f, 0.004f }, { x, 0.93f, 0.792f });
	}
	box({ 0.7f, 1.55f, 0.05f }, "6d4c41"_c, { 0.5f, 1.03f, 0.675f }, shop); // door
	ball(0.03f, "ffd54f"_c, { 0.27f, 1, 0.71f }, shop, 6);

	HomeModels::fridge(shop, { 1.55f, 0, -0.25f }); // beside the base, so on the ground
	box({ 0.55f, 0.75f, 0.55f }, "fafafa"_c, { 1.6f, 0.375f, 1.2f }, shop); // washing machine
	lying_cylinder(0.17f, 0.03f, "90a4ae"_c, { 1.6f, 0.38f, 1.48f }, shop, 12);
	lying_cylinder(0.13f, 0.045f, dim(water(), 0.8f), { 1.6f, 0.38f, 1.48f }, shop, 12);
	box({ 0.5f, 0.08f, 0.02f }, "cfd8dc"_c, { 1.6f, 0.68f, 1.48f }, shop);
	appliance_roof(shop);
}

void multimeter(Node3D *hand) {
	Node3D *root = Models::pivot(hand, { 0, -0.08f, 0 }, {});
	box({ 0.1f, 0.16f, 0.04f }, "fdd835"_c, {}, root);
	box({ 0.07f, 0.05f, 0.01f }, "263238"_c, { 0, 0.04f, 0.022f }, root);
	lying_cylinder(0.02f, 0.015f, iron(), { 0, -0.025f, 0.024f }, root, 8);
	beam(root, { -0.025f, -0.08f, 0 }, { -0.05f, -0.24f, 0.02f }, 0.006f, "e53935"_c, 4); // probes
	beam(root, { 0.025f, -0.08f, 0 }, { 0.05f, -0.24f, 0.02f }, 0.006f, "212121"_c, 4);
}

void appliance_kit(Node3D *root) {
	box({ 0.46f, 0.34f, 0.2f }, "607d8b"_c, { 0, 0.08f, 0.12f }, root);
	box({ 0.48f, 0.04f, 0.22f }, "455a64"_c, { 0, 0.26f, 0.12f }, root);
	box({ 0.2f, 0.05f, 0.04f }, "263238"_c, { 0, 0.3f, 0.12f }, root);
	box({ 0.1f, 0.06f, 0.02f }, "e65100"_c, { 0, 0.1f, 0.225f }, root);
	Models::set_pitch(torus(0.1f, 0.16f, "212121"_c, { 0, 0.38f, 0.06f }, root, 12, 6), kRightAngle); // cable
}

void broken_screen_marker(Node3D *root) {
	const Color black = "212121"_c;
	ServiceModels::map_pin(root, "bf360c"_c);
	box({ 0.42f, 0.3f, 0.06f }, black, { 0, 0.56f, 0.07f }, root);
	box({ 0.36f, 0.24f, 0.01f }, "90a4ae"_c, { 0, 0.56f, 0.103f }, root);
	for (int i = 0; i < 3; i++)
		box({ 0.16f, 0.015f, 0.01f }, black, { -0.04f + 0.05f * i, 0.6f - 0.05f * i, 0.11f }, root, { 0, 0, i % 2 ? 0.8f : -0.6f }); // cracks
	for (float side : { -1, 1 })
		box({ 0.02f, 0.12f, 0.02f }, black, { 0.07f * side, 0.76f, 0.07f }, root, { 0, 0, 0.5f * side }); // antennas
	Node3D *cross = alert_disc(root, 0.14f, 0);
	for (float side : { -1, 1 })
		box({ 0.15f, 0.035f, 0.015f }, "ffffff"_c, {}, cross, { 0, 0, side * kHalfTurn / 4 });
}

void short_circuit(Node3D *root) {
	cylinder(0.28f, 0.28f, 0.01f, "3a332c"_c, { 0, kGround, 0 }, root, 10); // scorch
	for (int i = 0; i < 3; i++)
		sphere(0.12f + 0.05f * i, "6f6f6f"_c.lightened(0.12f * i), { 0.05f * i, 0.6f + 0.28f * i, -0.05f * i }, root, { 1.2f, 0.9f, 1 }, 8); // smoke
	for (int i = 0; i < 4; i++) { // sparks
		const float angle = i * kRightAngle;
		box({ 0.03f, 0.16f, 0.03f }, i % 2 ? "fff176"_c : "ffffff"_c, on_ring(angle, 0.16f, 0.3f), root, { 0, -angle, -0.9f });
	}
	beam(root, { -0.4f, kGround, 0.1f }, { 0, 0.2f, 0 }, 0.018f, "212121"_c, 5);
}

using Fill = void (*)(Node3D *root);

Node3D *by_trade(const String &trade, Fill plumber, Fill appliance) {
	Node3D *root = memnew(Node3D);
	if (trade == "plumber")
		plumber(root);
	else if (trade == "appliance")
		appliance(root);
	return root;
}

} // namespace

const Array &HomeModels::service_trades() {
	static const Array &trades = lasting(Array::make("plumber", "appliance"));
	return trades;
}

Dictionary HomeModels::service_look(const String &trade) {
	if (trade == "plumber")
		return dictionary_of({ { "skin", "e0ac69"_c }, { "shirt", "c62828"_c }, { "overalls", "1e5aa8"_c }, { "pants", "1e5aa8"_c },
				{ "hair", "3e2723"_c }, { "shoes", "5d4037"_c }, { "style", "cap" }, { "cap", "1e5aa8"_c }, { "beard", true } });
	if (trade == "appliance")
		return dictionary_of({ { "skin", "c68e65"_c }, { "shirt", "78909c"_c }, { "overalls", "e65100"_c }, { "pants", "37474f"_c },
				{ "hair", "1b1b1b"_c }, { "shoes", "212121"_c }, { "style", "short" } });
	return Dictionary();
}

Node3D *HomeModels::service_shop(const String &trade) {
	return by_trade(trade, plumber_shop, appliance_shop);
}

Node3D *HomeModels::service_tool(const String &trade) {
	return by_trade(trade, pipe_wrench, multimeter);
}

Node3D *HomeModels::service_kit(const String &trade) {
	return by_trade(trade, plumber_kit, appliance_kit);
}

Node3D *HomeModels::trouble_marker(const String &trade) {
	return by_trade(trade, leak_marker, broken_screen_marker);
}

Node3D *HomeModels::damage_prop(const String &trade) {
	return by_trade(trade, burst_pipe, short_circuit);
}

} // namespace godot
