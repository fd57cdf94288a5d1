#include "ratio.h"
#include "support/start_game.h"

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
void *operator new[](size_t size) {
	return operator new(size);
}
void operator delete(void *memory) noexcept {
	free(memory);
}
void operator delete(void *memory, size_t) noexcept {
	free(memory);
}

int main(int argc, char **argv) {
	godot::gate_open = true;
	godot::start_game();
	benchmark::Initialize(&argc, argv);
	if (benchmark::ReportUnrecognizedArguments(argc, argv))
		return 1;
	benchmark::RunSpecifiedBenchmarks();
}
