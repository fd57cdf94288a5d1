#include "game/models/models.h"

namespace godot {

Node3D *Models::bill() {
	Node3D *root = memnew(Node3D);
	box({ 0.5f, 0.06f, 0.3f }, "43a047"_c, { 0, 0.03f, 0 }, root, false);
	box({ 0.2f, 0.065f, 0.14f }, "a5d6a7"_c, { 0, 0.035f, 0 }, root, false);
	return root;
}

Node3D *Models::money(const String &kind) {
	if (kind == "gold") {
		Node3D *bar = memnew(Node3D);
		box({ 0.46f, 0.09f, 0.24f }, "ffb300"_c, { 0, 0.045f, 0 }, bar, false);
		box({ 0.38f, 0.02f, 0.17f }, "ffe082"_c, { 0, 0.095f, 0 }, bar, false);
		return bar;
	}
	if (kind == "case") {
		Node3D *cash_case = memnew(Node3D);
		box({ 0.5f, 0.15f, 0.32f }, "283593"_c, { 0, 0.075f, 0 }, cash_case, false);
		box({ 0.52f, 0.03f, 0.34f }, "ffd54f"_c, { 0, 0.075f, 0 }, cash_case, false);
		box({ 0.16f, 0.04f, 0.05f }, "ffd54f"_c, { 0, 0.17f, 0 }, cash_case, false); // handle
		return cash_case;
	}
	return bill();
}

Node3D *Models::golden_egg() {
	const Color gold = "ffd54f"_c, glint = "fffde7"_c;
	Node3D *root = memnew(Node3D);
	sphere(0.26f, gold, { 0, 0.34f, 0 }, root, { 1, 1.3f, 1 }, 14)->set_material_override(material(gold, 0.2f, false));
	sphere(0.08f, glint, { -0.09f, 0.5f, -0.17f }, root, { 1, 1, 1 }, 8)->set_material_override(material(glint, 0.1f, true));
	return root;
}

Node3D *Models::crown() {
	Node3D *root = memnew(Node3D);
	cylinder(0.2f, 0.2f, 0.14f, "ffc107"_c, { 0, 0.07f, 0 }, root, 10);
	for (int i = 0; i < 5; i++) {
		const float a = float(Math_TAU) * i / 5;
		set_yaw(cylinder(0, 0.06f, 0.16f, "ffc107"_c, { 0.17f * std::cos(a), 0.2f, 0.17f * std::sin(a) }, root, 5), a);
	}
	sphere(0.04f, "e53935"_c, { 0, 0.08f, -0.2f }, root, { 1, 1, 1 }, 6); // jewel, at the front
	return root;
}

} // namespace godot
