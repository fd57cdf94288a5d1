#include "cores/core_util.h"
#include "game/models/models.h"
#include "cores/quorvel.h"
#include "support/clock.h"

#include <algorithm>
#include <numbers>
#include <optional>

namespace godot {

// A look, with the defaults for what it leaves out.
struct Models::PersonLook {
	Color skin, shirt, pants, hair, shoes, cap;
	std::optional<Color> overalls, apron, hat;
	String style, acc;
	bool detailed, blood, beard;

	explicit PersonLook(const Dictionary &look) :
			skin(look.get("skin", "f2c29b"_c)),
			shirt(look.get("shirt", "ffffff"_c)),
			pants(look.get("pants", "3d6fb6"_c)),
			hair(look.get("hair", "6b3b1f"_c)),
			shoes(look.get("shoes", "4a3226"_c)),
			cap(look.get("cap", "e2463f"_c)),
			overalls(worn(look, "overalls")),
			apron(worn(look, "apron")),
			hat(worn(look, "hat")),
			style(look.get("style", "short")),
			acc(look.get("acc", "")),
			detailed(look.get("hd", false)),
			blood(look.get("blood", false)),
			beard(look.get("beard", false)) {}

	static std::optional<Color> worn(const Dictionary &look, const char *piece) {
		return look.has(piece) ? std::optional<Color>(look[piece]) : std::nullopt;
	}
};

namespace {

struct Joint { const char *name; Vector3 at; }; // on the body

const Joint kLegs[] = { { "LegL", { -0.13f, 0.72f, 0 } }, { "LegR", { 0.13f, 0.72f, 0 } } };
const Joint kArms[] = { { "ArmL", { -0.32f, 1.34f, 0 } }, { "ArmR", { 0.32f, 1.34f, 0 } } };
const Joint kHead = { "Head", { 0, 1.72f, 0 } };

constexpr float kSides[] = { -1, 1 }; // left first
constexpr const char *kCovers[] = { "tophat", "cowboy", "chef", "helmet" }; // hats that go over all hair; a crown sits in it

} // namespace

Node3D *Models::person(const Dictionary &given) {
	const PersonLook look(given);
	Node3D *root = memnew(Node3D);
	Node3D *body = pivot("Body", {}, root);
	for (const Joint &leg : kLegs)
		add_leg(look, pivot(leg.name, leg.at, body));
	add_torso(look, body);
	for (const Joint &arm : kArms)
		add_arm(look, pivot(arm.name, arm.at, body));
	if (look.apron)
		add_apron(look, body);
	Node3D *head = pivot(kHead.name, kHead.at, body);
	if (look.detailed) {
		head->set_position({ 0, 1.71f, 0 });
		head->set_scale({ 0.9f, 0.9f, 0.9f });
	}
	add_face(look, head);
	add_hair(look, head);
	if (look.hat) {
		cylinder(0.45f, 0.45f, 0.04f, *look.hat, { 0, 0.2f, 0 }, head, 16);
		cylinder(0.2f, 0.25f, 0.22f, *look.hat, { 0, 0.32f, 0 }, head, 12);
		cylinder(0.255f, 0.255f, 0.05f, "c0392b"_c, { 0, 0.25f, 0 }, head, 12);
	}
	if (look.beard)
		sphere(0.2f, look.hair, { 0, -0.14f, -0.12f }, head, { 1.1f, 0.8f, 0.8f }, 12);
	hat(look.acc, head);
	return root;
}

Node3D *Models::person_joints() {
	Node3D *root = memnew(Node3D);
	Node3D *body = pivot("Body", {}, root);
	for (const Joint &joint : { kLegs[0], kLegs[1], kArms[0], kArms[1], kHead })
		pivot(joint.name, joint.at, body);
	return root;
}

void Models::add_leg(const PersonLook &look, Node3D *leg) {
	const Color &pants = look.pants, &shoes = look.shoes;
	if (!look.detailed) {
		capsule(0.11f, 0.72f, pants, { 0, -0.34f, 0 }, leg);
		cylinder(0.115f, 0.115f, 0.05f, dim(pants, 0.85f), { 0, -0.6f, 0 }, leg, 10);
		sphere(0.12f, shoes, { 0, -0.66f, -0.06f }, leg, { 0.95f, 0.6f, 1.45f }, 10);
		box({ 0.21f, 0.03f, 0.32f }, dim(shoes, 0.65f), { 0, -0.715f, -0.06f }, leg, true);
		return;
	}
	capsule(0.118f, 0.44f, pants, { 0, -0.17f, 0 }, leg);
	Node3D *knee = pivot("Knee", { 0, -0.36f, 0 }, leg);
	capsule(0.1f, 0.36f, pants, { 0, -0.13f, 0 }, knee);
	cylinder(0.108f, 0.104f, 0.06f, dim(pants, 0.82f), { 0, -0.235f, 0 }, knee, 10);
	sphere(0.1f, shoes, { 0, -0.27f, 0 }, knee, { 1, 0.8f, 1.05f }, 10);
	sphere(0.1f, shoes, { 0, -0.3f, -0.07f }, knee, { 0.92f, 0.62f, 1.45f }, 10);
	box({ 0.17f, 0.03f, 0.29f }, dim(shoes, 0.6f), { 0, -0.345f, -0.06f }, knee, true);
	box({ 0.1f, 0.012f, 0.015f }, "f5f0e6"_c, { 0, -0.25f, -0.095f }, knee, true); // laces
	box({ 0.1f, 0.012f, 0.015f }, "f5f0e6"_c, { 0, -0.215f, -0.105f }, knee, true);
}

void Models::add_torso(const PersonLook &look, Node3D *body) {
	const Color &shirt = look.shirt;
	MeshInstance3D *torso = capsule(0.25f, 0.78f, shirt, { 0, 1.08f, 0 }, body);
	if (look.detailed) {
		torso->set_scale({ 0.96f, 1, 0.84f });
		sphere(0.2f, shirt, { 0, 1.3f, -0.01f }, body, { 1.35f, 0.75f, 0.95f }, 12); // chest
		for (float side : kSides)
			sphere(0.1f, shirt, { 0.25f * side, 1.37f, 0 }, body, { 1, 0.85f, 1 }, 10);
	}
	cylinder(0.13f, 0.17f, 0.08f, dim(shirt, 0.88f), { 0, 1.48f, 0 }, body, 12); // collar
	cylinder(0.105f, 0.105f, 0.12f, look.skin, { 0, 1.53f, 0 }, body, 10);

	if (look.overalls) {
		const Color &cloth = *look.overalls;
		box({ 0.36f, 0.36f, 0.06f }, cloth, { 0, 1.0f, -0.22f }, body, true);
		box({ 0.18f, 0.1f, 0.02f }, dim(cloth, 0.8f), { 0, 1.06f, -0.255f }, body, true); // pocket
		for (float side : kSides) {
			box({ 0.06f, 0.42f, 0.05f }, cloth, { 0.14f * side, 1.27f, -0.2f }, body, true)->set_rotation({ 0.12f, 0, 0 });
			sphere(0.025f, "ffd54f"_c, { 0.14f * side, 1.15f, -0.255f }, body, { 1, 1, 1 }, 6);
		}
		MeshInstance3D *trousers = capsule(0.255f, 0.5f, cloth, { 0, 0.88f, 0 }, body);
		if (look.detailed)
			trousers->set_scale({ 0.97f, 1, 0.86f });
		return;
	}
	cylinder(0.255f, 0.255f, 0.07f, "4e342e"_c, { 0, 0.84f, 0 }, body, 14); // belt
	box({ 0.1f, 0.08f, 0.03f }, "ffca28"_c, { 0, 0.84f, -0.255f }, body, true);
	for (float y : { 1.0f, 1.13f, 1.26f })
		sphere(0.018f, dim(shirt, 0.7f), { 0, y, -0.245f }, body, { 1, 1, 1 }, 5);
}

void Models::add_arm(const PersonLook &look, Node3D *arm) {
	const Color &shirt = look.shirt, &skin = look.skin;
	sphere(0.09f, shirt, { 0, -0.01f, 0 }, arm, { 1, 1, 1 }, 10);
	if (!look.detailed) {
		capsule(0.085f, 0.42f, shirt, { 0, -0.16f, 0 }, arm);
		cylinder(0.09f, 0.09f, 0.04f, dim(shirt, 0.85f), { 0, -0.33f, 0 }, arm, 10);
		sphere(0.075f, skin, { 0, -0.41f, 0 }, arm, { 1, 1.15f, 1 }, 10);
		return;
	}
	capsule(0.084f, 0.3f, shirt, { 0, -0.1f, 0 }, arm);
	Node3D *elbow = pivot("Elbow", { 0, -0.2f, 0 }, arm);
	const float thumb_x = arm->get_position().x < 0 ? 0.05f : -0.05f; // inwards
	cylinder(0.088f, 0.088f, 0.05f, dim(shirt, 0.85f), { 0, -0.01f, 0 }, elbow, 10);
	capsule(0.066f, 0.24f, skin, { 0, -0.1f, 0 }, elbow);
	sphere(0.07f, skin, { 0, -0.24f, -0.005f }, elbow, { 0.75f, 1.05f, 0.95f }, 10);
	sphere(0.03f, skin, { thumb_x, -0.21f, -0.04f }, elbow, { 1, 1.4f, 1 }, 6);
}

void Models::add_apron(const PersonLook &look, Node3D *body) {
	const Color &cloth = *look.apron, band = dim(cloth, 0.88f);
	box({ 0.44f, 0.86f, 0.04f }, cloth, { 0, 0.96f, -0.262f }, body, true);
	box({ 0.3f, 0.12f, 0.03f }, dim(cloth, 0.94f), { 0, 1.43f, -0.245f }, body, true);
	for (float side : kSides)
		box({ 0.04f, 0.24f, 0.03f }, band, { 0.1f * side, 1.55f, -0.18f }, body, true)->set_rotation({ 0.5f, 0, -0.3f * side });
	cylinder(0.262f, 0.262f, 0.05f, band, { 0, 1.0f, 0 }, body, 14);
	if (!look.blood)
		return;

	static const Vector2 kStains[] = { { -0.1f, 1.12f }, { 0.08f, 0.95f }, { -0.05f, 0.78f }, { 0.12f, 1.25f }, { 0.02f, 0.66f }, { -0.14f, 0.92f }, { 0.05f, 1.05f } };
	const Color reds[] = { "8e1b1b"_c, "a61e1e"_c, "6d1414"_c };
	for (int i = 0; i < 7; i++) {
		const Vector3 flat = i % 2 ? Vector3(1, 1.4f, 0.2f) : Vector3(1, 0.8f, 0.2f);
		sphere(0.035f + 0.02f * float(i % 3), reds[i % 3], { kStains[i].x, kStains[i].y, -0.285f }, body, flat, 6)->set_rotation({ 0, 0, 0.7f * float(i) });
	}
	for (const Joint &joint : kArms) {
		Node3D *arm = body->get_node<Node3D>(joint.name);
		sphere(0.05f, reds[0], { 0, -0.36f, -0.06f }, arm, { 1.3f, 1, 0.6f }, 6);
		sphere(0.03f, reds[1], { 0.04f, -0.24f, -0.07f }, arm, { 1, 1.4f, 0.5f }, 6);
	}
}

void Models::add_face(const PersonLook &look, Node3D *head) {
	const Color &skin = look.skin;
	sphere(0.27f, skin, {}, head, { 1, 1.02f, 1 }, 16);
	for (float side : kSides) {
		sphere(0.06f, dim(skin, 0.94f), { 0.265f * side, 0, 0 }, head, { 0.6f, 1, 0.8f }, 8); // ear
		sphere(0.045f, "f28b82"_c, { 0.15f * side, -0.07f, -0.21f }, head, { 1, 0.6f, 0.4f }, 8); // cheek
	}
	sphere(0.045f, dim(skin, 0.92f), { 0, -0.03f, -0.27f }, head, { 1, 0.9f, 1 }, 8);
	for (float side : kSides) {
		const float x = 0.095f * side;
		sphere(0.052f, "ffffff"_c, { x, 0.04f, -0.23f }, head, { 1, 1.15f, 0.5f }, 10);
		sphere(0.034f, "3e2723"_c, { x, 0.035f, -0.255f }, head, { 1, 1.1f, 0.5f }, 8);
		sphere(0.011f, "ffffff"_c, { x + 0.012f, 0.05f, -0.272f }, head, { 1, 1, 1 }, 5);
		box({ 0.09f, 0.022f, 0.03f }, dim(look.hair, 0.8f), { x, 0.125f, -0.245f }, head, true)->set_rotation({ 0, 0, -0.15f * side });
	}
	MeshInstance3D *mouth = cylinder(0.055f, 0.055f, 0.02f, "8d3b3b"_c, { 0, -0.14f, -0.235f }, head, 10);
	mouth->set_rotation({ 1.9207963f, 0, 0 });
	mouth->set_scale({ 1, 1, 0.45f });
}

void Models::add_hair(const PersonLook &look, Node3D *head) {
	const Color &hair = look.hair;
	if (look.style == "bald")
		return;
	if (look.style == "long")
		sphere(0.26f, hair, { 0, -0.2f, 0.12f }, head, { 1.05f, 1.1f, 0.6f }, 12);
	const bool is_covered = look.hat || std::ranges::any_of(kCovers, [&](const char *hat) { return look.acc == hat; });
	if (is_covered || look.style == "cap")
		sphere(0.27f, hair, { 0, 0, 0.08f }, head, { 1.04f, 0.7f, 0.9f }, 12); // as much as fits below
	if (is_covered)
		return;
	if (look.style == "bun") {
		sphere(0.285f, hair, { 0, 0.07f, 0.05f }, head, { 1, 0.92f, 0.98f }, 12);
		sphere(0.13f, hair, { 0, 0.3f, 0.14f }, head, { 1, 1, 1 }, 12);
		sphere(0.18f, hair, { 0, 0.2f, -0.2f }, head, { 1, 0.35f, 0.4f }, 10)->set_rotation({ -0.5f, 0, 0 });
	} else if (look.style == "long") {
		sphere(0.29f, hair, { 0, 0.06f, 0.05f }, head, { 1, 1, 1 }, 12);
		sphere(0.2f, hair, { 0.04f, 0.2f, -0.2f }, head, { 1, 0.35f, 0.4f }, 10)->set_rotation({ -0.5f, 0, -0.25f });
	} else if (look.style == "cap") {
		sphere(0.285f, look.cap, { 0, 0.12f, 0.02f }, head, { 1, 0.75f, 1 }, 12);
		cylinder(0.2f, 0.2f, 0.03f, dim(look.cap, 0.88f), { 0, 0.17f, -0.27f }, head, 12)->set_scale({ 1, 1, 0.75f });
		sphere(0.03f, dim(look.cap, 0.75f), { 0, 0.3f, 0.02f }, head, { 1, 1, 1 }, 6);
	} else {
		sphere(0.285f, hair, { 0, 0.08f, 0.05f }, head, { 1, 0.85f, 0.98f }, 12);
		for (float x : { -0.1f, 0.0f, 0.1f })
			sphere(0.09f, hair, { x, 0.24f, -0.17f }, head, { 1, 0.6f, 0.9f }, 8)->set_rotation({ -0.4f, 0, 0 });
	}
}

// The parts that hang from each joint become one mesh, kept for the next rig of the same look.
Node3D *Models::person_rig(const Dictionary &look) {
	Node3D *root = person(look);
	Node3D *body = root->get_node<Node3D>("Body");
	const String key = "person_" + Variant(look).stringify() + "/";
	merge_joint(body, key + String("Body"));
	for (const char *path : { "LegL", "LegR", "ArmL", "ArmR", "Head", "LegL/Knee", "LegR/Knee", "ArmL/Elbow", "ArmR/Elbow" })
		if (Node3D *joint = Object::cast_to<Node3D>(body->get_node_or_null(path)))
			merge_joint(joint, key + String(path));
	return root;
}

void Models::merge_joint(Node3D *joint, const String &key) {
	Array parts;
	for (int i = 0; i < joint->get_child_count(); i++)
		if (MeshInstance3D *part = Object::cast_to<MeshInstance3D>(joint->get_child(i)))
			parts.append(part);
	if (parts.size() < 2)
		return;
	Dictionary &baked = baked_cache();
	if (!baked.has(key))
		baked[key] = merge_meshes(joint, parts, 0);
	for (int i = 0; i < parts.size(); i++)
		memdelete(Object::cast_to<Node>(parts[i]));
	MeshInstance3D *merged = memnew(MeshInstance3D);
	merged->set_mesh(baked[key]);
	merged->set_material_override(farm_material(false));
	joint->add_child(merged);
}

void Models::animate_rig(const Array &parts, const Array &knees, const Array &elbows, float phase, float move, bool carrying, float dt) {
	ERR_FAIL_COND_MSG(parts.size() < 5 || knees.size() < 2 || elbows.size() < 2, "Only a detailed person has knees and elbows.");
	Node3D *const body = Object::cast_to<Node3D>(parts[0]);
	ERR_FAIL_NULL(body);
	const float part = eased(18, dt);
	const float still = 1 - move;
	const double time_s = clock_s();
	const float breath = float(std::sin(1.8 * time_s));
	const auto approach = [](float &value, float target, float by) { value += (target - value) * by; };
	const auto bend = [&approach](Node3D *joint, float angle, float by) {
		Vector3 turn = joint->get_rotation();
		approach(turn.x, angle, by);
		joint->set_rotation(turn);
	};

	for (int side = 0; side < 2; side++) {
		Node3D *const leg = Object::cast_to<Node3D>(parts[1 + side]), *const knee = Object::cast_to<Node3D>(knees[side]);
		Node3D *const arm = Object::cast_to<Node3D>(parts[3 + side]), *const elbow = Object::cast_to<Node3D>(elbows[side]);
		ERR_FAIL_COND(!leg || !knee || !arm || !elbow);
		const float step = phase + float(side) * std::numbers::pi_v<float>;
		bend(leg, std::sin(step) * 0.62f * move + (move < 0.05f ? 0.04f : 0), part);
		bend(knee, -0.03f - (MAX(std::cos(step), 0.0f) * 1.15f + MAX(-std::sin(step), 0.0f) * 0.15f) * move, part);

		if (carrying) { // by a fixed part of the way in each frame
			bend(arm, 1.05f, 0.3f);
			bend(elbow, 0.55f, 0.3f);
			continue;
		}
		const float swing = std::sin(step) * -0.55f * move + still * breath * 0.03f;
		Vector3 turn = arm->get_rotation();
		approach(turn.x, swing, part);
		approach(turn.z, (0.04f * move + 0.06f) * (side == 0 ? 1 : -1), part);
		arm->set_rotation(turn);
		bend(elbow, MAX(swing, 0.0f) * 0.8f + 0.18f, part);
	}

	Vector3 position = body->get_position();
	approach(position.y, (std::abs(std::cos(phase)) - 0.4f) * 0.06f * move + breath * 0.004f * still, part);
	body->set_position(position);
	Vector3 turn = body->get_rotation();
	approach(turn.z, std::sin(phase) * 0.04f * move + float(std::sin(0.6 * time_s)) * 0.012f * still, part);
	approach(turn.y, std::sin(phase) * 0.07f * move, part);
	body->set_rotation(turn);
	if (Node3D *figure = Object::cast_to<Node3D>(body->get_parent()))
		bend(figure, move * -0.1f * (carrying ? 0.6f : 1.0f), 0.15f);
}

void Models::animate_parts(const Array &parts, float phase, float amount, bool carrying) {
	Quorvel::animate_parts(parts, phase, amount, carrying);
}

} // namespace godot
