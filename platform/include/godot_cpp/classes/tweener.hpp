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
	// Moves on by `left` seconds and leaves in it those that it didn't need. False when it has ended.
	virtual bool _step(double &left) { return false; }

protected:
	double elapsed = 0;
	double delay = 0;
	double duration = 0;
	bool is_done = false;

	// Counts `left` in. True while the delay lasts; else `left` is untouched and elapsed - delay is the time of the motion.
	bool _is_waiting(double &left);
	// The motion is over: puts the time that it didn't need into `left`.
	bool _end(double &left);
};

} // namespace godot
