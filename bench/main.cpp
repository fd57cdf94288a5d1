#include "ratio.h"

#include "core/log.h"
#include "core/runtime.h"
#include "register_classes.h"

#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <cstdlib>
#include <new>

namespace godot {

size_t allocations = 0;

} // namespace godot

void *operator new(size_t size) {
	godot::allocations++;
	if (void *memory = malloc(size ? size : 1))
		return memory;
	throw std::bad_alloc();
}
void operator delete(void *memory) noexcept {
	free(memory);
}
void operator delete(void *memory, size_t) noexcept {
	free(memory);
}

int main(int argc, char **argv) {
	godot::gate_open = true;
	godot::start_runtime();
	godot::ClassDB::_registering_extension = true;
	godot::register_classes();
	godot::ClassDB::_registering_extension = false;
	godot::String why;
	godot::ProjectSettings::get_singleton()->_load(KESTOVA_PROJECT_DIR, why); // for its shaders
	benchmark::Initialize(&argc, argv);
	if (benchmark::ReportUnrecognizedArguments(argc, argv))
		return 1;
	benchmark::RunSpecifiedBenchmarks();
}
