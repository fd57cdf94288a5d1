#include "game/models/home_models.h"

#include "game/models/coffee_models.h"
#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

constexpr float kFloor = 0.15f, kBunksZ = -1.45f;

Color trim() { return "b0664a"_c; }

void floor_and_walls(Node3D *home) {
	const Color boards = "c9b08f"_c, wall = "efe2c9"_c;
	box({ 7.7f, 0.14f, 5.3f }, "9e9a92"_c, { 0, 0.07f, 0 }, home);
	box({ 7.2f, 0.02f, 4.8f }, boards, { 0, kFloor, 0 }, home);
	for (int i = 0; i < 8; i++)
		box({ 0.02f, 0.022f, 4.8f }, dim(boards, 0.88f), { -3.6f + 7.2f * i / 7, kFloor, 0 }, home); // joints

	box({ 7.4f, 2.5f, 0.16f }, wall, { 0, 1.25f, -2.42f }, home);
	for (float side : { -1, 1 })
		box({ 0.16f, 2.5f, 5 }, wall, { 3.62f * side, 1.25f, 0 }, home);
	for (float side : { -1, 1 }) {
		box({ 3, 0.75f, 0.16f }, wall, { 2.2f * side, 0.375f, 2.42f }, home); // knee wall
		box({ 3.04f, 0.06f, 0.24f }, trim(), { 2.2f * side, 0.78f, 2.42f }, home);
	}
	for (float side : { -1, 1 })
		box({ 0.22f, 2.5f, 0.22f }, trim(), { 3.6f * side, 1.25f, 2.4f }, home); // corner posts
	for (float side : { -1, 1 })
		box({ 0.18f, 2.5f, 0.18f }, trim(), { 0.62f * side, 1.25f, 2.4f }, home); // door posts
	box({ 7.74f, 0.12f, 5.34f }, trim(), { 0, 0.06f, 0 }, home);

	for (float x : { -2.5f, -0.5f }) { // windows
		box({ 0.7f, 0.5f, 0.06f }, "9fd0e6"_c, { x, 2, -2.32f }, home);
		box({ 0.8f, 0.06f, 0.1f }, trim(), { x, 1.72f, -2.3f }, home);
		for (float side : { -1, 1 })
			box({ 0.36f, 0.56f, 0.04f }, "2e7d6a"_c, { x + 0.56f * side, 2, -2.3f }, home); // curtains
	}
}

void open_ceiling(Node3D *home) {
	for (float z : { 2.4f, -2.42f })
		box({ 7.7f, 0.14f, 0.16f }, dim(trim(), 0.85f), { 0, 2.55f, z }, home);
	for (float x : { -3.4f, -1.133f, 1.133f, 3.4f })
		box({ 0.08f, 0.1f, 5.2f }, "8d6e4a"_c, { x, 2.65f, 0 }, home); // joists
	for (float z : { -2.0f, -0.633f, 0.733f, 2.1f })
		box({ 7.5f, 0.04f, 0.06f }, "a1866a"_c, { 0, 2.72f, z }, home); // purlins
	for (int i = 0; i < 9; i++)
		sphere(0.2f, i % 2 ? "5aa33e"_c : "4c8a34"_c, { -3.3f + 6.6f * i / 8, 2.68f, 2.4f }, home, { 1.4f, 0.45f, 1 }, 7); // vine

	box({ 2.7f, 0.6f, 0.08f }, dim(trim(), 0.8f), { -0.6f, 3, -2.42f }, home); // name board: the text is the station's
	box({ 2.55f, 0.48f, 0.09f }, "fdf6e3"_c, { -0.6f, 3, -2.41f }, home);

	box({ 0.9f, 0.1f, 0.9f }, "607d8b"_c, { 3, 2.8f, -1.9f }, home); // water tank
	cylinder(0.38f, 0.38f, 0.7f, "eceff1"_c, { 3, 3.2f, -1.9f }, home, 12);
	cylinder(0.4f, 0.4f, 0.05f, "90a4ae"_c, { 3, 3.57f, -1.9f }, home, 12);
	beam(home, { 3.4f, 2.9f, -1.9f }, { 3.76f, 0.4f, -1.9f }, 0.03f, "b0bec5"_c, 6);
}

void kitchen(Node3D *home) {
	HomeModels::fridge(home, { 2.1f, kFloor, -2.05f });
	box({ 0.9f, 0.85f, 0.55f }, "8d6e4a"_c, { 3, 0.58f, -2.05f }, home);
	box({ 0.94f, 0.05f, 0.6f }, "eceff1"_c, { 3, 1.02f, -2.05f }, home);
	box({ 0.4f, 0.04f, 0.32f }, "90a4ae"_c, { 2.95f, 1.04f, -2.05f }, home); // sink
	beam(home, { 2.95f, 1.04f, -2.27f }, { 2.95f, 1.24f, -2.17f }, 0.015f, "cfd8dc"_c, 5);
	cylinder(0.06f, 0.07f, 0.12f, "c62828"_c, { 3.28f, 1.11f, -2.05f }, home, 8); // pot
}

void dining_corner(Node3D *home) {
	const auto at = [](float y) { return Vector3(-1.2f, y, 1.2f); };
	cylinder(0.42f, 0.42f, 0.05f, "fafafa"_c, at(0.83f), home, 14);
	cylinder(0.44f, 0.38f, 0.12f, "e57373"_c, at(0.77f), home, 14);
	cylinder(0.05f, 0.08f, 0.62f, "5d4037"_c, at(0.46f), home, 8);
	for (int i = 0; i < 4; i++)
		cylinder(0.15f, 0.13f, 0.4f, i % 2 ? "1e88e5"_c : "43a047"_c, at(0) + on_ring(i * kRightAngle + 0.4f, 0.72f, 0.35f), home, 8); // stools
	CoffeeModels::add_coffee_cup(home, { -1.08f, 0.86f, 1.15f });
	CoffeeModels::add_coffee_cup(home, { -1.35f, 0.86f, 1.28f });
	cylinder(0.07f, 0.09f, 0.14f, "cfd8dc"_c, { -1.2f, 0.93f, 1.35f }, home, 8); // jug

	const Vector3 hub(-1.2f, 2.4f, 0.9f); // of the ceiling fan
	beam(home, { -1.2f, 2.65f, 0.9f }, hub, 0.02f, "37474f"_c, 5);
	cylinder(0.09f, 0.07f, 0.1f, "eceff1"_c, hub, home, 8);
	for (int i = 0; i < 3; i++) {
		const float angle = i * kFullTurn / 3;
		box({ 0.62f, 0.015f, 0.12f }, "8d6e4a"_c, hub + on_ring(angle, 0.36f, -0.02f), home, { 0.05f, -angle, 0 });
	}
}

void door_corner(Node3D *home) {
	const Color shoes[] = { "5d4037"_c, "212121"_c, "1565c0"_c };
	for (int i = 0; i < 3; i++)
		box({ 0.12f, 0.06f, 0.26f }, shoes[i], { 0.95f + 0.17f * i, 0.18f, 1.85f }, home, { 0, 0.2f * i, 0 });
	beam(home, { -3.4f, kFloor, 2.05f }, { -3.3f, 1.3f, 1.95f }, 0.018f, "a0703f"_c, 5); // broom
	box({ 0.24f, 0.22f, 0.06f }, "e2c27a"_c, { -3.4f, 0.26f, 2.05f }, home);
}

// --- What comes with the levels ---

void rug_and_air_conditioner(Node3D *home) {
	box({ 2.2f, 0.012f, 1.4f }, "8e2b2b"_c, { -1.2f, 0.165f, 1.2f }, home);
	box({ 1.9f, 0.014f, 1.1f }, "d9a441"_c, { -1.2f, 0.165f, 1.2f }, home);
	box({ 0.24f, 0.32f, 0.9f }, "f5f5f5"_c, { -3.42f, 2.05f, -0.3f }, home);
	box({ 0.02f, 0.06f, 0.8f }, "90a4ae"_c, { -3.29f, 1.93f, -0.3f }, home);
}

void sofa(Node3D *home) {
	const Color cloth = "4e6e8e"_c;
	box({ 0.7f, 0.36f, 1.5f }, cloth, { 1.75f, 0.33f, 0.95f }, home);
	box({ 0.2f, 0.42f, 1.5f }, dim(cloth, 0.85f), { 1.45f, 0.65f, 0.95f }, home);
	for (float z : { 0.23f, 1.67f })
		box({ 0.7f, 0.24f, 0.14f }, dim(cloth, 0.9f), { 1.75f, 0.6f, z }, home); // arms
	for (float z : { 0.6f, 1.3f })
		box({ 0.3f, 0.26f, 0.42f }, "ffcc80"_c, { 1.67f, 0.65f, z }, home, { 0, 0, -0.25f }); // cushions
}

void plants_and_clock(Node3D *home) {
	for (float side : { -1, 1 }) { // beside the slab, so on the ground
		cylinder(0.16f, 0.12f, 0.3f, "c0663b"_c, { 0.95f * side, 0.15f, 2.8f }, home, 8);
		sphere(0.24f, "4c8a34"_c, { 0.95f * side, 0.45f, 2.8f }, home, { 1, 1.15f, 1 }, 8);
	}
	lying_cylinder(0.16f, 0.03f, "fafafa"_c, { 1, 2, -2.32f }, home, 12);
	box({ 0.015f, 0.11f, 0.01f }, "212121"_c, { 1, 2.04f, -2.3f }, home);
}

void washing_line(Node3D *home) {
	const Color garments[] = { "1e88e5"_c, "fafafa"_c, "e53935"_c, "fdd835"_c, "43a047"_c };
	for (float side : { -1, 1 })
		box({ 0.05f, 1.7f, 0.05f }, "5d4037"_c, { -4.15f, 0.85f, 1.8f * side }, home);
	beam(home, { -4.15f, 1.62f, -1.8f }, { -4.15f, 1.62f, 1.8f }, 0.008f, "f5f1e8"_c, 4);
	for (int i = 0; i < 5; i++)
		box({ 0.03f, i % 2 ? 0.54f : 0.42f, 0.38f }, garments[i], { -4.15f, i % 2 ? 1.32f : 1.38f, -1.4f + 0.62f * i }, home);
}

constexpr struct {
	int from_level;
	void (*add)(Node3D *home);
} kComforts[] = {
	{ 5, rug_and_air_conditioner },
	{ 6, sofa },
	{ 7, plants_and_clock },
	{ 8, washing_line },
};

} // namespace

Vector3 HomeModels::bed_pos(int column, int bunk) {
	ERR_FAIL_INDEX_V(column, int(bunk_xs().size()), Vector3());
	ERR_FAIL_INDEX_V(bunk, int(bunk_levels().size()), Vector3());
	return { bunk_xs()[column], bunk_levels()[bunk] + 0.12f, kBunksZ };
}

Node3D *HomeModels::house(int level) {
	Node3D *home = memnew(Node3D);
	floor_and_walls(home);
	open_ceiling(home);
	for (int i = 0; i < bunk_count(level); i++)
		bunk_bed(home, { bunk_xs()[i], kFloor, kBunksZ }, blanket_colors()[i]);
	kitchen(home);
	box({ 0.5f, 0.45f, 1 }, "6d4c41"_c, tv_pos() - Vector3(0, 0.225f, 0), home);
	tv(Models::pivot(home, tv_pos(), { 0, tv_yaw(), 0 }));
	dining_corner(home);
	door_corner(home);
	for (const auto &comfort : kComforts)
		if (level >= comfort.from_level)
			comfort.add(home);
	return home;
}

void HomeModels::bunk_bed(Node3D *parent, const Vector3 &position, const Color &blanket) {
	const Color frame = "5f7d8c"_c;
	const auto at = [&](float x, float y, float z) { return position + Vector3(x, y, z); };
	for (float x : { -0.4f, 0.4f })
		for (float z : { -0.93f, 0.93f })
			box({ 0.05f, 1.75f, 0.05f }, frame, at(x, 0.875f, z), parent);
	for (bool upper : { false, true }) {
		const float y = bunk_levels()[upper];
		box({ 0.86f, 0.06f, 1.92f }, dim(frame, 0.9f), at(0, y - 0.15f, 0), parent);
		box({ 0.78f, 0.14f, 1.82f }, "eeeeee"_c, at(0, y - 0.05f, 0), parent); // mattress
		box({ 0.8f, 0.06f, 1.2f }, upper ? blanket.lightened(0.15f) : blanket, at(0, y + 0.05f, 0.3f), parent);
		box({ 0.6f, 0.1f, 0.3f }, "fafafa"_c, at(0, y + 0.07f, -0.72f), parent); // pillow
	}
	box({ 0.82f, 0.4f, 0.04f }, frame, at(0, 0.55f, -0.93f), parent); // head boards
	box({ 0.82f, 0.3f, 0.04f }, frame, at(0, 1.45f, -0.93f), parent);
	box({ 0.04f, 0.05f, 1.86f }, frame, at(0.4f, 1.52f, 0), parent); // guard rail
	for (int i = 0; i < 4; i++)
		box({ 0.3f, 0.03f, 0.03f }, frame.lightened(0.2f), at(0, 0.3f + 0.3f * i, 0.96f), parent); // rungs
}

Node3D *HomeModels::sleeper() {
	const Color blanket = "8d6e63"_c;
	Node3D *root = memnew(Node3D);
	box({ 0.62f, 0.16f, 1.15f }, blanket, { 0, 0.06f, 0.2f }, root);
	sphere(0.17f, blanket.lightened(0.1f), { 0, 0.1f, -0.15f }, root, { 1.3f, 0.7f, 1.2f }, 8); // shoulders
	sphere(0.12f, "d9a074"_c, { 0, 0.1f, -0.6f }, root, { 1, 0.85f, 1 }, 8);
	sphere(0.12f, "2b1d14"_c, { 0, 0.15f, -0.63f }, root, { 1.05f, 0.6f, 1 }, 8); // hair
	return root;
}

void HomeModels::fridge(Node3D *parent, const Vector3 &position) {
	const auto at = [&](float x, float y, float z) { return position + Vector3(x, y, z); };
	box({ 0.62f, 1.55f, 0.6f }, "f2f4f5"_c, at(0, 0.775f, 0), parent);
	box({ 0.6f, 0.015f, 0.02f }, "b0bec5"_c, at(0, 1.08f, 0.305f), parent);
	for (float y : { 0.75f, 1.3f })
		box({ 0.03f, 0.22f, 0.04f }, "90a4ae"_c, at(0.24f, y, 0.32f), parent); // handles
	box({ 0.08f, 0.08f, 0.01f }, "e53935"_c, at(-0.12f, 1.3f, 0.31f), parent); // magnet
	box({ 0.1f, 0.12f, 0.01f }, "fdd835"_c, at(0.02f, 0.8f, 0.31f), parent); // note
}

MeshInstance3D *HomeModels::tv(Node3D *parent) {
	const Color dark = "263238"_c;
	box({ 0.24f, 0.04f, 0.16f }, dark, { 0, 0.02f, 0 }, parent);
	box({ 0.05f, 0.1f, 0.05f }, dark, { 0, 0.08f, 0 }, parent);
	box({ 0.78f, 0.48f, 0.06f }, "212121"_c, { 0, 0.37f, 0 }, parent);
	MeshInstance3D *screen = shadowless_box({ 0.7f, 0.4f, 0.01f }, dark, { 0, 0.37f, 0.035f }, parent);
	screen->set_name("Screen");
	return screen;
}

} // namespace godot
