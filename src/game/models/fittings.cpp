#include "game/models/fittings.h"

#include "game/models/models.h"

#include <godot_cpp/classes/cylinder_mesh.hpp>

namespace godot {

Ref<Mesh> shared_shape(const Ref<Mesh> &shape) {
	Variant &kept = Models::baked_cache()["shape_" + Models::shape_key(shape)];
	if (kept.get_type() == Variant::NIL)
		kept = shape;
	return kept;
}

MeshInstance3D *add_cord(float radius, int segments, const Ref<Material> &material, Node *parent) {
	Ref<CylinderMesh> mesh;
	mesh.instantiate();
	mesh->set_top_radius(radius);
	mesh->set_bottom_radius(radius);
	mesh->set_height(1);
	mesh->set_radial_segments(segments);
	mesh->set_rings(1);

	MeshInstance3D *cord = memnew(MeshInstance3D);
	cord->set_mesh(shared_shape(mesh));
	cord->set_material_override(material);
	cord->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	cord->hide();
	parent->add_child(cord);
	return cord;
}

Label3D *add_name_sign(const String &text, const Color &color, const Vector3 &position, Node *parent) {
	Label3D *sign = Models::label(text, 96, color, position, parent, false, 4);
	sign->set_rotation(Vector3());
	sign->set_visibility_range_end(0); // as far as its board
	sign->set_pixel_size(0.0042f);
	return sign;
}

Label3D *add_level_sign(int font_size, int outline, const Vector3 &position, Node *parent) {
	Label3D *sign = Models::label("", font_size, "fff59d"_c, position, parent, true, outline);
	Models::show_when_near(sign, "lv_label");
	return sign;
}

Label3D *add_line_overhead(const String &text, int font_size, const Color &color, int outline, float height, bool upper, Node *parent) {
	Label3D *line = Models::label(text, font_size, color, { 0, height, 0 }, parent, true, outline); // the same for both: from above, two heights fall into one
	line->set_vertical_alignment(upper ? VERTICAL_ALIGNMENT_BOTTOM : VERTICAL_ALIGNMENT_TOP);
	return line;
}

} // namespace godot
