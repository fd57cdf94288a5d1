#include <godot_cpp/classes/audio_effect_capture.hpp>
#include <godot_cpp/classes/audio_effect_low_pass_filter.hpp>

#include "sound/mixer.h"

#include <algorithm>
#include <cmath>

namespace godot {

ENGINE_CLASS_IMPL(AudioEffect)
ENGINE_CLASS_IMPL(AudioEffectFilter)
ENGINE_CLASS_IMPL(AudioEffectLowPassFilter)
ENGINE_CLASS_IMPL(AudioEffectCapture)

// ---- filters ----

void AudioEffectFilter::_bind_methods() {
	ClassDB::bind_method(D_METHOD("set_cutoff", "freq"), &AudioEffectFilter::set_cutoff);
	ClassDB::bind_method(D_METHOD("get_cutoff"), &AudioEffectFilter::get_cutoff);
	ClassDB::bind_method(D_METHOD("set_db", "amount"), &AudioEffectFilter::set_db);
	ClassDB::bind_method(D_METHOD("get_db"), &AudioEffectFilter::get_db);
	ADD_PROPERTY(PropertyInfo(Variant::FLOAT, "cutoff_hz"), "set_cutoff", "get_cutoff");
	ADD_PROPERTY(PropertyInfo(Variant::INT, "db"), "set_db", "get_db");
}

void AudioEffectFilter::set_cutoff(float hz) {
	const std::lock_guard held(mixer().lock);
	cutoff_hz = std::clamp(hz, 10.0f, 20500.0f);
}

void AudioEffectFilter::set_db(FilterDB amount) {
	const std::lock_guard held(mixer().lock);
	steepness = std::clamp(amount, FILTER_6DB, FILTER_24DB);
}

// Each stage is a filter of two poles that is flat up to the cut-off.
void AudioEffectLowPassFilter::_apply(float *left, float *right, int frames) {
	const float k = std::tan(float(Math_PI) * get_cutoff() / kMixRate), damping = float(Math_SQRT2) * k, scale = 1 / (1 + damping + k * k);
	const float forward = k * k * scale, back1 = 2 * (k * k - 1) * scale, back2 = (1 - damping + k * k) * scale;
	const auto filter = [=](float &frame, Memory &memory) {
		const float in = frame * forward + 1e-20f; // keeps silence from fading into denormal numbers, which are very slow
		frame = in + memory.next;
		memory = { 2 * in - back1 * frame + memory.after_next, in - back2 * frame };
	};
	for (int stage = 0; stage <= get_db(); stage++) {
		Memory of_left = stages[stage][0], of_right = stages[stage][1];
		for (int i = 0; i < frames; i++) {
			filter(left[i], of_left);
			filter(right[i], of_right);
		}
		stages[stage][0] = of_left;
		stages[stage][1] = of_right;
	}
}

// ---- capture ----

void AudioEffectCapture::_join() {
	kept.make_room(int(std::clamp(buffer_length, 0.01f, 10.0f) * kMixRate));
}

void AudioEffectCapture::_apply(float *left, float *right, int frames) {
	for (int i = 0; i < frames && kept.room() > 0; i++)
		kept.push(Vector2(left[i], right[i]));
}

int32_t AudioEffectCapture::get_frames_available() const {
	const std::lock_guard held(mixer().lock);
	return kept.count();
}

PackedVector2Array AudioEffectCapture::get_buffer(int32_t frames) {
	const std::lock_guard held(mixer().lock);
	PackedVector2Array taken;
	if (frames <= 0 || frames > kept.count())
		return taken;
	taken.resize(frames);
	std::generate_n(taken.ptrw(), frames, [this] { return kept.pop(); });
	return taken;
}

void AudioEffectCapture::clear_buffer() {
	const std::lock_guard held(mixer().lock);
	kept.drop(kept.count());
}

} // namespace godot
