#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class Achievements : public RefCounted {
	GDCLASS(Achievements, RefCounted)

public:
	NOT_BUILT void from_dict(const Dictionary &d) { as_saved = d; }
	NOT_BUILT Dictionary to_dict() const { return as_saved; }

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
