#pragma once
// Known so that tools can look for it; it plays nothing here. Use tweens.

#include <godot_cpp/classes/node.hpp>

namespace godot {

class AnimationPlayer : public Node {
	ENGINE_CLASS(AnimationPlayer, Node)

protected:
	static void _bind_methods() {}
};

} // namespace godot
