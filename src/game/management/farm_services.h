#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class Producer;
class World;

NOT_BUILT class FarmServices : public Node {
	GDCLASS(FarmServices, Node)

public:
	NOT_BUILT void buy_medicine(Producer *house) {}
	NOT_BUILT void load_from(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_save() const { return as_saved; }
	NOT_BUILT void build_service(const Dictionary &entry) {}
	NOT_BUILT bool animal_sick(Producer *producer, const String &cause) { return false; } // whether they fell ill

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
