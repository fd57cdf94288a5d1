#include "game/sound/loops.h"

#include "game/profile/save.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

namespace {

constexpr double kInaudible = SoundDesk::kInaudible;
constexpr int kMostBeds = 3;
constexpr double kBedInPause = 0.3, kBedFade_per_s = 0.6;
constexpr float kBed_db = -3;
constexpr double kThickSnow = 0.3;
constexpr double kLoopHold_s = 0.25;
constexpr double kUsualReach = 12;

// Two sounds that cross-fade by this curve keep their loudness.
float equal_power_db(double level) {
	return decibels(std::sin(level * Math_PI / 2));
}

double faded(double level, bool wanted, double dt, double in_s, double out_s) {
	return Math::move_toward(level, wanted ? 1.0 : 0.0, dt / (wanted ? in_s : out_s));
}

template <class Player>
void play_from_anywhere(Player *player) {
	player->play(random_between(0, 0.9f) * float(player->get_stream()->get_length()));
}

} // namespace

void Loops::start() {
	for (const char *name : ambience_beds) {
		const Ref<AudioStream> stream = SoundDesk::load_looping(vformat("res://assets/sfx/amb/%s.ogg", name));
		if (stream.is_null())
			continue;
		beds.push_back({ name, desk.make_player(SoundBus::AMBIENCE, SoundDesk::kSilent_db) });
		beds.back().player->set_stream(stream);
	}
	for (const Bed &bed : beds)
		if (String(bed.name) == "snow")
			snow = &bed;
	for (const Sound &sound : sound_table()) {
		if (!sound.loop || sound.maxd || desk.streams_of(sound).empty())
			continue;
		loops.push_back({ { &sound }, desk.make_player(sound.bus, SoundDesk::kSilent_db) });
		loops.back().player->set_stream(desk.streams_of(sound).front());
	}
}

void Loops::ambient_tick(double dt, bool paused) {
	beds_tick(dt, paused);
	desk.muffle(SoundBus::ANIMALS, snow && snow->level > kThickSnow);
	for (Loop &loop : loops)
		loop_tick(loop, dt, Save::instance->sound_on && !paused);
}

void Loops::slots_tick(double dt, bool paused) {
	for (size_t i = 0; i < slots.size(); i++)
		if (AudioStreamPlayer3D *player = slots[i].sound ? desk.slot_player(i) : nullptr)
			slot_tick(slots[i], player, dt, paused);
}

// --- Beds

void Loops::ambient(const String &id, double level) {
	for (Bed &bed : beds)
		if (id == bed.name)
			bed.target = CLAMP(level, 0.0, 1.0);
}

void Loops::beds_tick(double dt, bool paused) {
	const double share = !Save::instance->sound_on ? 0 : paused ? kBedInPause : 1;
	std::array<int, std::size(ambience_beds)> stronger = {}; // how many others are stronger; the earlier of two equals counts as stronger
	for (size_t i = 0; i < beds.size(); i++)
		for (size_t other = 0; other < i; other++)
			stronger[beds[other].strength() >= beds[i].strength() ? i : other]++;

	for (size_t i = 0; i < beds.size(); i++) {
		Bed &bed = beds[i];
		if (bed.strength() == 0)
			continue;
		bed.level = Math::move_toward(bed.level, stronger[i] < kMostBeds ? bed.target * share : 0.0, kBedFade_per_s * dt);
		bed.player->set_volume_db(equal_power_db(bed.level) + kBed_db);
		if (bed.level <= kInaudible)
			bed.player->stop();
		else if (!bed.player->is_playing())
			play_from_anywhere(bed.player);
	}
}

Array Loops::beds_playing() const {
	Array names;
	for (const Bed &bed : beds)
		if (bed.player->is_playing())
			names.append(bed.name);
	return names;
}

// --- Loops without a position

void Loops::loop(const String &id, bool on, float pitch) {
	for (Loop &loop : loops) {
		if (id != loop.sound->id)
			continue;
		loop.until = on ? desk.clock + kLoopHold_s : 0;
		loop.pitch = pitch;
	}
}

void Loops::loop_tick(Loop &loop, double dt, bool may_sound) {
	AudioStreamPlayer *player = loop.player;
	loop.level = faded(loop.level, may_sound && loop.until > desk.clock, dt, 0.15, 0.2);
	if (loop.level <= kInaudible)
		return player->stop();
	player->set_volume_db(decibels(loop.level) + float(loop.sound->db));
	player->set_pitch_scale(Math::lerp(player->get_pitch_scale(), loop.pitch, float(MIN(8 * dt, 1.0))));
	if (player->is_playing())
		return;
	player->set_pitch_scale(loop.pitch);
	player->play(0);
	desk.count_play(loop.sound->id, "(loop)");
}

// --- Slots

void Loops::loop_at(const String &slot_name, const String &id, const Vector3 &pos, bool on, float pitch, double hold) {
	const size_t index = size_t(std::find_if(std::begin(loop_slots), std::end(loop_slots), [&](const char *name) { return slot_name == name; }) - loop_slots);
	const Sound *sound = find_sound(id);
	AudioStreamPlayer3D *player = index < slots.size() ? desk.slot_player(index) : nullptr;
	if (!player || !sound || desk.streams_of(*sound).empty())
		return;
	Slot &slot = slots[index];
	if (slot.sound != sound) {
		if (!on)
			return;
		if (slot.level > kInaudible) { // the old sound fades first
			slot.until = 0;
			return;
		}
		slot.sound = sound;
		player->stop();
		player->set_stream(desk.streams_of(*sound).front());
		player->set_max_db(float(CLAMP(sound->db, -24.0, 3.0)));
		SoundDesk::aim(player, *sound, kUsualReach);
	}
	slot.until = on ? desk.clock + hold : 0;
	slot.pitch = pitch;
	slot.pos = pos;
}

void Loops::slot_tick(Slot &slot, AudioStreamPlayer3D *player, double dt, bool paused) {
	const bool wanted = slot.until > desk.clock && Save::instance->sound_on && !paused;
	slot.level = faded(slot.level, wanted, dt, 0.6, 0.5);
	// A paused player reports that it isn't playing, but mustn't be started.
	const bool must_start = slot.level > kInaudible && !paused && !player->is_playing();
	if (must_start && desk.voices_busy() >= SoundDesk::kMostVoices)
		slot.level = 0;
	if (slot.level <= kInaudible)
		return player->stop();
	player->set_volume_db(equal_power_db(slot.level) + float(slot.sound->db));
	player->set_global_position(slot.pos);
	player->set_pitch_scale(must_start ? slot.pitch : Math::lerp(player->get_pitch_scale(), slot.pitch, float(MIN(4 * dt, 1.0))));
	if (!must_start)
		return;
	play_from_anywhere(player);
	desk.count_play(slot.sound->id, "(loop3d)");
}

Array Loops::slots_sounding() const {
	Array ids;
	for (size_t i = 0; i < slots.size(); i++)
		if (slots[i].level > kInaudible && desk.slot_player(i))
			ids.append(slots[i].sound->id);
	return ids;
}

} // namespace godot
