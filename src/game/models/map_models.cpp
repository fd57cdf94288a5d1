#include "game/models/map_models.h"

#include "game/models/parts.h"

#include <godot_cpp/classes/box_mesh.hpp>

namespace godot {

using namespace parts;

namespace {

Color asphalt() { return "4b5056"_c; }
Color kerb() { return "b9bcbf"_c; }
Color road_paint() { return "f2f2ee"_c; }
Color cliff_grass() { return "6f9a4c"_c; }
Color lava() { return "d9480f"_c; }

// Lamps light a model only at its corners: a long piece needs extra ones, or the light would end too soon.
void lit_slab(const Vector3 &size, const Color &color, const Vector3 &position, Node3D *parent) {
	constexpr float kApart = 2;
	auto *mesh = Object::cast_to<BoxMesh>(*box(size, color, position, parent)->get_mesh());
	mesh->set_subdivide_width(int(size.x / kApart));
	mesh->set_subdivide_depth(int(size.z / kApart));
}

} // namespace

// --- Roads

Node3D *MapModels::road(float width) {
	Node3D *root = memnew(Node3D);
	lit_slab({ kPieceLength, 0.04f, width - 2 }, asphalt(), { 0, 0.02f, 0 }, root);
	for (float side : { -1.0f, 1.0f }) {
		lit_slab({ kPieceLength, 0.14f, 1 }, kerb(), { 0, 0.07f, side * (width / 2 - 0.5f) }, root);
		box({ kPieceLength, 0.045f, 0.18f }, dim(road_paint(), 0.9f), { 0, 0.025f, side * (width / 2 - 1.45f) }, root);
	}
	for (float x : { -5.0f, 5.0f })
		box({ 3.2f, 0.05f, 0.28f }, road_paint(), { x, 0.03f, 0 }, root);
	return root;
}

Node3D *MapModels::crossing(float width) {
	Node3D *root = memnew(Node3D);
	box({ width, 0.04f, width }, dim(asphalt(), 0.95f), { 0, 0.02f, 0 }, root);
	const float corner = width / 2 - 0.5f;
	for (float z : { -corner, corner })
		for (float x : { -corner, corner })
			box({ 1, 0.14f, 1 }, kerb(), { x, 0.07f, z }, root);
	return root;
}

Node3D *MapModels::middle_crossing(float width) {
	Node3D *root = crossing(width);
	for (int arm = 0; arm < 4; arm++) {
		Node3D *zebra = Models::pivot(root, {}, { 0, arm * kRightAngle, 0 });
		for (int i = 0; i < 6; i++)
			box({ 0.7f, 0.05f, 2.2f }, road_paint(), { 1.6f * i - width / 2 + 2.6f, 0.03f, width / 2 - 1.6f }, zebra);
	}
	cylinder(2, 2.1f, 0.35f, kerb(), { 0, 0.17f, 0 }, root, 20); // the island
	cylinder(1.8f, 1.8f, 0.38f, "5fa843"_c, { 0, 0.2f, 0 }, root, 20);
	cylinder(0.08f, 0.08f, 3.2f, "6d4c41"_c, { 0, 1.6f, 0 }, root, 6); // its signpost
	const Color boards[] = { "ef5350"_c, "42a5f5"_c, "ffca28"_c, "66bb6a"_c };
	for (int i = 0; i < 4; i++) {
		const float yaw = i * kRightAngle + 0.4f;
		box({ 1.5f, 0.32f, 0.06f }, boards[i], on_ring(-yaw, 0.7f, 2.3f + 0.38f * i), root, { 0, yaw, 0 });
	}
	return root;
}

// --- Mountains

Node3D *MapModels::rock(int variant, const Color &color) {
	const Vector3 shapes[kRockVariants] = { { 1, 0.6f, 0.8f }, { 0.8f, 0.9f, 0.7f }, { 1.2f, 0.45f, 1 } };
	Node3D *root = memnew(Node3D);
	sphere(0.8f, color, { 0, 0.2f, 0 }, root, shapes[variant], 6);
	sphere(0.5f, dim(color, 0.88f), { 0.55f, 0.12f, 0.2f }, root, shapes[variant] * 0.9f, 5);
	return root;
}

Node3D *MapModels::cliff() {
	Node3D *root = memnew(Node3D);
	for (int i = 0; i < 5; i++) {
		const Vector3 slab(4.5f - 0.5f * i, 4 + 1.9f * i, 3.6f - 0.3f * i);
		box(slab, ("7d7570"_c).lerp("948b80"_c, 0.18f * i), { -2 + 1.1f * i, slab.y / 2, 0.8f * (i % 2) }, root, { 0, 0.35f * i, 0 });
	}
	box({ 3, 0.5f, 2.6f }, cliff_grass(), { 1.2f, 11.75f, 0.6f }, root);
	return root;
}

Node3D *MapModels::peak() {
	Node3D *root = memnew(Node3D);
	cylinder(0, 22, 30, "6e6a68"_c, { 0, 15, 0 }, root, 7);
	cylinder(0, 8.6f, 11, "f4f6f8"_c, { 0, 24.5f, 0 }, root, 7); // snow
	cylinder(0, 14, 18, "7f7a74"_c, { 9, 9, 4 }, root, 6);
	return root;
}

Node3D *MapModels::waterfall_wall() {
	const Color stone = "736b66"_c, water = "4fa6d8"_c;
	Node3D *root = memnew(Node3D);
	box({ 34, 17, 6 }, stone, { 0, 8.5f, 0 }, root);
	box({ 12, 21, 7 }, stone.lightened(0.06f), { -15, 10.5f, -0.5f }, root);
	box({ 14, 19, 6.5f }, dim(stone, 0.95f), { 14, 9.5f, 0.2f }, root);
	box({ 34, 0.8f, 6.4f }, cliff_grass(), { 0, 17.3f, 0 }, root);
	cylinder(6, 6.4f, 0.3f, water, { 0, 0.12f, 6.4f }, root, 18); // the pool
	box({ 3.2f, 0.12f, 20 }, water, { 1.5f, 0.06f, 16 }, root); // its stream
	cylinder(3.6f, 3.9f, 0.14f, water, { 1.5f, 0.06f, 26 }, root, 14); // and the pond that it ends in
	for (int i = 0; i < 6; i++)
		sphere(0.9f, "9a948f"_c, { -6 + 2.4f * i, 0.3f, 11 + 1.5f * (i % 2) }, root, { 1, 0.6f, 1 }, 6);
	return root;
}

// --- Desert

Node3D *MapModels::dune(const Color &sand) {
	Node3D *root = memnew(Node3D);
	sphere(1, sand, { 0, -0.4f, 0 }, root, { 14, 4.2f, 8 }, 10);
	sphere(1, sand.lightened(0.05f), { 6, -0.6f, 3 }, root, { 8, 3, 6 }, 9);
	return root;
}

Node3D *MapModels::palm() {
	Node3D *root = memnew(Node3D);
	Vector3 stem;
	for (int i = 0; i < 6; i++) {
		stem = Vector3(0.12f * i, 0.45f + 0.85f * i, 0);
		Models::set_roll(cylinder(0.2f - 0.012f * i, 0.24f - 0.012f * i, 0.9f, ("8d6e4a"_c).lerp("a1835c"_c, 0.5f * (i % 2)), stem, root, 7), -0.1f);
	}
	const Vector3 crown = stem + Vector3(0, 0.5f, 0);
	for (int i = 0; i < 7; i++)
		box({ 0.5f, 0.06f, 2.6f }, i % 2 ? "4f9a3a"_c : "3f8a30"_c, { 0, -0.35f, 1.2f }, Models::pivot(root, crown, { 0, kFullTurn * i / 7, 0 }), { 0.45f, 0, 0 });
	for (float angle : { 0.0f, 2.1f, 4.2f })
		ball(0.16f, "6d4c2e"_c, crown + on_ring(angle, 0.25f, -0.25f), root, 6); // coconuts
	return root;
}

Node3D *MapModels::cactus() {
	const Color green = "5b9a4a"_c;
	Node3D *root = memnew(Node3D);
	Models::capsule(0.32f, 2.6f, green, { 0, 1.3f, 0 }, root);
	Models::capsule(0.2f, 1.1f, dim(green, 0.92f), { -0.55f, 1.4f, 0 }, root);
	box({ 0.4f, 0.2f, 0.2f }, green, { -0.3f, 1.05f, 0 }, root);
	Models::capsule(0.2f, 1.1f, dim(green, 0.92f), { 0.55f, 1.8f, 0 }, root);
	box({ 0.4f, 0.2f, 0.2f }, green, { 0.3f, 1.45f, 0 }, root);
	return root;
}

Node3D *MapModels::camel() {
	const Color coat = "c79a5e"_c;
	Node3D *root = memnew(Node3D);
	sphere(0.75f, coat, { 0, 1.75f, 0 }, root, { 1, 0.75f, 1.5f }, 10);
	ball(0.45f, dim(coat, 0.94f), { 0, 2.35f, -0.3f }, root, 8); // humps
	ball(0.4f, dim(coat, 0.94f), { 0, 2.3f, 0.45f }, root, 8);
	for (float x : { -0.35f, 0.35f })
		for (float z : { -0.75f, 0.75f })
			cylinder(0.09f, 0.11f, 1.4f, dim(coat, 0.9f), { x, 0.7f, z }, root, 6);
	Models::set_pitch(cylinder(0.14f, 0.2f, 1.2f, coat, { 0, 2.15f, 1.25f }, root, 7), 0.7f); // neck
	sphere(0.25f, coat, { 0, 2.6f, 1.75f }, root, { 0.8f, 0.8f, 1.4f }, 8);
	box({ 0.9f, 0.12f, 0.9f }, "c62828"_c, { 0, 2.62f, 0.05f }, root); // saddle cloth
	return root;
}

Node3D *MapModels::oasis() {
	Node3D *root = memnew(Node3D);
	cylinder(9, 9.4f, 0.2f, "d6c48d"_c, { 0, 0.05f, 0 }, root, 20);
	cylinder(7, 7, 0.22f, "3fa7c9"_c, { 0, 0.08f, 0 }, root, 20);
	for (int i = 0; i < 7; i++)
		placed(palm(), on_ring(kFullTurn * i / 7, 8.6f, 0), root, 1, kFullTurn * i / 7);
	return root;
}

// --- City

Node3D *MapModels::pavement() {
	Node3D *root = memnew(Node3D);
	box({ kPieceLength, 0.12f, 6 }, "9ea3a8"_c, { 0, 0.06f, 0 }, root);
	for (float x : { -10.0f, -6.0f, -2.0f, 2.0f, 6.0f })
		box({ 0.06f, 0.125f, 6 }, "8a8f94"_c, { x, 0.065f, 0 }, root); // joints
	return root;
}

Node3D *MapModels::street() {
	Node3D *root = memnew(Node3D);
	box({ 30, 0.03f, 4 }, asphalt(), { 0, 0.015f, 0 }, root);
	for (float x : { -11.0f, -3.6f, 3.8f, 11.2f })
		box({ 2.4f, 0.035f, 0.18f }, road_paint(), { x, 0.02f, 0 }, root);
	return root;
}

Node3D *MapModels::lamp_post() {
	const Color iron = "37474f"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.08f, 0.11f, 4.6f, iron, { 0, 2.3f, 0 }, root, 6);
	box({ 0.12f, 0.12f, 1.5f }, iron, { 0, 4.55f, -0.7f }, root); // arm
	box({ 0.5f, 0.18f, 0.7f }, iron, { 0, 4.55f, -1.45f }, root); // housing
	return root;
}

Node3D *MapModels::lamp_glass() {
	Node3D *root = memnew(Node3D);
	box({ 0.6f, 0.14f, 0.9f }, "cfcab4"_c, { 0, 4.4f, -1.45f }, root);
	return root;
}

Node3D *MapModels::light_pool() {
	Node3D *root = memnew(Node3D);
	cylinder(2.6f, 2.6f, 0.02f, Color(1, 0.86f, 0.5f), { 0, 0.13f, 0 }, root, 14); // just above the pavement
	return root;
}

Node3D *MapModels::city_building(int variant) {
	const Color walls[kCityBuildings] = { "c7b299"_c, "8fa3b8"_c, "d9d4cc"_c, "a9786a"_c, "7d8c99"_c, "e3c58f"_c };
	const float height = 2 * variant + 8, width = variant % 3 + 11;
	const bool even = variant % 2 == 0;
	Node3D *root = memnew(Node3D);
	box({ width, height, width }, walls[variant], { 0, height / 2, 0 }, root);
	box({ width + 0.5f, 0.5f, width + 0.5f }, dim(walls[variant], 0.75f), { 0, height + 0.25f, 0 }, root); // roof
	for (int storey = 0; storey < int(height / 3); storey++)
		for (int side = 0; side < 4; side++)
			box({ width - 2, 1.1f, 0.1f }, even ? "3a4c5c"_c : "2f3e4e"_c, { 0, 3.0f * storey + 2, width / 2 + 0.03f }, Models::pivot(root, {}, { 0, side * kRightAngle, 0 }));
	box({ 2.2f, 2.4f, 0.15f }, "5d4037"_c, { 0, 1.2f, width / 2 + 0.05f }, root); // door
	if (even)
		box({ 2, 1.2f, 2 }, "90a4ae"_c, { width / 4, height + 1.1f, -width / 5 }, root);
	return root;
}

Node3D *MapModels::car(const Color &paint) {
	Node3D *root = memnew(Node3D);
	box({ 1.7f, 0.6f, 3.8f }, paint, { 0, 0.55f, 0 }, root);
	box({ 1.5f, 0.5f, 2 }, paint.lightened(0.1f), { 0, 1.08f, 0.1f }, root); // cabin
	box({ 1.52f, 0.36f, 1.9f }, "9bc4e2"_c, { 0, 1.1f, 0.1f }, root); // windows
	for (float x : { -0.8f, 0.8f })
		for (float z : { -1.2f, 1.2f })
			roller(0.32f, 0.25f, "212121"_c, { x, 0.32f, z }, root, 10);
	return root;
}

// --- Volcano

Node3D *MapModels::dead_tree() {
	const Color charred = "3a2f2a"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.12f, 0.22f, 2.8f, charred, { 0, 1.4f, 0 }, root, 6);
	for (int i = 0; i < 3; i++)
		cylinder(0.04f, 0.08f, 1.3f, charred, on_ring(-2.1f * i, 0.4f, 1.9f + 0.35f * i), root, 5)->set_rotation({ 0, 2.1f * i, 0.9f });
	return root;
}

Node3D *MapModels::dark_cliff() {
	Node3D *root = memnew(Node3D);
	for (int i = 0; i < 4; i++) {
		const Vector3 slab(4 - 0.5f * i, 3 + 2.2f * i, 3.4f - 0.4f * i);
		box(slab, ("2b2727"_c).lerp("3d3533"_c, 0.25f * i), { i - 1.5f, slab.y / 2, 0.6f * (i % 2) }, root, { 0, 0.4f * i, 0 });
	}
	return root;
}

Node3D *MapModels::lava_pool() {
	Node3D *root = memnew(Node3D);
	cylinder(1.8f, 1.9f, 0.06f, lava(), { 0, 0.04f, 0 }, root, 10);
	cylinder(1, 1, 0.07f, lava().lightened(0.25f), { 0.4f, 0.05f, 0.2f }, root, 8);
	return root;
}

Node3D *MapModels::lava_segment() {
	Node3D *root = memnew(Node3D);
	box({ 2, 0.06f, 5.6f }, lava(), { 0, 0.035f, 0 }, root);
	box({ 0.8f, 0.07f, 5.6f }, lava().lightened(0.25f), { 0, 0.04f, 0 }, root);
	return root;
}

Node3D *MapModels::volcano() {
	Node3D *root = memnew(Node3D);
	cylinder(9, 46, 40, "2f2a29"_c, { 0, 20, 0 }, root, 10);
	cylinder(10, 11, 1.2f, "1f1b1b"_c, { 0, 40.2f, 0 }, root, 10); // rim
	cylinder(0, 22, 18, "383231"_c, { -30, 9, 12 }, root, 7);
	return root;
}

Node3D *MapModels::crater() {
	Node3D *root = memnew(Node3D);
	cylinder(8, 8, 0.4f, lava(), { 0, 40.7f, 0 }, root, 10);
	for (int i = 0; i < 5; i++) {
		const float yaw = kFullTurn * i / 5 + 0.3f;
		box({ 1.2f, 0.08f, 13 }, lava(), { 13 * std::sin(yaw), 33, 13 * std::cos(yaw) }, root, { -0.95f, yaw, 0 }); // streams
	}
	return root;
}

Ref<StandardMaterial3D> MapModels::glow_material() {
	Ref<StandardMaterial3D> material;
	material.instantiate();
	material->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
	material->set_flag(BaseMaterial3D::FLAG_ALBEDO_FROM_VERTEX_COLOR, true);
	material->set_flag(BaseMaterial3D::FLAG_SRGB_VERTEX_COLOR, true);
	return material;
}

} // namespace godot
