// All other tests trust the fixture to notice what goes wrong.

#include "support/fixture.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <gtest/gtest-spi.h>

namespace godot {

namespace {

struct Inner : KestovaTest {
	void TestBody() override {}

	void run(const char *printed, const char *expected) {
		SetUp();
		if (expected)
			expect_error(expected);
		if (printed)
			UtilityFunctions::push_error(printed);
		TearDown();
	}
};

TEST(Fixture, FailsOnErrorLinesThatDifferFromTheExpectedOnes) {
	EXPECT_NONFATAL_FAILURE(Inner().run("the barn burns", nullptr), "unexpected error line: the barn burns");
	EXPECT_NONFATAL_FAILURE(Inner().run(nullptr, "barn"), "missing error line: barn");
	Inner().run("the barn burns", "barn");
}

} // namespace

} // namespace godot
