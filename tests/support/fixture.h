#pragma once

// Every test of the project builds on this: a running engine with an empty tree, whose frames are made by step().
//
//   struct Shop : KestovaTest {};
//   TEST_F(Shop, SellsBread) { root->add_child(memnew(Counter)); step(2.0); … }
//
// A test fails at its end on an engine error line that it did not expect; a call by an unknown name or with wrong
// arguments is one. What is left in the tree is freed then.

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/string.hpp>

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace godot {

class KestovaTest : public ::testing::Test {
public:
	SceneTree *tree = nullptr;
	Window *root = nullptr;
	std::string user_dir; // user:// of this test, empty at its start

	// Whole frames of `delta` until `seconds` have passed; at least one.
	void step(double seconds = 0, double delta = 1.0 / 60.0);
	void frame(double delta = 1.0 / 60.0) { step(0, delta); }

	void seed_random(int64_t seed); // the global generator; each test starts with the same one

	void expect_error(const std::string &part); // allows and requires error lines with this text
	std::vector<std::string> errors() const { return printed; }

	// Adds a node to the root and returns it.
	template <class T>
	T *add(T *node) {
		root->add_child(node);
		return node;
	}

protected:
	void SetUp() override;
	void TearDown() override;

private:
	std::vector<std::string> printed;
	std::vector<std::string> expected;
};

// What people see: the text of a String for EXPECT_EQ.
std::string text(const String &string);

} // namespace godot
