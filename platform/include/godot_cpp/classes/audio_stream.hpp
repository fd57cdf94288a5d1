#pragma once

#include <godot_cpp/classes/resource.hpp>

namespace godot {

class AudioStreamPlayback;

// Something that a player can play.
class AudioStream : public Resource {
	ENGINE_CLASS(AudioStream, Resource)

protected:
	static void _bind_methods() {}

public:
	virtual double get_length() const { return 0; } // seconds; 0 for one without an end

	// ---- the runtime's side
	virtual Ref<AudioStreamPlayback> _start(double from_s) const;
};

} // namespace godot
