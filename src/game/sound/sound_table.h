#pragma once

// What the sound ids stand for: recordings, buses and the rules of each. Seconds, metres and decibels throughout.

#include <godot_cpp/variant/string.hpp>

#include <optional>
#include <span>
#include <vector>

namespace godot {

enum class SoundBus { MUSIC, AMBIENCE, ANIMALS, FEEDBACK, UI, JINGLES, VOICE };

struct BusLevel {
	const char *name;
	float db;
	const char *group; // whose volume setting it follows
	int pool_size; // its players that aren't positional
	bool is_busy; // the busy buses share one limit on plays per second
};
// clang-format off
// In the order of SoundBus
inline constexpr BusLevel bus_levels[] = {
	{ "Music",     0, "music",    0, false },
	{ "Ambience", -6, "ambience", 3, true },
	{ "Animals",  -4, "ambience", 3, true },
	{ "Feedback", -6, "effects",  6, true },
	{ "UI",       -6, "effects",  3, false },
	{ "Jingles",  -6, "effects",  3, false },
	{ "Voice",     0, "voice",    0, false },
};
// clang-format on
constexpr const BusLevel &level_of(SoundBus bus) {
	return bus_levels[int(bus)];
}

inline constexpr const char *loop_slots[] = { "mach0", "mach1", "nature", "truck", "cart" };
inline constexpr const char *ambience_beds[] = { "amb_spring_day", "amb_summer_day", "amb_autumn_day", "amb_winter_day",
	"amb_night", "amb_winter_night", "rain", "storm_layer", "snow" };
inline constexpr const char *music_tracks[] = { "res://assets/music/feel_good_island.ogg" };

struct Sound {
	const char *id = "";
	SoundBus bus = SoundBus::FEEDBACK;
	int n = 0; // numbered recordings; 0: one without a number
	const char *src = nullptr; // their name, when it isn't the id
	std::span<const char *const> files = {}; // instead of both
	double cd = 0.05; // at least between two plays
	double src_cd = 0; // the same for two of one source
	int voices = 1; // copies at once; one more takes over the oldest
	int prio = 1; // 0 is limited sooner; 2 never, and may take a voice from others
	double rand = 0; // pitch jitter
	double pitch = 1;
	double db = 0;
	std::span<const double> streak = {}; // pitches of a quick run
	double near = 10; // at full level up to here
	std::optional<double> maxd = {}; // its reach; shots and loops differ in what is usual
	std::optional<double> far_db = {}; // beyond `near` it sounds at this level from nowhere in particular, however far it is
	double far_cd = 0;
	bool alert = false; // alerts keep a gap between them
	int tier = 0; // jingles with a tier never overlap: the higher goes first
	double duck = 0; // of the music while it sounds
	bool loop = false; // runs on until it is stopped: for Sfx::loop_at or, without a reach, for Sfx::loop

	size_t index() const; // in the table
	std::vector<String> paths() const; // of its recordings
};

std::span<const Sound> sound_table();
const Sound *find_sound(const String &id); // also by a former id; null when there is none

} // namespace godot
