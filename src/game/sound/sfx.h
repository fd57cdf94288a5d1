#pragma once

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <memory>

namespace godot {

// Plays every sound of the game, by its id (sound_table.cpp). The project creates the only instance, which lives for the
// whole run. It works in real time, even while the game is paused.
class Sfx : public Node {
	GDCLASS(Sfx, Node)

public:
	inline static Sfx *instance = nullptr;

	Sfx();
	~Sfx();
	void _ready() override;
	void _process(double delta) override;

	// -1 keeps the sound's own jitter and gap
	void play(const String &id, float pitch_jitter = -1, float min_gap = -1, float vol_db = 0);
	void play_at(const String &id, const Vector3 &pos, uint64_t src = 0); // src: the instance id of what makes it
	// Loops sound as long as the call is repeated.
	void loop(const String &id, bool on, float pitch = 1);
	void loop_at(const String &slot, const String &id, const Vector3 &pos, bool on = true, float pitch = 1, float hold = 0.7f);
	void ambient(const String &id, float level); // a bed's level, 0 to 1
	void duck(float depth, float hold); // the music, by `depth` dB (below 0) for `hold` seconds
	void buzz(int ms = 30);
	int voices_busy() const; // everything that is playing

	// The settings. After a change the caller saves the profile.
	double volume(const String &group) const;
	void set_volume(const String &group, double v);
	void apply_volumes();
	void mute_all(); // the master bus, for this run
	void set_music(bool on);

	// The farm calls this every frame with the place where its farmer stands.
	void set_listener(const Node *host, const Vector3 &pos);
	Node *listener_host() const; // null when it is gone
	Vector3 listener_pos() const; // not finite before the first farm

	bool _stats_on = false; // log what was played and dropped

protected:
	static void _bind_methods();

private:
	struct Parts;
	void _print_stats(double dt);

	std::unique_ptr<Parts> _parts;
};

} // namespace godot
