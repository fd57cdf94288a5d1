// The security office, a guard post's booth and campfire, and the thief's things.

#include "game/management/farm_security.h"

#include "game/models/particles.h"
#include "game/models/parts.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/omni_light3d.hpp>

namespace godot {

using namespace parts;

static Color navy() {
	return "1f3a68"_c;
}

Node3D *FarmSecurity::office_model() {
	Node3D *root = memnew(Node3D);
	box({ 4.2f, 0.2f, 3.4f }, "9e9e9e"_c, { 0, 0.1f, 0 }, root); // slab
	box({ 3.6f, 2.4f, 2.8f }, "eceff1"_c, { 0, 1.4f, 0 }, root);
	box({ 4, 0.3f, 3.2f }, navy(), { 0, 2.75f, 0 }, root); // roof
	box({ 3.62f, 0.35f, 2.82f }, navy(), { 0, 0.45f, 0 }, root); // base band
	box({ 0.9f, 1.7f, 0.08f }, "37474f"_c, { -0.9f, 1.05f, 1.42f }, root); // door
	box({ 1.3f, 0.8f, 0.08f }, "90caf9"_c, { 0.8f, 1.6f, 1.42f }, root); // window
	box({ 2.6f, 0.55f, 0.1f }, "ffd54f"_c, { 0, 3.175f, 1.2f }, root); // sign
	Label3D *lettering = Models::label("SECURITY", 70, navy(), { 0, 3.175f, 1.27f }, root, false, 0);
	lettering->set_rotation({}); // upright,
	lettering->set_pixel_size(0.0068f); // no wider than its board,
	lettering->set_visibility_range_end(0); // and seen as far
	box({ 0.3f, 1, 0.3f }, "eceff1"_c, { 2.2f, 0.5f, 1.6f }, root); // barrier
	for (int i = 0; i < 4; i++)
		box({ 0.5f, 0.14f, 0.14f }, i % 2 ? "fafafa"_c : "e53935"_c, { 2.6f + 0.5f * i, 0.95f, 1.6f }, root);
	return root;
}

Node3D *FarmSecurity::booth_model() {
	Node3D *root = memnew(Node3D);
	box({ 1.5f, 0.12f, 1.5f }, "8d6e63"_c, { 0, 0.06f, 0 }, root); // floor
	box({ 1.3f, 2.1f, 1.3f }, "a1683a"_c, { 0, 1.15f, 0 }, root);
	box({ 0.7f, 1.5f, 0.06f }, "4e2f16"_c, { 0, 0.9f, 0.66f }, root); // door
	box({ 0.9f, 0.35f, 0.06f }, "90caf9"_c, { 0, 1.85f, 0.66f }, root); // window
	box({ 1.7f, 0.12f, 1.7f }, navy(), { 0, 2.26f, 0 }, root); // roof
	box({ 1.7f, 0.12f, 1.4f }, "fafafa"_c, { 0, 2.38f, 0 }, root);
	box({ 1.7f, 0.12f, 1.1f }, navy(), { 0, 2.5f, 0 }, root);
	ball(0.1f, "ffeb3b"_c, { 0.55f, 2, 0.72f }, root, 6); // lamp
	return root;
}

Node3D *FarmSecurity::sleep_label(Node3D *booth) {
	return Models::label("Z z", 44, "e3f2fd"_c, { 0.4f, 2.9f, 0.2f }, booth, true, 10);
}

Node3D *FarmSecurity::fire_model() {
	Node3D *root = memnew(Node3D);
	for (int i = 0; i < 7; i++)
		sphere(0.13f, "78909c"_c, on_ring(i * kFullTurn / 7, 0.45f, 0.08f), root, { 1, 0.7f, 1 }, 6); // stones
	for (float yaw : { 0.4f, -0.4f })
		cylinder(0.07f, 0.07f, 0.8f, "5d4037"_c, { 0, 0.1f, 0 }, root, 6)->set_rotation({ kRightAngle, yaw, 0 }); // logs
	Models::bake_children(root, "camp_fire", true, true);

	const Particles flame = { .amount = 18, .lifetime_s = 0.7f, .spread = 12, .speed = { 0.6f, 1.2f }, .scale = { 0.6f, 1.2f },
		.gravity = { 0, 1.5f, 0 }, .mesh = Particles::ball(0.11f, 6), .material = Models::material("ff9800"_c, 0.5f, true) };
	flame.emitter({ 0, 0.2f, 0 }, root)->set_name("Flame");

	OmniLight3D *glow = memnew(OmniLight3D);
	glow->set_name("Glow");
	glow->set_color("ffa040"_c);
	glow->set_param(Light3D::PARAM_ENERGY, 2.2f);
	glow->set_param(Light3D::PARAM_RANGE, 6);
	glow->set_position({ 0, 0.8f, 0 });
	glow->hide();
	root->add_child(glow);
	return root;
}

const Dictionary &FarmSecurity::thief_look() {
	static const Dictionary &dark = lasting(dictionary_of({ { "skin", "d7a07a"_c }, { "shirt", "2b2b2b"_c }, { "pants", "3a3a3a"_c },
			{ "hair", "1b1b1b"_c }, { "shoes", "111111"_c }, { "style", "cap" }, { "cap", "111111"_c } }));
	return dark;
}

Node3D *FarmSecurity::thief_sack(Node3D *body) {
	Node3D *sack = sphere(0.32f, "8d6e4a"_c, { 0, 1.15f, 0.42f }, body, { 1, 1.1f, 0.9f }, 8);
	sack->set_name("Sack");
	return sack;
}

} // namespace godot
