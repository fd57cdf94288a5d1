#include "core/runtime.h"

#include <godot_cpp/classes/geometry2d.hpp>
#include <godot_cpp/classes/random_number_generator.hpp>
#include <godot_cpp/classes/ref.hpp>

namespace godot {

void register_core_classes() {
	ClassDB::_register_root();
	GDREGISTER_CLASS(RefCounted)
	GDREGISTER_CLASS(RandomNumberGenerator)
	GDREGISTER_CLASS(Geometry2D)
}

void start_runtime() {
	static bool started = false;
	if (started)
		return;
	started = true;
	register_core_classes();
	register_system_classes();
	register_scene_classes();
	register_render_classes();
	register_gui_classes();
}

} // namespace godot
