// What grows on a field: one small plant, drawn in every cell.

#include "game/models/models.h"

#include "game/models/addon_models.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>

namespace godot {

// A flat diamond: its near tip at the pivot, its length along the turned z axis. Tilt moves it about x.
void Models::leaf(Node3D *parent, const Vector3 &at, float yaw, float tilt, float length, float width, const Color &color) {
	Node3D *blade = pivot(pivot(parent, at, { tilt, yaw, 0 }), { 0, 0, length / 2 }, {});
	blade->set_scale({ width / length, 1, 1 });
	set_yaw(box({ length * 0.707f, 0.012f, length * 0.707f }, color, {}, blade, false), float(Math_PI / 4));
}

void Models::tomato_plant(Node3D *parent) {
	const Color greens[] = { "2e6b26"_c, "3d8b33"_c, "4fa040"_c };
	box({ 0.026f, 0.68f, 0.026f }, "a1825a"_c, { -0.02f, 0.34f, -0.03f }, parent, true); // stake
	box({ 0.04f, 0.02f, 0.04f }, "e6d3a3"_c, { -0.02f, 0.48f, -0.03f }, parent, false); // tie
	cylinder(0.012f, 0.018f, 0.52f, "4f7f2a"_c, { 0, 0.26f, 0 }, parent, 4);
	for (int i = 0; i < 7; i++) { // a spiral that climbs and tightens
		const float r = 0.1f - 0.009f * i, a = 2.4f * i;
		sphere(0.085f - 0.005f * i, greens[i % 3], { r * std::cos(a), 0.1f + 0.062f * i, r * std::sin(a) }, parent, { 1.2f, 0.9f, 1.2f }, 6);
	}
	for (int j = 0; j < 10; j++) {
		const int k = j % 5;
		leaf(parent, { 0, 0.08f + 0.085f * k, 0 }, 0.3f + j * float(Math_TAU) / 10, 0.3f, 0.17f - 0.012f * k, 0.075f, dim(greens[j % 3], 0.96f));
	}
	for (const Vector3 &flower : { Vector3(0.043224f, 0.56f, 0.067318f), Vector3(-0.045986f, 0.52f, -0.065462f) })
		sphere(0.022f, "ffd54f"_c, flower, parent, { 1, 0.6f, 1 }, 4);

	const Color red = "e0281e"_c;
	const struct { Vector3 place; float radius; Color color; } fruit[] = {
		{ { 0.15f, 0.17f, 0.06f }, 0.06f, red },
		{ { 0.11f, 0.27f, 0.12f }, 0.055f, dim(red, 0.94f) },
		{ { -0.14f, 0.22f, 0.09f }, 0.058f, red },
		{ { -0.06f, 0.33f, -0.15f }, 0.055f, red },
		{ { 0.05f, 0.44f, -0.11f }, 0.05f, dim(red, 0.95f) },
		{ { -0.11f, 0.45f, 0.05f }, 0.05f, red },
		{ { 0.12f, 0.38f, -0.03f }, 0.046f, "f57c1f"_c },
		{ { 0, 0.16f, 0.16f }, 0.045f, "9ccc3c"_c },
	};
	for (const auto &f : fruit)
		tomato(parent, f.place, f.radius, f.color, false, 7);
}

void Models::potato_plant(Node3D *parent) {
	const Color leaves[] = { "2f6b2a"_c, "3e7f33"_c, "4b8f3a"_c }, soil = "6b4a2e"_c;
	sphere(0.24f, soil, { 0, 0.02f, 0 }, parent, { 1, 0.3f, 1.25f }, 8);
	sphere(0.16f, soil.lightened(0.06f), { 0, 0.05f, 0 }, parent, { 1, 0.35f, 1.2f }, 7);
	potato(parent, { 0.16f, 0.05f, 0.12f }, 0.05f, "c49a62"_c, 0.4f, 6);
	potato(parent, { -0.15f, 0.04f, -0.14f }, 0.045f, "b98a52"_c, 1.9f, 6);

	for (int k = 0; k < 7; k++) {
		Node3D *stem = pivot(parent, { 0, 0.07f, 0 }, { 0.55f + 0.12f * (k % 3), float(Math_TAU) * k / 7 + 0.2f, 0 });
		const float h = k % 2 ? 0.31f : 0.26f;
		cylinder(0.008f, 0.012f, h, "4f7f2a"_c, { 0, h / 2, 0 }, stem, 4);
		for (int pair = 0; pair < 3; pair++)
			for (float x : { -0.045f, 0.045f })
				sphere(0.045f - 0.006f * pair, leaves[(k + pair) % 3], { x, (0.45f + 0.27f * pair) * h, 0 }, stem, { 1, 0.35f, 0.6f }, 5);
		sphere(0.04f, leaves[k % 3], { 0, h + 0.02f, 0 }, stem, { 0.7f, 0.35f, 1 }, 5);
	}
	for (int j = 0; j < 5; j++)
		sphere(0.08f, leaves[j % 3], { 0.06f * std::cos(1.3f * j), j % 2 ? 0.26f : 0.2f, 0.06f * std::sin(1.3f * j) }, parent, { 1.2f, 0.8f, 1.2f }, 6);
	for (int j = 0; j < 3; j++) {
		const float a = 0.8f + 2.1f * j;
		const Vector3 flower(0.08f * std::cos(a), j % 2 ? 0.42f : 0.38f, 0.08f * std::sin(a));
		for (const Vector3 &petal : { Vector3(0.018f, 0, 0), Vector3(0, 0, 0.018f), Vector3(-0.018f, 0, 0), Vector3(0, 0, -0.018f) })
			sphere(0.016f, "ece3f5"_c, flower + petal, parent, { 1, 0.5f, 1 }, 4);
		sphere(0.01f, "fdd835"_c, flower + Vector3(0, 0.008f, 0), parent, { 1, 1, 1 }, 4);
	}
}

namespace {

struct Crops : Models {
	static void wheat(Node3D *root) {
		for (int i = 0; i < 4; i++) { // stalks that lean outward
			const float a = 0.4f + i * float(Math_PI / 2), x = std::cos(a), z = std::sin(a);
			Node3D *stalk = pivot(root, { 0.06f * x, 0, 0.06f * z }, { 0.14f * z, 0, -0.14f * x });
			const float h = i % 2 ? 0.68f : 0.62f;
			cylinder(0.012f, 0.016f, h, "c9a23a"_c, { 0, h / 2, 0 }, stalk, 4);
			sphere(0.045f, dim("f2c14e"_c, i % 2 ? 0.92f : 1), { 0, h + 0.09f, 0 }, stalk, { 0.75f, 2.6f, 0.75f }, 5);
			cylinder(0, 0.006f, 0.14f, "f6d77a"_c, { 0, h + 0.27f, 0 }, stalk, 3);
		}
		box({ 0.03f, 0.32f, 0.01f }, "a8a83a"_c, { 0.05f, 0.2f, 0 }, root, true)->set_rotation({ 0, 0, -0.5f });
	}

	static void sunflower(Node3D *root) {
		cylinder(0.022f, 0.03f, 0.72f, "5f8f2a"_c, { 0, 0.36f, 0 }, root, 5);
		sphere(0.1f, "6aa531"_c, { -0.09f, 0.24f, 0 }, root, { 1, 0.18f, 0.55f }, 6)->set_rotation({ 0, 0, -0.35f });
		sphere(0.1f, "6aa531"_c, { 0.09f, 0.4f, 0 }, root, { 1, 0.18f, 0.55f }, 6)->set_rotation({ 0, 0, 0.35f });

		Node3D *head = pivot(root, { 0, 0.76f, 0.03f }, { 0.75f, 0, 0 }); // looks up and forward
		for (int k = 0; k < 8; k++)
			box({ 0.07f, 0.025f, 0.12f }, k % 2 ? "ffca28"_c : "fbc02d"_c, { 0, 0, 0.15f }, pivot(head, {}, { 0, k * float(Math_PI / 4), 0 }), true);
		cylinder(0.11f, 0.11f, 0.04f, "6d4c2f"_c, { 0, 0.01f, 0 }, head, 8);
		cylinder(0.06f, 0.06f, 0.045f, "4e342e"_c, { 0, 0.02f, 0 }, head, 6);
		cylinder(0.1f, 0.1f, 0.03f, "558b2f"_c, { 0, -0.025f, 0 }, head, 6);
	}

	static void lettuce_head(Node3D *root) { lettuce(root, 1, 1); }
};

struct Plant {
	const char *kind;
	void (*build)(Node3D *root);
};
constexpr Plant kPlants[] = {
	{ "wheat", Crops::wheat },
	{ "tomato", Models::tomato_plant },
	{ "lettuce", Crops::lettuce_head },
	{ "potato", Models::potato_plant },
	{ "sunflower", Crops::sunflower },
	{ "corn", [](Node3D *root) { AddonModels::crop_plant("corn", root); } },
	{ "hay", [](Node3D *root) { AddonModels::crop_plant("hay", root); } },
};

const Plant *find_plant(const String &kind) {
	for (const Plant &plant : kPlants)
		if (kind == plant.kind)
			return &plant;
	return nullptr;
}

} // namespace

// A field shows hundreds of them: what is too small to see there goes, and what is round becomes coarse.
void Models::trim_crop_parts(Node3D *root) {
	const Array parts = mesh_parts(root);
	for (int i = 0; i < parts.size(); i++) {
		MeshInstance3D *part = Object::cast_to<MeshInstance3D>(parts[i]);
		if (scaled_size(root, part) < 0.14f) {
			memdelete(part);
			continue;
		}
		const Ref<SphereMesh> ball = part->get_mesh();
		if (ball.is_valid()) {
			ball->set_radial_segments(MIN(ball->get_radial_segments(), 5));
			ball->set_rings(2);
		}
		const Ref<CylinderMesh> stem = part->get_mesh();
		if (stem.is_valid() && stem->get_height() > stem->get_bottom_radius()) { // of a disc one sees only the caps
			stem->set_radial_segments(3);
			stem->set_cap_top(false);
			stem->set_cap_bottom(false);
		}
	}
}

Ref<Mesh> Models::crop_mesh(const String &kind) {
	Dictionary &grown = caches().crop_meshes;
	if (!grown.has(kind)) {
		Node3D *plant = memnew(Node3D);
		const Plant *known = find_plant(kind);
		(known ? known->build : Crops::sunflower)(plant);
		trim_crop_parts(plant);
		grown[kind] = merge_all(plant);
		memdelete(plant);
	}
	return grown[kind];
}

static Ref<Mesh> ball(float radius, float height) {
	Ref<SphereMesh> mesh;
	mesh.instantiate();
	mesh->set_radius(radius);
	mesh->set_height(height);
	mesh->set_radial_segments(8);
	mesh->set_rings(4);
	return mesh;
}

static Ref<Mesh> bottle() {
	Ref<CylinderMesh> mesh;
	mesh.instantiate();
	mesh->set_top_radius(0.1f);
	mesh->set_bottom_radius(0.13f);
	mesh->set_height(0.42f);
	mesh->set_radial_segments(8);
	return mesh;
}

Array Models::crop_look(const String &kind) {
	if (find_plant(kind))
		return Array::make(crop_mesh(kind), Color(1, 1, 1), 0.0, true);
	if (kind == "egg")
		return Array::make(ball(0.16f, 0.4f), "fffaf0"_c, 0.18);
	if (kind == "milk")
		return Array::make(bottle(), "4fc3f7"_c, 0.21);
	if (kind == "berry")
		return Array::make(ball(0.2f, 0.32f), "e53950"_c, 0.16);
	if (kind == "cocoa")
		return Array::make(ball(0.13f, 0.42f), "d9822b"_c, 0.16);
	return Array::make(Ref<Mesh>(memnew(BoxMesh)), Color(1, 1, 1), 0.2);
}

} // namespace godot
