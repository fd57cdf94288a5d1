#pragma once

// The runtime's own: what the player without a place and the one with a place have in common.

#include <godot_cpp/classes/node.hpp>

namespace godot {

class AudioStream;
class AudioStreamPlayback;
struct Voice;

class StreamPlayer {
public:
	void set_stream(const Ref<AudioStream> &to); // stops it
	Ref<AudioStream> get_stream() const { return stream; }
	void set_bus(const StringName &name) { bus = name; }
	void set_volume_db(float db) { volume_db = db; }
	float get_volume_db() const { return volume_db; }
	void set_pitch_scale(float scale);
	float get_pitch_scale() const { return pitch_scale; }

	void play(float from_position = 0.0); // seconds; one that plays starts again
	bool is_playing() const; // not while its node is paused
	Ref<AudioStreamPlayback> get_stream_playback(); // a new one with every play()

	// ---- the runtime's side
	void _direct(); // tells its voice how to sound from now on
	void _let_go(); // of its voice, which fades out

protected:
	explicit StreamPlayer(const Node *p_node) : node(p_node) {}
	virtual ~StreamPlayer() { _let_go(); }
	virtual void _set_gains(Voice &of) const = 0;

private:
	const Node *const node;
	Ref<AudioStream> stream;
	StringName bus = "Master";
	float volume_db = 0;
	float pitch_scale = 1;
	Voice *voice = nullptr; // the mixer's
};

} // namespace godot
