#include "support/gallery.h"

#include "game/models/models.h"

namespace godot {

static Node3D *grove() {
	Node3D *grove = memnew(Node3D);
	for (int i = 0; i < 9; i++) {
		MeshInstance3D *tree = Models::any_tree(i % 5 * 0.2f);
		tree->set_position({ i % 3 * 3.0f - 3, 0, i / 3 * 3.0f - 3 });
		tree->set_scale(Vector3(1, 1, 1) * (0.9f + i * 0.05f));
		Models::set_yaw(tree, i);
		grove->add_child(tree);
	}
	MeshInstance3D *depot = Models::baked_mesh("depot", Models::fn_node(Models::depot), true, false);
	depot->set_position({ 1, 0, 6 });
	Models::set_yaw(depot, 3);
	grove->add_child(depot);
	return grove;
}

GALLERY("grove", grove())
GALLERY("tree", Models::any_tree(0))
GALLERY("tree_pine", Models::any_tree(0.7f))
GALLERY("tree_birch", Models::any_tree(0.9f))
GALLERY("depot", Models::baked_mesh("depot", Models::fn_node(Models::depot), true, false))
GALLERY("star", Models::star("ffd54f"_c))

} // namespace godot
