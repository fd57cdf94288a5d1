// The horse's cart and collar.

#include "game/models/pet_models.h"

#include "game/models/parts.h"

namespace godot {

using namespace parts;

namespace {

Color wood() { return "a8743f"_c; }
Color dark_wood() { return "6b4423"_c; }
Color iron() { return "3b3f42"_c; }

void cart_body(Node3D *body, int level) {
	const PetModels::CartRow &row = PetModels::cart_row(level);
	const float width = row.size.x, length = row.size.y, axle = row.wheel_radius;
	const float floor = axle + 0.1f, wall = 0.22f + 0.06f * level;
	const Color trim = level <= 1 ? "c62828"_c : level == 2 ? "2e7d32"_c : "1565c0"_c;
	for (float side : { -1, 1 })
		box({ 0.08f, 0.08f, length + 0.1f }, dark_wood(), { 0.3f * width * side, axle + 0.02f, 0 }, body); // beams
	const int planks = int(std::lround(width / 0.17f));
	for (int i = 0; i < planks; i++)
		box({ width / planks - 0.012f, 0.04f, length }, dim(wood(), i % 2 ? 0.92f : 1), { (i - (planks - 1) / 2.0f) * width / planks, axle + 0.08f, 0 }, body);
	for (float side : { -1, 1 }) {
		const float x = side * (width / 2 + 0.02f);
		box({ 0.04f, wall, length }, dim(wood(), 0.95f), { x, floor + wall / 2, 0 }, body);
		box({ 0.05f, 0.05f, length + 0.04f }, trim, { x, floor + wall, 0 }, body);
		for (float end : { -1, 0, 1 })
			box({ 0.06f, wall + 0.06f, 0.06f }, dark_wood(), { x + 0.03f * side, floor + wall / 2, end * (length / 2 - 0.06f) }, body); // posts
	}
	for (float end : { -1, 1 }) {
		const float z = end * (length / 2 + 0.02f);
		box({ width + 0.08f, 0.8f * wall, 0.04f }, dim(wood(), 0.9f), { 0, floor + 0.4f * wall, z }, body);
		box({ width + 0.1f, 0.05f, 0.05f }, trim, { 0, floor + 0.8f * wall, z }, body);
	}
	for (float side : { -1, 1 }) { // shafts
		const Vector3 tip(0.42f * side, 0.98f, 0.35f - PetModels::hitch(level));
		PetModels::limb({ 0.42f * side, axle + 0.04f, 0.05f - length / 2 }, tip, 0.035f, 0.03f, dark_wood(), body, 6);
		ball(0.04f, iron(), tip, body, 6);
	}
	roller(0.04f, width + 0.3f, iron(), { 0, axle, 0 }, body, 6);
}

void wheel(Node3D *hub, float radius) {
	Models::set_roll(torus(radius - 0.06f, radius, iron(), {}, hub, 16, 6), kRightAngle);
	Models::set_roll(torus(radius - 0.1f, radius - 0.05f, wood(), {}, hub, 16, 4), kRightAngle);
	roller(0.08f, 0.12f, dark_wood(), {}, hub, 8);
	const float spoke = radius - 0.08f;
	for (int i = 0; i < 8; i++) {
		const float angle = i * kHalfTurn / 4;
		box({ 0.035f, spoke, 0.035f }, wood(), Vector3(0, std::cos(angle), std::sin(angle)) * (spoke / 2), hub, { angle, 0, 0 });
	}
}

} // namespace

const std::array<PetModels::CartRow, 4> &PetModels::cart_rows() {
	static const std::array<CartRow, 4> rows = { {
			{ { 1.3f, 1.4f }, 0.42f, { 3, 3 } },
			{ { 1.3f, 1.4f }, 0.42f, { 3, 3 } },
			{ { 1.5f, 1.9f }, 0.48f, { 3, 4 } },
			{ { 1.9f, 2.35f }, 0.55f, { 4, 5 } },
	} };
	return rows;
}

const PetModels::CartRow &PetModels::cart_row(int level) {
	return cart_rows()[CLAMP(level, 0, int(cart_rows().size()) - 1)];
}

float PetModels::hitch(int level) {
	return float(cart_row(level).size.y * 0.5 + 1.15);
}

Node3D *PetModels::cart(int level) {
	level = CLAMP(level, 0, int(cart_rows().size()) - 1);
	const CartRow &row = cart_row(level);
	const float track = row.size.x / 2 + 0.13f, radius = row.wheel_radius;
	Node3D *root = memnew(Node3D);
	cart_body(joint("Body", {}, root), level);
	wheel(joint("WheelL", { -track, radius, 0 }, root), radius);
	wheel(joint("WheelR", { track, radius, 0 }, root), radius);
	joint("Bed", { 0, radius + 0.11f, 0 }, root);
	return root;
}

Node3D *PetModels::collar() {
	Node3D *root = memnew(Node3D);
	MeshInstance3D *ring = torus(0.2f, 0.3f, "4e342e"_c, { 0, 0.02f, 0.05f }, root, 16, 8);
	Models::set_pitch(ring, -1.15f); // round a neck that leans forward
	ring->set_scale({ 0.95f, 1, 1.25f });
	for (float side : { -1, 1 })
		ball(0.045f, "c0a060"_c, { 0.27f * side, 0.05f, 0.02f }, root, 6);
	return root;
}

} // namespace godot
