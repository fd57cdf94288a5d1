#include "game/management/guard.h"

#include "game/models/models.h"
#include "support/lasting.h"
#include "support/records.h"

namespace godot {

const Dictionary &Guard::look() {
	static const Dictionary &uniform = lasting(dictionary_of({ { "skin", "c68e65"_c }, { "shirt", "1f3a68"_c }, { "pants", "26324a"_c },
			{ "hair", "2d1e17"_c }, { "shoes", "1b1b1b"_c }, { "style", "cap" }, { "cap", "1f3a68"_c }, { "beard", true } }));
	return uniform;
}

Node3D *Guard::stick_model() {
	Node3D *root = memnew(Node3D);
	root->set_position({ 0, -0.42f, 0 });
	Models::cylinder(0.035f, 0.04f, 1.5f, "5d3a1a"_c, { 0, 0.25f, 0 }, root, 6);
	Models::cylinder(0.05f, 0.05f, 0.06f, "c9a227"_c, { 0, 0.9f, 0 }, root, 6); // ring
	return Models::bake_children(root, "stick", true, true); // with "guard_" it would get a dark foot, like his booth
}

} // namespace godot
