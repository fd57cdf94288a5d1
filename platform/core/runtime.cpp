#include "core/runtime.h"

#include <godot_cpp/classes/geometry2d.hpp>
#include <godot_cpp/classes/random_number_generator.hpp>
#include <godot_cpp/classes/ref.hpp>

#ifdef WITH_MIMALLOC
#include <mimalloc.h>
#endif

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
#ifdef WITH_MIMALLOC
	// Where the system has them. They are also kept: memory that is handed back slows down the frame that needs it again.
	mi_option_enable(mi_option_large_os_pages);
#endif
	register_core_classes();
	register_system_classes();
	register_scene_classes();
	register_render_classes();
	register_gui_classes();
	register_sound_classes();
	register_net_classes();
}

} // namespace godot
