// Streams without an end: the generator and the microphone.

#include <godot_cpp/classes/audio_stream_generator.hpp>
#include <godot_cpp/classes/audio_stream_generator_playback.hpp>
#include <godot_cpp/classes/audio_stream_microphone.hpp>

#include "sound/mixer.h"
#include "sound/sound.h"

#include <SDL2/SDL.h>

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(AudioStreamGenerator)
ENGINE_CLASS_IMPL(AudioStreamGeneratorPlayback)
ENGINE_CLASS_IMPL(AudioStreamMicrophone)

// ---- the generator ----

Ref<AudioStreamPlayback> AudioStreamGenerator::_start(double) const {
	AudioStreamGeneratorPlayback *playback = memnew(AudioStreamGeneratorPlayback);
	playback->_rate = std::max(mix_rate, 1.0f);
	playback->_is_stereo = true;
	playback->_waiting.make_room(int(playback->_rate * std::clamp(buffer_length, 0.01f, 10.0f)));
	return playback;
}

int32_t AudioStreamGeneratorPlayback::get_frames_available() const {
	const std::lock_guard held(mixer().lock);
	return _waiting.room();
}

bool AudioStreamGeneratorPlayback::push_buffer(const PackedVector2Array &frames) {
	const std::lock_guard held(mixer().lock);
	if (frames.size() > _waiting.room())
		return false;
	for (int64_t i = 0; i < frames.size(); i++)
		_waiting.push(frames[i]);
	return true;
}

int AudioStreamGeneratorPlayback::_read(float *left, float *right, int frames) {
	for (int i = 0; i < frames; i++) {
		const Vector2 frame = _waiting.count() > 0 ? _waiting.pop() : Vector2();
		left[i] = frame.x;
		right[i] = frame.y;
	}
	return frames;
}

int AudioStreamGeneratorPlayback::_skip(int frames) {
	_waiting.drop(std::min(frames, _waiting.count()));
	return frames;
}

// ---- the microphone ----

namespace {

Ref<AudioStream> &script() {
	static auto *heard = new Ref<AudioStream>;
	return *heard;
}

class MicrophonePlayback : public AudioStreamPlayback {
public:
	MicrophonePlayback() {
		_rate = kMixRate;
		if (script().is_valid()) {
			scripted = script()->_start(0);
			_rate = scripted->_rate;
			_is_stereo = scripted->_is_stereo;
		} else if (has_sound_device()) {
			open_device();
		}
	}
	~MicrophonePlayback() {
		if (device)
			SDL_CloseAudioDevice(device);
	}

	int _read(float *left, float *right, int frames) override {
		const int got = scripted.is_valid() ? scripted->_read(left, right, frames) : from_device(left, frames);
		std::fill(left + got, left + frames, 0.0f);
		std::fill(right + got, right + frames, 0.0f);
		return frames;
	}
	int _skip(int frames) override {
		if (scripted.is_valid())
			scripted->_skip(frames);
		else if (device)
			SDL_ClearQueuedAudio(device);
		return frames;
	}

private:
	void open_device() {
		SDL_AudioSpec wanted = {};
		wanted.freq = kMixRate;
		wanted.format = AUDIO_F32SYS;
		wanted.channels = 1;
		wanted.samples = 2 * kBlock;
		device = SDL_OpenAudioDevice(nullptr, true, &wanted, nullptr, 0);
		if (device)
			SDL_PauseAudioDevice(device, false);
	}

	// The two devices don't keep step: some frames are held in reserve, and a backlog is thrown away.
	int from_device(float *to, int frames) {
		constexpr int kReserve = kMixRate / 20, kBacklog = kMixRate / 3;
		const int waiting = device ? int(SDL_GetQueuedAudioSize(device) / sizeof(float)) : 0;
		if (waiting > kBacklog)
			SDL_ClearQueuedAudio(device);
		flows = waiting <= kBacklog && waiting >= (flows ? frames : kReserve);
		return flows ? int(SDL_DequeueAudio(device, to, Uint32(frames * sizeof(float))) / sizeof(float)) : 0;
	}

	Ref<AudioStreamPlayback> scripted;
	SDL_AudioDeviceID device = 0;
	bool flows = false;
};

} // namespace

void script_microphone(const Ref<AudioStream> &heard) {
	script() = heard;
}

Ref<AudioStreamPlayback> AudioStreamMicrophone::_start(double) const {
	return memnew(MicrophonePlayback);
}

} // namespace godot
