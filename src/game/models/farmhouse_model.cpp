#include "game/models/farmhouse_model.h"

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

// Window boxes take the first five, the beds all six.
Color blossom(int index) {
	const Color colors[] = { "e53935"_c, "ffeb3b"_c, "ec407a"_c, "ffffff"_c, "ab47bc"_c, "ff9800"_c };
	return colors[index];
}

void mailbox(Node3D *post) {
	const Color blue = "3f6e9a"_c, red = "e53935"_c;
	box({ 0.09f, 0.95f, 0.09f }, "8d6e63"_c, { 0, 0.475f, 0 }, post);
	box({ 0.14f, 0.05f, 0.4f }, "6d4c41"_c, { 0, 0.955f, 0.03f }, post); // arm
	box({ 0.24f, 0.16f, 0.44f }, blue, { 0, 1.06f, 0.03f }, post);
	lying_cylinder(0.12f, 0.44f, blue, { 0, 1.14f, 0.03f }, post, 12);
	box({ 0.2f, 0.2f, 0.02f }, "2e5276"_c, { 0, 1.1f, 0.255f }, post); // door
	box({ 0.015f, 0.26f, 0.025f }, red, { 0.13f, 1.2f, 0.08f }, post); // flag
	box({ 0.015f, 0.08f, 0.12f }, red, { 0.13f, 1.29f, 0.02f }, post);
	box({ 0.13f, 0.025f, 0.01f }, "ffffff"_c, { 0, 1.14f, 0.268f }, post); // slot
}

void sunflower(Node3D *parent, const Vector3 &foot, float height) {
	cylinder(0.018f, 0.025f, height, "7cb342"_c, foot + Vector3(0, height / 2, 0), parent, 5);
	for (float side : { -1, 1 })
		Models::set_roll(sphere(0.09f, "7cb342"_c, foot + Vector3(0.09f * side, height * (0.5f + 0.08f * side), 0), parent, { 1.2f, 0.2f, 0.6f }, 6), 0.4f * side);
	Node3D *head = Models::pivot(parent, foot + Vector3(0, height, 0.03f), { -0.35f, 0, 0 });
	lying_cylinder(0.17f, 0.025f, "fdd835"_c, {}, head, 12);
	lying_cylinder(0.08f, 0.05f, "5d4037"_c, { 0, 0, 0.01f }, head, 10);
}

} // namespace

Node3D *FarmhouseModel::build() {
	Node3D *house = memnew(Node3D);
	_walls(house);
	_roof(house);
	_chimney(house);
	_porch_deck(house);
	_porch_roof(house);
	_porch_things(house);
	_front_door(house);
	_windows(house);
	_front_garden(house);
	_dog_house(house);
	_vegetable_patch(house);
	return house;
}

// --- The house ---

void FarmhouseModel::_walls(Node3D *house) {
	const Color wall = wall_color(), trim = trim_color(), line = dim(wall, 0.84f);
	box({ 5.5f, 0.4f, 3.1f }, stone_color(), { 0, 0.2f, 0 }, house); // plinth
	box({ 5.52f, 0.03f, 3.12f }, dim(stone_color(), 0.7f), { 0, 0.39f, 0 }, house);
	box({ 5.4f, 3.6f, 3 }, wall, { 0, 2.2f, 0 }, house);
	Buildings::slat_row(house, { 0, 1.3f, 1.512f }, { 5.4f, 1.8f, 0 }, line, 8); // clapboards
	Buildings::slat_row(house, { 0, 3.1f, 1.512f }, { 5.4f, 1.8f, 0 }, line, 7);
	for (float side : { -1, 1 })
		for (int i = 1; i <= 8; i++) // none of them comes near the belt
			box({ 0.03f, 0.035f, 3 }, line, { 2.712f * side, 0.4f + i * 3.6f / 9, 0 }, house);
	box({ 5.42f, 0.16f, 3.02f }, "7b6a55"_c.lerp(dim(wall, 0.7f), 0.45f), { 0, 0.48f, 0 }, house); // sill band
	for (float side : { -1, 1 })
		box({ 0.15f, 3.62f, 0.15f }, trim, { 2.71f * side, 2.2f, 1.51f }, house); // corner boards
	box({ 5.48f, 0.13f, 3.08f }, trim, { 0, 2.2f, 0 }, house); // belt
	box({ 5.46f, 0.03f, 3.06f }, dim(wall, 0.6f), { 0, 2.12f, 0 }, house);
	box({ 5.48f, 0.16f, 3.08f }, trim, { 0, 3.92f, 0 }, house);
	for (float side : { -1, 1 })
		for (float z : { -1.2f, 0.8f })
			box({ 0.03f, 0.14f, 0.32f }, "4a443d"_c, { 2.75f * side, 0.2f, z }, house); // the crawl space's vents
}

void FarmhouseModel::_roof(Node3D *house) {
	Buildings::gable_roof(house, { 0, 4, 0 }, 5.4f, 3, 0.72f, roof_color(), trim_color(), 5, 0.17f);
	for (float side : { -1, 1 })
		roller(0.055f, 5.74f, "aab3b8"_c, { 0, 3.82f, 1.71f * side }, house, 8); // gutters
	for (float side : { -1, 1 })
		cylinder(0.04f, 0.04f, 1.36f, "9aa3a8"_c, { 2.82f * side, 3.18f, 1.62f }, house, 6); // downspouts
	for (float side : { -1, 1 }) { // the gables' vents
		roller(0.3f, 0.05f, trim_color(), { 2.72f * side, 4.5f, 0 }, house, 14);
		roller(0.23f, 0.065f, "5b4a3d"_c, { 2.72f * side, 4.5f, 0 }, house, 14);
		for (float y : { 4.38f, 4.5f, 4.62f })
			box({ 0.08f, 0.035f, 0.4f }, trim_color(), { 2.72f * side, y, 0 }, house);
	}
	for (float side : { -1, 1 })
		_dormer(house, 1.35f * side);
}

void FarmhouseModel::_dormer(Node3D *parent, float x) {
	box({ 0.95f, 0.66f, 0.95f }, wall_color(), { x, 4.45f, 0.745f }, parent);
	for (float y : { 4.3f, 4.45f, 4.6f })
		box({ 0.97f, 0.02f, 0.97f }, dim(wall_color(), 0.84f), { x, y, 0.745f }, parent); // siding
	for (float side : { -1, 1 })
		box({ 0.1f, 0.66f, 0.1f }, trim_color(), { x + 0.475f * side, 4.45f, 1.2f }, parent);
	box({ 1.01f, 0.08f, 0.1f }, trim_color(), { x, 4.74f, 1.22f }, parent);
	Buildings::gable_roof(_pivot(parent, { x, 4.78f, 0.795f }, kRightAngle), {}, 1.05f, 0.95f, 0.75f, roof_color(), trim_color(), 2, 0.1f);
	_window(_pivot(parent, { x, 4.49f, 1.23f }, 0), 0.46f, 0.4f, false, false, 0);
}

void FarmhouseModel::_chimney(Node3D *house) {
	constexpr float z = -0.55f;
	const Color stone = stone_color();
	box({ 0.62f, 3.2f, 0.8f }, dim(stone, 0.96f), { 3, 1.6f, z }, house);
	box({ 0.57f, 0.14f, 0.72f }, dim(stone, 0.88f), { 2.985f, 3.27f, z }, house); // set-backs
	box({ 0.51f, 0.14f, 0.64f }, dim(stone, 0.92f), { 2.97f, 3.41f, z }, house);
	box({ 0.46f, 2.8f, 0.56f }, stone, { 2.96f, 4.7f, z }, house); // stack
	box({ 0.58f, 0.14f, 0.68f }, dim(stone, 0.85f), { 2.96f, 6.1f, z }, house); // crown
	box({ 0.48f, 0.05f, 0.58f }, "3a3a3a"_c, { 2.96f, 6.18f, z }, house);
	for (float pot_z : { -0.67f, -0.43f })
		cylinder(0.08f, 0.1f, 0.24f, "b5653e"_c, { 2.96f, 6.28f, pot_z }, house, 8);

	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(77);
	for (int i = 0; i < 10; i++) { // mortar courses
		const float y = 0.35f + 0.6f * i;
		const bool on_base = y < 3.1f;
		const float x = on_base ? 3 : 2.96f, width = on_base ? 0.62f : 0.46f, depth = on_base ? 0.8f : 0.56f;
		box({ width + 0.02f, 0.035f, depth + 0.02f }, dim(stone, 0.72f), { x, y, z }, house);
		if (i % 3 == 0)
			continue;
		const Color block = stone.lightened(rng->randf_range(-0.12f, 0.16f));
		box({ 0.05f, 0.22f, 0.24f }, block, { x + width / 2, y - 0.2f, z + (i % 2 ? 0.12f : -0.12f) }, house);
	}
}

// --- The porch ---

void FarmhouseModel::_porch_deck(Node3D *house) {
	const Color deck = deck_color(), trim = trim_color();
	constexpr float kPlank = 5.8f / 12;
	box({ 5.8f, 0.3f, 1.6f }, "6d5240"_c, { 0, 0.22f, 2.3f }, house);
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(11);
	for (int i = 0; i < 12; i++)
		box({ kPlank, 0.06f, 1.6f }, dim(deck, 1 - rng->randf_range(-0.05f, 0.12f)), { (i + 0.5f) * kPlank - 2.9f, 0.37f, 2.3f }, house);
	box({ 5.84f, 0.1f, 0.06f }, trim, { 0, 0.34f, 3.1f }, house); // nosing
	box({ 5.8f, 0.28f, 0.03f }, "5a4334"_c, { 0, 0.14f, 3.11f }, house); // skirt
	for (int i = 0; i < 7; i++)
		box({ 0.06f, 0.28f, 0.02f }, dim(trim, 0.9f), { -2.7f + 0.9f * i, 0.15f, 3.13f }, house);
	box({ 1.32f, 0.26f, 0.24f }, deck, { 0, 0.13f, 3.25f }, house); // steps
	box({ 1.32f, 0.13f, 0.22f }, dim(deck, 0.94f), { 0, 0.065f, 3.48f }, house);
	for (float side : { -1, 1 })
		box({ 0.06f, 0.16f, 0.56f }, trim, { 0.68f * side, 0.19f, 3.35f }, house, { 0.52f, 0, 0 }); // stringers

	for (float x : { -2.82f, -1.55f, -0.66f, 0.66f, 1.55f, 2.82f }) { // posts
		box({ 0.15f, 2.1f, 0.15f }, trim, { x, 1.45f, 3 }, house);
		box({ 0.21f, 0.14f, 0.21f }, dim(trim, 0.94f), { x, 0.47f, 3 }, house);
		box({ 0.21f, 0.07f, 0.21f }, dim(trim, 0.94f), { x, 2.43f, 3 }, house);
		for (float side : { -1, 1 })
			if (std::abs(x + 0.15f * side) < 2.82f) // no bracket beyond the beam's end
				box({ 0.05f, 0.36f, 0.05f }, trim, { x + 0.17f * side, 2.35f, 3 }, house, { 0, 0, -0.7f * side });
	}
	for (float side : { -1, 1 })
		box({ 0.15f, 2.1f, 0.15f }, trim, { 2.82f * side, 1.45f, 1.6f }, house);
	constexpr struct { float x, length; } kFrontRailings[] = { { -2.185f, 1.27f }, { -1.105f, 0.89f }, { 1.105f, 0.89f }, { 2.185f, 1.27f } };
	for (const auto &railing : kFrontRailings)
		_railing(house, { railing.x, 0, 3 }, railing.length, false, trim);
	for (float side : { -1, 1 })
		_railing(house, { 2.82f * side, 0, 2.3f }, 1.4f, true, trim);
}

void FarmhouseModel::_railing(Node3D *parent, const Vector3 &centre, float length, bool along_z, const Color &color) {
	const auto across = [along_z](float run, float y, float thick) { return along_z ? Vector3(thick, y, run) : Vector3(run, y, thick); };
	box(across(length, 0.07f, 0.07f), color, centre + Vector3(0, 1.18f, 0), parent);
	box(across(length, 0.05f, 0.05f), dim(color, 0.94f), centre + Vector3(0, 0.52f, 0), parent);
	const int balusters = MAX(2, int(4 * length));
	for (int i = 0; i < balusters; i++)
		box({ 0.045f, 0.66f, 0.045f }, dim(color, 0.97f), centre + across((i + 0.5f) * length / balusters - length / 2, 0.85f, 0), parent);
}

void FarmhouseModel::_porch_roof(Node3D *house) {
	box({ 5.9f, 0.18f, 0.16f }, trim_color(), { 0, 2.56f, 3 }, house); // beam
	for (float side : { -1, 1 })
		box({ 0.15f, 0.16f, 1.42f }, trim_color(), { 2.82f * side, 2.56f, 2.23f }, house); // and back to the wall
	for (int i = 0; i < 3; i++) { // each panel laps over the next
		const float left = i == 0 ? -3.05f : -0.85f; // open over the chair, so that somebody resting there is seen
		box({ 3.05f - left, 0.06f, 0.62f }, dim(roof_color(), i % 2 ? 0.9f : 1), { (3.05f + left) / 2, 2.85f - 0.08f * i, 1.8f + 0.575f * i }, house, { 0.1194f, 0, 0 });
	}
	box({ 6.12f, 0.14f, 0.05f }, trim_color(), { 0, 2.64f, 3.25f }, house); // fascia
	roller(0.05f, 6.1f, "aab3b8"_c, { 0, 2.58f, 3.31f }, house, 8);
	box({ 5.7f, 0.08f, 0.07f }, dim(roof_color(), 0.7f), { 0, 2.92f, 1.54f }, house); // flashing
	Buildings::gable_roof(_pivot(house, { 0, 2.73f, 3.05f }, kRightAngle), {}, 0.5f, 1.6f, 0.5f, roof_color(), trim_color(), 2, 0.12f); // pediment
}

void FarmhouseModel::_porch_things(Node3D *house) {
	const Color green = "5d7a2f"_c;
	box({ 0.8f, 0.02f, 0.45f }, "a1442f"_c, { 0, 0.41f, 1.82f }, house); // doormat
	box({ 0.66f, 0.03f, 0.31f }, "d9a05b"_c, { 0, 0.41f, 1.82f }, house);
	for (float side : { -1, 1 }) { // potted shrubs
		const float x = 0.48f * side;
		cylinder(0.13f, 0.1f, 0.24f, "c0653f"_c, { x, 0.52f, 2.78f }, house, 8);
		sphere(0.2f, "4c9a52"_c, { x, 0.76f, 2.78f }, house, { 1, 0.9f, 1 }, 8);
		ball(0.06f, side < 0 ? "f06292"_c : "fff176"_c, { x - 0.08f, 0.88f, 2.87f }, house, 6);
		ball(0.06f, side < 0 ? "fff176"_c : "f06292"_c, { x + 0.1f, 0.81f, 2.91f }, house, 6);
	}
	const auto pumpkin = [&](float radius, const Vector3 &centre) {
		sphere(radius, "f08a24"_c, centre, house, { 1, 0.78f, 1 }, 8);
		cylinder(0.015f, 0.025f, 0.07f, green, centre + Vector3(0, 0.78f * radius + 0.02f, 0), house, 5);
	};
	pumpkin(0.16f, { 0.95f, 0.12f, 3.45f });
	pumpkin(0.12f, { 1.23f, 0.09f, 3.57f });
	cylinder(0.2f, 0.2f, 0.04f, green, { -2.45f, 0.88f, 2 }, house, 10); // side table
	cylinder(0.025f, 0.025f, 0.46f, green, { -2.45f, 0.63f, 2 }, house, 6);
	cylinder(0.05f, 0.13f, 0.04f, green, { -2.45f, 0.42f, 2 }, house, 8);
	cylinder(0.05f, 0.065f, 0.16f, "fff59d"_c, { -2.45f, 0.98f, 2 }, house, 8); // jug
}

// --- Door and windows ---

void FarmhouseModel::_front_door(Node3D *house) {
	const Color iron = "37474f"_c;
	box({ 1.08f, 1.6f, 0.07f }, trim_color(), { 0, 1.18f, 1.53f }, house);
	box({ 0.84f, 1.4f, 0.06f }, door_color(), { 0, 1.1f, 1.56f }, house);
	for (float x : { -0.17f, 0.17f })
		for (float y : { 0.82f, 1.42f })
			box({ 0.24f, 0.44f, 0.02f }, dim(door_color(), 0.82f), { x, y, 1.595f }, house); // panels
	box({ 0.84f, 0.1f, 0.03f }, glass_color().lightened(0.15f), { 0, 1.88f, 1.56f }, house); // transom
	ball(0.045f, "ffd54f"_c, { 0.3f, 1.08f, 1.63f }, house, 6);
	box({ 0.76f, 0.11f, 0.015f }, "c9a646"_c, { 0, 0.49f, 1.595f }, house); // kick plate

	box({ 0.1f, 0.3f, 0.04f }, iron, { 0.78f, 1.7f, 1.55f }, house); // lantern
	box({ 0.11f, 0.17f, 0.11f }, "ffe7a0"_c, { 0.78f, 1.7f, 1.63f }, house);
	box({ 0.14f, 0.025f, 0.14f }, iron, { 0.78f, 1.605f, 1.63f }, house);
	Models::set_yaw(cylinder(0, 0.12f, 0.09f, iron, { 0.78f, 1.83f, 1.63f }, house, 4), kHalfTurn / 4);
	box({ 0.2f, 0.14f, 0.02f }, "2f4f4f"_c, { -0.72f, 1.7f, 1.54f }, house); // house number
	for (float x : { -0.755f, -0.685f })
		box({ 0.022f, 0.085f, 0.01f }, "ffffff"_c, { x, 1.7f, 1.553f }, house);
}

void FarmhouseModel::_windows(Node3D *house) {
	_window(_pivot(house, { -1.6f, 1.25f, 1.51f }, 0), 0.78f, 0.86f, true, true, 0);
	_window(_pivot(house, { 1.6f, 1.25f, 1.51f }, 0), 0.78f, 0.86f, true, true, 1);
	for (float x : { -1.6f, 0.0f, 1.6f })
		_window(_pivot(house, { x, 3.24f, 1.51f }, 0), 0.66f, 0.7f, true, false, 0);
	for (float side : { -1, 1 }) {
		_window(_pivot(house, { 2.71f * side, 1.25f, 0.35f }, kRightAngle * side), 0.66f, 0.8f, true, false, 0);
		_window(_pivot(house, { 2.71f * side, 3.24f, 0.35f }, kRightAngle * side), 0.6f, 0.66f, true, false, 0);
	}
}

void FarmhouseModel::_window(Node3D *parent, float width, float height, bool shutters, bool dressed, int first_blossom) {
	const Color trim = trim_color();
	const float shutter_width = 0.34f * width, shutter_x = width / 2 + 0.08f + shutter_width / 2, sill = -height / 2 - 0.08f;
	box({ width + 0.14f, height + 0.14f, 0.06f }, trim, { 0, 0, 0.015f }, parent);
	box({ width, height, 0.04f }, glass_color(), { 0, 0, 0.035f }, parent);
	box({ 0.035f, height, 0.03f }, trim, { 0, 0, 0.065f }, parent); // muntins
	box({ width, 0.035f, 0.03f }, trim, { 0, 0, 0.065f }, parent);
	box({ width + 0.22f, 0.05f, 0.13f }, trim, { 0, sill, 0.05f }, parent);
	if (shutters)
		for (float side : { -1, 1 })
			box({ shutter_width, height + 0.08f, 0.04f }, shutter_color(), { shutter_x * side, 0, 0.025f }, parent);
	if (!dressed)
		return;
	for (float side : { -1, 1 }) {
		box({ 0.28f * width, 0.46f * height, 0.012f }, "fff1d6"_c, { 0.36f * width * side, 0.27f * height, 0.06f }, parent); // curtain
		for (int i = 0; i < 5; i++)
			box({ 0.75f * shutter_width, 0.025f, 0.015f }, dim(shutter_color(), 0.75f), { shutter_x * side, (i - 2) * height / 5.5f, 0.05f }, parent);
	}
	box({ width + 0.1f, 0.15f, 0.18f }, "8d5a35"_c, { 0, sill - 0.11f, 0.13f }, parent); // flower box
	for (int i = 0; i < 4; i++) {
		const float x = (i - 1.5f) * width / 4;
		sphere(0.075f, i % 2 ? "4caf50"_c : "388e3c"_c, { x, sill, 0.16f }, parent, { 1.1f, 0.9f, 1 }, 6);
		ball(0.05f, blossom((first_blossom + i) % 5), { x, sill + 0.07f, 0.18f }, parent, 6);
	}
}

// --- The yard ---

void FarmhouseModel::_front_garden(Node3D *house) {
	cylinder(0.2f, 0.22f, 0.05f, stone_color(), { -0.18f, 0.025f, 3.76f }, house, 8)->set_scale({ 1.25f, 1, 0.85f }); // stepping stones
	cylinder(0.15f, 0.17f, 0.05f, stone_color().lightened(0.1f), { 0.3f, 0.025f, 3.86f }, house, 8)->set_scale({ 1.25f, 1, 0.85f });
	for (float side : { -1, 1 }) { // flower beds
		const float bed_x = 1.8f * side;
		box({ 2.1f, 0.08f, 0.5f }, "6b4226"_c, { bed_x, 0.04f, 3.4f }, house);
		box({ 2.16f, 0.1f, 0.06f }, stone_color(), { bed_x, 0.05f, 3.67f }, house);
		for (int i = 0; i < 4; i++) {
			const float x = bed_x - 0.78f + 0.52f * i;
			const bool small = i % 2;
			sphere(small ? 0.15f : 0.2f, small ? "66bb6a"_c : "43a047"_c, { x, 0.15f, 3.36f }, house, { 1.1f, 0.85f, 1 }, 7);
			ball(0.06f, blossom(((side < 0 ? 0 : 3) + i) % 6), { x + 0.06f, small ? 0.25f : 0.3f, 3.46f }, house, 6);
		}
	}
	mailbox(_pivot(house, { 3.45f, 0, 3.55f }, 0));
}

void FarmhouseModel::_dog_house(Node3D *house) {
	const Color plank = "b07a48"_c, pale = "c2a676"_c, bone = "f5efe0"_c;
	cylinder(0.85f, 0.9f, 0.02f, pale, { -3.9f, 0.01f, 1.1f }, house, 16)->set_scale({ 1, 1, 1.45f }); // mat
	box({ 1.08f, 0.1f, 0.98f }, dim(plank, 0.7f), { -4.05f, 0.05f, -0.35f }, house);
	box({ 1, 0.7f, 0.9f }, plank, { -4.05f, 0.45f, -0.35f }, house);
	for (float y : { 0.27f, 0.45f, 0.63f })
		box({ 1.02f, 0.025f, 0.92f }, pale, { -4.05f, y, -0.35f }, house); // between the planks
	Buildings::gable_roof(_pivot(house, { -4.05f, 0.8f, -0.35f }, kRightAngle), {}, 0.9f, 1, 0.7f, "a33b2b"_c, plank, 2, 0.1f);
	box({ 0.44f, 0.42f, 0.04f }, "2b1d16"_c, { -4.05f, 0.31f, 0.105f }, house); // doorway
	lying_cylinder(0.22f, 0.03f, trim_color(), { -4.05f, 0.78f, 0.115f }, house, 14); // name disc
	ServiceModels::paw_print(house, { -4.05f, 0.75f, 0.132f }, 0.08f, "5d4037"_c, 0.01f);

	cylinder(0.13f, 0.1f, 0.08f, "e53935"_c, { -3.43f, 0.06f, 0.35f }, house, 10); // food
	sphere(0.1f, "8d5a35"_c, { -3.43f, 0.1f, 0.35f }, house, { 1, 0.3f, 1 }, 7);
	cylinder(0.13f, 0.1f, 0.08f, "1e88e5"_c, { -3.43f, 0.06f, 0.67f }, house, 10); // water
	cylinder(0.105f, 0.105f, 0.01f, "4fc3f7"_c, { -3.43f, 0.102f, 0.67f }, house, 10);
	Node3D *toy = _pivot(house, { -4.45f, 0.05f, 1.2f }, 0.6f);
	roller(0.022f, 0.2f, bone, {}, toy, 6);
	for (float x : { -0.1f, 0.1f })
		for (float z : { -0.025f, 0.025f })
			ball(0.033f, bone, { x, 0, z }, toy, 6);
	sphere(0.36f, "4c8f3f"_c, { -3.2f, 0.24f, -1.05f }, house, { 1.1f, 0.85f, 1 }, 8); // bushes
	sphere(0.27f, "5aa34a"_c, { -3.65f, 0.18f, -1.25f }, house, { 1.1f, 0.85f, 1 }, 8);
}

void FarmhouseModel::_vegetable_patch(Node3D *house) {
	const Color can = "4db6ac"_c;
	box({ 1.4f, 0.2f, 1.5f }, "8d6e63"_c, { 4.05f, 0.1f, 0.95f }, house);
	box({ 1.26f, 0.06f, 1.36f }, "5d3a22"_c, { 4.05f, 0.19f, 0.95f }, house);
	for (int i = 0; i < 3; i++) {
		const float x = 3.65f + 0.4f * i;
		sphere(0.15f, i % 2 ? "9ccc65"_c : "66bb6a"_c, { x, 0.29f, 1.35f }, house, { 1, 0.75f, 1 }, 7);
		cylinder(0.06f, 0.01f, 0.16f, "7cb342"_c, { x, 0.3f, 0.95f }, house, 5); // sprout
	}
	for (int i = 0; i < 3; i++)
		sunflower(house, { 3.65f + 0.4f * i, 0.22f, 0.5f }, i % 2 ? 1.2f : 1);
	cylinder(0.1f, 0.11f, 0.22f, can, { 3.1f, 0.11f, 2 }, house, 8); // watering can
	beam(house, { 3.1f, 0.07f, 2.08f }, { 3.1f, 0.25f, 2.28f }, 0.018f, can, 5);
	Models::set_roll(torus(0.06f, 0.08f, dim(can, 0.8f), { 3.1f, 0.21f, 1.94f }, house, 10, 4), kRightAngle);
	for (int i = 0; i < 7; i++) { // pickets
		const float x = 4.05f + 0.235f * (i - 3);
		box({ 0.07f, 0.42f, 0.04f }, trim_color(), { x, 0.21f, 1.95f }, house);
		box({ 0.05f, 0.05f, 0.04f }, trim_color(), { x, 0.42f, 1.95f }, house, { 0, 0, kHalfTurn / 4 });
	}
	box({ 1.55f, 0.05f, 0.03f }, trim_color(), { 4.05f, 0.3f, 1.93f }, house);
}

// --- The chair ---

Node3D *FarmhouseModel::chair() {
	const Color wood = "8d5a35"_c, runner = dim(wood, 0.75f), cream = "f5e6c8"_c;
	const Vector3 lean(-0.18f, 0, 0);
	Node3D *root = memnew(Node3D);
	for (float side : { -1, 1 }) {
		const float x = 0.22f * side;
		box({ 0.05f, 0.05f, 0.42f }, runner, { x, 0.025f, 0 }, root);
		box({ 0.05f, 0.05f, 0.22f }, runner, { x, 0.066f, 0.3f }, root, { -0.38f, 0, 0 });
		box({ 0.05f, 0.05f, 0.24f }, runner, { x, 0.074f, -0.31f }, root, { 0.42f, 0, 0 });
		for (float z : { -0.18f, 0.18f })
			box({ 0.05f, 0.4f, 0.05f }, wood, { x, 0.23f, z }, root); // legs
	}
	box({ 0.52f, 0.05f, 0.46f }, wood, { 0, 0.41f, 0 }, root);
	box({ 0.44f, 0.05f, 0.4f }, "c94f3d"_c, { 0, 0.455f, 0 }, root); // cushion
	box({ 0.08f, 0.056f, 0.406f }, cream, { 0, 0.455f, 0 }, root);
	for (float side : { -1, 1 }) {
		box({ 0.06f, 0.035f, 0.48f }, wood, { 0.24f * side, 0.66f, -0.01f }, root); // arm rest
		box({ 0.04f, 0.22f, 0.04f }, wood, { 0.24f * side, 0.54f, 0.18f }, root);
		box({ 0.045f, 0.7f, 0.045f }, wood, { 0.23f * side, 0.77f, -0.25f }, root, lean); // the back's stile
	}
	box({ 0.46f, 0.05f, 0.04f }, wood, { 0, 0.5f, -0.2f }, root, lean);
	for (int i = 0; i < 4; i++)
		box({ 0.03f, 0.55f, 0.03f }, wood, { -0.15f + 0.1f * i, 0.78f, -0.252f }, root, lean);
	box({ 0.5f, 0.09f, 0.05f }, wood, { 0, 1.1f, -0.31f }, root, lean);
	Node3D *blanket = Models::pivot(root, { 0, 1.01f, -0.294f }, lean);
	box({ 0.36f, 0.3f, 0.08f }, cream, {}, blanket);
	for (float y : { -0.09f, -0.02f })
		box({ 0.366f, 0.03f, 0.086f }, "3f6e9a"_c, { 0, y, 0 }, blanket);
	return root;
}

} // namespace godot
