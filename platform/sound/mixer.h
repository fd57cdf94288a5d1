#pragma once

// Voices into buses, buses into the master, a block at a time. A sound device asks for the blocks on its own thread;
// without one they follow the frames. What nobody hears is not worked out: its time only passes.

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

// One play of one player.
struct Voice {
	Ref<AudioStreamPlayback> source;
	StreamPlayer *player = nullptr; // null once it has let go; the mixing itself never follows it
	std::atomic<bool> has_ended = false;

	// As its player directs, once a frame
	bool is_held = true; // stands still: its node is paused, or its first frame isn't over
	int bus = 0;
	double speed = 1;
	float gain[2] = {}; // left and right
	float treble = 1, treble_from_hz = 0; // a further gain for what lies above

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
		float share_now = 1; // of its work in what goes on
	};
	StringName name, send;
	float volume_db = 0;
	bool is_muted = false;
	std::vector<Effect> effects;

	// The mixer's own
	bool is_heard = false, is_passed_on = false; // by an effect or further on; further on
	int target = 0;
	float gain = 1, gain_now = 1;
	float sum[2][kBlock] = {};
};

class Mixer {
public:
	Mixer() { forget_buses(); }

	void forget_buses(); // all but a fresh master
	int bus_index(const StringName &name) const; // -1 when there is none
	void route(); // after any change of the buses

	void direct_voices(); // once a frame; takes the lock itself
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
