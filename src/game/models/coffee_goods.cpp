#include "game/models/coffee_models.h"

#include "game/models/parts.h"

namespace godot {

using namespace parts;

void CoffeeModels::bean(Node3D *parent, const Vector3 &position, float size, float yaw, const Color &color) {
	Node3D *bean = AddonModels::pivot(parent, position, yaw);
	sphere(0.03f * size, color, {}, bean, { 1, 0.55f, 0.72f }, 6);
	box({ 0.05f * size, 0.006f, 0.006f }, dim(color, 0.55f), { 0, 0.016f * size, 0 }, bean); // crease
}

void CoffeeModels::bean_sack(Node3D *parent) {
	const Color burlap = "c7a26c"_c;
	sphere(0.2f, dim(burlap, 0.95f), { 0, 0.1f, 0 }, parent, { 1.05f, 0.55f, 0.95f }, 10);
	cylinder(0.2f, 0.21f, 0.26f, burlap, { 0, 0.2f, 0 }, parent, 12);
	for (float y : { 0.12f, 0.24f })
		cylinder(0.212f, 0.212f, 0.012f, dim(burlap, 0.88f), { 0, y, 0 }, parent, 12);
	torus(0.16f, 0.225f, burlap.lightened(0.12f), { 0, 0.34f, 0 }, parent, 12, 5); // rolled rim

	sphere(0.17f, bean_color().lightened(0.08f), { 0, 0.34f, 0 }, parent, { 1, 0.5f, 1 }, 10); // heap
	const Ref<RandomNumberGenerator> rng = Models::seeded_rng(11);
	for (int i = 0; i < 11; i++) {
		const float ring = 0.13f * std::sqrt((i + 0.5f) / 11), yaw = float(rng->randf() * Math_TAU);
		bean(parent, on_ring(kGoldenAngle * i, ring, 0.415f - 0.4f * ring), 1.1f, yaw, bean_color());
	}
	const Array &cherries = cherry_colors();
	for (int i = 0; i < 3; i++)
		ball(0.034f, cherries[i % 2], on_ring(0.4f + 2.1f * i, 0.055f, 0.425f), parent, 6);

	Node3D *emblem = AddonModels::pivot(parent, { 0, 0.2f, 0.205f }, 0);
	sphere(0.065f, "5d3a1a"_c, {}, emblem, { 0.75f, 1, 0.18f }, 8);
	box({ 0.012f, 0.11f, 0.02f }, burlap, { 0, 0, 0.012f }, emblem, { 0, 0, 0.3f });
}

void CoffeeModels::coffee_crate(Node3D *parent) {
	const Color kraft = kraft_color(), brass = brass_color();
	Models::post_crate(parent, "8d6e4a"_c, 0.1f);
	for (const Vector2 &place : { Vector2(-0.16f, -0.12f), Vector2(-0.16f, 0.12f), Vector2(0.16f, -0.12f) }) {
		const auto at = [&](float y, float z) { return Vector3(place.x, y, place.y + z); };
		box({ 0.2f, 0.22f, 0.17f }, kraft, at(0.16f, 0), parent);
		box({ 0.205f, 0.06f, 0.175f }, "c62828"_c, at(0.17f, 0), parent); // band
		box({ 0.2f, 0.025f, 0.1f }, dim(kraft, 0.85f), at(0.282f, 0), parent); // folded top
		sphere(0.028f, bean_color(), {}, AddonModels::pivot(parent, at(0.22f, 0.087f), 0), { 0.8f, 1, 0.2f }, 6);
	}
	cylinder(0.085f, 0.08f, 0.2f, kraft.lightened(0.05f), { 0.15f, 0.15f, 0.11f }, parent, 10); // an open bag in the fourth place
	torus(0.07f, 0.092f, dim(kraft, 0.9f), { 0.15f, 0.25f, 0.11f }, parent, 10, 4);
	sphere(0.075f, "3b2414"_c, { 0.15f, 0.255f, 0.11f }, parent, { 1, 0.45f, 1 }, 10);
	beam(parent, { 0.13f, 0.27f, 0.11f }, { 0.21f, 0.38f, 0.09f }, 0.008f, brass, 4); // scoop
	sphere(0.025f, brass, { 0.125f, 0.275f, 0.11f }, parent, { 1, 0.5f, 1 }, 6);
}

} // namespace godot
