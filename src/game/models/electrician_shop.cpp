// The electrician's: a brick block in hazard stripes, with its own pole and generator.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

Color concrete() { return "b9bcbe"_c; }
Color yellow() { return "f9c80e"_c; }
Color black() { return "222222"_c; }
Color iron() { return "37474f"_c; }
Color insulator() { return "7fbf9a"_c; }

// A bolt on a yellow triangle, which reaches `reach` to either side and upwards.
void warning_sign(Node3D *root, const Vector3 &centre, float reach, float bolt_height) {
	const float foot = 0.04f - reach;
	ServiceModels::extrude_outline(Array::make(Vector2(0, reach), Vector2(-reach, foot), Vector2(reach, foot)), 0.02f, yellow(), centre, root, 1);
	ServiceModels::extrude_outline(ServiceModels::bolt_outline(), 0.02f, black(), centre + Vector3(0, -0.02f, 0.01f), root, bolt_height);
}

void add_block(Node3D *root) {
	const Color brick = "a9573f"_c, mortar = brick.lightened(0.3f);
	box({ 3.02f, 0.3f, 2.32f }, dim(concrete(), 0.82f), { -0.55f, 0.15f, -0.45f }, root); // plinth
	box({ 2.9f, 1.75f, 2.2f }, brick, { -0.55f, 1.175f, -0.45f }, root);
	for (int i = 0; i < 8; i++) {
		const float y = 0.45f + 0.2f * i;
		box({ 2.91f, 0.022f, 0.02f }, mortar, { -0.55f, y, 0.655f }, root);
		box({ 0.02f, 0.022f, 2.21f }, mortar, { 0.905f, y, -0.45f }, root);
	}
	for (int i = 0; i < 10; i++) // darker bricks here and there
		box({ 0.22f, 0.13f, 0.025f }, dim(brick, i % 2 ? 0.8f : 0.85f), { float(std::fmod(0.77 * i, 2.6) - 1.85), 0.55f + 0.2f * (i % 7), 0.656f }, root);
	for (float x : { -2.0f, 0.9f })
		box({ 0.18f, 2.05f, 0.18f }, concrete(), { x, 1.025f, 0.65f }, root); // pilasters
}

void add_roof(Node3D *root) {
	box({ 3.1f, 0.14f, 2.4f }, "8e9396"_c, { -0.55f, 2.12f, -0.45f }, root);
	box({ 3.1f, 0.1f, 0.08f }, concrete(), { -0.55f, 2.24f, -1.61f }, root); // parapets
	box({ 0.08f, 0.1f, 2.4f }, concrete(), { -2.06f, 2.24f, -0.45f }, root);

	box({ 3.14f, 0.2f, 0.04f }, yellow(), { -0.55f, 2.11f, 0.77f }, root); // hazard bands
	for (int i = 0; i < 13; i++)
		box({ 0.07f, 0.19f, 0.045f }, black(), { -1.95f + 0.233f * i, 2.11f, 0.774f }, root, { 0, 0, 0.6f });
	box({ 0.04f, 0.2f, 2.44f }, yellow(), { 1.02f, 2.11f, -0.45f }, root);
	for (int i = 0; i < 9; i++)
		box({ 0.045f, 0.19f, 0.07f }, black(), { 1.024f, 2.11f, -1.5f + 0.26f * i }, root, { 0.6f, 0, 0 });

	box({ 0.7f, 0.4f, 0.5f }, "d5d9db"_c, { -1.3f, 2.39f, -0.85f }, root); // air unit
	cylinder(0.17f, 0.17f, 0.02f, iron(), { -1.3f, 2.6f, -0.85f }, root, 12);
	cylinder(0.06f, 0.06f, 0.45f, "90a4ae"_c, { 0.35f, 2.35f, -1.05f }, root, 8); // vent pipe
	cylinder(0.09f, 0.09f, 0.05f, "78909c"_c, { 0.35f, 2.59f, -1.05f }, root, 8);
}

void add_emblem(Node3D *root) {
	for (float x : { -0.65f, -0.15f })
		box({ 0.06f, 0.5f, 0.06f }, iron(), { x, 2.35f, 0.29f }, root);
	lying_cylinder(0.46f, 0.05f, yellow(), { -0.4f, 2.77f, 0.32f }, root, 18);
	lying_cylinder(0.4f, 0.06f, black(), { -0.4f, 2.77f, 0.35f }, root, 18);
	ServiceModels::extrude_outline(ServiceModels::bolt_outline(), 0.06f, yellow(), { -0.4f, 2.77f, 0.39f }, root, 0.72f);
}

void add_jamb(Node3D *root, float x, float stripe_roll) {
	box({ 0.12f, 1.45f, 0.1f }, yellow(), { x, 0.725f, 0.7f }, root);
	for (int i = 0; i < 4; i++)
		box({ 0.125f, 0.05f, 0.105f }, black(), { x, 0.2f + 0.34f * i, 0.7f }, root, { 0, 0, stripe_roll });
}

void add_roll_up_door(Node3D *root, Node3D *lights) {
	// The gap under the door, its light and the reel in it are in front of the plinth, whose face is at z 0.71.
	box({ 1.15f, 0.5f, 0.02f }, "2b2b2b"_c, { 0.25f, 0.25f, 0.71f }, root);
	ServiceModels::glow_box(lights, { 1.11f, 0.46f, 0.004f }, { 0.25f, 0.25f, 0.723f });
	lying_cylinder(0.14f, 0.1f, "e64a19"_c, { 0, 0.18f, 0.78f }, root, 10);
	box({ 1.15f, 0.95f, 0.04f }, "8f979c"_c, { 0.25f, 0.975f, 0.71f }, root);
	for (int i = 0; i < 7; i++)
		box({ 1.15f, 0.025f, 0.02f }, "6f777c"_c, { 0.25f, 0.55f + 0.13f * i, 0.735f }, root); // slats
	box({ 1.45f, 0.2f, 0.18f }, "5f6a70"_c, { 0.25f, 1.55f, 0.74f }, root); // roller box
	add_jamb(root, -0.395f, -0.5f);
	add_jamb(root, 0.895f, 0.5f);
	box({ 1.5f, 0.04f, 0.5f }, concrete(), { 0.25f, 0.02f, 0.95f }, root); // apron
}

void add_meter_cabinet(Node3D *root, Node3D *lights) {
	box({ 0.66f, 1.15f, 0.05f }, iron(), { -0.8f, 0.875f, 0.675f }, root);
	box({ 0.56f, 1.06f, 0.05f }, "5c6b73"_c, { -0.8f, 0.83f, 0.7f }, root);
	ball(0.035f, "cfd8dc"_c, { -0.6f, 0.85f, 0.74f }, root, 6);
	warning_sign(root, { -0.8f, 1.1f, 0.73f }, 0.13f, 0.16f);
	box({ 0.7f, 0.3f, 0.32f }, dim(concrete(), 0.92f), { -0.8f, 0.15f, 0.85f }, root); // step
	box({ 0.05f, 0.05f, 0.16f }, black(), { -0.8f, 1.55f, 0.75f }, root); // lamp
	cylinder(0.08f, 0.06f, 0.1f, iron(), { -0.8f, 1.5f, 0.83f }, root, 8);
	ServiceModels::glow_ball(lights, 0.055f, { -0.8f, 1.44f, 0.83f });
}

void add_barred_window(Node3D *root, Node3D *lights) {
	ServiceModels::window(root, lights, "cfd3d6"_c, { -1.62f, 1.12f, 0.65f }, 0.48f, 0.48f);
	for (float x : { -1.74f, -1.62f, -1.5f })
		box({ 0.02f, 0.5f, 0.02f }, iron(), { x, 1.12f, 0.75f }, root);
}

void add_sign(Node3D *root) {
	box({ 2.7f, 0.3f, 0.04f }, black(), { -0.45f, 1.82f, 0.69f }, root);
	ServiceModels::sign_text("ELECTRICIAN", 0.2f, yellow(), { -0.45f, 1.82f, 0.715f }, root);
}

void add_power_pole(Node3D *root) {
	const Color wood = "6d5844"_c;
	const Vector3 insulators[] = { { 1.8f, 3.06f, -1.63f }, { 1.8f, 3.32f, -1.25f }, { 1.8f, 3.06f, -0.87f } };
	cylinder(0.06f, 0.085f, 3.3f, wood, { 1.8f, 1.65f, -1.25f }, root, 8);
	box({ 0.1f, 0.09f, 0.95f }, dim(wood, 0.85f), { 1.8f, 3, -1.25f }, root); // crossarm
	for (const Vector3 &at : insulators) {
		cylinder(0.035f, 0.05f, 0.08f, insulator(), at, root, 8);
		cylinder(0.045f, 0.045f, 0.03f, insulator().lightened(0.2f), at + Vector3(0, 0.05f, 0), root, 8);
	}

	cylinder(0.15f, 0.15f, 0.42f, "90a4ae"_c, { 2.04f, 2.45f, -1.25f }, root, 10); // transformer
	cylinder(0.16f, 0.16f, 0.04f, "78909c"_c, { 2.04f, 2.68f, -1.25f }, root, 10);
	box({ 0.2f, 0.06f, 0.06f }, "546e7a"_c, { 1.9f, 2.45f, -1.25f }, root);
	for (float x : { 1.98f, 2.1f })
		cylinder(0.02f, 0.03f, 0.1f, insulator(), { x, 2.75f, -1.25f }, root, 6); // bushings
}

void add_wiring(Node3D *root) {
	constexpr struct { float pole_z, pole_y, wall_z; } kCables[] = { { -1.63f, 3.13f, -1.05f }, { -1.25f, 3.39f, -0.75f }, { -0.87f, 3.13f, -0.45f } };
	for (const auto &cable : kCables) {
		box({ 0.24f, 0.04f, 0.04f }, "546e7a"_c, { 0.96f, 1.7f, cable.wall_z }, root);
		cylinder(0.03f, 0.04f, 0.07f, insulator(), { 1.02f, 1.75f, cable.wall_z }, root, 6);
		ServiceModels::sag_cable(root, { 1.8f, cable.pole_y, cable.pole_z }, { 1.02f, 1.79f, cable.wall_z }, 0.22f, "1c1c1c"_c, 0.012f);
	}
	beam(root, { 0.96f, 1.65f, -0.75f }, { 0.96f, 1.15f, -0.75f }, 0.025f, "78909c"_c, 6); // conduit
	box({ 0.08f, 0.42f, 0.32f }, "cfd8dc"_c, { 0.95f, 0.95f, -0.75f }, root); // meter
	roller(0.07f, 0.02f, "fafafa"_c, { 1, 1, -0.75f }, root, 10);
}

void add_generator(Node3D *root) {
	const Color green = "5f7d6e"_c;
	box({ 0.85f, 0.08f, 0.75f }, concrete(), { 1.75f, 0.04f, -0.1f }, root);
	box({ 0.62f, 0.72f, 0.52f }, green, { 1.75f, 0.44f, -0.1f }, root);
	box({ 0.68f, 0.05f, 0.58f }, dim(green, 0.8f), { 1.75f, 0.82f, -0.1f }, root);
	for (int i = 0; i < 5; i++)
		box({ 0.06f, 0.52f, 0.03f }, dim(green, 0.88f), { 2.08f, 0.44f, -0.3f + 0.1f * i }, root); // vents
	warning_sign(root, { 1.75f, 0.5f, 0.17f }, 0.12f, 0.14f);
	beam(root, { 1.75f, 0.84f, -0.25f }, { 1.89f, 0.84f, -1.2f }, 0.03f, iron(), 6); // its cable, up the pole
	beam(root, { 1.89f, 0.82f, -1.2f }, { 1.89f, 2.25f, -1.2f }, 0.03f, iron(), 6);
}

void add_bollard(Node3D *root, float x) {
	cylinder(0.07f, 0.07f, 0.55f, yellow(), { x, 0.275f, 0.62f }, root, 10);
	for (float y : { 0.2f, 0.4f })
		cylinder(0.072f, 0.072f, 0.07f, black(), { x, y, 0.62f }, root, 10);
	sphere(0.07f, yellow(), { x, 0.55f, 0.62f }, root, { 1, 0.5f, 1 }, 8);
}

void add_cable_drums(Node3D *root) {
	const Color orange = "d84315"_c;
	const Vector3 loose_end[] = { { -1.55f, 0.2f, 1.4f }, { -1.3f, 0.03f, 1.55f }, { -0.95f, 0.03f, 1.62f }, { -0.7f, 0.03f, 1.5f } };
	ServiceModels::cable_drum(root, { -1.55f, 0, 1.15f }, 0.34f, orange);
	ServiceModels::cable_drum(root, { -0.92f, 0, 1.35f }, 0.24f, "1565c0"_c);
	for (int i = 0; i < 3; i++)
		beam(root, loose_end[i], loose_end[i + 1], 0.025f, orange, 6);
}

} // namespace

Node3D *ServiceModels::electrician_shop() {
	Node3D *root = memnew(Node3D);
	Node3D *lights = night_glow_group(root);
	add_block(root);
	add_roof(root);
	add_emblem(root);
	add_roll_up_door(root, lights);
	add_meter_cabinet(root, lights);
	add_barred_window(root, lights);
	add_sign(root);
	add_power_pole(root);
	add_wiring(root);
	add_generator(root);
	for (float x : { 1.45f, 2.05f })
		add_bollard(root, x);
	add_cable_drums(root);
	return root;
}

} // namespace godot
