#include "core/runtime.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/method_tweener.hpp>
#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scene_tree_timer.hpp>
#include <godot_cpp/classes/timer.hpp>
#include <godot_cpp/classes/window.hpp>

namespace godot {

void register_scene_classes() {
	GDREGISTER_CLASS(Node)
	GDREGISTER_CLASS(Node3D)
	GDREGISTER_CLASS(Viewport)
	GDREGISTER_CLASS(Window)
	GDREGISTER_CLASS(MainLoop)
	GDREGISTER_CLASS(SceneTree)
	GDREGISTER_CLASS(SceneTreeTimer)
	GDREGISTER_CLASS(Timer)
	GDREGISTER_CLASS(Tween)
	GDREGISTER_CLASS(Tweener)
	GDREGISTER_CLASS(PropertyTweener)
	GDREGISTER_CLASS(IntervalTweener)
	GDREGISTER_CLASS(CallbackTweener)
	GDREGISTER_CLASS(MethodTweener)
}

} // namespace godot
