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
	NOT_BUILT void bump(const String &id, int64_t n) {}
	NOT_BUILT void raise_to(const String &id, int64_t v) {}
	NOT_BUILT int total_stars() const { return 0; }

	World *world = nullptr;

protected:
	static void _bind_methods() {}

private:
	Dictionary as_saved;
};

} // namespace godot
