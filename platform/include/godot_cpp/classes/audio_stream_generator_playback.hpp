#pragma once

#include <godot_cpp/classes/audio_stream_playback.hpp>
#include <godot_cpp/core/frame_ring.hpp>
#include <godot_cpp/variant/packed_vector2_array.hpp>

namespace godot {

class AudioStreamGeneratorPlayback : public AudioStreamPlayback {
	ENGINE_CLASS(AudioStreamGeneratorPlayback, AudioStreamPlayback)

protected:
	static void _bind_methods() {}

public:
	int32_t get_frames_available() const; // free room
	bool push_buffer(const PackedVector2Array &frames); // all of them or none

	int _read(float *left, float *right, int frames) override;
	int _skip(int frames) override;

	FrameRing _waiting;
};

} // namespace godot
