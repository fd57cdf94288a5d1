#include "support/copies.h"

#include <godot_cpp/core/gate.hpp>

#include <gtest/gtest.h>

#include <cstdio>

namespace {

// For `./test`, which names the slowest.
class Stopwatch : public testing::EmptyTestEventListener {
	void OnTestEnd(const testing::TestInfo &test) override {
		constexpr double kWorthTelling_s = 3;
		if (const double seconds = double(test.result()->elapsed_time()) / 1000; seconds > kWorthTelling_s)
			printf("took %5.1f s: %s.%s\n", seconds, test.test_suite_name(), test.name());
	}
};

} // namespace

// The gate is shut until here, so an engine value among the library's or a test's globals aborts at once.
int main(int argc, char **argv) {
	godot::gate_open = true;
	testing::InitGoogleTest(&argc, argv);
	testing::UnitTest::GetInstance()->listeners().Append(new Stopwatch);
	if (argc == 2 && argv[1] == std::string(godot::Copy::kSwitch))
		return godot::Copy::serve();
	return RUN_ALL_TESTS();
}
