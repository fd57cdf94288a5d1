#include <godot_cpp/classes/audio_stream_wav.hpp>

#include "sound/recording.h"
#include "sound/sound.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace godot {

ENGINE_CLASS_IMPL(AudioStreamWAV)

struct Samples {
	int rate = 0, channels = 0;
	std::vector<int16_t> values; // frame by frame

	int64_t frames() const { return int64_t(values.size()) / channels; }
};

namespace {

class WavPlayback : public RecordingPlayback {
public:
	std::shared_ptr<const Samples> samples;

private:
	bool fetch(int64_t first, float *left, float *right, int frames) override {
		const int channels = samples->channels;
		for (int channel = 0; channel < channels; channel++) {
			const int16_t *from = samples->values.data() + first * channels + channel;
			float *to = channel == 0 ? left : right;
			for (int i = 0; i < frames; i++)
				to[i] = first + i < samples->frames() ? from[i * channels] * (1 / 32768.0f) : 0;
		}
		return true;
	}
};

template <class Number>
Number number_at(std::string_view bytes, size_t at) {
	Number number = 0;
	if (at + sizeof(number) <= bytes.size())
		memcpy(&number, bytes.data() + at, sizeof(number));
	return number;
}

// The content of the first chunk of that name, as far as the file has it.
std::string_view chunk(std::string_view file, std::string_view name) {
	for (size_t at = 12; at + 8 <= file.size();) {
		const size_t size = number_at<uint32_t>(file, at + 4);
		if (file.substr(at, 4) == name)
			return file.substr(at + 8, size);
		at += 8 + size + size % 2;
	}
	return {};
}

std::shared_ptr<const Samples> parse(std::string &bytes) {
	const std::string_view format = chunk(bytes, "fmt "), data = chunk(bytes, "data");
	const bool is_plain = number_at<uint16_t>(format, 0) == 1 && number_at<uint16_t>(format, 14) == 16;
	auto samples = std::make_shared<Samples>();
	samples->channels = number_at<uint16_t>(format, 2);
	samples->rate = number_at<int32_t>(format, 4);
	if (!bytes.starts_with("RIFF") || !is_plain || samples->channels < 1 || samples->channels > 2 || samples->rate <= 0 || data.size() < 2)
		return nullptr;
	samples->values.resize(data.size() / 2);
	memcpy(samples->values.data(), data.data(), samples->values.size() * 2);
	return samples;
}

} // namespace

Ref<Resource> load_wav(const String &path) {
	return load_recording<AudioStreamWAV>(path, parse, "WAV file of 16 bits");
}

Ref<AudioStreamWAV> make_tone(double hz, double seconds, float level, int rate) {
	Samples samples = { rate, 1, std::vector<int16_t>(size_t(std::lround(seconds * rate))) };
	for (size_t i = 0; i < samples.values.size(); i++)
		samples.values[i] = int16_t(32767 * level * std::sin(Math_TAU * hz * double(i) / rate));
	Ref<AudioStreamWAV> tone;
	tone.instantiate();
	tone->_content = std::make_shared<Samples>(std::move(samples));
	return tone;
}

double AudioStreamWAV::get_length() const {
	return _content ? double(_content->frames()) / _content->rate : 0;
}

int32_t AudioStreamWAV::get_mix_rate() const {
	return _content ? _content->rate : 44100;
}

Ref<AudioStreamPlayback> AudioStreamWAV::_start(double from_s) const {
	if (!_content)
		return AudioStream::_start(from_s);
	WavPlayback *playback = memnew(WavPlayback);
	playback->samples = _content;
	playback->_rate = _content->rate;
	playback->_is_stereo = _content->channels == 2;
	playback->start(from_s, _content->frames());
	if (loop_mode == LOOP_FORWARD && loop_begin < loop_end) // the frame at its end belongs to it; past the recording that is silence
		playback->loop(loop_begin, std::min<int64_t>(loop_end, _content->frames()) + 1);
	return playback;
}

void AudioStreamWAV::_copy_from(const Resource &other, bool) {
	const auto &original = static_cast<const AudioStreamWAV &>(other);
	_content = original._content;
	loop_mode = original.loop_mode;
	loop_begin = original.loop_begin;
	loop_end = original.loop_end;
}

} // namespace godot
