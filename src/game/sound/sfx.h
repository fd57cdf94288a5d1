#pragma once

#include "support/not_built.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// Plays every sound of the game, by its id. The project makes the one node; it is there for the whole run.
class Sfx : public Node {
	GDCLASS(Sfx, Node)

public:
	inline static Sfx *instance = nullptr;

	Sfx();
	~Sfx();

	// -1 keeps the sound's own jitter and gap
	NOT_BUILT void play(const String &n, float pitch_jitter = -1, float min_gap = -1, float vol_db = 0) {}
	NOT_BUILT void play_at(const String &n, const Vector3 &pos, uint64_t src = 0) {} // src: the instance id of who makes it
	// Loops sound as long as the call is repeated.
	NOT_BUILT void loop(const String &n, bool on, float pitch = 1) {}
	NOT_BUILT void loop_at(const String &slot, const String &id, const Vector3 &pos, bool on = true, float pitch = 1, float hold = 0.7f) {}
	NOT_BUILT void ambient(const String &n, float v) {}
	NOT_BUILT void duck(float depth, float hold) {}
	NOT_BUILT void buzz(int ms = 30) {}

	// The settings
	NOT_BUILT float volume(const String &group) const { return 0.8f; }
	NOT_BUILT void set_volume(const String &group, float v) {}
	NOT_BUILT void apply_volumes() {}
	NOT_BUILT void mute_all() {} // the master bus, for this run
	NOT_BUILT void set_music(bool on) {}

	// The farm tells every frame where its player stands.
	NOT_BUILT void set_listener(const Node *host, const Vector3 &pos) {}
	bool _stats_on = false; // log what was played and dropped

protected:
	static void _bind_methods();
};

} // namespace godot
