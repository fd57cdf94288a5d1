#include "game/models/buildings.h"

#include "game/models/flat_mesh.h"
#include "game/models/parts.h"
#include "support/lasting.h"

namespace godot {

using namespace parts;

// --- Parts ---

MeshInstance3D *Buildings::rot_box(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent, const Vector3 &rotation) {
	MeshInstance3D *board = Models::box(size, color, position, parent, true);
	board->set_rotation(rotation);
	return board;
}

MeshInstance3D *Buildings::prism(float width, float depth, float height, const Color &color, const Vector3 &position, Node3D *parent) {
	const float x = width / 2, z = depth / 2;
	const Vector3 left_back(-x, 0, -z), right_back(x, 0, -z), left_front(-x, 0, z), right_front(x, 0, z);
	const Vector3 left_top(-x, height, 0), right_top(x, height, 0);
	FlatMesh faces;
	faces.add(right_back, right_top, right_front);
	faces.add(left_back, left_front, left_top);
	faces.add(left_front, right_front, right_top);
	faces.add(left_front, right_top, left_top);
	faces.add(left_back, left_top, right_top);
	faces.add(left_back, right_top, right_back);
	faces.add(left_back, right_back, right_front);
	faces.add(left_back, right_front, left_front);
	return faces.part(color, position, parent);
}

void Buildings::slat_row(Node3D *parent, const Vector3 &centre, const Vector3 &size, const Color &color, int count) {
	for (int i = 1; i <= count; i++)
		box({ size.x, 0.035f, 0.03f }, color, { centre.x, centre.y - size.y / 2 + i * size.y / (count + 1), centre.z }, parent);
}

void Buildings::striped_awning(Node3D *parent, const Color &color, float z) {
	for (int i = 0; i < 8; i++) {
		const Color stripe = i % 2 ? "fafafa"_c : color;
		const float x = -1.6f + 0.4f * (i + 0.5f);
		box({ 0.41f, 0.05f, 0.62f }, stripe, { x, 1.42f, z + 0.3f }, parent, { 0.42f, 0, 0 });
		box({ 0.41f, 0.14f, 0.03f }, stripe, { x, 1.24f, z + 0.58f }, parent); // valance
	}
}

void Buildings::small_table(Node3D *parent, const Vector3 &position, const Color &top) {
	box({ 0.62f, 0.05f, 0.42f }, top, position + Vector3(0, 0.5f, 0), parent);
	for (float x : { -0.26f, 0.26f })
		for (float z : { -0.16f, 0.16f })
			box({ 0.05f, 0.5f, 0.05f }, "6d4228"_c, position + Vector3(x, 0.25f, z), parent);
}

void Buildings::oil_jar(Node3D *parent, const Color &color) {
	cylinder(0.26f, 0.28f, 0.6f, color, { 0, 0.3f, 0 }, parent, 12);
	cylinder(0.1f, 0.24f, 0.24f, color, { 0, 0.72f, 0 }, parent, 12); // shoulder
	cylinder(0.08f, 0.08f, 0.14f, "2e7d32"_c, { 0, 0.9f, 0 }, parent, 8); // cap
	cylinder(0.27f, 0.27f, 0.24f, "fff8e1"_c, { 0, 0.3f, 0.01f }, parent, 12); // label
}

void Buildings::plucked_bird(Node3D *parent, float scale) {
	const Color skin = "f1caa6"_c;
	sphere(0.24f * scale, skin, { 0, 0.26f * scale, 0 }, parent, { 1, 0.85f, 1.25f }, 10);
	for (float x : { -0.16f, 0.16f })
		sphere(0.1f * scale, dim(skin, 0.95f), Vector3(x, 0.2f, 0.1f) * scale, parent, { 0.9f, 1, 1.3f }, 8); // drumsticks
	for (float x : { -0.07f, 0.07f })
		cylinder(0.03f * scale, 0.03f * scale, 0.18f * scale, "e0b58c"_c, Vector3(x, 0.06f, 0.12f) * scale, parent, 5);
}

Node3D *Buildings::emblem_anchor(Node3D *parent) {
	return AddonModels::pivot(parent, { -0.55f, 2.5457263f, 0.05f }, 0);
}

static Node3D *mill_sails() {
	Node3D *hub = memnew(Node3D);
	for (int k = 0; k < 4; k++) {
		Node3D *arm = Models::pivot(hub, {}, { 0, 0, 0.4f + k * float(Math_PI / 2) });
		box({ 0.08f, 1.15f, 0.05f }, "6d4c41"_c, { 0, 0.62f, 0 }, arm); // spar
		box({ 0.34f, 0.9f, 0.03f }, "fff8e1"_c, { 0.19f, 0.72f, 0.02f }, arm); // cloth
		for (float y : { 0.3f, 0.51f, 0.72f, 0.93f, 1.14f })
			box({ 0.36f, 0.025f, 0.04f }, "8d6e63"_c, { 0.19f, y, 0.035f }, arm);
		box({ 0.025f, 0.9f, 0.04f }, "8d6e63"_c, { 0.36f, 0.72f, 0.035f }, arm);
	}
	ball(0.12f, "4e342e"_c, {}, hub, 8);
	return hub;
}

Node3D *Buildings::anim(const String &product) {
	if (product != "flour")
		return nullptr;
	Node3D *sails = memnew(Node3D);
	sails->set_position({ -0.6f, 4.5f, 0.5f });
	sails->set_scale({ 0.95f, 0.95f, 0.95f });
	sails->add_child(Models::baked_mesh("mill_sails", Models::fn_node(mill_sails), true, false));
	return sails;
}

const Array &Buildings::rack_post_xs() {
	static const Array &xs = lasting(Array::make(-1.15, 0.45));
	return xs;
}

} // namespace godot
