#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// The session with friends. The project makes the one node; it is there for the whole run.
NOT_BUILT class Net : public Node {
	GDCLASS(Net, Node)

public:
	inline static Net *instance = nullptr;

	Net() { instance = instance ? instance : this; }
	~Net() { instance = instance == this ? nullptr : instance; }

protected:
	static void _bind_methods() {}
};

} // namespace godot
