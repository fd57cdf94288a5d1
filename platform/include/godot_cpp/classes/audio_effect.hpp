#pragma once

#include <godot_cpp/classes/resource.hpp>

namespace godot {

// Changes or reads what passes through a bus. It keeps its state itself, so it serves one bus only.
class AudioEffect : public Resource {
	ENGINE_CLASS(AudioEffect, Resource)

protected:
	static void _bind_methods() {}

public:
	// ---- the mixer's side, under its lock
	virtual void _join() {} // a bus
	virtual void _apply(float *left, float *right, int frames) {}
	virtual bool _listens() const { return false; } // its bus is mixed even when nobody else hears it
};

} // namespace godot
