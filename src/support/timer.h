#pragma once

#include <godot_cpp/classes/node.hpp>

#include <functional>

namespace godot {

enum class Waits {
	ALWAYS, // game time, even while the tree is paused
	UNPAUSED, // game time
	REAL_TIME, // whatever the time scale, even while paused
};

// Runs `then` after some seconds, unless `owner` has been freed by then: it may capture the owner, but other nodes
// only through a WeakNode.
void after(const Node *owner, double seconds, std::function<void()> then, Waits waits = Waits::ALWAYS);

} // namespace godot
