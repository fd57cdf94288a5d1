#pragma once

// Mixes voices into buses, and buses into the master, a block at a time. A sound device asks for the blocks on its own thread;
// without one, the frames do. What nobody hears is not computed: only its time passes.

#include <godot_cpp/classes/audio_effect.hpp>
#include <godot_cpp/classes/audio_stream_playback.hpp>
#include <godot_cpp/variant/vector2.hpp>

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace godot {

class StreamPlayer;

constexpr int kMixRate = 48000;
constexpr int kBlock = 256; // frames; every change of a level is spread over one block, so that it doesn't click
constexpr float kMostSpeed = 16; // frames of a stream for one of the mix

float gain_of(float db); // 0 from -80 dB down

// One playback of one player.
struct Voice {
	Ref<AudioStreamPlayback> source;
	StreamPlayer *player = nullptr; // null once it has released the voice; the mixing itself never uses it
	std::atomic<bool> has_ended = false;

	// Set by its player, once a frame
	bool is_held = true; // stands still: its node is paused, or its first frame isn't over
	int bus = 0;
	double speed = 1;
	float gain[2] = {}; // left and right
	float treble = 1, treble_from_hz = 0; // a further gain for all above that frequency

	// The mixer's own
	bool is_at_start = true; // of a stream: only there it may begin at full level
	float gain_now[2] = {};
	double between = 0; // how far it is from last[1] to last[2]
	float last[2][4] = {}; // frames read, by channel
	float bass[2] = {};
};

struct Bus {
	struct Effect {
		Ref<AudioEffect> effect;
		bool is_enabled = true;
		float share_now = 1; // how much of its output is in the mix
	};
	StringName name, send;
	float volume_db = 0;
	bool is_muted = false;
	std::vector<Effect> effects;

	// The mixer's own
	bool is_heard = false, is_passed_on = false; // heard: by one of its effects or further on; passed on: only the latter
	int target = 0;
	float gain = 1, gain_now = 1;
	float sum[2][kBlock] = {};
};

class Mixer {
public:
	Mixer() { forget_buses(); }

	void forget_buses(); // removes all but a fresh master
	int bus_index(const StringName &name) const; // -1 when there is none
	void route(); // call it after any change of the buses

	void direct_voices(); // call it once a frame; it takes the lock itself
	void mix_block(Vector2 *out); // null: nobody listens

	// Guards all below. Only the main thread changes the lists, and reads what it has written without the lock.
	std::mutex lock;
	std::vector<Bus> buses;
	std::vector<std::unique_ptr<Voice>> voices;

private:
	void mark_heard(bool has_listener);
	void advance(Voice &voice);
	void add_channel(Voice &voice, int channel, const float *gains);
	static void apply_effects(Bus &bus);

	float read[2][int(kBlock * kMostSpeed) + 5] = {};
};

Mixer &mixer(); // never destroyed

} // namespace godot
