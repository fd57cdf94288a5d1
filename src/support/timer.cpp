#include "support/timer.h"

#include "support/fn_callable.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scene_tree_timer.hpp>

namespace godot {

void after(const Node *owner, double seconds, std::function<void()> then, Waits waits) {
	SceneTree *tree = owner->is_inside_tree() ? owner->get_tree() : Object::cast_to<SceneTree>(Engine::get_singleton()->get_main_loop());
	if (tree)
		tree->create_timer(seconds, waits != Waits::UNPAUSED, false, waits == Waits::REAL_TIME)->connect("timeout", fn(owner, std::move(then)));
}

} // namespace godot
