// What lies on the butcher's table.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

Color meat() { return "b8423a"_c; }
Color fat() { return "f1e1cc"_c; }

// The part of the trunk between two values of z
Node3D *segment(Node3D *carcass, const char *name, float from, float to, float radius) {
	Node3D *cut = Models::pivot(name, {}, carcass);
	const float middle = (from + to) / 2, length = to - from;
	lying_cylinder(radius, length - 0.02f, meat(), { 0, 0.98f, middle }, cut, 12);
	sphere(1.02f * radius, fat(), { 0, 1.08f, middle }, cut, { 1, 0.55f, length / (2.1f * radius) }, 10);
	for (const Vector3 &streak : { Vector3(-0.12f, 0.98f, 0.06f), Vector3(-0.02f, 0.88f, 0.14f), Vector3(0.08f, 0.98f, 0.22f) })
		box({ 0.3f, 0.018f, 0.02f }, fat(), streak + Vector3(0, 0, from), cut, { 0, 0.4f, 0 });
	return cut;
}

void rib_bones(Node3D *cut, float from) {
	for (int k = 0; k < 4; k++)
		box({ 0.5f, 0.03f, 0.035f }, "f4ecdf"_c, { 0, 0.66f, from + 0.06f + 0.09f * k }, cut);
}

} // namespace

Node3D *Models::carcass() {
	Node3D *root = memnew(Node3D);
	Node3D *shoulder = segment(root, "Shoulder", -0.62f, -0.2f, 0.32f);
	rib_bones(shoulder, -0.62f);
	lying_cylinder(0.9f * 0.32f, 0.02f, "8e2a26"_c, { 0, 0.98f, -0.625f }, shoulder, 12); // the cut face
	for (float x : { -0.22f, 0.22f })
		cylinder(0.08f, 0.1f, 0.3f, meat(), { x, 0.65f, -0.45f }, shoulder, 8); // fore shanks

	rib_bones(segment(root, "Ribs", -0.2f, 0.2f, 0.36f), -0.2f);
	segment(root, "Loin", 0.2f, 0.52f, 0.36f);

	Node3D *rump = segment(root, "Rump", 0.52f, 0.86f, 0.36f);
	for (float x : { -0.2f, 0.2f }) { // hind shanks
		set_pitch(cylinder(0.1f, 0.13f, 0.5f, dim(meat(), 0.95f), { x, 0.98f, 1.05f }, rump, 8), kRightAngle);
		ball(0.07f, fat(), { x, 0.98f, 1.32f }, rump, 6);
	}
	return root;
}

Node3D *Models::meat_cut() {
	Node3D *root = memnew(Node3D);
	sphere(0.14f, meat(), { 0, 0.07f, 0 }, root, { 1.3f, 0.6f, 1 }, 10);
	sphere(0.1f, fat(), { 0.04f, 0.12f, -0.04f }, root, { 1.3f, 0.35f, 0.8f }, 8);
	parts::box({ 0.18f, 0.012f, 0.02f }, fat(), { -0.02f, 0.115f, 0.05f }, root, { 0, 0.3f, 0 });
	return root;
}

} // namespace godot
