#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// One playback of a stream: where it is, and what comes next.
class AudioStreamPlayback : public RefCounted {
	ENGINE_CLASS(AudioStreamPlayback, RefCounted)

protected:
	static void _bind_methods() {}

public:
	// ---- the mixer's side, under its lock. Both return how many frames there were: fewer than asked for means the end.
	virtual int _read(float *left, float *right, int frames) { return 0; } // `right` only when it is stereo
	virtual int _skip(int frames) { return 0; } // nobody hears them

	double _rate = 1; // frames a second
	bool _is_stereo = false;
};

} // namespace godot
