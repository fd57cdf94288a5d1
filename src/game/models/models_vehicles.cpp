// The harvester's tractor and the flatbed truck. Both drive towards -z.

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

// --- Tractor ---

void tractor_engine(Node3D *root, const Color &body, const Color &dark) {
	box({ 0.7f, 0.25f, 2 }, "37474f"_c, { 0, 0.5f, 0.05f }, root); // chassis
	box({ 0.78f, 0.5f, 0.95f }, body, { 0, 0.88f, -0.45f }, root); // hood
	box({ 0.8f, 0.05f, 0.97f }, dark, { 0, 1.15f, -0.45f }, root);
	box({ 0.6f, 0.36f, 0.04f }, "cfd8dc"_c, { 0, 0.86f, -0.94f }, root); // grille
	for (float y : { 0.74f, 0.82f, 0.9f, 0.98f })
		box({ 0.6f, 0.03f, 0.05f }, "546e7a"_c, { 0, y, -0.96f }, root);
	for (float side : { -1, 1 }) {
		lying_cylinder(0.07f, 0.05f, "fff59d"_c, { 0.3f * side, 1.03f, -0.95f }, root, 8); // headlight
		for (float z : { -0.53f, -0.5f, -0.47f })
			box({ 0.02f, 0.3f, 0.5f }, dark, { 0.395f * side, 0.88f, z }, root); // slats
	}
	cylinder(0.05f, 0.05f, 0.75f, "424242"_c, { 0.25f, 1.45f, -0.7f }, root, 6); // exhaust
	cylinder(0.07f, 0.05f, 0.06f, "212121"_c, { 0.25f, 1.84f, -0.7f }, root, 6);
}

void tractor_cab(Node3D *root, const Color &body) {
	const Color frame = "263238"_c, glass = "b3e5fc"_c;
	box({ 0.95f, 0.12f, 0.85f }, body, { 0, 0.98f, 0.45f }, root);
	for (float x : { -0.44f, 0.44f }) {
		for (float z : { 0.06f, 0.84f })
			box({ 0.06f, 0.82f, 0.06f }, frame, { x, 1.45f, z }, root);
		box({ 0.02f, 0.6f, 0.72f }, glass, { x, 1.47f, 0.45f }, root);
	}
	for (float z : { 0.06f, 0.84f })
		box({ 0.84f, 0.6f, 0.02f }, glass, { 0, 1.47f, z }, root);
	box({ 1.11f, 0.08f, 1 }, body, { 0, 1.9f, 0.45f }, root); // roof
	box({ 1, 0.04f, 0.9f }, "fafafa"_c, { 0, 1.95f, 0.45f }, root);
	box({ 0.4f, 0.12f, 0.38f }, frame, { 0, 1.1f, 0.55f }, root); // seat
	box({ 0.4f, 0.4f, 0.08f }, frame, { 0, 1.32f, 0.73f }, root);
	Models::set_pitch(cylinder(0.13f, 0.13f, 0.03f, "212121"_c, { 0, 1.38f, 0.23f }, root, 10), -0.9f); // steering wheel
}

void tractor_wheels(Node3D *root, float side, const Color &body) {
	const Color tyre = "263238"_c, hub = "fdd835"_c, lug = "1a2327"_c;
	const auto round_axle = [](float angle, float radius) { return Vector3(0, radius * std::cos(angle), radius * std::sin(angle)); };
	const Vector3 rear(0.62f * side, 0.55f, 0.5f), front(0.5f * side, 0.33f, -0.7f);
	roller(0.55f, 0.34f, tyre, rear, root, 16);
	roller(0.26f, 0.36f, hub, rear, root, 10);
	roller(0.08f, 0.38f, "9e9e9e"_c, rear, root, 6);
	for (int k = 0; k < 12; k++) { // a chevron tread
		const float angle = kFullTurn * k / 12;
		box({ 0.36f, 0.06f, 0.12f }, lug, rear + round_axle(angle, 0.55f), root, { -angle, k % 2 ? 0.35f : -0.35f, 0 });
	}
	for (int j = 0; j < 5; j++) { // fender
		const float angle = 0.5f - 0.42f * j;
		box({ 0.38f, 0.05f, 0.3f }, body, rear + round_axle(angle, 0.66f), root, { angle, 0, 0 });
	}
	roller(0.33f, 0.22f, tyre, front, root, 12);
	roller(0.15f, 0.24f, hub, front, root, 8);
	for (int k = 0; k < 8; k++) {
		const float angle = kFullTurn * k / 8;
		box({ 0.23f, 0.04f, 0.09f }, lug, front + round_axle(angle, 0.33f), root, { -angle, 0, 0 });
	}
}

void cutting_header(Node3D *root, const Color &dark) {
	const Color yellow = "fbc02d"_c;
	for (float x : { -1.1f, 1.1f })
		box({ 0.06f, 0.55f, 0.65f }, yellow, { x, 0.4f, -1.4f }, root);
	box({ 2.26f, 0.08f, 0.5f }, yellow, { 0, 0.14f, -1.35f }, root);
	box({ 2.26f, 0.4f, 0.06f }, "f9a825"_c, { 0, 0.36f, -1.1f }, root);
	for (int i = 0; i < 11; i++)
		Models::set_pitch(cylinder(0, 0.035f, 0.14f, "cfd8dc"_c, { -1 + 0.2f * i, 0.12f, -1.65f }, root, 4), -kRightAngle); // teeth
	for (float x : { -0.75f, 0.75f })
		box({ 0.06f, 0.06f, 0.9f }, dark, { x, 0.75f, -0.95f }, root, { -0.45f, 0, 0 }); // arms, down to the reel
}

void reel(Node3D *axle) {
	const Color blue = "1e88e5"_c;
	roller(0.06f, 2.15f, blue, {}, axle, 8);
	for (float x : { -0.75f, 0.0f, 0.75f })
		roller(0.36f, 0.04f, blue, { x, 0, 0 }, axle, 10);
	for (int k = 0; k < 5; k++) { // bats
		const float angle = kFullTurn * k / 5;
		box({ 2.1f, 0.05f, 0.12f }, k % 2 ? "e3f2fd"_c : "90caf9"_c, { 0, 0.34f * std::cos(angle), 0.34f * std::sin(angle) }, axle);
	}
}

// --- Truck ---

void truck_front(Node3D *root, const Color &body, const Color &dark) {
	const Color chrome = "cfd8dc"_c;
	box({ 1.6f, 0.25f, 4.1f }, "37474f"_c, { 0, 0.55f, 0.1f }, root); // chassis
	box({ 1.72f, 0.55f, 0.72f }, body, { 0, 0.95f, -1.7f }, root); // hood
	box({ 1.74f, 0.06f, 0.74f }, dark, { 0, 1.235f, -1.7f }, root);
	box({ 1, 0.42f, 0.05f }, chrome, { 0, 0.95f, -2.07f }, root); // grille
	for (float x : { -0.4f, -0.2f, 0.0f, 0.2f, 0.4f })
		box({ 0.04f, 0.36f, 0.06f }, "78909c"_c, { x, 0.95f, -2.09f }, root);
	for (float x : { -0.67f, 0.67f }) { // lights
		lying_cylinder(0.13f, 0.06f, chrome, { x, 1, -2.07f }, root, 10);
		lying_cylinder(0.1f, 0.07f, "fff59d"_c, { x, 1, -2.09f }, root, 10);
		box({ 0.14f, 0.07f, 0.05f }, "ffa000"_c, { x, 0.8f, -2.08f }, root);
	}
	box({ 1.86f, 0.18f, 0.16f }, chrome, { 0, 0.66f, -2.12f }, root); // bumper
}

void truck_cab(Node3D *root, const Color &body, const Color &dark) {
	const Color glass = "90caf9"_c;
	box({ 1.8f, 1.1f, 0.95f }, body, { 0, 1.32f, -0.9f }, root);
	box({ 1.84f, 0.1f, 1 }, dark, { 0, 1.9f, -0.9f }, root);
	box({ 1.55f, 0.5f, 0.04f }, glass, { 0, 1.52f, -1.38f }, root, { -0.12f, 0, 0 }); // windscreen
	box({ 1.66f, 0.05f, 0.06f }, dark, { 0, 1.79f, -1.39f }, root);
	for (float x : { -0.3f, 0.0f, 0.3f })
		box({ 0.12f, 0.08f, 0.1f }, "ffb300"_c, { x, 1.99f, -1.25f }, root); // roof lights
	for (float side : { -1, 1 }) {
		box({ 0.04f, 0.42f, 0.62f }, glass, { 0.9f * side, 1.55f, -0.95f }, root);
		box({ 0.03f, 0.05f, 0.16f }, dark, { 0.915f * side, 1.2f, -0.75f }, root); // handle
		box({ 0.025f, 0.7f, 0.025f }, dark, { 0.915f * side, 1.15f, -0.55f }, root); // the door's seam
		box({ 0.035f, 0.12f, 0.9f }, "fafafa"_c, { 0.905f * side, 1.05f, -0.9f }, root); // stripe
		box({ 0.22f, 0.03f, 0.03f }, "263238"_c, { side, 1.5f, -1.3f }, root); // mirror
		box({ 0.05f, 0.22f, 0.12f }, "263238"_c, { 1.1f * side, 1.5f, -1.3f }, root);
		box({ 0.12f, 0.05f, 0.4f }, "455a64"_c, { 0.92f * side, 0.66f, -0.9f }, root); // step
	}
	cylinder(0.06f, 0.06f, 1.2f, "cfd8dc"_c, { 0.75f, 1.5f, -0.38f }, root, 8); // exhaust
	cylinder(0.075f, 0.075f, 0.08f, "455a64"_c, { 0.75f, 2.12f, -0.38f }, root, 8);
}

void truck_bed(Node3D *root, const Color &body, const Color &dark) {
	const Color wood = "a1673a"_c;
	for (int i = 0; i < 5; i++)
		box({ 0.34f, 0.1f, 2.5f }, i % 2 ? wood.lightened(0.06f) : wood, { -0.7f + 0.35f * i, 0.76f, 0.85f }, root);
	box({ 1.8f, 0.1f, 2.5f }, dark, { 0, 0.68f, 0.85f }, root);
	box({ 1.8f, 0.6f, 0.08f }, body, { 0, 1.08f, -0.4f }, root); // headboard
	box({ 0.9f, 0.22f, 0.03f }, "90caf9"_c, { 0, 1.2f, -0.45f }, root);
	for (float x : { -0.88f, 0.88f }) {
		for (float z : { -0.35f, 0.45f, 1.25f, 2.05f })
			box({ 0.08f, 0.6f, 0.08f }, body, { x, 1.08f, z }, root); // stakes
		for (float y : { 0.95f, 1.22f })
			box({ 0.05f, 0.12f, 2.48f }, wood, { x, y, 0.85f }, root);
	}
	box({ 1.8f, 0.45f, 0.07f }, body, { 0, 1, 2.08f }, root); // tailgate
	box({ 1.7f, 0.05f, 0.08f }, dark, { 0, 1, 2.1f }, root);
	box({ 1.9f, 0.16f, 0.14f }, "455a64"_c, { 0, 0.65f, 2.15f }, root); // bumper
	box({ 0.36f, 0.16f, 0.03f }, "fafafa"_c, { 0, 0.78f, 2.13f }, root); // plate
	for (float x : { -0.72f, 0.72f })
		box({ 0.24f, 0.14f, 0.05f }, "e53935"_c, { x, 0.84f, 2.12f }, root);
}

void truck_axle(Node3D *root, float z, float radius) {
	for (float x : { -0.85f, 0.85f }) {
		roller(radius, 0.3f, "212121"_c, { x, radius, z }, root, 14);
		roller(0.22f, 0.32f, "cfd8dc"_c, { x, radius, z }, root, 10);
		roller(0.08f, 0.34f, "90a4ae"_c, { x, radius, z }, root, 6);
	}
}

void truck_wheels(Node3D *root, const Color &dark) {
	truck_axle(root, -1.4f, 0.42f);
	truck_axle(root, 1.3f, 0.38f); // below the floor of the bed
	for (float side : { -1, 1 }) { // mudguards: the rear ones beside the bed
		box({ 0.4f, 0.07f, 1 }, dark, { 0.85f * side, 0.9f, -1.4f }, root);
		box({ 0.13f, 0.07f, 1 }, "37474f"_c, { 0.985f * side, 0.81f, 1.3f }, root);
	}
}

} // namespace

Node3D *Models::tractor(const Color &color) {
	const Color dark = dim(color, 0.65f);
	Node3D *root = memnew(Node3D);
	tractor_engine(root, color, dark);
	tractor_cab(root, color);
	for (float side : { -1, 1 })
		tractor_wheels(root, side, color);
	cutting_header(root, dark);
	reel(pivot("Rollers", { 0, 0.5f, -1.4f }, root));
	return root;
}

Node3D *Models::truck(const Color &color) {
	const Color dark = dim(color, 0.7f);
	Node3D *root = memnew(Node3D);
	truck_front(root, color, dark);
	truck_cab(root, color, dark);
	truck_bed(root, color, dark);
	truck_wheels(root, dark);
	return root;
}

} // namespace godot
