#pragma once

#include "game/sound/sound_table.h"
#include "support/maths.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/audio_listener3d.hpp>
#include <godot_cpp/classes/audio_stream.hpp>
#include <godot_cpp/classes/audio_stream_player.hpp>
#include <godot_cpp/classes/audio_stream_player3d.hpp>
#include <godot_cpp/variant/dictionary.hpp>

#include <array>

namespace godot {

// What the parts of Sfx share: the clock, the recordings, the buses and every player.
class SoundDesk {
public:
	static constexpr int kMostVoices = 16;
	static constexpr float kSilent_db = -80;
	static constexpr double kInaudible = 0.001; // of a level from 0 to 1
	static constexpr double kLongAgo = -99;

	void start(Node *p_node, const bool *p_stats_on); // buses, recordings and pools; the players become the node's children
	bool is_open() const { return node && node->is_inside_tree(); }
	double clock = 0; // real seconds

	// ---- Recordings
	const std::vector<Ref<AudioStream>> &streams_of(const Sound &sound) const { return streams[sound.index()]; }
	static Ref<AudioStream> load_looping(const String &path); // an Ogg file; null when it is missing

	// ---- Buses
	static double &stored_volume(const String &group);
	void apply_volumes() const;
	void apply_level(SoundBus bus) const;
	void muffle(SoundBus bus, bool on) const; // if the project gives the bus a filter
	double duck_level = 0; // dB on top of the music's

	// ---- Players
	AudioStreamPlayer *make_player(SoundBus bus, float db);
	int voices_busy() const;
	bool steal_voice();
	AudioStreamPlayer *take_voice(const Sound &sound, const AudioStreamPlayer *spared);
	AudioStreamPlayer3D *take_voice_3d(const Sound &sound); // null when none is free
	static void aim(AudioStreamPlayer3D *player, const Sound &sound, double usual_reach); // its bus and how far it carries

	// ---- The positional players belong to the farm, and go with it.
	bool sync_listener(); // true when a new farm has got its own players
	AudioStreamPlayer3D *slot_player(size_t slot) const; // null without a farm
	WeakNode<Node> host;
	Vector3 listener_pos = nowhere();

	// ---- The developer's figures, since they were last printed
	void count_play(const char *id, const char *kind = "");
	template <class Text>
	void count_drop(const Text &id, const char *reason) {
		if (*stats_on) // most plays on a big farm are dropped, so texts are only built when needed
			note_drop(id, reason);
	}
	Dictionary play_counts, drop_counts;

private:
	template <class Player>
	struct Voice {
		WeakNode<Player> player;
		const Sound *sound = nullptr; // the last one that it was given
		double since = kLongAgo;

		bool is_playing() const;
	};
	template <class Player>
	using Voices = std::vector<Voice<Player>>;

	void add_buses();
	void load_streams();
	void note_drop(const String &id, const char *reason);
	void build_positional_set(Node *under);
	template <class Player>
	Player *give(Voice<Player> *voice, const Sound &sound) const;

	Node *node = nullptr;
	const bool *stats_on = nullptr;
	std::array<int, std::size(bus_levels)> bus_index = {};
	std::vector<std::vector<Ref<AudioStream>>> streams{ sound_table().size() };
	std::vector<AudioStreamPlayer *> players; // all that aren't positional
	std::array<Voices<AudioStreamPlayer>, std::size(bus_levels)> pools;

	WeakNode<Node> listener_root;
	WeakNode<AudioListener3D> listener;
	Voices<AudioStreamPlayer3D> voices3d;
	std::array<WeakNode<AudioStreamPlayer3D>, std::size(loop_slots)> slot_players;
};

// A factor as the level of a player or a bus
inline float decibels(double factor) {
	return float(20 * std::log10(MAX(factor, 0.0001)));
}

} // namespace godot
