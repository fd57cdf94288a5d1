#include "game/management/farm_wolves.h"

#include "game/models/parts.h"

namespace godot {

using namespace parts;

Node3D *FarmWolves::wolf_model() {
	return Models::baked_mesh("wolf", Models::fn_node(_build_wolf), true, false);
}

Node3D *FarmWolves::_build_wolf() {
	const Color fur = "6d6d72"_c, light_fur = "b8b4ad"_c;
	Node3D *root = memnew(Node3D);
	Models::set_pitch_deg(Models::capsule(0.22f, 0.95f, fur, { 0, 0.5f, 0 }, root), 90);
	sphere(0.17f, light_fur, { 0, 0.42f, -0.15f }, root, { 1, 0.8f, 1.6f }, 12); // chest
	sphere(0.26f, dim(fur, 0.8f), { 0, 0.58f, -0.3f }, root, { 1, 1, 0.9f }, 12); // shoulders

	Node3D *head = Models::pivot("Head", { 0, 0.72f, -0.55f }, root);
	sphere(0.19f, fur, {}, head, { 1, 0.9f, 1.1f }, 12);
	Models::set_pitch_deg(cylinder(0.05f, 0.11f, 0.26f, light_fur, { 0, -0.05f, -0.22f }, head, 6), -90); // snout
	ball(0.04f, "1a1a1a"_c, { 0, -0.03f, -0.36f }, head, 12);
	for (float x : { -0.08f, 0.08f })
		ball(0.03f, "ffca28"_c, { x, 0.05f, -0.15f }, head, 12); // eyes
	for (float x : { -0.1f, 0.1f })
		cylinder(0, 0.07f, 0.19f, dim(fur, 0.85f), { x, 0.22f, 0.02f }, head, 4); // ears

	Models::set_pitch_deg(Models::capsule(0.09f, 0.6f, dim(fur, 0.9f), { 0, 0.5f, 0.62f }, root), 115); // tail
	ball(0.07f, light_fur, { 0, 0.38f, 0.86f }, root, 12);
	for (float x : { -0.11f, 0.11f })
		for (float z : { -0.3f, 0.3f })
			cylinder(0.045f, 0.04f, 0.38f, dim(fur, 0.7f), { x, 0.19f, z }, root, 6); // legs
	return root;
}

} // namespace godot
