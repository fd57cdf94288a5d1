#pragma once

#include <godot_cpp/classes/audio_stream.hpp>

#include <memory>

namespace godot {

struct VorbisFile;

// A long recording, decoded while it is heard.
class AudioStreamOggVorbis : public AudioStream {
	ENGINE_CLASS(AudioStreamOggVorbis, AudioStream)

protected:
	static void _bind_methods() {}

public:
	double get_length() const override;
	void set_loop(bool enable) { loop = enable; } // for later playbacks

	// ---- the runtime's side
	Ref<AudioStreamPlayback> _start(double from_s) const override;
	void _copy_from(const Resource &other, bool subresources) override;

	std::shared_ptr<const VorbisFile> _content;

private:
	bool loop = false;
};

} // namespace godot
