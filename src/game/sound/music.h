#pragma once

#include "game/sound/sound_desk.h"

namespace godot {

// The background music, and how it makes way for jingles and voices.
class Music {
public:
	explicit Music(SoundDesk &p_desk) : desk(p_desk) {}

	void start();
	void set_on(bool on);
	void duck(double depth, double hold);
	void music_tick(double dt);
	void duck_tick(double dt);

private:
	struct Deck {
		AudioStreamPlayer *player = nullptr;
		float target_db = SoundDesk::kSilent_db, db_a_second = 0;
	};
	void start_music(Deck &deck);
	void change_track();

	SoundDesk &desk;
	Deck decks[2]; // one fades out while the other brings the next track
	size_t track = 0;
	double music_clock = 0; // seconds of the track
	double duck_depth = 0, duck_until = 0;
};

} // namespace godot
