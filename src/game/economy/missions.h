#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

class World;

NOT_BUILT class Missions : public RefCounted {
	GDCLASS(Missions, RefCounted)

public:
	NOT_BUILT void ensure() {}
	NOT_BUILT Array progress(const String &type, const String &kind, int64_t n) { return Array(); } // those that it finished
	NOT_BUILT static String text(const Dictionary &record) { return String(); }

	World *world = nullptr;
	Array missions;

protected:
	static void _bind_methods() {}
};

} // namespace godot
