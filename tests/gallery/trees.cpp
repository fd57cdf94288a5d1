#include "gallery.h"

#include "game/models.h"

namespace godot {

GALLERY("tree", Models::any_tree(0))
GALLERY("tree_pine", Models::any_tree(0.7f))
GALLERY("tree_birch", Models::any_tree(0.9f))
GALLERY("depot", Models::baked_mesh("depot", Models::fn_node(Models::depot), true, false))
GALLERY("star", Models::star("ffd54f"_c))

} // namespace godot
