#pragma once

// What the two kinds of sound file have in common.

#include "system/files.h"

#include <godot_cpp/classes/audio_stream_playback.hpp>
#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/core/error_macros.hpp>

#include <memory>
#include <unordered_map>

namespace godot {

// Goes through numbered frames, once or in a loop.
class RecordingPlayback : public AudioStreamPlayback {
public:
	void start(double from_s, int64_t frames);
	void loop(int64_t first, int64_t past_last); // after start(); an empty stretch is no loop

	int _read(float *left, float *right, int frames) override;
	int _skip(int frames) override { return _read(nullptr, nullptr, frames); }

protected:
	virtual bool fetch(int64_t first, float *left, float *right, int frames) = 0; // false when the file is broken there

private:
	int64_t at = 0, end = 0;
	int64_t again_from = -1;
};

// `parse` makes the stream's content of a file's bytes, or null. The project's files never change: each is read once
// in a process, however often the game starts in it.
template <class Stream, class Content>
Ref<Resource> load_recording(const String &path, std::shared_ptr<const Content> (*parse)(std::string &bytes), const char *kind) {
	static auto &known = *new std::unordered_map<std::string, std::shared_ptr<const Content>>;
	const std::string file = files::real_path(path);
	std::shared_ptr<const Content> not_kept;
	std::shared_ptr<const Content> &content = path.begins_with("res://") ? known[file] : not_kept;
	if (std::string bytes; !content && files::read_all(file, bytes))
		content = parse(bytes);
	ERR_FAIL_COND_V_MSG(!content, {}, vformat("%s is no %s with one or two channels.", path, kind));
	Ref<Stream> stream;
	stream.instantiate();
	stream->_content = content;
	return stream;
}

Ref<Resource> load_wav(const String &path);
Ref<Resource> load_ogg(const String &path);

} // namespace godot
