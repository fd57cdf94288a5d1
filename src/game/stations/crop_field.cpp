#include "game/stations/crop_field.h"

#include "game/models/models.h"

#include <godot_cpp/classes/multi_mesh_instance3d.hpp>

namespace godot {

void CropField::_bind_methods() {
	ClassDB::bind_method(D_METHOD("setup", "k", "r"), &CropField::setup);
}

void CropField::setup(const String &k, const Rect2 &r) {
	kind = k;
	const Array look = Models::crop_look(kind);
	const bool has_own_colors = look.size() > 3;

	Ref<MultiMesh> plants;
	plants.instantiate();
	plants->set_transform_format(MultiMesh::TRANSFORM_3D);
	plants->set_mesh(look[0]);
	core_build(plants, r, kind == "wheat", look[2]);

	MultiMeshInstance3D *shown = memnew(MultiMeshInstance3D);
	shown->set_multimesh(plants);
	if (has_own_colors)
		shown->set_material_override(Models::farm_material(false));
	else
		shown->set_material_override(Models::material(look[1], 0.6f, false));
	shown->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	add_child(shown);

	if (kind == "wheat" || kind == "sunflower")
		_add_bed();
}

// Soil with a ridge under each row of plants
void CropField::_add_bed() {
	const Vector2 middle = rect.get_center();
	Node3D *soil = memnew(Node3D);
	Models::box({ rect.size.x + 0.3f, 0.02f, rect.size.y + 0.3f }, "8a5a35"_c, { middle.x, 0.055f, middle.y }, soil, false);
	for (int row = 0; row < nz; row++)
		Models::box({ rect.size.x + 0.1f, 0.05f, 0.16f }, "6b4226"_c, { middle.x, 0.07f, middle.y + (row - (nz - 1) / 2.0f) * kPitch }, soil, false);

	MeshInstance3D *bed = Models::merge_node(soil);
	bed->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	add_child(bed);
}

} // namespace godot
