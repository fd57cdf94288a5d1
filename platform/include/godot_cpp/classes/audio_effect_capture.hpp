#pragma once

#include <godot_cpp/classes/audio_effect.hpp>
#include <godot_cpp/core/frame_ring.hpp>
#include <godot_cpp/variant/packed_vector2_array.hpp>

namespace godot {

// Keeps what passes through its bus until it is fetched. When it is full, new frames are lost.
class AudioEffectCapture : public AudioEffect {
	ENGINE_CLASS(AudioEffectCapture, AudioEffect)

protected:
	static void _bind_methods() {}

public:
	int32_t get_frames_available() const;
	PackedVector2Array get_buffer(int32_t frames); // empty when there are fewer
	void clear_buffer();
	void set_buffer_length(float seconds) { buffer_length = seconds; } // counts when it joins a bus

	void _join() override;
	void _apply(float *left, float *right, int frames) override;
	bool _listens() const override { return true; }

private:
	float buffer_length = 0.1f;
	FrameRing kept;
};

} // namespace godot
