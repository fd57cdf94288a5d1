#include "support/copies.h"

#include <godot_cpp/core/gate.hpp>

#include <gtest/gtest.h>

// The gate is shut until here, so an engine value among the library's or a test's globals aborts at once.
int main(int argc, char **argv) {
	godot::gate_open = true;
	testing::InitGoogleTest(&argc, argv);
	if (argc == 2 && argv[1] == std::string(godot::Copy::kSwitch))
		return godot::Copy::serve();
	return RUN_ALL_TESTS();
}
