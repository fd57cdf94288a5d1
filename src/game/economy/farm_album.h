#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class FarmAlbum : public Node {
	GDCLASS(FarmAlbum, Node)

public:
	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	NOT_BUILT void on_event(const String &type, const String &kind) {}
	NOT_BUILT void add_sticker(const String &id) {}

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
