#include "game/models/pet_models.h"

#include "game/models/parts.h"
#include "support/lasting.h"
#include "support/weak_node.h"

namespace godot {

using namespace parts;

namespace {

constexpr auto &joint = PetModels::joint;
constexpr auto &limb = PetModels::limb;

constexpr struct Leg {
	const char *name;
	float side;
	bool hind;
} kLegs[] = { { "FL", -1, false }, { "FR", 1, false }, { "HL", -1, true }, { "HR", 1, true } };

MeshInstance3D *trunk(float radius, float length, const Color &color, float height, Node3D *parent) {
	MeshInstance3D *part = Models::capsule(radius, length, color, { 0, height, 0 }, parent);
	Models::set_pitch(part, kRightAngle);
	return part;
}

void glinting_eye(Node3D *head, const Vector3 &centre, float radius, const Color &color) {
	ball(radius, color, centre, head, 6);
	ball(0.3f * radius, "ffffff"_c, centre + Vector3(centre.x < 0 ? -0.5f : 0.5f, 0.45f, -0.6f) * radius, head, 4);
}

// --- The dog ---

Color dog_coat() { return "b8793e"_c; }
Color dog_dark() { return "3a2a1f"_c; }
Color dog_light() { return "dcae78"_c; }

void dog_leg(Node3D *body, const Leg &leg) {
	const Vector3 hip(0.085f * leg.side, leg.hind ? 0.45f : 0.42f, leg.hind ? 0.24f : -0.2f);
	const Vector3 knee = leg.hind ? Vector3(0, -0.2f, -0.06f) : Vector3(0, -0.21f, 0.01f);
	const Vector3 paw(0, 0.025f - hip.y - knee.y, leg.hind ? 0.07f : 0);
	Node3D *upper = joint(leg.name, hip, body);
	limb({}, knee, 0.05f, 0.04f, dog_coat(), upper, 8);
	Node3D *lower = joint("Low", knee, upper);
	ball(0.039f, dog_light(), {}, lower, 8);
	limb({}, paw, 0.036f, 0.028f, dog_light(), lower, 8);
	sphere(0.04f, dog_light(), paw + Vector3(0, 0, -0.018f), lower, { 1, 0.62f, 1.35f }, 8);
}

void dog_head(Node3D *head) {
	ball(0.105f, dog_coat(), {}, head, 12);
	sphere(0.09f, dog_dark(), { 0, 0.04f, 0.015f }, head, { 0.95f, 0.8f, 1 }, 10); // crown
	limb({ 0, -0.015f, -0.06f }, { 0, -0.025f, -0.2f }, 0.055f, 0.036f, dog_coat(), head, 8); // muzzle
	sphere(0.03f, dog_dark(), { 0, 0.012f, -0.135f }, head, { 0.9f, 0.6f, 2.3f }, 8); // bridge
	ball(0.024f, "141414"_c, { 0, -0.012f, -0.205f }, head, 6);
	for (float side : { -1, 1 }) {
		glinting_eye(head, { 0.048f * side, 0.032f, -0.082f }, 0.017f, "2a1a10"_c);
		limb({ 0.058f * side, 0.065f, 0.015f }, { 0.08f * side, 0.2f, 0.015f }, 0.048f, 0.003f, dog_dark(), head, 6)->set_scale({ 1, 1, 0.55f });
		limb({ 0.06f * side, 0.08f, -0.003f }, { 0.076f * side, 0.175f, 0.005f }, 0.028f, 0.002f, "e8a796"_c, head, 6)->set_scale({ 1, 1, 0.4f });
	}
	Node3D *jaw = joint("Jaw", { 0, -0.055f, -0.07f }, head);
	box({ 0.06f, 0.025f, 0.13f }, dog_coat(), { 0, -0.008f, -0.055f }, jaw);
	box({ 0.036f, 0.008f, 0.1f }, "e57373"_c, { 0, 0.007f, -0.082f }, jaw); // tongue
}

// --- The horse ---

Color horse_coat() { return "8a5230"_c; }
Color horse_dark() { return "221a15"_c; }
Color leather() { return "4e342e"_c; }

void saddle(Node3D *body) {
	box({ 0.62f, 0.05f, 0.62f }, "1565c0"_c, { 0, 1.47f, 0.05f }, body);
	sphere(0.24f, "5d3a21"_c, { 0, 1.5f, 0.08f }, body, { 0.95f, 0.35f, 1.2f }, 10);
	cylinder(0.035f, 0.025f, 0.12f, "5d3a21"_c, { 0, 1.59f, -0.14f }, body, 6); // horn
	for (float side : { -1, 1 }) { // bags
		box({ 0.12f, 0.3f, 0.38f }, "795032"_c, { 0.32f * side, 1.28f, 0.22f }, body);
		box({ 0.135f, 0.12f, 0.395f }, "6a4329"_c, { 0.32f * side, 1.38f, 0.22f }, body);
		box({ 0.02f, 0.05f, 0.05f }, "c0a060"_c, { 0.39f * side, 1.32f, 0.22f }, body);
		box({ 0.22f, 0.018f, 0.05f }, leather(), { 0.265f * side, 1.495f, 0.22f }, body, { 0, 0, -0.5f * side });
	}
}

void horse_leg(Node3D *body, const Leg &leg) {
	const Vector3 hip = leg.hind ? Vector3(0.17f * leg.side, 1.08f, 0.5f) : Vector3(0.16f * leg.side, 1, -0.5f);
	const Vector3 knee = leg.hind ? Vector3(0, -0.5f, 0.1f) : Vector3(0, -0.44f, 0);
	const auto above_ground = [&](float y) { return Vector3(0, y - hip.y - knee.y, leg.hind ? -0.05f : 0); };
	const bool white_sock = leg.hind == (leg.side < 0); // front right and hind left
	Node3D *upper = joint(leg.name, hip, body);
	limb({ 0, 0.08f, 0 }, knee, leg.hind ? 0.14f : 0.11f, 0.06f, horse_coat(), upper, 8);
	Node3D *lower = joint("Low", knee, upper);
	ball(0.066f, horse_coat(), {}, lower, 8);
	limb({}, above_ground(0.22f), 0.05f, 0.043f, horse_dark(), lower, 8);
	limb(above_ground(0.24f), above_ground(0.09f), 0.048f, 0.058f, white_sock ? "f2efe9"_c : horse_dark(), lower, 8);
	cylinder(0.06f, 0.07f, 0.09f, "3d3129"_c, above_ground(0.045f), lower, 8);
}

void horse_head(Node3D *head) {
	const Vector3 mouth(0, -0.21f, -0.29f);
	ball(0.125f, horse_coat(), {}, head, 10);
	limb({}, mouth, 0.122f, 0.075f, horse_coat(), head, 10);
	ball(0.086f, dim(horse_coat(), 0.85f), mouth, head, 10);
	limb({ 0, 0.085f, -0.08f }, { 0, -0.135f, -0.32f }, 0.036f, 0.022f, "f5f2ec"_c, head, 6)->set_scale({ 1, 1, 0.4f }); // blaze
	for (float side : { -1, 1 }) {
		ball(0.017f, horse_dark(), mouth + Vector3(0.04f * side, 0.005f, -0.068f), head, 5); // nostril
		glinting_eye(head, { 0.098f * side, 0.015f, -0.075f }, 0.024f, "120c08"_c);
		limb({ 0.06f * side, 0.09f, 0.03f }, { 0.08f * side, 0.23f, 0.04f }, 0.036f, 0.004f, horse_coat(), head, 6); // ear
		beam(head, { 0.123f * side, 0.02f, 0.03f }, mouth * 0.72f + Vector3(0.093f * side, 0, 0), 0.011f, leather(), 4); // cheek strap
	}
	limb(mouth * 0.68f, mouth * 0.76f, 0.098f, 0.095f, leather(), head, 10); // noseband
	sphere(0.055f, horse_dark(), { 0, 0.115f, -0.035f }, head, { 0.8f, 0.55f, 1.4f }, 6); // forelock
}

// --- Without joints ---

void four_legs(Node3D *root, const Vector2 &stance, float middle_z, float radius, float height, const Color &color) {
	for (const Leg &leg : kLegs)
		cylinder(radius, radius, height, color, { stance.x * leg.side, height / 2, middle_z + (leg.hind ? stance.y : -stance.y) }, root, 6);
}

void plain_dog(Node3D *root) {
	const Color coat = "a1662f"_c, black = "212121"_c;
	trunk(0.17f, 0.62f, coat, 0.36f, root);
	ball(0.17f, coat, { 0, 0.58f, -0.3f }, root, 10);
	box({ 0.14f, 0.11f, 0.16f }, "d7b48a"_c, { 0, 0.53f, -0.47f }, root); // snout
	ball(0.035f, black, { 0, 0.57f, -0.555f }, root, 6);
	for (float side : { -1, 1 }) {
		ball(0.025f, black, { 0.07f * side, 0.64f, -0.435f }, root, 6);
		box({ 0.04f, 0.2f, 0.11f }, "5d3a1a"_c, { 0.17f * side, 0.59f, -0.28f }, root, { 0, 0, 0.3f * side }); // ear
	}
	four_legs(root, { 0.1f, 0.17f }, 0, 0.05f, 0.3f, dim(coat, 0.9f));
	Models::set_pitch_deg(cylinder(0.02f, 0.035f, 0.26f, coat, { 0, 0.51f, 0.36f }, root, 6), 90 - 50); // tail
	Models::set_pitch(cylinder(0.155f, 0.16f, 0.05f, "e53935"_c, { 0, 0.47f, -0.225f }, root, 10), -0.65f); // collar
}

void plain_cat(Node3D *root) {
	const Color fur = "ff9800"_c;
	trunk(0.13f, 0.48f, fur, 0.27f, root);
	ball(0.15f, fur, { 0, 0.46f, -0.22f }, root, 10);
	sphere(0.06f, "fff3e0"_c, { 0, 0.42f, -0.335f }, root, { 1.25f, 0.8f, 0.8f }, 8); // muzzle
	for (float side : { -1, 1 }) {
		Models::set_roll(cylinder(0, 0.055f, 0.13f, fur, { 0.09f * side, 0.61f, -0.22f }, root, 4), -0.3f * side);
		ball(0.026f, "2e7d32"_c, { 0.06f * side, 0.495f, -0.335f }, root, 6);
	}
	four_legs(root, { 0.07f, 0.13f }, 0, 0.032f, 0.22f, fur);
	Models::set_pitch_deg(cylinder(0.025f, 0.03f, 0.42f, dim(fur, 0.85f), { 0, 0.49f, 0.28f }, root, 6), 20); // tail
}

void plain_pig(Node3D *root) {
	const Color pink = "f8a5c2"_c, deep_pink = "f48fb1"_c;
	sphere(0.27f, pink, { 0, 0.36f, 0.04f }, root, { 1, 0.88f, 1.3f }, 12);
	ball(0.18f, pink, { 0, 0.44f, -0.32f }, root, 10);
	lying_cylinder(0.08f, 0.08f, deep_pink, { 0, 0.41f, -0.5f }, root, 10); // snout
	for (float side : { -1, 1 }) {
		ball(0.018f, "880e4f"_c, { 0.03f * side, 0.41f, -0.538f }, root, 5);
		ball(0.025f, "212121"_c, { 0.075f * side, 0.51f, -0.455f }, root, 6);
		cylinder(0, 0.06f, 0.13f, deep_pink, { 0.115f * side, 0.61f, -0.32f }, root, 4)->set_rotation({ -0.3f, 0, -0.45f * side });
	}
	four_legs(root, { 0.13f, 0.17f }, 0.04f, 0.055f, 0.22f, pink);
	ball(0.045f, deep_pink, { 0, 0.45f, 0.39f }, root, 6); // tail
}

// --- Rigs ---

// Key: Node3D. They never enter the tree.
Dictionary &templates() {
	static Dictionary &kept = lasting<Dictionary>();
	return kept;
}

void merge_each_joint(Node3D *node) {
	Array own_parts;
	for (int i = 0; i < node->get_child_count(); i++) {
		Node3D *child = Object::cast_to<Node3D>(node->get_child(i));
		if (Object::cast_to<MeshInstance3D>(child))
			own_parts.push_back(child);
		else if (child)
			merge_each_joint(child);
	}
	if (own_parts.is_empty())
		return;
	MeshInstance3D *merged = memnew(MeshInstance3D);
	merged->set_mesh(Models::merge_meshes(node, own_parts, 0));
	merged->set_material_override(Models::farm_material(false));
	for (int i = 0; i < int(own_parts.size()); i++) {
		Node *part = Object::cast_to<Node>(own_parts[i]);
		node->remove_child(part);
		memdelete(part);
	}
	node->add_child(merged);
}

} // namespace

MeshInstance3D *PetModels::limb(const Vector3 &from, const Vector3 &to, float from_radius, float to_radius, const Color &color, Node3D *parent, int segments) {
	const Vector3 middle = (from + to) / 2, y = (to - from).normalized();
	const Vector3 x = y.cross(std::abs(y.z) >= 0.9f ? Vector3(1, 0, 0) : Vector3(0, 0, -1)).normalized();
	MeshInstance3D *part = cylinder(to_radius, from_radius, from.distance_to(to), color, middle, parent, segments);
	part->set_transform(Transform3D(Basis(x, y, x.cross(y)), middle));
	return part;
}

Node3D *PetModels::dog() {
	Node3D *root = memnew(Node3D);
	Node3D *body = joint("Body", {}, root);
	trunk(0.15f, 0.74f, dog_coat(), 0.47f, body)->set_scale({ 0.88f, 1, 1.05f });
	sphere(0.17f, dog_coat(), { 0, 0.46f, -0.19f }, body, { 0.88f, 1.05f, 1 }, 10); // chest
	sphere(0.11f, dog_light(), { 0, 0.44f, -0.3f }, body, { 0.9f, 1.1f, 0.75f }, 8);
	sphere(0.14f, dog_coat(), { 0, 0.47f, 0.23f }, body, { 1.05f, 1.05f, 1 }, 10); // haunch
	sphere(0.16f, dog_dark(), { 0, 0.56f, 0.04f }, body, { 0.95f, 0.5f, 1.9f }, 10); // saddle
	sphere(0.1f, dog_light(), { 0, 0.37f, 0 }, body, { 1, 0.7f, 2.2f }, 8); // belly
	for (const Leg &leg : kLegs)
		dog_leg(body, leg);

	Node3D *neck = joint("Neck", { 0, 0.53f, -0.27f }, body);
	limb({ 0, -0.04f, 0.03f }, { 0, 0.16f, -0.1f }, 0.105f, 0.078f, dog_coat(), neck, 10);
	sphere(0.06f, dog_light(), { 0, 0.06f, -0.085f }, neck, { 1, 1.4f, 0.8f }, 8); // throat
	Models::set_pitch(cylinder(0.1f, 0.1f, 0.045f, "d32f2f"_c, { 0, 0.06f, -0.038f }, neck, 12), -0.55f);
	ball(0.022f, "ffd54f"_c, { 0, -0.015f, -0.135f }, neck, 6); // tag
	dog_head(joint("Head", { 0, 0.17f, -0.11f }, neck));

	Node3D *tail = joint("Tail", { 0, 0.52f, 0.34f }, body);
	const Vector3 bend(0, -0.09f, 0.13f), tip(0, -0.2f, 0.23f);
	limb({}, bend, 0.03f, 0.04f, dog_coat(), tail, 6);
	limb(bend * 0.95f, tip, 0.04f, 0.027f, dog_dark(), tail, 6);
	ball(0.028f, dog_dark(), tip, tail, 6);
	return root;
}

Node3D *PetModels::horse() {
	Node3D *root = memnew(Node3D);
	Node3D *body = joint("Body", {}, root);
	trunk(0.31f, 1.35f, horse_coat(), 1.18f, body)->set_scale({ 0.88f, 1, 1.05f });
	sphere(0.3f, horse_coat(), { 0, 1.17f, -0.48f }, body, { 0.92f, 1.05f, 1 }, 12); // chest
	sphere(0.33f, horse_coat(), { 0, 1.22f, 0.45f }, body, { 0.92f, 0.95f, 1 }, 12); // hindquarters
	sphere(0.18f, horse_coat(), { 0, 1.39f, -0.42f }, body, { 0.8f, 0.85f, 1.3f }, 8); // withers
	saddle(body);
	for (const Leg &leg : kLegs)
		horse_leg(body, leg);

	Node3D *neck = joint("Neck", { 0, 1.36f, -0.62f }, body);
	const Vector3 poll(0, 0.5f, -0.4f);
	limb({ 0, -0.14f, 0.11f }, poll, 0.27f, 0.15f, horse_coat(), neck, 10)->set_scale({ 0.78f, 1, 1 });
	for (int i = 0; i < 7; i++) // mane
		box({ 0.06f, 0.14f, 0.14f }, horse_dark(), Vector3(0, 0.14f, 0.23f).lerp({ 0, 0.59f, -0.25f }, i / 6.0f), neck, { -0.8f, 0, i % 2 ? -0.15f : 0.15f });
	Node3D *head = joint("Head", poll, neck);
	head->set_scale({ 1.25f, 1.25f, 1.25f });
	horse_head(head);

	Node3D *tail = joint("Tail", { 0, 1.36f, 0.74f }, body);
	const Vector3 dock(0, -0.06f, 0.13f), fall(0, -0.38f, 0.22f);
	limb({ 0, 0, -0.05f }, dock, 0.055f, 0.05f, horse_coat(), tail, 6);
	limb(dock + Vector3(0, 0.03f, -0.01f), fall, 0.055f, 0.09f, horse_dark(), tail, 7);
	limb(fall + Vector3(0, 0.02f, 0), { 0, -0.8f, 0.2f }, 0.09f, 0.025f, horse_dark(), tail, 7);
	return root;
}

Node3D *PetModels::plain(const String &kind) {
	Node3D *root = memnew(Node3D);
	if (kind == "dog")
		plain_dog(root);
	else if (kind == "cat")
		plain_cat(root);
	else
		plain_pig(root);
	return root;
}

Node3D *PetModels::rigged(const String &key, const Callable &build) {
	Node3D *kept = live_in<Node3D>(templates().get(key, Variant()));
	if (!kept) {
		kept = live_in<Node3D>(build.call());
		ERR_FAIL_NULL_V_MSG(kept, memnew(Node3D), "The builder of \"" + key + "\" gave no model.");
		merge_each_joint(kept);
		templates()[key] = kept;
	}
	return Object::cast_to<Node3D>(kept->duplicate());
}

void PetModels::reset_statics() {
	const Array kept = templates().values();
	for (int i = 0; i < int(kept.size()); i++)
		if (Node *rig = live_in<Node>(kept[i]))
			memdelete(rig);
	templates().clear();
}

} // namespace godot
