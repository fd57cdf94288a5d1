#pragma once

#include "game/sound/sound_desk.h"

namespace godot {

class Music;

// Decides whether a sound may be heard now, on which player, and at which pitch and volume.
class OneShots {
public:
	struct Request {
		double pitch_jitter = -1, min_gap = -1; // -1: the sound's own
		double vol_db = 0;
		uint64_t src = 0;
		bool far = false; // the far variant
		Vector3 pos = nowhere();
		double dist_db = 0; // stands in for the distance when no positional player is free
	};

	OneShots(SoundDesk &p_desk, Music &p_music) : desk(p_desk), music(p_music) {}

	void play(const String &id, const Request &request);
	void play_at(const String &id, const Vector3 &pos, uint64_t src);
	void play_waiting_jingle(); // when its time has come

private:
	struct History { // of one sound, on the desk's clock
		double played = SoundDesk::kLongAgo, played_far = SoundDesk::kLongAgo;
		struct Source {
			uint64_t id;
			double played;
		};
		std::vector<Source> sources; // that may still be cooling down
		int streak = 0; // quick replays in a row
		double streak_at = SoundDesk::kLongAgo;

		double &last_play(const Request &request) { return request.far ? played_far : played; }
	};
	struct Jingle {
		int tier = 0;
		double start = SoundDesk::kLongAgo, end = SoundDesk::kLongAgo;
		AudioStreamPlayer *player = nullptr; // null for a positional one
	};

	void play_core(const Sound &sound, const Request &request);
	const char *refusal(const Sound &sound, const Request &request); // null when there is none
	bool is_cooling_down(const Sound &sound, const Request &request);
	bool is_capped(const Sound &sound, const Request &request);
	bool makes_way(const Sound &sound); // whether the jingle that is playing does; if not, the new one waits or is dropped
	void stamp(const Sound &sound, const Request &request);
	void sound_off(const Sound &sound, const Request &request);

	SoundDesk &desk;
	Music &music;
	std::vector<History> histories{ sound_table().size() };
	std::vector<double> recent; // plays on the busy buses in the last second
	double last_alert = SoundDesk::kLongAgo;
	Jingle jingle; // the last that started
	const Sound *queued = nullptr;
	int thunder_n = 0; // thunderclaps so far: every third is near
};

} // namespace godot
