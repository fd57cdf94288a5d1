// What the carpenter, the electrician and the vet wear, hold and carry.

#include "game/models/home_models.h"
#include "game/models/parts.h"
#include "support/records.h"

namespace godot {

using namespace parts;

namespace {

void hammer(Node3D *root) {
	const Color steel = "6f7a80"_c;
	cylinder(0.022f, 0.024f, 0.33f, "b5774a"_c, { 0, -0.12f, 0 }, root, 8);
	cylinder(0.028f, 0.028f, 0.1f, "3e2723"_c, {}, root, 8); // grip
	box({ 0.055f, 0.06f, 0.12f }, steel, { 0, -0.29f, -0.02f }, root);
	Models::set_pitch(cylinder(0.035f, 0.03f, 0.05f, "8a959b"_c, { 0, -0.29f, -0.1f }, root, 8), kRightAngle); // striking face
	for (float x : { -0.012f, 0.012f })
		box({ 0.018f, 0.035f, 0.1f }, steel, { x, -0.31f, 0.07f }, root, { 0.45f, 0, 0 }); // claws
}

void screwdriver(Node3D *root) {
	cylinder(0.03f, 0.026f, 0.14f, "e53935"_c, { 0, -0.01f, 0 }, root, 8);
	for (float y : { 0.04f, -0.05f })
		cylinder(0.032f, 0.032f, 0.02f, "fdd835"_c, { 0, y, 0 }, root, 8); // rings
	box({ 0.012f, 0.05f, 0.012f }, "ff7043"_c, { 0, 0, -0.03f }, root); // stripe
	box({ 0.01f, 0.07f, 0.02f }, "263238"_c, { 0.03f, 0.02f, 0 }, root); // clip
	cylinder(0.008f, 0.008f, 0.17f, "b0bec5"_c, { 0, -0.165f, 0 }, root, 6);
	box({ 0.022f, 0.03f, 0.005f }, "90a4ae"_c, { 0, -0.26f, 0 }, root); // blade
}

void syringe(Node3D *root) {
	const Color plastic = "eceff1"_c;
	cylinder(0.03f, 0.03f, 0.01f, plastic, { 0, 0.05f, 0 }, root, 10); // thumb rest
	cylinder(0.008f, 0.008f, 0.06f, plastic, { 0, 0.02f, 0 }, root, 6);
	box({ 0.09f, 0.012f, 0.03f }, plastic, { 0, -0.01f, 0 }, root); // finger flange
	cylinder(0.026f, 0.026f, 0.17f, "d6f1f4"_c, { 0, -0.1f, 0 }, root, 10); // barrel
	cylinder(0.0275f, 0.0275f, 0.09f, "4dd0b5"_c, { 0, -0.138f, 0 }, root, 10); // medicine: round the barrel, which is opaque
	for (int i = 0; i < 3; i++)
		box({ 0.006f, 0.004f, 0.02f }, "37474f"_c, { 0.026f, -0.05f - 0.04f * i, 0 }, root); // scale
	cylinder(0.006f, 0.012f, 0.03f, "b0bec5"_c, { 0, -0.2f, 0 }, root, 6); // nozzle
	cylinder(0.002f, 0.003f, 0.09f, "cfd8dc"_c, { 0, -0.26f, 0 }, root, 4);
}

void toolbox_and_planks(Node3D *root) {
	const Color wood = "deb27a"_c, red = "d32f2f"_c, iron = "37474f"_c;
	box({ 0.14f, 1.05f, 0.035f }, wood, { -0.04f, 0.05f, 0.02f }, root, { 0, 0, 0.32f });
	box({ 0.14f, 1.05f, 0.035f }, dim(wood, 0.92f), { 0.06f, 0.05f, 0.06f }, root, { 0, 0, 0.22f });
	box({ 0.46f, 0.22f, 0.24f }, red, { 0, 0, 0.13f }, root);
	box({ 0.48f, 0.05f, 0.26f }, dim(red, 0.8f), { 0, 0.12f, 0.13f }, root); // lid
	for (float x : { -0.12f, 0.12f })
		box({ 0.05f, 0.08f, 0.05f }, iron, { x, 0.17f, 0.13f }, root); // handle
	box({ 0.29f, 0.04f, 0.05f }, iron, { 0, 0.22f, 0.13f }, root);
	box({ 0.08f, 0.05f, 0.02f }, "fdd835"_c, { 0, 0.05f, 0.255f }, root); // latch
	box({ 0.03f, 0.25f, 0.03f }, "a0522d"_c, { 0.17f, 0.25f, 0.2f }, root, { 0, 0, -0.2f }); // hammer
	box({ 0.1f, 0.04f, 0.04f }, "6f7a80"_c, { 0.195f, 0.37f, 0.2f }, root, { 0, 0, -0.2f });
	box({ 0.24f, 0.035f, 0.1f }, "4e342e"_c, { 0, 0.3f, 0.04f }, root, { 0, 0, 0.27f }); // strap round the planks
}

void ladder_and_cable(Node3D *root) {
	const Color metal = "b0bec5"_c, orange = "ef6c00"_c;
	for (float x : { -0.15f, 0.15f })
		box({ 0.04f, 1, 0.05f }, metal, { x, 0.05f, -0.02f }, root);
	for (int i = 0; i < 5; i++)
		box({ 0.3f, 0.03f, 0.04f }, dim(metal, 0.9f), { 0, -0.35f + 0.2f * i, -0.02f }, root); // rungs
	MeshInstance3D *coil = torus(0.13f, 0.21f, orange, { 0, 0.15f, 0.1f }, root, 14, 8);
	coil->set_rotation({ kRightAngle, 0, 0 });
	MeshInstance3D *second_turn = Models::part(coil->get_mesh(), "e65100"_c, { 0.01f, 0.13f, 0.15f }, root, true);
	second_turn->set_rotation({ kRightAngle, 0, 0.3f });
	second_turn->set_scale({ 0.95f, 0.95f, 0.95f });
	beam(root, { 0.18f, 0.05f, 0.14f }, { 0.24f, -0.2f, 0.12f }, 0.025f, orange, 6); // loose end
	box({ 0.05f, 0.03f, 0.12f }, "37474f"_c, { 0, 0.35f, 0.06f }, root); // hook
}

void medical_bag(Node3D *root) {
	const Color teal = "26a69a"_c;
	box({ 0.42f, 0.46f, 0.24f }, teal, { 0, 0.12f, 0.08f }, root);
	roller(0.12f, 0.425f, teal.lightened(0.06f), { 0, 0.35f, 0.08f }, root, 12); // a little longer than the bag, or their sides flicker
	box({ 0.34f, 0.24f, 0.08f }, dim(teal, 0.85f), { 0, 0.04f, 0.22f }, root); // front pocket
	box({ 0.22f, 0.22f, 0.02f }, "ffffff"_c, { 0, 0.07f, 0.265f }, root);
	ServiceModels::cross_mark(root, { 0, 0.07f, 0.28f }, 0.17f, "e53935"_c, 0.02f);
	box({ 0.1f, 0.06f, 0.04f }, "eceff1"_c, { 0, 0.49f, 0.08f }, root); // handle
	for (float x : { -0.13f, 0.13f })
		box({ 0.05f, 0.42f, 0.03f }, "37474f"_c, { x, 0.14f, -0.06f }, root); // straps
	for (float x : { -0.225f, 0.225f })
		box({ 0.04f, 0.24f, 0.16f }, dim(teal, 0.9f), { x, 0.06f, 0.08f }, root); // side pockets
}

} // namespace

Dictionary ServiceModels::look(const String &trade) {
	if (trade == "carpenter")
		return dictionary_of({ { "skin", "e8b48f"_c }, { "shirt", "b23a3a"_c }, { "overalls", "c8a165"_c }, { "pants", "4e5d6c"_c },
				{ "hair", "8d5524"_c }, { "shoes", "5d4037"_c }, { "style", "cap" }, { "cap", "6d4c41"_c }, { "beard", true } });
	if (trade == "electric")
		return dictionary_of({ { "skin", "c68e65"_c }, { "shirt", "1e5aa8"_c }, { "overalls", "ef6c00"_c }, { "pants", "1e5aa8"_c },
				{ "hair", "2d1e17"_c }, { "shoes", "212121"_c }, { "style", "short" }, { "acc", "helmet" } });
	if (trade == "vet")
		return dictionary_of({ { "skin", "f2c29b"_c }, { "shirt", "f7f9f9"_c }, { "pants", "26a69a"_c },
				{ "hair", "4e342e"_c }, { "shoes", "eceff1"_c }, { "style", "bun" } });
	return HomeModels::service_look(trade);
}

Node3D *ServiceModels::tool(const String &trade) {
	return by_trade(trade, hammer, screwdriver, syringe, HomeModels::service_tool);
}

Node3D *ServiceModels::kit(const String &trade) {
	return by_trade(trade, toolbox_and_planks, ladder_and_cable, medical_bag, HomeModels::service_kit);
}

} // namespace godot
