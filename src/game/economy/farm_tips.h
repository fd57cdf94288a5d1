#pragma once

#include "support/not_built.h"
#include "support/records.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class FarmTips : public Node {
	GDCLASS(FarmTips, Node)

public:
	NOT_BUILT void load_from(const Dictionary &f, bool fresh) { as_saved = read_array(f, "tips"); } // from the whole farm
	NOT_BUILT Array to_save() const { return as_saved; }
	NOT_BUILT void show(const String &key) {}

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	Array as_saved;
};

} // namespace godot
