#include "game/models/models.h"

#include <numbers>

namespace godot {

namespace {

constexpr float kSides[] = { -1, 1 }; // left first
constexpr float kQuarterTurn = std::numbers::pi_v<float> / 2;

} // namespace

Node3D *Models::hen(bool brown) {
	const Color feathers = brown ? "b5652b"_c : "fbf7ee"_c;
	const Color front = brown ? "d9913f"_c : feathers; // breast, neck and head
	const Color tail = brown ? "4a2511"_c : "ece4d2"_c;
	const Color comb = "e53935"_c, beak = "f5a623"_c;

	Node3D *root = memnew(Node3D);
	sphere(0.28f, feathers, { 0, 0.4f, 0.02f }, root, { 0.88f, 0.82f, 1.12f }, 12);
	sphere(0.19f, front, { 0, 0.47f, -0.2f }, root, { 0.9f, 1.05f, 0.9f }, 10);
	for (float side : kSides) // wings
		sphere(0.2f, dim(feathers, 0.88f), { 0.21f * side, 0.42f, 0.05f }, root, { 0.32f, 0.62f, 1 }, 10)->set_rotation({ -0.25f, 0, 0 });
	for (float side : { -1.0f, 0.0f, 1.0f })
		sphere(0.14f, tail, { 0.06f * side, 0.62f, 0.3f }, root, { 0.3f, 1, 0.55f }, 8)->set_rotation({ -0.55f, 0, 0.4f * side });

	Node3D *head = pivot("Head", { 0, 0.52f, -0.22f }, root);
	sphere(0.1f, front, { 0, 0.06f, -0.02f }, head, { 0.9f, 1.2f, 0.9f }, 8);
	sphere(0.14f, front, { 0, 0.17f, -0.04f }, head, { 1, 1, 1 }, 10);
	sphere(0.045f, comb, { 0, 0.31f, -0.11f }, head, { 0.6f, 1, 1 }, 6);
	sphere(0.057f, comb, { 0, 0.33f, -0.04f }, head, { 0.6f, 1, 1 }, 6);
	sphere(0.045f, comb, { 0, 0.31f, 0.03f }, head, { 0.6f, 1, 1 }, 6);
	cylinder(0, 0.045f, 0.11f, beak, { 0, 0.15f, -0.2f }, head, 6)->set_rotation({ -kQuarterTurn, 0, 0 });
	sphere(0.035f, comb, { 0, 0.08f, -0.15f }, head, { 0.7f, 1.3f, 0.7f }, 6); // wattle
	for (float side : kSides)
		sphere(0.024f, "1b1b1b"_c, { 0.085f * side, 0.2f, -0.13f }, head, { 1, 1, 1 }, 6);

	for (int i = 0; i < 2; i++) {
		Node3D *leg = pivot(vformat("Leg%d", i), { 0.09f * kSides[i], 0.24f, 0.02f }, root);
		cylinder(0.022f, 0.022f, 0.22f, beak, { 0, -0.11f, 0 }, leg, 5);
		for (float toe : { -1.0f, 0.0f, 1.0f })
			box({ 0.025f, 0.02f, 0.11f }, beak, { 0.035f * toe, -0.225f, -0.05f }, leg, true)->set_rotation({ 0, 0.5f * toe, 0 });
	}
	return root;
}

Node3D *Models::cow(const Color &main, const Color &patch) {
	const Color pink = "f4a7b0"_c;

	Node3D *root = memnew(Node3D);
	MeshInstance3D *body = capsule(0.42f, 1.55f, main, { 0, 0.98f, 0.05f }, root);
	body->set_rotation({ kQuarterTurn, 0, 0 });
	body->set_scale({ 1, 1, 0.92f });
	sphere(0.24f, patch, { 0.3f, 1.14f, 0.3f }, root, { 0.55f, 0.9f, 1.3f }, 10);
	sphere(0.2f, patch, { -0.32f, 1.0f, -0.25f }, root, { 0.5f, 0.95f, 1.2f }, 10);
	sphere(0.2f, patch, { 0.05f, 1.36f, -0.05f }, root, { 1.3f, 0.35f, 1.3f }, 10);
	sphere(0.15f, patch, { -0.2f, 1.3f, 0.48f }, root, { 1.1f, 0.4f, 1 }, 10);
	sphere(0.17f, pink, { 0, 0.62f, 0.42f }, root, { 1.1f, 0.8f, 1 }, 10); // udder
	for (float x : { -0.07f, 0.07f })
		for (float z : { 0.36f, 0.48f })
			cylinder(0.025f, 0.025f, 0.09f, dim(pink, 0.9f), { x, 0.5f, z }, root, 5);

	for (int i = 0; i < 4; i++) {
		Node3D *leg = pivot(vformat("Leg%d", i), { 0.24f * kSides[i % 2], 0.66f, i < 2 ? -0.5f : 0.52f }, root);
		cylinder(0.085f, 0.075f, 0.62f, main, { 0, -0.33f, 0 }, leg, 8);
		cylinder(0.085f, 0.09f, 0.1f, "3a2a20"_c, { 0, -0.61f, 0 }, leg, 8); // hoof
	}

	Node3D *tail = pivot("Tail", { 0, 1.18f, 0.79f }, root);
	cylinder(0.025f, 0.025f, 0.6f, main, { 0, -0.3f, 0.03f }, tail, 5)->set_rotation({ -0.12f, 0, 0 });
	sphere(0.07f, patch, { 0, -0.6f, 0.06f }, tail, { 1, 1.5f, 1 }, 6);

	Node3D *neck = pivot("Head", { 0, 1.12f, -0.6f }, root);
	cylinder(0.24f, 0.3f, 0.4f, main, { 0, 0.06f, -0.12f }, neck, 10)->set_rotation({ -1, 0, 0 });
	Node3D *head = memnew(Node3D);
	head->set_position({ 0, 0.18f, -0.35f });
	neck->add_child(head);
	sphere(0.25f, main, {}, head, { 0.9f, 0.85f, 1.05f }, 12);
	sphere(0.12f, patch, { 0.12f, 0.12f, -0.2f }, head, { 1, 0.8f, 0.4f }, 8);
	sphere(0.2f, pink, { 0, -0.14f, -0.26f }, head, { 1.25f, 0.8f, 0.9f }, 10)->set_rotation({ 0.2f, 0, 0 }); // muzzle
	for (float side : kSides) {
		sphere(0.03f, "8d4a50"_c, { 0.08f * side, -0.12f, -0.42f }, head, { 1, 1, 1 }, 5); // nostril
		sphere(0.04f, "1b1b1b"_c, { 0.17f * side, 0.08f, -0.23f }, head, { 1, 1, 1 }, 6);
		sphere(0.1f, main, { 0.31f * side, 0.1f, 0.05f }, head, { 1.4f, 0.5f, 0.8f }, 8)->set_rotation({ 0, 0, -0.3f * side }); // ear
		sphere(0.06f, pink, { 0.33f * side, 0.09f, 0 }, head, { 1.4f, 0.4f, 0.7f }, 6);
		cylinder(0.018f, 0.045f, 0.2f, "e9e1c8"_c, { 0.17f * side, 0.29f, 0.06f }, head, 6)->set_rotation({ 0, 0, -0.55f * side }); // horn
		cylinder(0.008f, 0.02f, 0.1f, "bdb59c"_c, { 0.26f * side, 0.38f, 0.06f }, head, 5)->set_rotation({ 0, 0, -1.1f * side });
	}
	return root;
}

Node3D *Models::calf() {
	const Color coat = "8a5233"_c, dark = "6e4329"_c, cream = "ead6b8"_c;

	Node3D *root = memnew(Node3D);
	MeshInstance3D *body = capsule(0.36f, 1.25f, coat, { 0, 1.0f, 0.02f }, root);
	body->set_rotation({ kQuarterTurn, 0, 0 });
	body->set_scale({ 0.95f, 1, 0.9f });
	sphere(0.28f, cream, { 0, 0.8f, 0 }, root, { 0.9f, 0.4f, 1.6f }, 10); // belly
	sphere(0.34f, coat, { 0, 1.02f, 0.42f }, root, { 1, 1, 0.8f }, 10); // rump
	sphere(0.32f, coat, { 0, 1.04f, -0.38f }, root, { 1, 1.05f, 0.8f }, 10); // chest

	for (int i = 0; i < 4; i++) {
		const bool front = i < 2;
		const float side = kSides[i % 2];
		Node3D *leg = pivot(vformat("Leg%d", i), { 0.2f * side, 0.76f, front ? -0.42f : 0.44f }, root);
		sphere(0.12f, coat, { -0.03f * side, 0.04f, front ? 0 : 0.03f }, leg, { 0.7f, 1.6f, front ? 0.85f : 1.05f }, 8);
		cylinder(0.062f, 0.05f, 0.42f, coat, { 0, -0.3f, 0 }, leg, 7);
		sphere(0.06f, dim(coat, 0.95f), { 0, -0.47f, front ? -0.01f : 0.01f }, leg, { 1, 1, 1 }, 6); // knee
		cylinder(0.048f, 0.055f, 0.22f, cream, { 0, -0.6f, 0 }, leg, 7);
		cylinder(0.058f, 0.064f, 0.07f, "2f241d"_c, { 0, -0.72f, -0.01f }, leg, 7); // hoof
	}

	Node3D *tail = pivot("Tail", { 0, 1.18f, 0.66f }, root);
	cylinder(0.02f, 0.026f, 0.5f, coat, { 0, -0.25f, 0.04f }, tail, 5)->set_rotation({ -0.15f, 0, 0 });
	sphere(0.06f, dark, { 0, -0.52f, 0.08f }, tail, { 1, 1.6f, 1 }, 6);

	Node3D *neck = pivot("Head", { 0, 1.14f, -0.52f }, root);
	cylinder(0.19f, 0.27f, 0.46f, coat, { 0, 0.12f, -0.08f }, neck, 10)->set_rotation({ -0.7f, 0, 0 });
	Node3D *head = memnew(Node3D);
	head->set_position({ 0, 0.32f, -0.3f });
	head->set_scale({ 1.18f, 1.18f, 1.18f });
	neck->add_child(head);
	sphere(0.24f, coat, {}, head, { 0.95f, 0.92f, 1 }, 12);
	sphere(0.12f, coat, { 0, 0.15f, 0.04f }, head, { 1.4f, 0.7f, 1.1f }, 8); // poll
	sphere(0.1f, cream, { 0, 0.06f, -0.21f }, head, { 0.7f, 1.4f, 0.45f }, 8); // blaze
	sphere(0.16f, "e9c6b4"_c, { 0, -0.12f, -0.24f }, head, { 1.15f, 0.85f, 0.95f }, 10)->set_rotation({ 0.25f, 0, 0 }); // muzzle
	sphere(0.06f, "c99a8a"_c, { 0, -0.12f, -0.38f }, head, { 1.6f, 0.8f, 0.4f }, 6);
	for (float side : kSides) {
		sphere(0.022f, "5a3a34"_c, { 0.055f * side, -0.1f, -0.4f }, head, { 1, 1, 1 }, 5); // nostril
		sphere(0.055f, "1a1410"_c, { 0.17f * side, 0.05f, -0.17f }, head, { 0.8f, 1, 1 }, 8);
		sphere(0.016f, "ffffff"_c, { 0.205f * side, 0.075f, -0.2f }, head, { 1, 1, 1 }, 4); // glint
		box({ 0.012f, 0.012f, 0.07f }, "1a1410"_c, { 0.19f * side, 0.1f, -0.17f }, head, true); // lash
		sphere(0.11f, coat, { 0.28f * side, 0.08f, 0.04f }, head, { 1.5f, 0.45f, 0.85f }, 8)->set_rotation({ 0, 0, 0.35f * side }); // ear
		sphere(0.07f, "e8b8a8"_c, { 0.3f * side, 0.075f, 0 }, head, { 1.4f, 0.35f, 0.7f }, 6)->set_rotation({ 0, 0, 0.35f * side });
		sphere(0.03f, "d9cdb2"_c, { 0.1f * side, 0.22f, 0.03f }, head, { 1, 0.7f, 1 }, 5); // horn bud
	}
	return root;
}

// A kind is built and merged once: [body mesh, [[name, place, mesh] of each limb]].
Node3D *Models::animal_rig(const String &kind, const Callable &build) {
	Dictionary &rigs = caches().animal_rigs;
	if (!rigs.has(kind)) {
		Node3D *model = Object::cast_to<Node3D>(build.call());
		ERR_FAIL_NULL_V_MSG(model, memnew(Node3D), "The builder of \"" + kind + "\" gave no animal.");
		thin_out(model, 0.03f);
		Array limbs;
		for (int i = 0; i < model->get_child_count();) {
			Node3D *limb = Object::cast_to<Node3D>(model->get_child(i));
			if (!limb || Object::cast_to<MeshInstance3D>(limb)) {
				i++;
				continue;
			}
			limbs.append(Array::make(String(limb->get_name()), limb->get_transform(), merge_all(limb)));
			memdelete(limb);
		}
		rigs[kind] = Array::make(merge_all(model), limbs);
		memdelete(model);
	}

	const auto show = [](const Variant &mesh, Node3D *parent) {
		MeshInstance3D *part = memnew(MeshInstance3D);
		part->set_mesh(mesh);
		part->set_material_override(farm_material(false));
		parent->add_child(part);
		return part;
	};
	const Array rig = rigs[kind];
	Node3D *root = memnew(Node3D);
	show(rig[0], root)->set_name("Body");
	const Array limbs = rig[1];
	for (int i = 0; i < limbs.size(); i++) {
		const Array limb = limbs[i];
		const String name = limb[0];
		Node3D *joint = pivot(name, {}, root);
		joint->set_transform(limb[1]);
		MeshInstance3D *part = show(limb[2], joint);
		if (name.begins_with("Leg"))
			part->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	}
	return root;
}

Node3D *Models::fox() {
	const Color orange = "ef6c00"_c, cream = "fff3e0"_c, dark = "212121"_c;
	const Vector3 round(1, 1, 1);
	Node3D *root = memnew(Node3D);
	set_pitch_deg(capsule(0.2f, 0.8f, orange, { 0, 0.42f, 0 }, root), 90);
	sphere(0.14f, cream, { 0, 0.36f, -0.2f }, root, { 1, 0.8f, 1.4f }, 12); // chest

	Node3D *head = pivot("Head", { 0, 0.62f, -0.42f }, root);
	sphere(0.18f, orange, {}, head, { 1, 0.9f, 1 }, 12);
	set_pitch_deg(cylinder(0, 0.1f, 0.22f, cream, { 0, -0.04f, -0.2f }, head, 6), -90); // snout
	sphere(0.035f, dark, { 0, -0.03f, -0.31f }, head, round, 12);
	for (float x : { -0.08f, 0.08f })
		sphere(0.03f, dark, { x, 0.05f, -0.15f }, head, round, 12); // eyes
	for (float x : { -0.1f, 0.1f })
		cylinder(0, 0.07f, 0.16f, orange, { x, 0.2f, 0 }, head, 4); // ears

	set_pitch_deg(capsule(0.1f, 0.55f, orange, { 0, 0.5f, 0.55f }, root), 60); // tail
	sphere(0.08f, cream, { 0, 0.62f, 0.78f }, root, round, 12);
	for (float x : { -0.1f, 0.1f })
		for (float z : { -0.25f, 0.25f })
			cylinder(0.04f, 0.04f, 0.3f, "4e342e"_c, { x, 0.15f, z }, root, 6);
	return root;
}

} // namespace godot
