// Texts in the world.

#include "support/gallery.h"

#include <godot_cpp/classes/box_mesh.hpp>
#include <godot_cpp/classes/label3d.hpp>
#include <godot_cpp/classes/mesh_instance3d.hpp>

namespace godot {

static Node3D *sign(const String &text, const Color &color, int size) {
	Ref<BoxMesh> board;
	board.instantiate();
	board->set_size(Vector3(3, 2, 0.1f));
	MeshInstance3D *node = memnew(MeshInstance3D);
	node->set_mesh(board);
	node->set_position(Vector3(0, 1, 0));
	Label3D *label = memnew(Label3D);
	label->set_text(text);
	label->set_font_size(size);
	label->set_modulate(color);
	label->set_outline_size(size / 6);
	label->set_outline_modulate(Color::html("3e2723"));
	label->set_pixel_size(0.01f);
	label->set_position(Vector3(0, 0, 0.06f));
	node->add_child(label);
	return node;
}

GALLERY("label_two_lines", sign("Fresh EGGS\n12 $ each", Color(1, 1, 1), 48))
GALLERY("label_arabic", sign(U"مزرعة ★ 25", Color::html("ffeb3b"), 64))

} // namespace godot
