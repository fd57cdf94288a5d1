#include <godot_cpp/godot.hpp>

namespace godot {

namespace {

GDExtensionBinding::Callback initializer = nullptr, terminator = nullptr;

void initialize_level(void *, GDExtensionInitializationLevel level) {
	ClassDB::_registering_extension = true;
	if (initializer)
		initializer(ModuleInitializationLevel(level));
	ClassDB::_registering_extension = false;
}

void deinitialize_level(void *, GDExtensionInitializationLevel level) {
	if (terminator)
		terminator(ModuleInitializationLevel(level));
}

} // namespace

GDExtensionBinding::InitObject::InitObject(GDExtensionInterfaceGetProcAddress p_get_proc_address, GDExtensionClassLibraryPtr, GDExtensionInitialization *r_initialization) :
		initialization(r_initialization), get_proc_address(p_get_proc_address) {}

void GDExtensionBinding::InitObject::register_initializer(Callback p_init) const {
	initializer = p_init;
}

void GDExtensionBinding::InitObject::register_terminator(Callback p_terminate) const {
	terminator = p_terminate;
}

void GDExtensionBinding::InitObject::set_minimum_library_initialization_level(ModuleInitializationLevel p_level) const {
	initialization->minimum_initialization_level = GDExtensionInitializationLevel(p_level);
}

GDExtensionBool GDExtensionBinding::InitObject::init() const {
	if (!get_proc_address || !initialization)
		return false;
	initialization->initialize = initialize_level;
	initialization->deinitialize = deinitialize_level;
	gate_open = true; // from here on the library may make values
	return true;
}

} // namespace godot
