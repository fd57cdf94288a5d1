#include "play/farm_play.h"

#include "game/hud/hud.h"
#include "game/people/pet.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/sound/sound_table.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"
#include "support/hearing.h"
#include "support/random.h"

#include <godot_cpp/classes/audio_listener3d.hpp>
#include <godot_cpp/classes/button.hpp>
#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/h_slider.hpp>
#include <godot_cpp/classes/label.hpp>

#include <gmock/gmock.h>

namespace godot {

using testing::HasSubstr;
using testing::Not;

namespace {

struct SoundPlay : FarmPlay {
	Tape listen(double seconds) {
		Tape([&] { wait(0.05); }); // until every change has taken hold
		return Tape([&] { wait(seconds); });
	}
	bool hears(const std::string &file) const { return !sounding_under(world(), file).empty(); }
	bool comes(const std::string &file, double within_s = 2) {
		return wait_until([&] { return hears(file); }, within_s);
	}
	bool goes(const std::string &file) {
		return wait_until([&] { return !hears(file); }, 3);
	}

	// How loud a tone is that is sent through this bus
	double through(const char *bus) {
		AudioStreamPlayer *player = memnew(AudioStreamPlayer);
		Sfx::instance->add_child(player);
		player->set_stream(make_tone(300, 1, 1));
		player->set_volume_db(60); // above all else
		player->set_bus(bus);
		player->play();
		const double db = listen(0.1).db_at(300) - 60;
		memdelete(player);
		return db;
	}
};

} // namespace

TEST_F(SoundPlay, OnlyARunWithoutSwitchesOrWithSoundIsHeard) {
	for (const auto &[words, is_heard] : { std::pair(Words{ "--lang=en" }, false), { Words{}, true }, { Words{ "--lang=en", "--sound" }, true } }) {
		start(words);
		EXPECT_EQ(listen(1).is_silent(), !is_heard);
	}
}

TEST_F(SoundPlay, AMinuteOfTheFinishedFarmKeepsToItsVoicesAndDoesNotClip) {
	play({ "--maxfarm", "--sound", "--sfxlog", "--weather=storm" });
	frame_s = 0.05;
	int most_voices = 0;
	const Tape minute([&] {
		for (int stop = 0; stop < 12; stop++) { // at the machines, where most goes on
			const std::vector<Machine *> machines = find_all<Machine>(world());
			put_farmer(machines[stop * machines.size() / 12]->get_position() + Vector3(0, 0, 5));
			for (double stay = 0; stay < 5; stay += frame_s) {
				frame(frame_s);
				most_voices = std::max(most_voices, Sfx::instance->voices_busy());
			}
		}
	});
	EXPECT_NEAR(minute.frames.size(), 60 * kMixRate, kMixRate);
	EXPECT_TRUE(most_voices > 5 && most_voices <= 16) << most_voices;
	EXPECT_LT(minute.peak(), 1);
	EXPECT_GT(minute.db(), -40);
	EXPECT_THAT(log(), HasSubstr("\"sale\":"));
	EXPECT_THAT(log(), Not(HasSubstr(":missing")));

	const Tape uproar([&] { // and with all that the game has, asked for at once
		for (double passed = 0; passed < 15; passed += frame_s, frame(frame_s))
			for (int i = 0; i < 10; i++) {
				const Sound &sound = sound_table()[random_index(sound_table().size())];
				const int before = Sfx::instance->voices_busy(); // a bed may have come on top
				if (sound.loop)
					Sfx::instance->loop_at(loop_slots[i % std::size(loop_slots)], sound.id, farmer_at());
				else
					i % 2 ? Sfx::instance->play(sound.id) : Sfx::instance->play_at(sound.id, farmer_at());
				if (Sfx::instance->voices_busy() > before)
					most_voices = std::max(most_voices, Sfx::instance->voices_busy());
			}
	});
	EXPECT_EQ(most_voices, 16);
	EXPECT_LT(uproar.peak(), 1);
	RecordProperty("peaks", text(vformat("%.2f, in an uproar %.2f", minute.peak(), uproar.peak())));
}

TEST_F(SoundPlay, WhatIsLeftOfTheFarmerIsLouderOnTheLeftOnEveryFarm) {
	play({ "--sound" });
	play_farm({});
	EXPECT_TRUE(find_all<AudioListener3D>().size() == 1 && find_all<AudioStreamPlayer3D>().size() == 10);
	Sfx::instance->set_music(false);
	Sfx::instance->set_volume("ambience", 0);
	put_farmer(Vector3(6, 0, 2));
	for (const float side : { -1, 1 }) {
		wait(4);
		Sfx::instance->play_at("truck_leave", farmer_at() + Vector3(6 * side, 0, 0));
		const Tape tape = listen(1);
		EXPECT_GT((tape.db(Tape::RIGHT) - tape.db(Tape::LEFT)) * side, 2);
	}
}

TEST_F(SoundPlay, ThePauseMufflesTheMusicAndItsCardSetsWhatIsHeard) {
	play({ "--sound" });
	const auto music_from_its_start = [&] {
		Sfx::instance->set_music(false);
		Sfx::instance->set_music(true);
		wait(2.5);
		return listen(2);
	};
	Sfx::instance->set_volume("ambience", 0);
	Sfx::instance->set_volume("effects", 0);
	wait(4);
	const Tape clear = music_from_its_start();
	Sfx::instance->set_volume("ambience", 0.8);
	Sfx::instance->set_volume("effects", 0.8);
	world()->hud->open_pause();
	wait(0.5);
	ASSERT_TRUE(tree->is_paused());

	tap("SOUND");
	const Tape muffled = music_from_its_start();
	EXPECT_LT(muffled.treble_db(), clear.treble_db() - 12);
	EXPECT_GT(muffled.db(), clear.db() - 6);
	Label *music_switch = nullptr; // a slider has the same name
	for (Label *label : find_all<Label>())
		if (label->get_text() == "MUSIC" && Object::cast_to<Button>(label->get_parent()->get_parent()))
			music_switch = label;
	tap(music_switch);
	EXPECT_TRUE(listen(0.3).is_silent());
	tap(music_switch);
	EXPECT_FALSE(listen(1).is_silent());
	tap("SOUND");
	EXPECT_EQ(sounding_under(Sfx::instance, "ui_toggle_on").size(), 1u);

	const std::vector<std::vector<const char *>> groups = { { "Music" }, { "Ambience", "Animals" }, { "Feedback", "UI", "Jingles" }, { "Voice" } };
	const std::vector<HSlider *> sliders = find_all<HSlider>();
	ASSERT_EQ(sliders.size(), groups.size());
	for (size_t i = 0; i < groups.size(); i++) {
		const Rect2 track = sliders[i]->get_global_rect();
		for (const char *bus : groups[i]) {
			drag(track.get_center(), track.get_end());
			const double full = through(bus);
			tap(track.get_center());
			EXPECT_NEAR(through(bus), full - 6, 0.3) << bus;
			drag(track.get_center(), track.position);
			EXPECT_LT(through(bus), -80) << bus;
		}
	}
	play_again({ "--sound" });
	EXPECT_TRUE(listen(1).is_silent()) << "the sliders are kept";
}

TEST_F(SoundPlay, TheNearestTwoKindsOfWorkingMachinesAreHeard) {
	play({ "--maxfarm" });
	frame_s = 0.05;
	for (Machine *machine : find_all<Machine>(world())) {
		machine->set_process_mode(Node::PROCESS_MODE_DISABLED);
		machine->smoke->set_emitting(false);
	}
	const auto works_at = [&](const char *id, float metres) {
		Machine *machine = world()->station<Machine>(id);
		machine->set_position(farmer_at() + Vector3(metres, 0, 0));
		machine->smoke->set_emitting(true);
		return machine;
	};
	Machine *press = works_at("oil_press", 4);
	works_at("juice_plant", -5);
	works_at("flour_mill", 6);
	works_at("weaver", 7);
	wait(2);
	// A recording that has run out rests for a frame.
	ASSERT_TRUE(wait_until([&] { return hears("press_loop") && hears("mill_loop"); }, 1));
	EXPECT_FALSE(hears("loom_loop"));
	EXPECT_EQ(sounding_under(world(), "press_loop")[0].at, press->get_position() + Vector3(0, 1, 0));
	EXPECT_TRUE(comes("press_squeak", 10));

	ASSERT_TRUE(comes("mill_loop"));
	const StreamPlayer *of_the_mill = sounding_under(world(), "mill_loop").at(0).player;
	works_at("oil_press", 13);
	works_at("juice_plant", 13);
	EXPECT_TRUE(comes("loom_loop") && goes("press_loop"));
	ASSERT_TRUE(comes("mill_loop"));
	EXPECT_EQ(sounding_under(world(), "mill_loop").at(0).player, of_the_mill);
	works_at("fish_rest", 1);
	EXPECT_TRUE(comes("grill_sizzle_loop"));
}

TEST_F(SoundPlay, TrucksAnimalsAndNatureAreHeardFromNearby) {
	play({ "--maxfarm", "--weather=clear", "--sfxlog" });
	frame_s = 0.05;
	for (TruckDepot *depot : find_all<TruckDepot>(world())) {
		depot->set_process_mode(Node::PROCESS_MODE_DISABLED);
		depot->state = TruckCore::AWAY;
	}
	TruckDepot *depot = world()->depots.at(0);
	put_farmer(depot->get_position() + Vector3(60, 0, 0));
	wait(1);
	depot->state = TruckCore::LEAVE;
	wait(1);
	put_farmer(depot->get_position() + Vector3(0, 0, -3));
	wait(2);
	EXPECT_THAT(log(), Not(HasSubstr("truck_leave"))) << "it left long ago";
	// on so busy a farm a sound may lose out to others: it is enough that it is asked for
	const auto asks_for = [&](const std::string &id, double within_s = 2) {
		return wait_until([&] { return log().find('"' + id) != std::string::npos; }, within_s);
	};
	for (const auto &[state, sound] : { std::pair(TruckCore::ARRIVE, "truck_arrive"), { TruckCore::WAIT, "truck_air_brake" }, { TruckCore::LEAVE, "truck_leave" } }) {
		depot->state = state;
		EXPECT_TRUE(asks_for(sound)) << sound;
		EXPECT_TRUE(state == TruckCore::WAIT ? comes("truck_idle") : goes("truck_idle"));
	}

	const auto visit = [&](const char *id) { put_farmer(world()->station<Producer>(id)->get_position() + Vector3(0, 0, 4)); };
	visit("hives_a");
	EXPECT_TRUE(comes("amb_bees"));
	world()->sky->set_weather("rain");
	EXPECT_TRUE(goes("amb_bees"));
	visit("pond_c");
	EXPECT_TRUE(comes("amb_pond"));
	visit("sheep_a");
	EXPECT_TRUE(asks_for("sheep_baa", 14) && asks_for("scissors_snip", 30));
}

TEST_F(SoundPlay, PetsCallInTheirTimeAndTheCartRolls) {
	play_farm({}, { { "money", 1e9 } });
	frame_s = 0.1;
	world()->spawn_pet("dog", false);
	world()->spawn_pet("horse", false);
	EXPECT_FALSE(comes("dog_", 29));
	EXPECT_TRUE(comes("dog_", 2));
	for (const char *sound : { "horse_steps", "cart_roll" }) {
		const Key way = hears("horse_steps") ? KEY_LEFT : KEY_RIGHT;
		key_down(way);
		EXPECT_TRUE(comes(sound, 3)) << sound;
		key_up(way);
		world()->cart_lv = 1;
		world()->refresh_horse_gear();
	}
	wait(3);
	EXPECT_TRUE(goes("cart_roll"));
}

} // namespace godot
