#pragma once

#include <godot_cpp/classes/audio_stream.hpp>

namespace godot {

// Plays what is pushed into its playback, and silence when that runs dry: it never ends.
class AudioStreamGenerator : public AudioStream {
	ENGINE_CLASS(AudioStreamGenerator, AudioStream)

protected:
	static void _bind_methods() {}

public:
	void set_mix_rate(float hz) { mix_rate = hz; }
	void set_buffer_length(float seconds) { buffer_length = seconds; }

	Ref<AudioStreamPlayback> _start(double from_s) const override;

private:
	float mix_rate = 44100;
	float buffer_length = 0.5f;
};

} // namespace godot
