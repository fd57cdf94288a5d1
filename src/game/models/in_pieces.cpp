#include "game/models/in_pieces.h"

#include <godot_cpp/classes/multi_mesh.hpp>

namespace godot {

MultiMeshInstance3D *copies(const Ref<Mesh> &mesh, const Ref<Material> &material, const std::vector<Transform3D> &places) {
	Ref<MultiMesh> all;
	all.instantiate();
	all->set_transform_format(MultiMesh::TRANSFORM_3D);
	all->set_mesh(mesh);
	all->set_instance_count(int(places.size()));
	for (size_t i = 0; i < places.size(); i++)
		all->set_instance_transform(int(i), places[i]);

	MultiMeshInstance3D *shown = memnew(MultiMeshInstance3D);
	shown->set_multimesh(all);
	shown->set_material_override(material);
	shown->set_cast_shadows_setting(GeometryInstance3D::SHADOW_CASTING_SETTING_OFF);
	return shown;
}

} // namespace godot
