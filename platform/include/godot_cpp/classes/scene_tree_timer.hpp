#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// One shot, made with SceneTree::create_timer, which keeps it alive. Signal `timeout`.
class SceneTreeTimer : public RefCounted {
	ENGINE_CLASS(SceneTreeTimer, RefCounted)

protected:
	static void _bind_methods();

public:
private:
	friend class SceneTree;
	double time_left = 0;
	bool process_always = true;
	bool ignore_time_scale = false;
};

} // namespace godot
