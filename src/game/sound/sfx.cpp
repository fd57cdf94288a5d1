#include "game/sound/sfx.h"

#include "game/profile/save.h"
#include "game/sound/farm_sounds.h"
#include "game/sound/loops.h"
#include "game/sound/music.h"
#include "game/sound/one_shots.h"

#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

constexpr uint64_t kBuzzGap_ms = 120;

int64_t sum_of(const Dictionary &counts) {
	const Array values = counts.values();
	int64_t sum = 0;
	for (int64_t i = 0; i < values.size(); i++)
		sum += int64_t(values[i]);
	return sum;
}

} // namespace

struct Sfx::Parts {
	SoundDesk desk;
	Music music{ desk };
	Loops loops{ desk };
	OneShots shots{ desk, music };
	uint64_t last_buzz_ms = 0;
	double stats_clock = 0;
};

void Sfx::_bind_methods() {
	ClassDB::bind_method(D_METHOD("volume", "group"), &Sfx::volume);
	ClassDB::bind_method(D_METHOD("set_volume", "group", "v"), &Sfx::set_volume);
	ClassDB::bind_method(D_METHOD("apply_volumes"), &Sfx::apply_volumes);
	ClassDB::bind_method(D_METHOD("play", "n", "pitch_jitter", "min_gap", "vol_db"), &Sfx::play, DEFVAL(-1.0), DEFVAL(-1.0), DEFVAL(0.0));
	ClassDB::bind_method(D_METHOD("play_at", "n", "pos", "src"), &Sfx::play_at, DEFVAL(0));
	ClassDB::bind_method(D_METHOD("loop_at", "slot", "id", "pos", "on", "pitch", "hold"), &Sfx::loop_at, DEFVAL(true), DEFVAL(1.0), DEFVAL(0.7));
	ClassDB::bind_method(D_METHOD("duck", "depth", "hold"), &Sfx::duck);
	ClassDB::bind_method(D_METHOD("loop", "n", "on", "pitch"), &Sfx::loop, DEFVAL(1.0));
	ClassDB::bind_method(D_METHOD("ambient", "n", "v"), &Sfx::ambient);
	ClassDB::bind_method(D_METHOD("set_music", "on"), &Sfx::set_music);
	ClassDB::bind_method(D_METHOD("buzz", "ms"), &Sfx::buzz, DEFVAL(30));
}

Sfx::Sfx() : _parts(std::make_unique<Parts>()) {
	if (!instance)
		instance = this;
}

Sfx::~Sfx() {
	if (instance == this)
		instance = nullptr;
}

void Sfx::_ready() {
	set_process_mode(PROCESS_MODE_ALWAYS);
	_parts->desk.start(this, &_stats_on);
	_parts->music.start();
	_parts->loops.start();
	FarmSounds *farm_sounds = memnew(FarmSounds);
	farm_sounds->set_process_mode(PROCESS_MODE_PAUSABLE);
	add_child(farm_sounds);
	apply_volumes();
	set_music(Save::instance->music_on);
}

void Sfx::_process(double delta) {
	const double dt = delta / MAX(Engine::get_singleton()->get_time_scale(), 0.001);
	const bool paused = get_tree()->is_paused();
	_parts->desk.clock += dt;
	if (_parts->desk.sync_listener())
		_parts->loops.empty_slots();
	_parts->loops.ambient_tick(dt, paused);
	_parts->loops.slots_tick(dt, paused);
	_parts->music.music_tick(dt);
	_parts->music.duck_tick(dt);
	_parts->shots.play_waiting_jingle();
	_parts->desk.muffle(SoundBus::MUSIC, paused);
	if (_stats_on)
		_print_stats(dt);
}

void Sfx::_print_stats(double dt) {
	SoundDesk &desk = _parts->desk;
	_parts->stats_clock += dt;
	if (_parts->stats_clock < 1)
		return;
	_parts->stats_clock = 0;
	if (desk.play_counts.is_empty() && desk.drop_counts.is_empty())
		return;
	UtilityFunctions::print(vformat("KESTOVA sfx t=%d plays=%d dropped=%d voices=%d beds=%s loops=%s %s %s", int64_t(desk.clock), sum_of(desk.play_counts),
			sum_of(desk.drop_counts), voices_busy(), _parts->loops.beds_playing(), _parts->loops.slots_sounding(), desk.play_counts, desk.drop_counts));
	desk.play_counts.clear();
	desk.drop_counts.clear();
}

// --- Sounds

void Sfx::play(const String &id, float pitch_jitter, float min_gap, float vol_db) {
	if (_parts->desk.is_open())
		_parts->shots.play(id, { pitch_jitter, min_gap, vol_db });
}

void Sfx::play_at(const String &id, const Vector3 &pos, uint64_t src) {
	if (_parts->desk.is_open())
		_parts->shots.play_at(id, pos, src);
}

void Sfx::loop(const String &id, bool on, float pitch) {
	_parts->loops.loop(id, on, pitch);
}

void Sfx::loop_at(const String &slot, const String &id, const Vector3 &pos, bool on, float pitch, float hold) {
	_parts->loops.loop_at(slot, id, pos, on, pitch, hold);
}

void Sfx::ambient(const String &id, float level) {
	_parts->loops.ambient(id, level);
}

void Sfx::duck(float depth, float hold) {
	_parts->music.duck(depth, hold);
}

void Sfx::buzz(int ms) {
	const uint64_t now = Time::get_singleton()->get_ticks_msec();
	if (!Save::instance->vibrate_on || now - _parts->last_buzz_ms < kBuzzGap_ms)
		return;
	_parts->last_buzz_ms = now;
	Input::get_singleton()->vibrate_handheld(ms);
}

int Sfx::voices_busy() const {
	return _parts->desk.voices_busy();
}

// --- The settings

double Sfx::volume(const String &group) const {
	return SoundDesk::stored_volume(group);
}

void Sfx::set_volume(const String &group, double v) {
	SoundDesk::stored_volume(group) = CLAMP(v, 0.0, 1.0);
	apply_volumes();
}

void Sfx::apply_volumes() {
	if (_parts->desk.is_open())
		_parts->desk.apply_volumes();
}

void Sfx::mute_all() {
	AudioServer::get_singleton()->set_bus_mute(0, true);
}

void Sfx::set_music(bool on) {
	Save::instance->music_on = on;
	if (_parts->desk.is_open())
		_parts->music.set_on(on);
}

// --- The listener

void Sfx::set_listener(const Node *host, const Vector3 &pos) {
	_parts->desk.host = host;
	_parts->desk.listener_pos = pos;
}

Node *Sfx::listener_host() const {
	return _parts->desk.host.get();
}

Vector3 Sfx::listener_pos() const {
	return _parts->desk.listener_pos;
}

} // namespace godot
