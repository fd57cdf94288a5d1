#pragma once

#include <godot_cpp/classes/audio_effect_filter.hpp>

namespace godot {

class AudioEffectLowPassFilter : public AudioEffectFilter {
	ENGINE_CLASS(AudioEffectLowPassFilter, AudioEffectFilter)

protected:
	static void _bind_methods() {}

public:
	void _apply(float *left, float *right, int frames) override;

private:
	struct Memory {
		float next = 0, after_next = 0;
	};
	Memory stages[FILTER_24DB + 1][2]; // left and right
};

} // namespace godot
