#include "register_classes.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

namespace {

void register_cores() {
}

// No static of an engine type may be constructed while the library loads, so they get their start values here.
void reset_statics() {
}

// In byte order of their names, but for Walker, which stands before its first subclass, and FarmInbox after FarmWolves.
void register_game() {
}

} // namespace

void register_classes() {
	register_cores();
	reset_statics();
	register_game();
}

} // namespace godot
