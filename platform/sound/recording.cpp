#include "sound/recording.h"

#include <godot_cpp/classes/audio_stream.hpp>

#include <algorithm>

namespace godot {

ENGINE_CLASS_IMPL(AudioStream)
ENGINE_CLASS_IMPL(AudioStreamPlayback)

Ref<AudioStreamPlayback> AudioStream::_start(double) const {
	return memnew(AudioStreamPlayback);
}

void RecordingPlayback::start(double from_s, int64_t frames) {
	end = frames;
	at = int64_t(std::min(from_s * _rate, double(end)));
}

void RecordingPlayback::loop(int64_t first, int64_t past_last) {
	if (first < 0 || first >= std::min(past_last, end))
		return;
	again_from = first;
	end = past_last;
}

int RecordingPlayback::_read(float *left, float *right, int frames) {
	int done = 0;
	while (done < frames && (at < end || again_from >= 0)) {
		if (at >= end)
			at = again_from;
		const int count = int(std::min<int64_t>(frames - done, end - at));
		if (left && !fetch(at, left + done, right + done, count))
			break;
		at += count;
		done += count;
	}
	return done;
}

} // namespace godot
