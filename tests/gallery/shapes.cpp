// The engine's own shapes, in one row and one by one.

#include "support/gallery.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/capsule_mesh.hpp>
#include <godot_cpp/classes/cylinder_mesh.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>
#include <godot_cpp/classes/prism_mesh.hpp>
#include <godot_cpp/classes/sphere_mesh.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/torus_mesh.hpp>

namespace godot {

template <class T>
static Node3D *shape(const char *color) {
	Ref<T> mesh;
	mesh.instantiate();
	Ref<StandardMaterial3D> material;
	material.instantiate();
	material->set_albedo(Color::html(color));
	material->set_roughness(0.85f);
	MeshInstance3D *node = memnew(MeshInstance3D);
	node->set_mesh(mesh);
	node->set_material_override(material);
	node->set_position(Vector3(0, mesh->get_aabb().size.y / 2, 0));
	return node;
}

GALLERY("shape_box", shape<BoxMesh>("e57373"))
GALLERY("shape_sphere", shape<SphereMesh>("64b5f6"))
GALLERY("shape_cylinder", shape<CylinderMesh>("ffd54f"))
GALLERY("shape_capsule", shape<CapsuleMesh>("ba68c8"))
GALLERY("shape_torus", shape<TorusMesh>("ff8a65"))
GALLERY("shape_prism", shape<PrismMesh>("8d6e63"))

} // namespace godot
