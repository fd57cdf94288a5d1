#include "game/models/models.h"

#include <cmath>

namespace godot {

Node3D *Models::tree(float scale) {
	constexpr float kTau = float(Math_TAU), kQuarter = kTau / 4;
	const Color bark = "6b4a32"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.16f, 0.27f, 1.5f, bark, { 0, 0.75f, 0 }, root, 9);
	cylinder(0.3f, 0.38f, 0.14f, dim(bark, 0.88f), { 0, 0.07f, 0 }, root, 9);
	for (int i = 0; i < 4; i++) {
		const float a = 0.4f + i * kQuarter;
		cylinder(0.02f, 0.09f, 0.42f, dim(bark, 0.92f), { 0.26f * std::cos(a), 0.08f, 0.26f * std::sin(a) }, root, 5)
				->set_rotation({ 0, -a, 1.25f });
	}
	for (int j = 0; j < 6; j++) { // ridges of the bark
		const float b = j * kTau / 6;
		set_yaw(box({ 0.035f, 1.1f, 0.03f }, dim(bark, 0.8f), { 0.2f * std::cos(b), 0.62f, 0.2f * std::sin(b) }, root, true), -b);
	}
	for (int k = 0; k < 3; k++) {
		const float c = 0.3f + k * kTau / 3;
		cylinder(0.05f, 0.1f, 0.9f, bark, { 0.25f * std::cos(c), 1.65f, 0.25f * std::sin(c) }, root, 6)
				->set_rotation({ 0.7f * std::sin(c), 0, -0.7f * std::cos(c) });
	}

	const Color greens[] = { "2f6328"_c, "3b7a30"_c, "4a8f37"_c, "5aa640"_c, "6dba4a"_c }; // from the bottom up
	const Ref<RandomNumberGenerator> rng = seeded_rng(42);
	for (int i = 0; i < 26; i++) {
		const float u = rng->randf(), v = rng->randf();
		const float s = rng->randf_range(0.42f, 0.62f);
		const float w = rng->randf();
		const float h = 1.4f * u - 0.65f, r = 1.05f * std::sqrt(MAX(0.0f, 1 - h * h));
		sphere(s * (1 - 0.25f * std::abs(h)), greens[CLAMP(int(4 * u + 1.2f * w), 0, 4)],
				{ r * std::cos(kTau * v), 2.25f + 0.95f * h, r * std::sin(kTau * v) }, root, { 1, 0.85f, 1 }, 8);
	}
	sphere(1, "356f2c"_c, { 0, 2.2f, 0 }, root, { 1, 0.9f, 1 }, 10);
	root->set_scale({ scale, scale, scale });
	return root;
}

Node3D *Models::pine_tree() {
	const Color greens[] = { "23502f"_c, "2b5e36"_c, "336b3d"_c, "3d7a45"_c, "4a8a50"_c };
	Node3D *root = memnew(Node3D);
	cylinder(0.1f, 0.2f, 1.2f, "5d3d28"_c, { 0, 0.6f, 0 }, root, 8);
	for (int i = 0; i < 5; i++) {
		const float y = 0.9f + 0.55f * i, r = 1.25f - 0.22f * i;
		cylinder(0.02f, r, 0.85f, greens[i], { 0, y + 0.42f, 0 }, root, 10);
		cylinder(0.98f * r, 1.04f * r, 0.08f, dim(greens[i], 0.85f), { 0, y + 0.02f, 0 }, root, 10);
	}
	cylinder(0, 0.18f, 0.4f, greens[4].lightened(0.1f), { 0, 3.95f, 0 }, root, 6);
	return root;
}

Node3D *Models::birch_tree() {
	constexpr float kTau = float(Math_TAU);
	const Color bark = "ece8df"_c;
	Node3D *root = memnew(Node3D);
	cylinder(0.11f, 0.17f, 2.2f, bark, { 0, 1.1f, 0 }, root, 8);
	const Ref<RandomNumberGenerator> rng = seeded_rng(7);
	for (int i = 0; i < 9; i++) {
		const float a = kTau * rng->randf();
		const float y = rng->randf_range(0.2f, 2.0f);
		const float w = rng->randf_range(0.06f, 0.14f);
		set_yaw(box({ w, 0.035f, 0.03f }, "2b2b2b"_c, { 0.14f * std::cos(a), y, 0.14f * std::sin(a) }, root, true), -a);
	}
	cylinder(0.03f, 0.06f, 0.7f, bark, { 0.2f, 2.0f, 0 }, root, 5)->set_rotation({ 0, 0, -0.7f });

	const Color greens[] = { "6f9a3a"_c, "7fae44"_c, "8fbf52"_c, "a3cc5e"_c }; // from the bottom up
	for (int i = 0; i < 16; i++) {
		const float a = kTau * rng->randf();
		const float h = rng->randf_range(-0.6f, 0.7f);
		const float s = rng->randf_range(0.28f, 0.42f);
		const float r = 0.75f * std::sqrt(MAX(0.0f, 1 - h * h));
		sphere(s, greens[CLAMP(int(3 * (h + 0.6f)), 0, 3)], { r * std::cos(a), 2.65f + 0.9f * h, r * std::sin(a) }, root, { 1, 0.9f, 1 }, 8);
	}
	sphere(0.6f, "6a9436"_c, { 0, 2.6f, 0 }, root, { 1, 1.2f, 1 }, 8);
	return root;
}

MeshInstance3D *Models::any_tree(float value) {
	MeshInstance3D *grown;
	if (value < 0.6f)
		grown = baked_mesh("tree", builder([] { return tree(1); }), true, false);
	else if (value < 0.82f)
		grown = baked_mesh("tree_pine", fn_node(pine_tree), true, false);
	else
		grown = baked_mesh("tree_birch", fn_node(birch_tree), true, false);
	grown->set_material_override(tree_material());
	return grown;
}

Ref<ShaderMaterial> Models::tree_material() {
	Ref<ShaderMaterial> &kept = caches().tree;
	if (kept.is_null())
		kept = shader_material("res://shaders/tree.gdshader");
	return kept;
}

} // namespace godot
