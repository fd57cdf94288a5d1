#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Node3D;
class World;

NOT_BUILT class RegionGoals : public Node {
	GDCLASS(RegionGoals, Node)

public:
	NOT_BUILT static String product_of(const String &region) { return String(); }
	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	NOT_BUILT void attach() {}
	NOT_BUILT void note_sale(const String &product, int64_t n) {}
	NOT_BUILT void note_order(Node3D *depot) {}

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
