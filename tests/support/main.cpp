#include "support/copies.h"

#include <godot_cpp/core/gate.hpp>

#include <gtest/gtest.h>

#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

// For `./test`, which names the slowest.
class Stopwatch : public testing::EmptyTestEventListener {
	void OnTestEnd(const testing::TestInfo &test) override {
		constexpr double kWorthTelling_s = 3;
		if (const double seconds = double(test.result()->elapsed_time()) / 1000; seconds > kWorthTelling_s)
			printf("took %5.1f s: %s.%s\n", seconds, test.test_suite_name(), test.name());
	}
};

// Suites named Lan… host games and search for them, which must never reach a real network, whatever filter was given.
class OwnNetworkOnly : public testing::EmptyTestEventListener {
	void OnTestStart(const testing::TestInfo &test) override {
		const std::string suite = test.test_suite_name();
		if (suite.starts_with("Lan") && std::isupper(suite[3]) && !is_own_network()) // not Land or Language
			GTEST_SKIP() << "needs a network of its own: run it with tools/own_network.sh";
	}

	static bool is_own_network() {
		const char *made = getenv("KESTOVA_OWN_NETWORK"); // names the network: a process in another one may have inherited it
		return made && made == std::filesystem::read_symlink("/proc/self/ns/net").string();
	}
};

} // namespace

// The gate is shut until here, so an engine value among the library's or a test's globals aborts at once.
int main(int argc, char **argv) {
	godot::gate_open = true;
	testing::InitGoogleTest(&argc, argv);
	testing::UnitTest::GetInstance()->listeners().Append(new Stopwatch);
	testing::UnitTest::GetInstance()->listeners().Append(new OwnNetworkOnly);
	if (argc == 2 && argv[1] == std::string(godot::Copy::kSwitch))
		return godot::Copy::serve();
	return RUN_ALL_TESTS();
}
