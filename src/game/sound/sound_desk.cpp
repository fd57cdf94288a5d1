#include "game/sound/sound_desk.h"

#include "game/profile/save.h"
#include "game/world/world.h"

#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/audio_stream_ogg_vorbis.hpp>
#include <godot_cpp/classes/audio_stream_wav.hpp>
#include <godot_cpp/classes/resource_loader.hpp>

namespace godot {

namespace {

constexpr double kNeutralVolume = 0.8;
constexpr int kPositionalVoices = 5;
constexpr float kEarHeight = 5;

Ref<Resource> load_if_there(const String &path) {
	ResourceLoader *loader = ResourceLoader::get_singleton();
	return loader->exists(path) ? loader->load(path) : Ref<Resource>();
}

// From now on it loops, wherever it is played.
void let_run_on(const Ref<AudioStreamWAV> &stream) {
	stream->set_loop_mode(AudioStreamWAV::LOOP_FORWARD);
	stream->set_loop_begin(0);
	stream->set_loop_end(int32_t(std::lround(stream->get_mix_rate() * stream->get_length())) - 1); // the last frame, not one past it
}

AudioStreamPlayer3D *make_player_3d(Node *under, SoundBus bus) {
	AudioStreamPlayer3D *player = memnew(AudioStreamPlayer3D);
	player->set_bus(level_of(bus).name);
	player->set_attenuation_model(AudioStreamPlayer3D::ATTENUATION_INVERSE_SQUARE_DISTANCE);
	player->set_unit_size(5);
	player->set_max_distance(20);
	player->set_max_db(0);
	player->set_panning_strength(0.5f);
	player->set_area_mask(0);
	player->set_doppler_tracking(AudioStreamPlayer3D::DOPPLER_TRACKING_DISABLED);
	player->set_attenuation_filter_cutoff_hz(4000);
	player->set_attenuation_filter_db(-10);
	under->add_child(player);
	return player;
}

// The oldest of the playing voices that fit, or `oldest` if that is older; the first of equals.
template <class Voice, class Fits>
Voice *oldest_playing(std::vector<Voice> &voices, Fits fits, Voice *oldest = nullptr) {
	for (Voice &voice : voices)
		if (voice.is_playing() && fits(voice) && (!oldest || voice.since < oldest->since))
			oldest = &voice;
	return oldest;
}

// The sound's oldest copy when it has as many as it may, else an idle voice, else null.
template <class Voice>
Voice *voice_for(std::vector<Voice> &voices, const Sound &sound) {
	int copies = 0;
	Voice *oldest_copy = oldest_playing(voices, [&](const Voice &voice) { return voice.sound == &sound && ++copies; });
	if (copies >= sound.voices)
		return oldest_copy;
	for (Voice &voice : voices)
		if (!voice.is_playing())
			return &voice;
	return nullptr;
}

void count(Dictionary &counts, const String &key) {
	counts[key] = int64_t(counts.get(key, 0)) + 1;
}

} // namespace

void SoundDesk::start(Node *p_node, const bool *p_stats_on) {
	node = p_node;
	stats_on = p_stats_on;
	add_buses();
	load_streams();
	for (size_t bus = 0; bus < pools.size(); bus++)
		for (int i = 0; i < bus_levels[bus].pool_size; i++)
			pools[bus].push_back({ make_player(SoundBus(bus), 0) });
}

// --- Recordings

void SoundDesk::load_streams() {
	for (const Sound &sound : sound_table())
		for (const String &path : sound.paths())
			if (const Ref<AudioStream> stream = load_if_there(path); stream.is_valid()) {
				streams[sound.index()].push_back(stream);
				if (sound.loop)
					let_run_on(stream);
			}
}

Ref<AudioStream> SoundDesk::load_looping(const String &path) {
	const Ref<AudioStreamOggVorbis> stream = load_if_there(path);
	if (stream.is_valid())
		stream->set_loop(true);
	return stream;
}

// --- Buses

void SoundDesk::add_buses() {
	AudioServer *server = AudioServer::get_singleton();
	for (size_t bus = 0; bus < bus_index.size(); bus++) {
		int &index = bus_index[bus];
		index = server->get_bus_index(bus_levels[bus].name);
		if (index >= 0)
			continue;
		index = server->get_bus_count();
		server->add_bus();
		server->set_bus_name(index, bus_levels[bus].name);
		server->set_bus_send(index, "Master");
	}
}

double &SoundDesk::stored_volume(const String &group) {
	Save *save = Save::instance;
	return group == "music" ? save->vol_music : group == "ambience" ? save->vol_ambience : group == "voice" ? save->vol_voice : save->vol_effects;
}

void SoundDesk::apply_volumes() const {
	for (size_t i = 0; i < bus_index.size(); i++) {
		const SoundBus bus = SoundBus(i);
		const bool switched_off = bus != SoundBus::MUSIC && !Save::instance->sound_on; // the music has its own switch
		apply_level(bus);
		AudioServer::get_singleton()->set_bus_mute(bus_index[i], switched_off || stored_volume(level_of(bus).group) <= kInaudible);
	}
}

void SoundDesk::apply_level(SoundBus bus) const {
	const bool is_music = bus == SoundBus::MUSIC; // set in every frame of a duck
	const double volume = is_music ? Save::instance->vol_music : stored_volume(level_of(bus).group);
	const float setting_db = volume > kInaudible ? decibels(volume / kNeutralVolume) : kSilent_db;
	AudioServer::get_singleton()->set_bus_volume_db(bus_index[size_t(bus)], level_of(bus).db + setting_db + float(is_music ? duck_level : 0));
}

void SoundDesk::muffle(SoundBus bus, bool on) const {
	AudioServer *server = AudioServer::get_singleton();
	const int index = bus_index[size_t(bus)];
	if (server->get_bus_effect_count(index) > 0 && server->is_bus_effect_enabled(index, 0) != on)
		server->set_bus_effect_enabled(index, 0, on);
}

// --- Players

template <class Player>
bool SoundDesk::Voice<Player>::is_playing() const {
	const Player *alive = player.get();
	return alive && alive->is_playing();
}

template <class Player>
Player *SoundDesk::give(Voice<Player> *voice, const Sound &sound) const {
	if (!voice)
		return nullptr;
	voice->sound = &sound;
	voice->since = clock;
	return voice->player.get();
}

AudioStreamPlayer *SoundDesk::make_player(SoundBus bus, float db) {
	AudioStreamPlayer *player = memnew(AudioStreamPlayer);
	player->set_bus(level_of(bus).name);
	player->set_volume_db(db);
	node->add_child(player);
	players.push_back(player);
	return player;
}

int SoundDesk::voices_busy() const {
	int busy = 0;
	for (const AudioStreamPlayer *player : players)
		busy += player->is_playing();
	for (const auto &voice : voices3d)
		busy += voice.is_playing();
	for (const auto &player : slot_players)
		busy += player && player->is_playing();
	return busy;
}

// Takes none from buttons, jingles, music, beds and loops.
bool SoundDesk::steal_voice() {
	const auto any = [](const auto &) { return true; };
	if (auto *placed = oldest_playing(voices3d, any)) {
		placed->player->stop();
		return true;
	}
	Voice<AudioStreamPlayer> *oldest = nullptr;
	for (const SoundBus bus : { SoundBus::ANIMALS, SoundBus::AMBIENCE, SoundBus::FEEDBACK })
		oldest = oldest_playing(pools[size_t(bus)], any, oldest);
	if (oldest)
		oldest->player->stop();
	return oldest;
}

AudioStreamPlayer *SoundDesk::take_voice(const Sound &sound, const AudioStreamPlayer *spared) {
	Voices<AudioStreamPlayer> &pool = pools[size_t(sound.bus)];
	auto *voice = voice_for(pool, sound);
	if (!voice)
		voice = oldest_playing(pool, [&](const auto &other) { return other.player.get() != spared; });
	return give(voice ? voice : &pool.front(), sound);
}

AudioStreamPlayer3D *SoundDesk::take_voice_3d(const Sound &sound) {
	if (!listener || !listener->is_inside_tree())
		return nullptr;
	for (const auto &voice : voices3d)
		if (!voice.player)
			return nullptr;
	return give(voice_for(voices3d, sound), sound);
}

void SoundDesk::aim(AudioStreamPlayer3D *player, const Sound &sound, double usual_reach) {
	player->set_bus(level_of(sound.bus).name);
	player->set_max_distance(float(std::hypot(sound.maxd.value_or(usual_reach) + 2, kEarHeight)));
}

// --- The positional players

bool SoundDesk::sync_listener() {
	Node *farm = host.get();
	if (!farm || !farm->is_inside_tree())
		return false;
	const bool is_new = !(listener_root == host) || !listener;
	if (is_new)
		build_positional_set(farm);
	const World *world = Object::cast_to<World>(farm);
	const Vector3 point = world ? world->cam_at : listener_pos;
	if (point.is_finite())
		listener->set_global_transform(Transform3D(Basis(), point + Vector3(0, kEarHeight, 0)));
	return is_new;
}

void SoundDesk::build_positional_set(Node *under) {
	listener_root = under;
	listener = memnew(AudioListener3D);
	under->add_child(listener.get());
	listener->make_current();
	voices3d.clear();
	for (int i = 0; i < kPositionalVoices; i++)
		voices3d.push_back({ make_player_3d(under, SoundBus::FEEDBACK) });
	for (auto &player : slot_players)
		player = make_player_3d(under, SoundBus::AMBIENCE);
}

AudioStreamPlayer3D *SoundDesk::slot_player(size_t slot) const {
	AudioStreamPlayer3D *player = slot_players[slot].get();
	return player && player->is_inside_tree() ? player : nullptr;
}

// --- The developer's figures

void SoundDesk::count_play(const char *id, const char *kind) {
	if (*stats_on)
		count(play_counts, String(id) + kind);
}

void SoundDesk::note_drop(const String &id, const char *reason) {
	if (Save::instance->sound_on)
		count(drop_counts, vformat("%s:%s", id, reason));
}

} // namespace godot
