#pragma once

#include <godot_cpp/classes/audio_stream.hpp>

#include <memory>

namespace godot {

struct Samples;

// A recording that lies in memory as it is. A duplicate has its own loop over the same samples.
class AudioStreamWAV : public AudioStream {
	ENGINE_CLASS(AudioStreamWAV, AudioStream)

protected:
	static void _bind_methods() {}

public:
	enum LoopMode {
		LOOP_DISABLED,
		LOOP_FORWARD,
	};

	double get_length() const override;
	int32_t get_mix_rate() const;
	// For later playbacks. The points count frames.
	void set_loop_mode(LoopMode mode) { loop_mode = mode; }
	void set_loop_begin(int32_t frame) { loop_begin = frame; }
	void set_loop_end(int32_t frame) { loop_end = frame; }

	// ---- the runtime's side
	Ref<AudioStreamPlayback> _start(double from_s) const override;
	void _copy_from(const Resource &other, bool subresources) override;

	std::shared_ptr<const Samples> _content;

private:
	LoopMode loop_mode = LOOP_DISABLED;
	int32_t loop_begin = 0, loop_end = 0;
};

} // namespace godot
