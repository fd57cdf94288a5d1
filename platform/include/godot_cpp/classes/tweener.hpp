#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// One motion of a tween.
class Tweener : public RefCounted {
	ENGINE_CLASS(Tweener, RefCounted)

protected:
	static void _bind_methods();

public:
	virtual void _begin() { elapsed = 0; } // each time its step starts
	// Moves on by `left` seconds and leaves in it what it had no use for. False when it has ended.
	virtual bool _step(double &left) { return false; }

protected:
	double elapsed = 0;
	double delay = 0;
	double duration = 0;
};

} // namespace godot
