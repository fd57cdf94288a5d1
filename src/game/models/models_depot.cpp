// Two small models that stand on the map, at the dock and on the price tiles.

#include "game/models/flat_mesh.h"

#include <cmath>

namespace godot {

Ref<ArrayMesh> Models::star_mesh() {
	// The reference points into the cache, so the assignment at the end fills it and later calls
	// return the same mesh.
	Ref<ArrayMesh> &kept = caches().star;
	if (kept.is_valid())
		return kept;
	Vector3 outline[11]; // counter-clockwise from the top; the last is the first again
	for (int i = 0; i <= 10; i++) {
		// Corners lie 36 degrees apart, with the far ones at even i: i = 0 gives 90 degrees at
		// 0.25, i = 1 gives 126 degrees at 0.11. The modulo makes point 10 equal point 0 exactly,
		// so the outline closes without a gap.
		const float a = float(Math_PI) * (0.5f + 0.2f * (i % 10)), r = i % 2 ? 0.11f : 0.25f;
		outline[i] = { r * std::cos(a), r * std::sin(a), 0 };
	}
	FlatMesh faces;
	for (float side : { 1.0f, -1.0f }) {
		const Vector3 middle(0, 0, 0.03f * side);
		for (int i = 0; i < 10; i++)
			faces.add(middle, outline[i] + middle, outline[i + 1] + middle, { 0, 0, side });
	}
	kept = faces.mesh();
	return kept;
}

MeshInstance3D *Models::star(const Color &color) {
	MeshInstance3D *star = memnew(MeshInstance3D);
	star->set_mesh(star_mesh());
	// The mesh is shared by all stars, so the colour goes on the node; set on the mesh, it would
	// recolour them all.
	star->set_material_override(material(color, 0.3f, false));
	return star;
}

Node3D *Models::depot() {
	Node3D *root = memnew(Node3D);
	box({ 2.6f, 0.12f, 1.9f }, "8d6e63"_c, { 0, 0.06f, 0 }, root, true);
	for (float side : { -1.0f, 1.0f }) {
		box({ 0.14f, 2.4f, 0.14f }, "6d4c41"_c, { 1.2f * side, 1.2f, -0.85f }, root, true); // post
		box({ 0.08f, 0.7f, 0.08f }, "5d4037"_c, { 1.0f * side, 1.95f, -0.85f }, root, true)->set_rotation({ 0, 0, 0.7f * side }); // brace
	}
	Node3D *awning = memnew(Node3D);
	awning->set_position({ 0, 2.45f, -0.45f });
	awning->set_rotation({ -0.20944f, 0, 0 });
	root->add_child(awning);
	// Strips sit 0.3625 apart but are 0.3725 wide, so neighbours overlap by 0.01. The odd ones are
	// thicker, which keeps the overlapping tops out of one plane, where they would flicker.
	for (int i = 0; i < 8; i++)
		box({ 0.3725f, i % 2 ? 0.12f : 0.1f, 1.4f }, i % 2 ? "26a69a"_c : "1f8f84"_c, { -1.45f + (i + 0.5f) * 0.3625f, 0, 0 }, awning, true);
	box({ 2.96f, 0.16f, 0.08f }, "00695c"_c, { 0, -0.02f, 0.72f }, awning, true);
	box({ 2.2f, 0.45f, 0.08f }, "00796b"_c, { 0, 2.0f, -0.92f }, root, true); // sign
	box({ 0.5f, 0.4f, 0.5f }, "c9a063"_c, { -0.85f, 0.32f, -0.55f }, root, true);
	box({ 0.4f, 0.32f, 0.4f }, "b88d52"_c, { -0.85f, 0.68f, -0.55f }, root, true);
	sphere(0.2f, "e8dcc0"_c, { 0.9f, 0.3f, -0.6f }, root, { 1, 1.1f, 0.8f }, 8); // sack
	return root;
}

} // namespace godot
