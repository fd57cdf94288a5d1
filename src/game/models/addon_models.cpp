#include "game/models/addon_models.h"

#include "game/models/flat_mesh.h"
#include "game/models/parts.h"
#include "support/lasting.h"

#include <godot_cpp/classes/torus_mesh.hpp>

namespace godot {

using namespace parts;

// --- Parts ---

MeshInstance3D *AddonModels::torus(float inner_radius, float outer_radius, const Color &color, const Vector3 &position, Node3D *parent, int rings, int ring_segments) {
	Ref<TorusMesh> mesh;
	mesh.instantiate();
	mesh->set_inner_radius(inner_radius);
	mesh->set_outer_radius(outer_radius);
	mesh->set_rings(rings);
	mesh->set_ring_segments(ring_segments);
	return Models::part(mesh, color, position, parent, true);
}

Node3D *AddonModels::pivot(Node3D *parent, const Vector3 &position, float yaw) {
	return Models::pivot(parent, position, { 0, yaw, 0 });
}

MeshInstance3D *AddonModels::triangle(const Vector3 &a, const Vector3 &b, const Vector3 &c, const Color &color, Node3D *parent) {
	const Vector3 normal = (b - a).cross(c - a).normalized();
	FlatMesh faces;
	faces.add(a, b, c, normal);
	faces.add(a, b, c, -normal);
	return faces.part(color, {}, parent);
}

void AddonModels::wicker_basket(Node3D *parent, const Vector3 &position, float top_radius, float bottom_radius, float height, int bands) {
	const Color wicker = "c79a58"_c;
	const auto up = [&](float y) { return position + Vector3(0, y - 0.12f, 0); };
	cylinder(top_radius, bottom_radius, height, wicker, up(height / 2), parent, 10);
	for (int k = 0; k < bands; k++) {
		const float part = (k + 0.5f) / bands, radius = part * (top_radius - bottom_radius) + bottom_radius + 0.004f;
		cylinder(radius, radius, 0.022f, k % 2 ? dim(wicker, 0.85f) : wicker.lightened(0.08f), up(part * height), parent, 10);
	}
	torus(top_radius - 0.025f, top_radius + 0.012f, dim(wicker, 0.75f), up(height), parent, 12, 5); // rim
}

Node3D *AddonModels::lawn(float width, const Color &color) {
	Node3D *yard = memnew(Node3D);
	box({ width, 0.04f, 4.8f }, color, { 0, 0.02f, -0.9f }, yard);
	Models::hedge_border(yard, { width, 4.8f }, { 0, 0, -0.9f }, color);
	return yard;
}

void AddonModels::yard_fence(Node3D *parent, float back_z, float back_length, float half_width) {
	const auto run = [parent](Node3D *fence, const Vector3 &position) {
		fence->set_position(position);
		parent->add_child(fence);
	};
	run(Models::fence(back_length, true), { 0, 0, back_z });
	for (float x : { -half_width, half_width })
		run(Models::fence(4.8f, false), { x, 0, -0.9f });
}

Array AddonModels::points_before(const Array &spots, float distance) {
	Array points;
	for (int i = 0; i < int(spots.size()); i++)
		points.push_back(Vector3(spots[i]) + Vector3(0, 0, distance));
	return points;
}

// --- Fruit ---

const Array &AddonModels::apple_reds() {
	static const Array &colors = lasting(Array::make("c8261e"_c, "d63a24"_c, "b71c1c"_c));
	return colors;
}

const Array &AddonModels::orange_tones() {
	static const Array &colors = lasting(Array::make("f5870f"_c, "f99a1c"_c, "ee7d0a"_c));
	return colors;
}

void AddonModels::fruit_by_kind(const String &kind, Node3D *parent, const Vector3 &centre, float radius, int index, bool with_leaf, int segments) {
	const bool orange = kind == "orange";
	const Color color = (orange ? orange_tones() : apple_reds())[index % 3];
	if (simple_fruit) {
		sphere(radius, color, centre, parent, { 1, 0.92f, 1 }, 6);
		box({ 0.18f * radius, 0.4f * radius, 0.18f * radius }, orange ? "5f8f2a"_c : "5d4027"_c, centre + Vector3(0, 0.95f * radius, 0), parent);
		return;
	}
	(orange ? orange_fruit : fruit)(parent, centre, radius, color, with_leaf, segments);
}

void AddonModels::fruit(Node3D *parent, const Vector3 &position, float size, const Color &color, bool with_leaf, int segments) {
	const auto at = [&](float x, float y, float z) { return position + Vector3(x, y, z) * size; };
	sphere(size, color, position, parent, { 1, 0.9f, 1 }, segments);
	sphere(0.55f * size, color.lerp("f2b33d"_c, 0.45f), at(0.45f, -0.2f, 0.35f), parent, { 1, 1, 0.8f }, 6); // blush
	sphere(0.3f * size, dim(color, 0.65f), at(0, 0.78f, 0), parent, { 1, 0.25f, 1 }, 5); // dimple
	cylinder(0.08f * size, 0.11f * size, 0.5f * size, "5d4027"_c, at(0, 1, 0), parent, 4)->set_rotation({ 0, 0, 0.3f }); // stem
	sphere(0.26f * size, color.lightened(0.5f), at(-0.4f, 0.5f, 0.35f), parent, { 1, 0.5f, 0.8f }, 4); // shine
	if (with_leaf)
		Models::leaf(parent, at(0, 1.1f, 0), 0.8f, -0.35f, 1.1f * size, 0.5f * size, "4c9135"_c);
}

void AddonModels::orange_fruit(Node3D *parent, const Vector3 &centre, float radius, const Color &color, bool with_leaf, int segments) {
	const auto at = [&](float x, float y, float z) { return centre + Vector3(x, y, z) * radius; };
	sphere(radius, color, centre, parent, { 1, 0.96f, 1 }, segments);
	sphere(0.22f * radius, dim(color, 0.8f), at(0, 0.93f, 0), parent, { 1, 0.3f, 1 }, 5); // navel
	sphere(0.14f * radius, "5f8f2a"_c, at(0, 0.97f, 0), parent, { 1, 0.5f, 1 }, 4); // stem
	sphere(0.3f * radius, color.lightened(0.45f), at(-0.42f, 0.5f, 0.35f), parent, { 1, 0.5f, 0.8f }, 4); // shine
	if (with_leaf)
		Models::leaf(parent, at(0, 1, 0), 2.2f, -0.3f, 1.2f * radius, 0.5f * radius, "2f6b2a"_c);
}

// --- Wool ---

void AddonModels::fleece(Node3D *parent, const Vector3 &centre, const Vector3 &half_size, int puffs, int seed) {
	const Color wools[] = { wool_white(), wool_cream(), wool_bright() };
	const float thinnest = MIN(half_size.x, MIN(half_size.y, half_size.z));
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(seed);
	sphere(1, wool_cream(), centre, parent, half_size * 0.92f, 8);
	for (int i = 0; i < puffs; i++) {
		const float y = 1 - 1.4f * (i + 0.5f) / puffs, ring = std::sqrt(MAX(0.0f, 1 - y * y));
		const float radius = rng->randf_range(0.42f, 0.58f) * thinnest;
		ball(radius, wools[i % 3], centre + half_size * on_ring(kGoldenAngle * i, ring, y) * 0.8f, parent, 7);
	}
}

} // namespace godot
