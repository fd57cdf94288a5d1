#include "game/management/farm_water.h"

#include "game/models/models.h"
#include "support/color.h"
#include "support/records.h"

#include <godot_cpp/classes/mesh_instance3d.hpp>

namespace godot {

Dictionary FarmWater::worker_look() {
	return dictionary_of({
			{ "skin", "d8a47f"_c }, { "shirt", "4fc3f7"_c }, { "pants", "37474f"_c }, { "overalls", "0277bd"_c },
			{ "hair", "3e2723"_c }, { "style", "cap" }, { "cap", "01579b"_c },
	});
}

Node3D *FarmWater::tank_model() {
	const Color blue = "1e88e5"_c;
	Node3D *root = memnew(Node3D);
	Models::cylinder(0.3f, 0.3f, 0.8f, blue, { 0, 0.4f, 0 }, root, 12);
	for (float y : { 0.15f, 0.65f })
		Models::cylinder(0.315f, 0.315f, 0.05f, dim(blue, 0.7f), { 0, y, 0 }, root, 12); // hoops
	Models::cylinder(0.08f, 0.08f, 0.06f, "eceff1"_c, { 0.1f, 0.82f, 0.05f }, root, 8); // lid
	Models::box({ 0.06f, 0.06f, 0.14f }, "b0bec5"_c, { 0, 0.18f, 0.33f }, root, true); // tap
	return root;
}

} // namespace godot
