// Where the coffee beans come from: four bushes, two drying racks under a roof, and the picker's things.

#include "game/models/coffee_models.h"

#include "game/models/parts.h"
#include "support/lasting.h"

namespace godot {

using namespace parts;

const Array &CoffeeModels::bush_spots() {
	static const Array &spots = lasting(Array::make(Vector3(-1.85f, 0, -0.45f), Vector3(1.85f, 0, -0.45f), Vector3(-1.85f, 0, 0.95f), Vector3(1.85f, 0, 0.95f)));
	return spots;
}

const Array &CoffeeModels::leaf_colors() {
	static const Array &colors = lasting(Array::make("2c6a2d"_c, "367a33"_c, "245a26"_c));
	return colors;
}

const Array &CoffeeModels::cherry_colors() {
	static const Array &colors = lasting(Array::make("c62828"_c, "a3171b"_c, "d84315"_c, "7cb342"_c));
	return colors;
}

void CoffeeModels::bush(Node3D *parent, const Vector3 &position, int seed, float height) {
	const Array &leaves = leaf_colors(), &cherries = cherry_colors();
	Node3D *bush = AddonModels::pivot(parent, position, float(Models::seeded_rng(seed)->randf() * Math_TAU));
	sphere(0.45f, "6b4f36"_c, {}, bush, { 1, 0.06f, 1 }, 10); // mulch
	for (int k = 0; k < 3; k++) {
		const float a = float(0.3 + k * Math_TAU / 3);
		beam(bush, on_ring(a, 0.04f, 0), on_ring(a, 0.12f, 0.75f * height), 0.025f, "7a5a3c"_c, 5);
	}

	for (int tier = 0; tier < 3; tier++) {
		const float f = 0.5f * tier, y = (0.35f + 0.42f * f) * height, spread = 0.5f - 0.28f * std::abs(f - 0.35f);
		const int clumps = tier < 2 ? 6 : 5;
		for (int k = 0; k < clumps; k++) {
			const Vector3 centre = on_ring(float(Math_TAU * k / clumps + 0.5 * tier), 0.7f * spread, y);
			sphere(0.6f * spread, leaves[(tier + k) % 3], centre, bush, { 1.1f, 0.62f, 1 }, 7);
			sphere(0.3f * spread, Color(leaves[1]).lightened(0.2f), centre + Vector3(0, 0.28f * spread, 0), bush, { 1.2f, 0.4f, 1 }, 5);
		}
	}

	for (int i = 0; i < 14; i++) { // cherries in threes
		const float m = (i % 4) / 3.0f, ring = 0.5f * (1 - 0.25f * std::abs(m - 0.35f));
		const Vector3 centre = on_ring(kGoldenAngle * i, ring, (0.38f + 0.4f * m) * height);
		ball(0.055f, cherries[0], centre - Vector3(0.06f, 0, 0), bush, 6);
		for (int j = 0; j < 2; j++)
			ball(0.055f, cherries[(i + 1 + j) % 4], centre + Vector3(0.06f * j, 0.05f * (j - 1), 0.02f * (j + 1)), bush, 6);
	}
	sphere(0.26f, leaves[1], { 0, 0.86f * height, 0 }, bush, { 1.1f, 0.6f, 1 }, 7); // crown
}

void CoffeeModels::drying_rack(Node3D *parent, const Vector3 &position, float width, float depth, bool dried) {
	const Color wood = "8d6b47"_c;
	const float x = width / 2, z = depth / 2;
	for (float leg_x : { 0.05f - x, x - 0.05f })
		for (float leg_z : { 0.05f - z, z - 0.05f })
			box({ 0.06f, 0.62f, 0.06f }, dim(wood, 0.85f), position + Vector3(leg_x, 0.31f, leg_z), parent);
	box({ width, 0.05f, depth }, wood, position + Vector3(0, 0.63f, 0), parent);
	box({ width - 0.08f, 0.02f, depth - 0.08f }, "3e3a35"_c, position + Vector3(0, 0.665f, 0), parent); // screen

	const Array &cherries = cherry_colors();
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(int(10 * position.x) + (dried ? 3 : 0));
	for (int k = 0; k < 26; k++) {
		const float item_x = rng->randf_range(0.08f - x, x - 0.08f), item_z = rng->randf_range(0.08f - z, z - 0.08f);
		const Vector3 place = position + Vector3(item_x, 0.69f, item_z);
		if (!dried) {
			sphere(0.035f, cherries[k % 3], place, parent, { 1, 0.8f, 1 }, 5);
			continue;
		}
		const float yaw = float(rng->randf() * Math_TAU), pale = rng->randf() * 0.25f;
		bean(parent, place, 0.85f, yaw, bean_color().lightened(pale));
	}
}

void CoffeeModels::basket(Node3D *parent, const Vector3 &grip, float top_radius, float bottom_radius, float height) {
	AddonModels::wicker_basket(parent, grip, top_radius, bottom_radius, height, 3);
	const Array &cherries = cherry_colors();
	for (int k = 0; k < 11; k++)
		ball(0.04f, cherries[k % 3], grip - Vector3(0, 0.1f, 0) + on_ring(kGoldenAngle * k, 0.75f * top_radius * std::sqrt(k / 11.0f), height + 0.02f * (k % 2)), parent, 5);
}

// --- The yard ---

static void add_shed(Node3D *yard) {
	const Color post = "6d4c41"_c, tin = "a7b0b5"_c;
	const Vector3 tilt(-0.16f, 0, 0);
	for (float x : { -1.45f, 0.0f, 1.45f }) {
		box({ 0.1f, 1.55f, 0.1f }, post, { x, 0.78f, -1.5f }, yard);
		box({ 0.1f, 1.25f, 0.1f }, post, { x, 0.63f, -3.2f }, yard);
	}
	box({ 3.3f, 0.05f, 2.1f }, tin, { 0, 1.45f, -2.35f }, yard, tilt)->set_name("Roof");
	for (int k = 0; k < 9; k++)
		box({ 0.035f, 0.06f, 2.12f }, dim(tin, 0.82f), { 0.39f * k - 1.56f, 1.47f, -2.35f }, yard, tilt);
	box({ 3.32f, 0.08f, 0.06f }, "8d6e4a"_c, { 0, 1.6f, -1.32f }, yard); // eaves
	CoffeeModels::drying_rack(yard, { -0.75f, 0, -2.25f }, 1.2f, 1.3f, false);
	CoffeeModels::drying_rack(yard, { 0.75f, 0, -2.25f }, 1.2f, 1.3f, true);
}

static void add_sack(Node3D *yard, const Vector3 &position, float yaw) {
	CoffeeModels::bean_sack(scaled_pivot(yard, position, { 0, yaw, 0 }, 0.8f));
}

static void add_sign(Node3D *yard) {
	Node3D *sign = AddonModels::pivot(yard, { 0, 1.75f, -1.6f }, 0);
	for (float x : { -0.22f, 0.22f })
		box({ 0.05f, 0.42f, 0.05f }, "6d4c41"_c, { x, 0, -0.05f }, sign);
	sphere(0.3f, CoffeeModels::bean_color().lightened(0.12f), { 0, 0.42f, 0 }, sign, { 0.78f, 1, 0.32f }, 14)->set_rotation({ 0, 0, 0.35f });
	box({ 0.04f, 0.5f, 0.04f }, dim(CoffeeModels::bean_color(), 0.65f), { 0, 0.42f, 0.1f }, sign, { 0, 0, 0.6f }); // crease
}

Node3D *CoffeeModels::bean_house() {
	const Color soil = "a07a52"_c;
	Node3D *yard = memnew(Node3D);
	box({ 5.4f, 0.04f, 4.8f }, soil, { 0, 0.02f, -0.9f }, yard);
	Models::hedge_border(yard, { 5.4f, 4.8f }, { 0, 0, -0.9f }, "9fbf5a"_c);
	for (float x : { -1.85f, 1.85f })
		box({ 0.9f, 0.03f, 2.6f }, dim(soil, 0.88f), { x, 0.035f, 0.25f }, yard); // beds
	add_shed(yard);
	add_sack(yard, { -2.2f, 0, -2 }, 0);
	add_sack(yard, { -2.15f, 0, -2.45f }, 0.4f);
	add_sack(yard, { -2.2f, 0.27f, -2 }, 0.8f); // on the first
	beam(yard, { 1.75f, 0, -1.35f }, { 1.55f, 1.3f, -1.45f }, 0.02f, "a0703f"_c, 5); // rake
	box({ 0.36f, 0.04f, 0.06f }, "6d7276"_c, { 1.75f, 0.04f, -1.35f }, yard);
	add_sign(yard);
	for (int i = 0; i < 4; i++)
		bush(yard, bush_spots()[i], 23 + 37 * i, i % 2 ? 1.6f : 1.45f);
	bush(yard, { -2.15f, 0, -1.55f }, 5, 1.05f);
	bush(yard, { 2.2f, 0, -2.6f }, 9, 1.1f);
	basket(AddonModels::pivot(yard, { -0.5f, 0, 0.65f }, 0.4f), { 0, 0.12f, 0 }, 0.16f, 0.12f, 0.2f);
	AddonModels::yard_fence(yard, -3.3f, 5.4f, 2.7f);
	return yard;
}

// --- The picker ---

Array CoffeeModels::bush_points() {
	return AddonModels::points_before(bush_spots(), 0.6f);
}

Node3D *CoffeeModels::bean_basket() {
	Node3D *back = memnew(Node3D);
	basket(back, { 0, 0, 0.17f }, 0.17f, 0.13f, 0.3f);
	for (float x : { -0.1f, 0.1f })
		box({ 0.04f, 0.4f, 0.02f }, "6d4c2f"_c, { x, 0.05f, 0 }, back); // straps
	return back;
}

Dictionary CoffeeModels::picker_look() {
	Dictionary look;
	look["skin"] = "b67b52"_c;
	look["shirt"] = "e9dcc0"_c;
	look["pants"] = "6b5b45"_c;
	look["hair"] = "2b1d14"_c;
	look["shoes"] = "5d4037"_c;
	look["style"] = "short";
	look["hat"] = "e8c66e"_c;
	return look;
}

} // namespace godot
