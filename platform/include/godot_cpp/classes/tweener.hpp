#pragma once

#include <godot_cpp/classes/ref_counted.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// One motion of a tween.
class Tweener : public RefCounted {
	ENGINE_CLASS(Tweener, RefCounted)

protected:
	static void _bind_methods() {}

public:
	// Each time its step starts.
	virtual void _begin() {
		elapsed = 0;
		is_done = false;
	}
	// Moves on by `left` seconds and leaves in it what it had no use for. False when it has ended.
	virtual bool _step(double &left) { return false; }

protected:
	double elapsed = 0;
	double delay = 0;
	double duration = 0;
	bool is_done = false;

	// Counts `left` in. True while the delay lasts; else `left` is untouched and elapsed - delay is the time of the motion.
	bool _is_waiting(double &left);
	// The motion is over: gives back what it didn't need.
	bool _end(double &left);
};

} // namespace godot
