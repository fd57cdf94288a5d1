// The plants on the corn and hay fields: always full-grown, and all alike.

#include "game/models/addon_models.h"

#include "game/models/parts.h"

namespace godot {

using namespace parts;

void AddonModels::corn_plant(Node3D *node) {
	const Color leaves[] = { "3f7f2a"_c, "4f9434"_c, "5ea83c"_c };
	sphere(0.12f, "6b4a2e"_c, {}, node, { 1, 0.3f, 1 }, 7); // mound
	for (int k = 0; k < 3; k++)
		beam(node, on_ring(k * float(Math_TAU / 3), 0.05f, 0), { 0, 0.08f, 0 }, 0.008f, "7a8f3a"_c, 3); // roots
	cylinder(0.012f, 0.022f, 0.66f, "6b9a35"_c, { 0, 0.33f, 0 }, node, 6);
	for (float y : { 0.12f, 0.26f, 0.4f, 0.54f })
		cylinder(0.022f, 0.022f, 0.015f, "587f2c"_c, { 0, y, 0 }, node, 6); // nodes

	for (int i = 0; i < 8; i++) { // pairs of leaves, each pair turned a little further, their tips hanging
		const float yaw = i * float(Math_PI) + 0.5f * (i / 2) + 0.3f, y = 0.1f + 0.07f * i, length = 0.34f - 0.025f * std::abs(i - 3.5f);
		Models::leaf(node, { 0, y, 0 }, yaw, 0.95f - 0.04f * i, length, 0.085f, leaves[i % 3]);
		Models::leaf(node, { 0.62f * length * std::sin(yaw), y, 0.62f * length * std::cos(yaw) }, yaw, 1.7f, 0.4f * length, 0.05f, dim(leaves[i % 3], 0.95f));
	}

	for (int k = 0; k < 6; k++) // tassel
		beam(node, { 0, 0.66f, 0 }, on_ring(k * float(Math_TAU / 6), 0.06f, k % 2 ? 0.73f : 0.76f), 0.006f, k % 2 ? "d9b45a"_c : "c9a046"_c, 3);
	beam(node, { 0, 0.64f, 0 }, { 0, 0.79f, 0 }, 0.008f, "d9b45a"_c, 3);
	corn_cob(node, { 0.025f, 0.3f, 0.02f }, { 0, 0, -0.35f }, 0.6f);
	corn_cob(node, { -0.025f, 0.42f, -0.01f }, { 0.25f, 0, 0.4f }, 0.52f);
}

void AddonModels::hay_plant(Node3D *node) {
	const Color greens[] = { "3d8a33"_c, "4e9c3c"_c, "62ae46"_c }, petals[] = { "8e5ac8"_c, "a678d8"_c, "7646b0"_c }, stalk = "5f8f2a"_c;
	sphere(0.15f, "6b4a2e"_c, {}, node, { 1.2f, 0.2f, 1.2f }, 7); // mound
	sphere(0.16f, dim(greens[0], 0.9f), { 0, 0.1f, 0 }, node, { 1.15f, 0.7f, 1.15f }, 8);
	for (int i = 0; i < 12; i++) { // stems with three leaflets each
		const float a = kGoldenAngle * i, ring = 0.05f + 0.035f * (i % 4);
		const Vector3 tip = on_ring(a, ring + 0.06f, 0.16f + 0.06f * (i % 3));
		beam(node, on_ring(a, 0.4f * ring, 0.04f), tip, 0.006f, stalk, 3);
		for (int k = 0; k < 3; k++) {
			const float b = a + k * float(Math_TAU / 3);
			sphere(0.028f, greens[(i + k) % 3], tip + on_ring(b, 0.025f, -0.005f), node, { 1, 0.3f, 0.7f }, 5)->set_rotation({ 0, -b, 0 });
		}
	}
	for (int k = 0; k < 6; k++)
		sphere(0.08f, greens[k % 3], on_ring(k * float(Math_PI / 3) + 0.3f, 0.13f, 0.13f), node, { 1.1f, 0.7f, 1.1f }, 6);
	for (int j = 0; j < 5; j++) { // flowers
		const Vector3 top = on_ring(1.25f * j + 0.6f, 0.09f, j % 2 ? 0.33f : 0.28f);
		beam(node, top - Vector3(0, 0.1f, 0), top, 0.005f, stalk, 3);
		sphere(0.015f, petals[j % 3], top + Vector3(0, 0.012f, 0), node, { 1, 1.6f, 1 }, 5);
		ball(0.011f, petals[(j + 1) % 3], top + Vector3(0.01f, 0, 0.008f), node, 4);
	}
}

bool AddonModels::crop_plant(const String &kind, Node3D *node) {
	if (kind == "corn")
		corn_plant(node);
	else if (kind == "hay")
		hay_plant(node);
	else
		return false;
	return true;
}

} // namespace godot
