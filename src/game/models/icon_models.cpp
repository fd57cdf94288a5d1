#include "game/models/icon_models.h"

#include "game/models/flat_mesh.h"
#include "game/models/parts.h"

#include <godot_cpp/classes/prism_mesh.hpp>

namespace godot {

using namespace parts;

namespace {

// Reads from -z, where the icons' camera is.
void front_text(const String &text, float height, const Color &color, const Vector3 &position, Node3D *parent) {
	ServiceModels::sign_text(text, height, color, position, parent)->set_rotation({ 0, kHalfTurn, 0 });
}

void bank_hall(Node3D *root, const Color &stone, const Color &shade) {
	box({ 2.6f, 0.1f, 1.7f }, shade, { 0, 0.05f, 0 }, root); // steps
	box({ 2.48f, 0.1f, 1.58f }, stone, { 0, 0.15f, 0.06f }, root);
	box({ 2.36f, 0.1f, 1.46f }, shade, { 0, 0.25f, 0.12f }, root);
	box({ 2.2f, 1.25f, 1.1f }, "f5efe2"_c, { 0, 0.92f, 0.2f }, root);
	box({ 0.5f, 0.8f, 0.04f }, "6d4c41"_c, { 0, 0.7f, -0.36f }, root); // door
	box({ 0.02f, 0.8f, 0.045f }, "4e342e"_c, { 0, 0.7f, -0.365f }, root);
	for (float side : { -1, 1 }) {
		const float x = 0.72f * side;
		ball(0.025f, IconModels::gold_color(), { 0.05f * side, 0.7f, -0.39f }, root, 6); // knob
		box({ 0.36f, 0.5f, 0.04f }, "90caf9"_c, { x, 0.9f, -0.36f }, root); // window
		for (float bar : { -0.1f, 0.0f, 0.1f })
			box({ 0.02f, 0.5f, 0.05f }, "37474f"_c, { x + bar, 0.9f, -0.37f }, root);
		box({ 0.42f, 0.05f, 0.08f }, shade, { x, 0.63f, -0.37f }, root);
	}
	lying_cylinder(0.25f, 0.04f, "ffe082"_c, { 0, 1.1f, -0.355f }, root, 14)->set_scale({ 1, 1, 0.6f }); // medallion, just behind the door's face
	for (int k = 0; k < 4; k++) { // columns
		const float x = -0.95f + 0.633f * k;
		box({ 0.24f, 0.07f, 0.24f }, stone, { x, 0.335f, -0.55f }, root);
		cylinder(0.085f, 0.095f, 1.12f, "fbf8f1"_c, { x, 0.92f, -0.55f }, root, 12);
		box({ 0.26f, 0.08f, 0.26f }, stone, { x, 1.52f, -0.55f }, root);
	}
}

void gable(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent) {
	Ref<PrismMesh> mesh;
	mesh.instantiate();
	mesh->set_size(size);
	Models::part(mesh, color, position, parent, true);
}

} // namespace

Node3D *IconModels::shoe(int side) {
	const Color white = "fafafa"_c, orange = "ff5a1f"_c;
	Node3D *root = memnew(Node3D);
	box({ 0.17f, 0.05f, 0.3f }, white, { 0, 0.025f, 0.01f }, root); // sole
	sphere(0.085f, white, { 0, 0.035f, -0.13f }, root, { 1, 0.45f, 1 }, 10);
	box({ 0.175f, 0.016f, 0.3f }, "29b6f6"_c, { 0, 0.055f, 0.01f }, root);
	sphere(0.1f, orange, { 0, 0.11f, 0.03f }, root, { 0.82f, 0.62f, 1.55f }, 12); // upper
	sphere(0.075f, dim(orange, 0.92f), { 0, 0.09f, -0.11f }, root, { 1.05f, 0.7f, 1.1f }, 10);
	cylinder(0.07f, 0.075f, 0.07f, dim(orange, 0.75f), { 0, 0.18f, 0.08f }, root, 10); // collar
	box({ 0.012f, 0.035f, 0.11f }, "ffeb3b"_c, { 0.083f * side, 0.12f, 0 }, root, { 0.5f, 0, 0 }); // flashes
	box({ 0.012f, 0.035f, 0.11f }, "ffeb3b"_c, { 0.083f * side, 0.09f, 0.07f }, root, { 0.5f, 0, 0 });
	for (int i = 0; i < 3; i++)
		box({ 0.09f, 0.012f, 0.018f }, "ffffff"_c, { 0, 0.165f - 0.018f * i, -0.03f - 0.035f * i }, root); // laces
	for (int i = 0; i < 3; i++) // the wing's feathers
		Models::set_pitch(sphere(0.05f, "ffffff"_c, { 0.09f * side, 0.17f + 0.03f * i, 0.14f + 0.025f * i }, root, { 0.25f, 0.45f, 1.5f - 0.3f * i }, 8), -0.5f - 0.2f * i);
	return root;
}

Node3D *IconModels::turbo_shoes() {
	Node3D *root = memnew(Node3D);
	placed(shoe(-1), { -0.11f, 0, 0.04f }, root, 1, 0.15f);
	placed(shoe(1), { 0.11f, 0, -0.04f }, root, 1, -0.1f);
	return root;
}

void IconModels::coin(Node3D *parent, const Vector3 &position, float tilt) {
	Models::set_pitch(cylinder(0.07f, 0.07f, 0.022f, gold_color(), position, parent, 14), tilt);
	Models::set_pitch(cylinder(0.05f, 0.05f, 0.026f, dim(gold_color(), 0.85f), position, parent, 12), tilt);
}

Node3D *IconModels::cash_bag() {
	const Color cloth = "c9a066"_c;
	Node3D *root = memnew(Node3D);
	sphere(0.24f, cloth, { 0, 0.24f, 0 }, root, { 1, 0.95f, 0.9f }, 14);
	cylinder(0.07f, 0.11f, 0.1f, dim(cloth, 0.92f), { 0, 0.48f, 0 }, root, 10); // neck
	cylinder(0.085f, 0.085f, 0.035f, "8d5524"_c, { 0, 0.46f, 0 }, root, 10); // tie
	for (float side : { -1, 1 })
		Models::set_roll(sphere(0.06f, cloth, { 0.06f * side, 0.56f, 0 }, root, { 1.2f, 0.6f, 0.8f }, 8), -0.6f * side); // flaps
	front_text("$", 0.3f, "2e7d32"_c, { 0, 0.25f, -0.22f }, root);
	coin(root, { -0.27f, 0.02f, -0.12f }, 0);
	coin(root, { -0.25f, 0.045f, -0.13f }, 0);
	coin(root, { 0.25f, 0.06f, -0.16f }, 1.1f);
	coin(root, { 0.05f, 0.015f, -0.26f }, 0);
	return root;
}

Node3D *IconModels::heart(const Color &color, float size) {
	Node3D *root = memnew(Node3D);
	for (float x : { -0.065f, 0.065f })
		sphere(0.08f * size, color, { x * size, 0, 0 }, root, { 1, 1, 0.7f }, 10);
	box(Vector3(0.13f, 0.13f, 0.1f) * size, color, { 0, -0.06f * size, 0 }, root, { 0, 0, kHalfTurn / 4 }); // point
	ball(0.022f * size, "ffd1dc"_c, Vector3(-0.07f, 0.03f, -0.05f) * size, root, 6); // shine
	return root;
}

Node3D *IconModels::happy_hen() {
	Node3D *root = memnew(Node3D);
	Node3D *hen = Models::hen(false);
	Models::set_yaw(hen, -0.4f);
	root->add_child(hen);
	placed(heart("ff4f81"_c, 1.5f), { 0.05f, 0.95f, 0 }, root);
	placed(heart("ff80ab"_c, 0.8f), { -0.28f, 0.78f, 0 }, root);
	return root;
}

Node3D *IconModels::backpack() {
	const Color green = "2e7d5b"_c, leather = "5d4037"_c;
	Node3D *root = memnew(Node3D);
	box({ 0.4f, 0.44f, 0.2f }, green, { 0, 0.24f, 0 }, root);
	roller(0.1f, 0.404f, green.lightened(0.06f), { 0, 0.46f, 0 }, root, 12); // bedroll, a hair wider than the bag
	box({ 0.3f, 0.2f, 0.08f }, dim(green, 0.85f), { 0, 0.17f, 0.12f }, root); // pocket
	box({ 0.3f, 0.025f, 0.09f }, "ffb300"_c, { 0, 0.27f, 0.125f }, root);
	box({ 0.42f, 0.06f, 0.22f }, leather, { 0, 0.36f, 0 }, root); // lid
	for (float side : { -1, 1 }) {
		box({ 0.05f, 0.16f, 0.025f }, leather, { 0.1f * side, 0.4f, 0.115f }, root);
		box({ 0.05f, 0.035f, 0.03f }, "cfd8dc"_c, { 0.1f * side, 0.31f, 0.12f }, root); // buckle
		box({ 0.06f, 0.4f, 0.03f }, "4e342e"_c, { 0.13f * side, 0.26f, -0.11f }, root); // shoulder strap
		box({ 0.04f, 0.24f, 0.16f }, dim(green, 0.9f), { 0.215f * side, 0.18f, 0 }, root); // side pocket
	}
	return root;
}

Node3D *IconModels::backpack_icon() {
	Node3D *root = memnew(Node3D);
	placed(backpack(), {}, root, 1, kHalfTurn);
	return root;
}

Node3D *IconModels::goods_stack() {
	Node3D *root = memnew(Node3D);
	placed(Models::item("egg"), {}, root, 1, -0.25f);
	placed(Models::item("milk"), { 0.04f, 0.36f, 0 }, root);
	placed(Models::item("egg"), { 0, 0.72f, 0 }, root, 1, 0.25f);
	return root;
}

Node3D *IconModels::trophy() {
	const Color gold = gold_color();
	Node3D *root = memnew(Node3D);
	box({ 0.46f, 0.12f, 0.34f }, "6d4c41"_c, { 0, 0.06f, 0 }, root); // plinth
	box({ 0.36f, 0.1f, 0.26f }, "5d4037"_c, { 0, 0.17f, 0 }, root);
	box({ 0.2f, 0.05f, 0.012f }, "ffe082"_c, { 0, 0.07f, -0.172f }, root);
	cylinder(0.11f, 0.14f, 0.05f, dim(gold, 0.9f), { 0, 0.245f, 0 }, root, 16); // foot
	cylinder(0.035f, 0.05f, 0.18f, gold, { 0, 0.36f, 0 }, root, 12);
	sphere(0.06f, gold, { 0, 0.45f, 0 }, root, { 1, 0.6f, 1 }, 12);
	cylinder(0.22f, 0.08f, 0.3f, gold, { 0, 0.6f, 0 }, root, 18); // cup
	cylinder(0.225f, 0.225f, 0.025f, gold.lightened(0.2f), { 0, 0.75f, 0 }, root, 18);
	cylinder(0.19f, 0.19f, 0.03f, dim(gold, 0.65f), { 0, 0.755f, 0 }, root, 18);
	for (float x : { -0.23f, 0.23f }) {
		MeshInstance3D *handle = torus(0.055f, 0.085f, gold, { x, 0.62f, 0 }, root, 64, 32);
		Models::set_pitch(handle, kRightAngle);
		handle->set_scale({ 0.9f, 1, 1.3f });
	}
	placed(star(0.13f, 0.055f, 0.04f, "fff176"_c), { 0, 0.6f, -0.17f }, root);
	return root;
}

MeshInstance3D *IconModels::star(float outer, float inner, float thickness, const Color &color) {
	const auto point = [&](int k) {
		const float angle = kRightAngle + k * kHalfTurn / 5;
		return Vector3(std::cos(angle), std::sin(angle), 0) * (k % 2 ? inner : outer);
	};
	const Vector3 front(0, 0, -thickness / 2), back(0, 0, thickness / 2);
	FlatMesh faces;
	for (int k = 0; k < 10; k++) {
		const Vector3 a = point(k), b = point((k + 1) % 10);
		faces.add(front, front + b, front + a);
		faces.add(back, back + a, back + b);
		faces.add(front + a, back + b, back + a);
		faces.add(front + a, front + b, back + b);
	}
	MeshInstance3D *star = faces.part(color, {}, nullptr);
	star->set_material_override(Models::material(color, 0.4f, false));
	return star;
}

Node3D *IconModels::bank() {
	const Color stone = "eee6d6"_c, shade = "cfc4ae"_c, iron = "37474f"_c;
	Node3D *root = memnew(Node3D);
	bank_hall(root, stone, shade);
	box({ 2.5f, 0.2f, 1.6f }, stone, { 0, 1.66f, 0 }, root); // beam
	box({ 2.5f, 0.04f, 0.02f }, shade, { 0, 1.6f, -0.81f }, root);
	gable({ 2.6f, 0.62f, 1.6f }, "5e35b1"_c, { 0, 2.07f, 0 }, root);
	gable({ 2.2f, 0.48f, 0.05f }, stone, { 0, 2, -0.79f }, root); // pediment
	lying_cylinder(0.16f, 0.05f, gold_color(), { 0, 1.97f, -0.82f }, root, 16);
	front_text("$", 0.22f, "6d4c41"_c, { 0, 1.96f, -0.85f }, root);
	box({ 1.3f, 0.24f, 0.04f }, iron, { 0, 1.66f, -0.82f }, root)->set_name("Sign");
	front_text("BANK", 0.2f, gold_color(), { 0, 1.66f, -0.85f }, root);
	for (float x : { -1.2f, 1.2f }) { // lamps
		cylinder(0.02f, 0.025f, 0.5f, iron, { x, 0.55f, -0.7f }, root, 6);
		ball(0.06f, "fff3c4"_c, { x, 0.84f, -0.7f }, root, 8);
	}
	return root;
}

} // namespace godot
