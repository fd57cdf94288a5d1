// Gifts: a container that shows the tier, and on top of it what the gift is about.

#include "game/models/icon_models.h"

#include "game/data/goods.h"
#include "game/models/parts.h"
#include "support/lasting.h"
#include "support/records.h"

namespace godot {

using namespace parts;

namespace {

constexpr int kCrateTier = 1, kBoxTier = 2, kSilverTier = 3, kRoyalTier = 5;
constexpr float kItemHeight = 0.42f, kItemWidth = 0.5f; // the largest thing on a gift

void royal_ornaments(Node3D *parent) {
	for (int k = 0; k < 5; k++) { // sparkles
		const float angle = k * kFullTurn / 5;
		ball(0.03f, "fff59d"_c, { 0.6f * std::cos(angle), 0.35f + 0.25f * std::sin(2 * angle), 0.45f * std::sin(angle) }, parent, 6);
	}
	for (int k = 0; k < 5; k++)
		box({ 0.05f, k % 2 ? 0.14f : 0.08f, 0.05f }, IconModels::gold_color(), { -0.16f + 0.08f * k, 0.8f, 0.12f }, parent); // gold bars
}

} // namespace

const Dictionary &IconModels::item_tints() {
	static const Dictionary &tints = lasting([] {
		Dictionary table = dictionary_of({ { "gold_egg", "ffc63a"_c } });
		for (const Good &good : Good::all())
			if (good.tint)
				table[good.id] = Color::html(good.tint);
		return table;
	}());
	return tints;
}

Node3D *IconModels::gift(int tier, const String &item) {
	tier = CLAMP(tier, kCrateTier, kRoyalTier);
	const Color tint = item_tints().get(item, gold_color());
	Node3D *root = memnew(Node3D);
	const float top = tier == kCrateTier ? wooden_crate(root, tint) : tier == kBoxTier ? gift_box(root, tint) : chest(root, tier, tint);

	Node3D *model = item == "gold_egg" ? Models::golden_egg() : Models::item(item);
	const AABB extent = bounds(model, Transform3D());
	const float fit = MIN(kItemHeight / MAX(extent.size.y, 0.01f), kItemWidth / MAX(MAX(extent.size.x, extent.size.z), 0.01f));
	const Vector3 foot = extent.position + extent.size * Vector3(0.5f, 0, 0.5f);
	placed(model, Vector3(0, top, 0) - foot * fit, root, fit);

	root->set_scale(Vector3(1, 1, 1) * (0.85f + 0.08f * tier));
	return root;
}

float IconModels::wooden_crate(Node3D *parent, const Color &tint) {
	const Color wood = "c8955a"_c;
	box({ 0.7f, 0.56f, 0.6f }, dim(wood, 0.85f), { 0, 0.28f, 0 }, parent);
	for (int j = 0; j < 4; j++) { // planks, on the two sides that an icon shows
		const Color plank = j % 2 ? wood.lightened(0.04f) : wood;
		box({ 0.66f, 0.12f, 0.012f }, plank, { 0, 0.07f + 0.14f * j, -0.306f }, parent);
		box({ 0.012f, 0.12f, 0.56f }, plank, { -0.356f, 0.07f + 0.14f * j, 0 }, parent);
	}
	for (float x : { -0.33f, 0.33f })
		for (float z : { -0.28f, 0.28f })
			box({ 0.08f, 0.58f, 0.08f }, dim(wood, 0.7f), { x, 0.29f, z }, parent);
	box({ 0.08f, 0.72f, 0.02f }, dim(wood, 0.7f), { 0, 0.28f, -0.318f }, parent, { 0, 0, 0.72f }); // brace
	box({ 0.744f, 0.04f, 0.644f }, dim(tint, 0.85f), { 0, 0.36f, 0 }, parent); // band, a hair wider than the posts
	lying_cylinder(0.1f, 0.02f, tint, { 0, 0.2f, -0.33f }, parent, 14); // tag
	box({ 0.72f, 0.03f, 0.62f }, dim(wood, 0.75f), { 0, 0.575f, 0 }, parent);
	return 0.59f;
}

float IconModels::gift_box(Node3D *parent, const Color &tint) {
	const Color paper = tint.get_luminance() >= 0.8f ? "e53935"_c : dim(tint, 0.95f);
	const Color ribbon = paper.get_luminance() >= 0.6f ? "d32f2f"_c : "fafafa"_c;
	box({ 0.7f, 0.56f, 0.7f }, paper, { 0, 0.28f, 0 }, parent);
	box({ 0.76f, 0.12f, 0.76f }, paper.lightened(0.08f), { 0, 0.6f, 0 }, parent); // lid
	for (int k = 0; k < 6; k++)
		sphere(0.035f, paper.lightened(0.35f), { -0.22f + 0.22f * (k % 3), 0.16f + 0.2f * (k / 3), -0.352f }, parent, { 1, 1, 0.2f }, 8); // dots
	box({ 0.12f, 0.69f, 0.78f }, ribbon, { 0, 0.33f, 0 }, parent);
	box({ 0.78f, 0.69f, 0.12f }, ribbon, { 0, 0.33f, 0 }, parent);
	for (float side : { -1, 1 })
		Models::set_roll(sphere(0.13f, ribbon, { 0.12f * side, 0.7f, -0.26f }, parent, { 1.2f, 0.7f, 0.45f }, 10), -0.5f * side); // the bow's loops
	for (float side : { -1, 1 })
		box({ 0.07f, 0.2f, 0.02f }, dim(ribbon, 0.92f), { 0.07f * side, 0.55f, -0.39f }, parent, { 0, 0, 0.35f * side }); // tails
	ball(0.06f, dim(ribbon, 0.9f), { 0, 0.7f, -0.27f }, parent, 8);
	return 0.66f;
}

float IconModels::chest(Node3D *parent, int tier, const Color &tint) {
	const Color bodies[] = { "6d4c41"_c, "8e1b1b"_c, "4a148c"_c };
	const Color body = bodies[CLAMP(tier, kSilverTier, kRoyalTier) - kSilverTier];
	const Color trim = tier == kSilverTier ? "cfd8dc"_c : gold_color();
	box({ 0.9f, 0.46f, 0.62f }, body, { 0, 0.23f, 0 }, parent);
	roller(0.31f, 0.896f, body.lightened(0.08f), { 0, 0.46f, 0 }, parent, 18); // lid, its lower half inside
	for (float x : { -0.3f, 0.3f }) {
		box({ 0.07f, 0.47f, 0.64f }, trim, { x, 0.23f, 0 }, parent); // bands
		roller(0.322f, 0.07f, trim, { x, 0.46f, 0 }, parent, 18);
		box({ 0.05f, 0.48f, 0.05f }, dim(trim, 0.85f), { 1.5f * x, 0.23f, -0.31f }, parent); // corner plate
	}
	box({ 0.92f, 0.05f, 0.64f }, dim(trim, 0.9f), { 0, 0.025f, 0 }, parent);
	box({ 0.92f, 0.04f, 0.64f }, trim, { 0, 0.45f, 0 }, parent);
	box({ 0.18f, 0.2f, 0.03f }, trim, { 0, 0.42f, -0.325f }, parent); // lock
	sphere(0.05f, tint, { 0, 0.44f, -0.35f }, parent, { 1, 1, 0.5f }, 10);
	box({ 0.03f, 0.06f, 0.01f }, "212121"_c, { 0, 0.35f, -0.342f }, parent);
	if (tier > kSilverTier) {
		const Color gems[] = { "e53935"_c, "43a047"_c, "1e88e5"_c, tint };
		for (int k = 0; k < 4; k++)
			sphere(0.035f, gems[k], { -0.39f + 0.26f * k, 0.06f, -0.33f }, parent, { 1, 1, 0.5f }, 8);
	}
	if (tier == kRoyalTier)
		royal_ornaments(parent);
	return 0.77f;
}

AABB IconModels::bounds(const Node *node, const Transform3D &above) {
	const Node3D *spatial = Object::cast_to<Node3D>(node);
	const Transform3D place = spatial ? above * spatial->get_transform() : above;
	const MeshInstance3D *part = Object::cast_to<MeshInstance3D>(node);
	bool found = part && part->get_mesh().is_valid();
	AABB all = found ? place.xform(part->get_mesh()->get_aabb()) : AABB();
	for (int i = 0; i < node->get_child_count(); i++) {
		const AABB below = bounds(node->get_child(i), place);
		if (below.size == Vector3())
			continue;
		all = found ? all.merge(below) : below;
		found = true;
	}
	return all;
}

} // namespace godot
