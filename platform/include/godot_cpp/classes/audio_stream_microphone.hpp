#pragma once

#include <godot_cpp/classes/audio_stream.hpp>

namespace godot {

// What the microphone hears while it plays; silence when there is none.
class AudioStreamMicrophone : public AudioStream {
	ENGINE_CLASS(AudioStreamMicrophone, AudioStream)

protected:
	static void _bind_methods() {}

public:
	Ref<AudioStreamPlayback> _start(double from_s) const override;
};

} // namespace godot
