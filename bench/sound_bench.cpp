// The mixer runs beside the game all the time.

#include "ratio.h"

#include "game/sound/sound_table.h"
#include "sound/mixer.h"
#include "sound/sound.h"

#include <godot_cpp/classes/audio_listener3d.hpp>
#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/audio_stream_ogg_vorbis.hpp>
#include <godot_cpp/classes/audio_stream_player.hpp>
#include <godot_cpp/classes/audio_stream_player3d.hpp>
#include <godot_cpp/classes/resource_loader.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

namespace godot {

namespace {

template <class Player>
Player *start_player(SceneTree *tree, const String &path, const char *bus) {
	const Ref<AudioStream> stream = ResourceLoader::get_singleton()->load(path)->duplicate();
	if (const Ref<AudioStreamOggVorbis> long_one = stream; long_one.is_valid())
		long_one->set_loop(true);
	if (const Ref<AudioStreamWAV> short_one = stream; short_one.is_valid()) {
		short_one->set_loop_mode(AudioStreamWAV::LOOP_FORWARD);
		short_one->set_loop_end(INT32_MAX);
	}
	Player *player = memnew(Player);
	tree->get_root()->add_child(player);
	player->set_stream(stream);
	player->set_bus(bus);
	player->play();
	return player;
}

// The costliest sixteen that the game can have: the music, three beds, ten with a place and two without. Both filters are on.
void start_voices(SceneTree *tree) {
	load_bus_layout();
	AudioServer *server = AudioServer::get_singleton();
	for (const char *bus : { "Music", "Animals" })
		server->set_bus_effect_enabled(server->get_bus_index(bus), 0, true);
	AudioListener3D *listener = memnew(AudioListener3D);
	tree->get_root()->add_child(listener);
	listener->make_current();

	start_player<AudioStreamPlayer>(tree, music_tracks[0], "Music");
	for (const char *bed : { "amb_summer_day", "rain", "storm_layer" })
		start_player<AudioStreamPlayer>(tree, vformat("res://assets/sfx/amb/%s.ogg", bed), "Ambience");
	for (int i = 0; i < 10; i++) {
		auto *player = start_player<AudioStreamPlayer3D>(tree, "res://assets/sfx/cow_moo_1.wav", i % 2 ? "Animals" : "Feedback");
		player->set_position(Vector3(12.0f + float(i), 0, 3));
		player->set_pitch_scale(0.95f + 0.01f * float(i));
	}
	for (const char *bus : { "UI", "Jingles" })
		start_player<AudioStreamPlayer>(tree, "res://assets/sfx/jingle_big.wav", bus);
}

// The ratio is computing time to playing time.
void mix_sixteen_voices(benchmark::State &state, bool is_heard, double at_most) {
	SceneTree *tree = memnew(SceneTree);
	tree->_start();
	start_voices(tree);
	std::vector<Vector2> tape;
	tape.reserve(kMixRate + kBlock);
	record_mix(is_heard ? &tape : nullptr);
	std::vector<double> ratios;
	for (auto _ : state) {
		tape.clear();
		const auto start = std::chrono::steady_clock::now();
		for (int frame = 0; frame < 60; frame++)
			sound_frame_done(1.0 / 60);
		ratios.push_back(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
	}
	if (mixer().voices.size() != 16)
		state.SkipWithError("voices have ended");
	report_ratio(state, ratios, at_most);
	memdelete(tree);
	reset_sound();
}

} // namespace

BENCHMARK_CAPTURE(mix_sixteen_voices, heard, true, 0.02)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(mix_sixteen_voices, unheard, false, 0.001)->Unit(benchmark::kMillisecond);

} // namespace godot
