#include "support/hearing.h"

#include <godot_cpp/classes/audio_effect_capture.hpp>
#include <godot_cpp/classes/audio_effect_low_pass_filter.hpp>
#include <godot_cpp/classes/audio_listener3d.hpp>
#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/audio_stream_generator.hpp>
#include <godot_cpp/classes/audio_stream_generator_playback.hpp>
#include <godot_cpp/classes/audio_stream_microphone.hpp>
#include <godot_cpp/classes/audio_stream_ogg_vorbis.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/resource_loader.hpp>

#include <thread>

namespace godot {

namespace {

constexpr double kHalf_db = -6.02; // of a tone as it is made
constexpr const char *kMusic = "res://assets/music/feel_good_island.ogg";

struct Mixing : KestovaTest {
	AudioServer *server = AudioServer::get_singleton();

	template <class Player = AudioStreamPlayer>
	Player *playing(const Ref<AudioStream> &stream, const char *bus = "Master") {
		Player *player = add(memnew(Player));
		player->set_stream(stream);
		player->set_bus(bus);
		player->play();
		return player;
	}
	int add_bus(const char *name) {
		server->add_bus();
		server->set_bus_name(server->get_bus_count() - 1, name);
		return server->get_bus_index(name);
	}
	Tape listen(double seconds) {
		return Tape([&] { step(seconds); });
	}
	Tape settled(double seconds = 0.2) {
		listen(0.05);
		return listen(seconds);
	}
};

} // namespace

TEST_F(Mixing, AStreamEndsOnTimeWhetherOrNotItIsHeard) {
	for (const bool heard : { false, true })
		for (const float pitch : { 1.0f, 2.0f, 0.5f }) {
			Engine::get_singleton()->set_time_scale(heard ? 1 : 4); // doesn't affect sound
			AudioStreamPlayer *player = playing(make_tone(440, 0.2));
			player->set_pitch_scale(pitch);
			int frames = 0;
			for (; player->is_playing() && frames < 100; frames++)
				heard ? void(listen(0)) : frame();
			EXPECT_NEAR(frames, 12.5 / pitch, 1.1) << pitch;
			player->play();
			player->call("stop");
			EXPECT_FALSE(player->is_playing());
		}
}

TEST_F(Mixing, AToneComesOutCleanAtItsPitchAndTheLevelsOnItsWay) {
	const int bus = add_bus("Yard");
	AudioStreamPlayer *player = playing(make_tone(2000, 5), "Yard");
	player->set_pitch_scale(1.5f);
	player->set_volume_db(-3);
	server->set_bus_volume_db(bus, -5);
	server->set_bus_volume_db(0, -2);
	const Tape tape = settled();
	EXPECT_NEAR(tape.db_at(3000), kHalf_db - 10, 0.1);
	EXPECT_NEAR(tape.db(Tape::RIGHT), kHalf_db - 10, 0.1);
	EXPECT_LT(tape.db_at(kMixRate - (22050 - 2000) * 1.5), kHalf_db - 10 - 50) << "its mirror image, of a crude change of rate";

	server->set_bus_mute(bus, true);
	EXPECT_TRUE(settled().is_silent());
	server->set_bus_mute(bus, false);
	player->set_volume_db(-80);
	EXPECT_TRUE(settled().is_silent() && player->is_playing());
}

TEST_F(Mixing, NoChangeClicks) {
	load_bus_layout();
	const int music = server->get_bus_index("Music");
	AudioStreamPlayer *player = playing(make_tone(101, 9), "Music");
	const std::function<void()> changes[] = {
		[&] { server->set_bus_volume_db(music, -30); },
		[&] { server->set_bus_volume_db(music, 0); },
		[&] { server->set_bus_effect_enabled(music, 0, true); },
		[&] { server->set_bus_effect_enabled(music, 0, false); },
		[&] { server->set_bus_mute(0, true); },
		[&] { server->set_bus_mute(0, false); },
		[&] { tree->set_pause(true); },
		[&] { tree->set_pause(false); },
		[&] { player->play(1.0124f); },
		[&] { player->set_volume_db(-20); },
		[&] { memdelete(player); },
	};
	const Tape tape([&] {
		for (const auto &change : changes) {
			step(0.15);
			change();
		}
		step(0.1);
	});
	EXPECT_GT(tape.peak(), 0.49);
	EXPECT_LT(tape.largest_step(), 0.02); // the tone's own is 0.007
}

TEST_F(Mixing, APausedPlayerGoesOnWhereItStood) {
	const AudioStreamPlayer *player = playing(make_tone(440, 0.5));
	step(0.2);
	tree->set_pause(true);
	EXPECT_TRUE(settled(1).is_silent());
	tree->set_pause(false);
	EXPECT_NEAR(settled().db(), kHalf_db, 0.1);
	step(0.1);
	EXPECT_FALSE(player->is_playing());
}

TEST_F(Mixing, ALoopingCopyHasNoSeamAndLeavesItsOriginalAlone) {
	const Ref<AudioStreamWAV> once = make_tone(100, 0.1), looping = once->duplicate();
	looping->set_loop_mode(AudioStreamWAV::LOOP_FORWARD);
	looping->set_loop_end(2204);
	const AudioStreamPlayer *short_one = playing(once);
	playing(looping);
	step(1);
	const Tape tape = settled(0.5);
	EXPECT_FALSE(short_one->is_playing());
	EXPECT_NEAR(tape.db_at(100), kHalf_db, 0.1);
	EXPECT_LT(tape.largest_step(), 0.007);
}

TEST_F(Mixing, APlaceIsHeardFromTheListener) {
	auto *player = playing<AudioStreamPlayer3D>(make_tone(200, 9));
	player->set_attenuation_model(AudioStreamPlayer3D::ATTENUATION_INVERSE_SQUARE_DISTANCE);
	player->set_unit_size(5);
	player->set_max_distance(20.6f);
	player->set_max_db(0);
	player->set_panning_strength(0.5f);
	EXPECT_TRUE(settled().is_silent()) << "without ears";

	const auto ears_at = [&](const Vector3 &place) {
		AudioListener3D *ears = add(memnew(AudioListener3D));
		ears->set_position(place);
		ears->make_current();
		return ears;
	};
	ears_at({ 10, 5, 0 });
	const Tape from_the_left = settled();
	EXPECT_NEAR((from_the_left.db(Tape::LEFT) + from_the_left.db(Tape::RIGHT)) / 2, kHalf_db - 21, 0.5);
	EXPECT_GT(from_the_left.db(Tape::LEFT), from_the_left.db(Tape::RIGHT) + 3);

	AudioListener3D *second = ears_at({ 0, 0, 0 });
	EXPECT_NEAR(settled().db(), kHalf_db, 0.1) << "no louder than its most";
	second->set_position({ 0, 0, 21 });
	EXPECT_TRUE(settled().is_silent());
	memdelete(second);
	EXPECT_NEAR(settled().db(), from_the_left.db(), 0.1);
}

TEST_F(Mixing, AnOggFileSeeksLoopsAndKeepsTimeUnheard) {
	const Ref<AudioStreamOggVorbis> music = ResourceLoader::get_singleton()->load(kMusic);
	ASSERT_TRUE(music.is_valid());
	AudioStreamPlayer *player = playing(music);
	const auto across_the_seam = [&](bool hears_all) {
		reset_sound();
		player->play(float(music->get_length() - 0.5));
		hears_all ? void(listen(1)) : step(1);
		return settled();
	};
	EXPECT_TRUE(across_the_seam(true).is_silent() && !player->is_playing());
	music->set_loop(true);
	const Tape decoded = across_the_seam(true), skipped = across_the_seam(false);
	EXPECT_GT(decoded.db(), -40);
	EXPECT_TRUE(decoded.frames == skipped.frames);
}

TEST_F(Mixing, BrokenFilesAreRefusedOrEndEarly) {
	const auto load_part = [](const String &path, int64_t bytes) {
		const String cut = "user://cut." + path.get_extension();
		FileAccess::open(cut, FileAccess::WRITE)->store_buffer(FileAccess::get_file_as_bytes(path).slice(0, bytes));
		return Ref<AudioStream>(ResourceLoader::get_singleton()->load(cut, "", ResourceLoader::CACHE_MODE_IGNORE));
	};
	expect_error("is no WAV file");
	expect_error("is no Ogg Vorbis file");
	for (const char *path : { "res://assets/sfx/truck_idle.wav", kMusic }) {
		for (const int bytes : { 0, 11, 30, 44 })
			EXPECT_TRUE(load_part(path, bytes).is_null()) << path << " " << bytes;
		const Ref<AudioStream> beginning = load_part(path, 40001);
		ASSERT_TRUE(beginning.is_valid());
		const AudioStreamPlayer *player = playing(beginning);
		EXPECT_FALSE(listen(beginning->get_length() + 0.1).is_silent() || player->is_playing());
	}
}

TEST_F(Mixing, AWordGoesFromTheMutedMicrophoneThroughAGenerator) {
	const int mic = add_bus("Mic");
	server->set_bus_mute(mic, true);
	const Ref<AudioEffectLowPassFilter> filter = memnew(AudioEffectLowPassFilter);
	filter->set_cutoff(7000);
	filter->set_db(AudioEffectFilter::FILTER_24DB);
	const Ref<AudioEffectCapture> capture = memnew(AudioEffectCapture);
	capture->set_buffer_length(0.5f);
	server->add_bus_effect(mic, filter);
	server->add_bus_effect(mic, capture);
	script_microphone(make_tone(500, 2));
	playing(memnew(AudioStreamMicrophone), "Mic");
	step(0.3); // nobody else listens
	EXPECT_NEAR(capture->get_frames_available(), 0.3 * kMixRate, kBlock);
	EXPECT_TRUE(listen(0.5).is_silent());
	EXPECT_EQ(capture->get_frames_available(), kMixRate / 2);
	capture->clear_buffer();

	const Ref<AudioStreamGenerator> generator = memnew(AudioStreamGenerator);
	generator->set_mix_rate(16000);
	generator->set_buffer_length(0.1f);
	AudioStreamPlayer *friends_voice = playing(generator);
	const Ref<AudioStreamGeneratorPlayback> playback = friends_voice->get_stream_playback();
	const auto talk = [&] {
		for (int frames = 0; frames < 30; frames++, frame()) {
			const PackedVector2Array heard = capture->get_buffer(3 * 640);
			PackedVector2Array packet;
			for (int i = 0; i < heard.size(); i += 3)
				packet.append(heard[i]);
			EXPECT_TRUE(playback->push_buffer(packet));
		}
	};
	talk();
	EXPECT_NEAR(Tape(talk).db_at(500), kHalf_db, 0.5);
	step(0.2);
	EXPECT_TRUE(settled().is_silent() && friends_voice->is_playing()) << "starved";
	EXPECT_EQ(playback->get_frames_available(), 1600);
}

TEST_F(Mixing, WithADeviceTheSoundGoesByItsClock) {
	setenv("SDL_AUDIODRIVER", "dummy", true);
	ASSERT_TRUE(open_sound_device());
	const AudioStreamPlayer *player = playing(make_tone(440, 0.3));
	playing(memnew(AudioStreamMicrophone));
	frame(10);
	EXPECT_TRUE(player->is_playing());
	for (int waits = 0; waits < 1000 && player->is_playing(); waits++, frame(0))
		std::this_thread::sleep_for(std::chrono::milliseconds(10));
	EXPECT_FALSE(player->is_playing());
	close_sound_device();
}

} // namespace godot
