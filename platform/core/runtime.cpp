#include "core/runtime.h"

#include <godot_cpp/classes/geometry2d.hpp>
#include <godot_cpp/classes/random_number_generator.hpp>
#include <godot_cpp/classes/ref.hpp>

#include <malloc.h>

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
	// The text of a save takes some megabytes every 20 s. Handing them back to the system each time costs as much as
	// writing them.
	mallopt(M_MMAP_THRESHOLD, 32 << 20); // the most that it takes
	mallopt(M_TRIM_THRESHOLD, 64 << 20);
	register_core_classes();
	register_system_classes();
	register_scene_classes();
	register_render_classes();
	register_gui_classes();
	register_sound_classes();
	register_net_classes();
}

} // namespace godot
