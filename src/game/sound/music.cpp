#include "game/sound/music.h"

#include "game/profile/save.h"

namespace godot {

namespace {

constexpr float kFirst_db = -40, kFull_db = -17, kGone_db = -60;
constexpr float kFade_s = 2.5f;
constexpr double kTrack_s = 140;

} // namespace

void Music::start() {
	for (Deck &deck : decks)
		deck.player = desk.make_player(SoundBus::MUSIC, SoundDesk::kSilent_db);
}

void Music::set_on(bool on) {
	if (on) {
		if (!decks[0].player->is_playing() && !decks[1].player->is_playing())
			start_music(decks[0]);
		return;
	}
	for (Deck &deck : decks) {
		deck.player->stop();
		deck.player->set_volume_db(SoundDesk::kSilent_db);
		deck = { deck.player };
	}
}

void Music::start_music(Deck &deck) {
	music_clock = 0;
	const Ref<AudioStream> stream = SoundDesk::load_looping(music_tracks[track]);
	if (stream.is_null())
		return;
	deck = { deck.player, kFull_db, (kFull_db - kFirst_db) / kFade_s };
	deck.player->set_stream(stream);
	deck.player->set_volume_db(kFirst_db);
	deck.player->play();
}

void Music::music_tick(double dt) {
	for (const Deck &deck : decks) {
		if (!deck.player->is_playing())
			continue;
		const float db = Math::move_toward(deck.player->get_volume_db(), deck.target_db, deck.db_a_second * float(dt));
		deck.player->set_volume_db(db);
		if (deck.target_db <= kGone_db && db <= kGone_db)
			deck.player->stop();
	}
	if (std::size(music_tracks) < 2 || !Save::instance->music_on)
		return;
	music_clock += dt;
	if (music_clock >= kTrack_s)
		change_track();
}

void Music::change_track() {
	const int heard = !decks[0].player->is_playing() || decks[0].target_db <= kGone_db ? 1 : 0;
	decks[heard] = { decks[heard].player, kGone_db, (kFull_db - kGone_db) / kFade_s };
	track = (track + 1) % std::size(music_tracks);
	start_music(decks[1 - heard]);
}

void Music::duck(double depth, double hold) {
	duck_depth = duck_until > desk.clock ? MIN(duck_depth, depth) : depth;
	duck_until = MAX(duck_until, desk.clock + hold);
}

// Down at once, and back gently: quicker through the depths where nothing is heard anyway.
void Music::duck_tick(double dt) {
	const double target = desk.clock < duck_until ? duck_depth : 0;
	double &level = desk.duck_level;
	if (level == target)
		return;
	const double db_a_second = level > target ? MAX((level - target) / 0.12, 1.0) : level < -12 ? 20 : 5;
	level = Math::move_toward(level, target, db_a_second * dt);
	desk.apply_level(SoundBus::MUSIC);
}

} // namespace godot
