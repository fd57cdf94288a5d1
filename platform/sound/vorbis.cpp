#include <godot_cpp/classes/audio_stream_ogg_vorbis.hpp>

#include "sound/recording.h"

#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <optional>

namespace godot {

ENGINE_CLASS_IMPL(AudioStreamOggVorbis)

struct VorbisFile {
	std::string bytes;
	int rate = 0, channels = 0;
	int64_t frames = 0;
};

namespace {

// The library, reading from memory.
class Decoder {
public:
	OggVorbis_File file = {};
	bool is_open = false;

	explicit Decoder(std::string_view p_bytes) : bytes(p_bytes) {
		is_open = ov_open_callbacks(this, &file, nullptr, 0, { read, seek, nullptr, tell }) == 0;
	}
	Decoder(const Decoder &) = delete;
	~Decoder() {
		if (is_open)
			ov_clear(&file);
	}

private:
	static size_t read(void *to, size_t size, size_t count, void *self) {
		Decoder &it = *static_cast<Decoder *>(self);
		const size_t copied = it.bytes.copy(static_cast<char *>(to), size * count, it.at);
		it.at += copied;
		return copied / size;
	}
	static int seek(void *self, ogg_int64_t offset, int whence) {
		Decoder &it = *static_cast<Decoder *>(self);
		const size_t to = size_t(offset) + (whence == SEEK_CUR ? it.at : whence == SEEK_END ? it.bytes.size() : 0);
		if (to > it.bytes.size())
			return -1;
		it.at = to;
		return 0;
	}
	static long tell(void *self) { return long(static_cast<Decoder *>(self)->at); }

	const std::string_view bytes;
	size_t at = 0;
};

class VorbisPlayback : public RecordingPlayback {
public:
	std::shared_ptr<const VorbisFile> content;

private:
	bool fetch(int64_t first, float *left, float *right, int frames) override {
		if (!decoder)
			decoder.emplace(content->bytes);
		if (!decoder->is_open || (first != next && ov_pcm_seek(&decoder->file, first) != 0))
			return false;
		next = first + frames;
		for (long done = 0, count = 0; done < frames; done += count) {
			float **channels = nullptr;
			count = ov_read_float(&decoder->file, &channels, int(frames - done), nullptr);
			if (count <= 0)
				return false;
			std::copy_n(channels[0], count, left + done);
			if (_is_stereo)
				std::copy_n(channels[1], count, right + done);
		}
		return true;
	}

	std::optional<Decoder> decoder; // from the first frame that somebody hears
	int64_t next = 0; // the frame that it would decode next
};

std::shared_ptr<const VorbisFile> parse(std::string &bytes) {
	auto content = std::make_shared<VorbisFile>();
	content->bytes = std::move(bytes);
	Decoder decoder(content->bytes);
	if (!decoder.is_open || ov_streams(&decoder.file) != 1)
		return nullptr;
	const vorbis_info *info = ov_info(&decoder.file, 0);
	content->rate = int(info->rate);
	content->channels = info->channels;
	content->frames = ov_pcm_total(&decoder.file, 0);
	return content->channels <= 2 && content->rate > 0 && content->frames > 0 ? content : nullptr;
}

} // namespace

Ref<Resource> load_ogg(const String &path) {
	return load_recording<AudioStreamOggVorbis>(path, parse, "Ogg Vorbis file");
}

double AudioStreamOggVorbis::get_length() const {
	return _content ? double(_content->frames) / _content->rate : 0;
}

Ref<AudioStreamPlayback> AudioStreamOggVorbis::_start(double from_s) const {
	if (!_content)
		return AudioStream::_start(from_s);
	VorbisPlayback *playback = memnew(VorbisPlayback);
	playback->content = _content;
	playback->_rate = _content->rate;
	playback->_is_stereo = _content->channels == 2;
	playback->start(from_s, _content->frames);
	if (loop)
		playback->loop(0, _content->frames);
	return playback;
}

void AudioStreamOggVorbis::_copy_from(const Resource &other, bool) {
	const auto &original = static_cast<const AudioStreamOggVorbis &>(other);
	_content = original._content;
	loop = original.loop;
}

} // namespace godot
