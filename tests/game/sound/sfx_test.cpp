#include "game/sound/sfx.h"

#include "game/profile/save.h"
#include "support/hearing.h"
#include "support/play.h"

#include <godot_cpp/classes/audio_server.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/input.hpp>
#include <godot_cpp/classes/project_settings.hpp>

#include <gmock/gmock.h>

namespace godot {

using testing::HasSubstr;
using testing::UnorderedElementsAre;

namespace {

// Sfx alone, with the music off, and an empty node for the farm: the farmer stands at its origin.
struct Sounds : Play {
	Sfx *sfx = nullptr;
	Node3D *farm = nullptr;
	AudioServer *server = AudioServer::get_singleton();

	void SetUp() override {
		Play::SetUp();
		load_bus_layout();
		add(memnew(Save))->music_on = false;
		sfx = add(memnew(Sfx));
		sfx->_stats_on = true;
		enter_farm();
	}
	void enter_farm() {
		farm = add(memnew(Node3D));
		sfx->set_listener(farm, Vector3());
		frame();
	}

	std::vector<Sounding> heard(const std::string &begins = "") const {
		std::vector<Sounding> all = sounding_under(sfx, begins);
		for (const Sounding &placed : farm ? sounding_under(farm, begins) : std::vector<Sounding>())
			all.push_back(placed);
		return all;
	}
	std::vector<std::string> files() const {
		std::vector<std::string> names;
		for (const Sounding &sound : heard())
			names.push_back(sound.file);
		return names;
	}
	float db_of(const std::string &begins) const { // of the first
		const std::vector<Sounding> all = heard(begins);
		return all.empty() ? -999 : all.front().player->get_volume_db();
	}
	float bus_db(const char *name) const { return server->get_bus_volume_db(server->get_bus_index(name)); }
	std::string next_stats() {
		const size_t before = log().size();
		wait(1.02);
		return log().substr(before);
	}
	void hold_slot(const char *slot, const char *id, double seconds) {
		for (double held = 0; held < seconds; held += frame_s, frame())
			sfx->loop_at(slot, id, Vector3(2, 0, 0));
	}
};

} // namespace

TEST_F(Sounds, BusesFollowTheSettingsAlsoWithoutALayout) {
	memdelete(sfx);
	reset_sound();
	sfx = add(memnew(Sfx));
	const auto buses = [&] {
		String all;
		for (int i = 0; i < server->get_bus_count(); i++)
			all += vformat("%s %d%s, ", server->get_bus_name(i), int(std::lround(server->get_bus_volume_db(i))), server->is_bus_mute(i) ? " muted" : "");
		return text(all);
	};
	EXPECT_EQ(buses(), "Master 0, Music 0, Ambience -6, Animals -4, Feedback -6, UI -6, Jingles -6, Voice 0, ");
	sfx->set_volume("music", 7);
	sfx->set_volume("ambience", 0.001);
	sfx->set_volume("whatever", 0.4);
	EXPECT_EQ(buses(), "Master 0, Music 2, Ambience -86 muted, Animals -84 muted, Feedback -12, UI -12, Jingles -12, Voice 0, ");
	Save::instance->sound_on = false;
	sfx->set_volume("ambience", 0.8);
	EXPECT_EQ(buses(), "Master 0, Music 2, Ambience -6 muted, Animals -4 muted, Feedback -12 muted, UI -12 muted, Jingles -12 muted, Voice 0 muted, ");
	sfx->play("ui_tap");
	tree->set_pause(true); // which finds no filter to switch
	frame();
	EXPECT_EQ(sfx->voices_busy(), 0);
}

TEST_F(Sounds, EachRefusalHasItsReason) {
	for (const char *id : { "pop", "ui_tap", "no_such_sound", "alert_soft", "alert_loss", "thunder" })
		sfx->play(id);
	sfx->play_at("thunder", Vector3());
	sfx->play_at("chop", Vector3(0, 0, 10));
	sfx->play_at("item_give", Vector3(), 7);
	wait(0.1);
	sfx->play_at("item_give", Vector3(), 7); // too soon for this one
	sfx->play_at("item_give", Vector3(), 8); // and that refusal left no trace
	EXPECT_THAT(next_stats(), HasSubstr(R"(plays=5 dropped=6 voices=)"));
	EXPECT_THAT(log(), HasSubstr(R"({ "ui_tap": 1, "alert_soft": 1, "thunder_near": 1, "item_give": 2 } { "ui_tap:cd": 1, "no_such_sound:missing": 1, )"
								 R"("alert_loss:alert": 1, "thunder:missing": 1, "chop:far": 1, "item_give:cd": 1 })"));
	EXPECT_EQ(next_stats(), "");
	for (const char *distance : { "far", "far", "near" }) {
		wait(1.1);
		sfx->play("thunder");
		EXPECT_THAT(next_stats(), HasSubstr("\"thunder_" + std::string(distance) + "\": 1"));
	}
}

TEST_F(Sounds, TheBusyBusesShareACapThatSparesTheImportant) {
	for (const char *id : { "chop", "sit", "cow_moo", "owl", "sale", "grain_pour", "cat_meow", "ui_tap", "money_in" })
		sfx->play(id);
	sfx->play("pig_oink"); // the ninth
	for (const char *id : { "coin_all", "coin_pick", "item_pick", "item_drop" })
		sfx->play(id);
	sfx->play("stack_full"); // the thirteenth
	sfx->play("money_out");
	EXPECT_THAT(next_stats(), HasSubstr(R"("money_out": 1 } { "pig_oink:cap": 1, "stack_full:cap": 1 })"));
	sfx->play("pig_oink");
	EXPECT_EQ(heard("pig_oink").size(), 1u);
}

TEST_F(Sounds, WithSixteenVoicesOnlyTheImportantTakeOne) {
	sfx->set_music(true);
	for (const char *bed : { "rain", "snow", "amb_night" })
		sfx->ambient(bed, 1);
	for (const char *slot : { "mach0", "mach1", "nature", "truck" })
		sfx->loop_at(slot, "mill_loop", Vector3(), true, 1, 9);
	sfx->play_at("truck_leave", Vector3());
	frame();
	sfx->play_at("truck_arrive", Vector3());
	for (const char *id : { "thunder", "rooster", "cow_moo", "dusk", "lunch_whistle", "grain_pour" })
		sfx->play(id);
	ASSERT_EQ(sfx->voices_busy(), 16);

	sfx->play("jingle_big");
	sfx->play_at("toot", Vector3(50, 0, 0));
	hold_slot("cart", "cart_roll", 0.1);
	EXPECT_TRUE(heard("jingle").empty() && heard("toot").empty() && heard("cart").empty());
	for (const auto &[id, loser] : { std::pair("travel", "truck_leave"), { "alert_soft", "truck_arrive" }, { "fox", "cow_moo" } }) {
		sfx->play(id);
		EXPECT_TRUE(heard(id).size() == 1 && heard(loser).empty()) << id;
		EXPECT_EQ(sfx->voices_busy(), 16);
	}
	hold_slot("cart", "cart_roll", 1);
	EXPECT_EQ(heard("cart").size(), 1u);
}

TEST_F(Sounds, JinglesCutInEarlyOrWaitByRankAndDuckTheMusic) {
	sfx->play("jingle_small");
	wait(0.1);
	sfx->play("jingle_big");
	const double big_s = heard().front().player->get_stream()->get_length();
	EXPECT_THAT(files(), UnorderedElementsAre("jingle_big"));
	wait(0.5);
	for (const char *id : { "jingle_star", "jingle_victory", "land_open", "toot", "fox", "dusk" }) // the last three fight over two players
		sfx->play(id);
	EXPECT_THAT(files(), UnorderedElementsAre("jingle_big", "fox", "dusk"));
	EXPECT_THAT(next_stats(), HasSubstr(R"({ "jingle_star:queue": 1, "land_open:queue": 1 })"));
	EXPECT_FLOAT_EQ(bus_db("Music"), -6);

	wait(big_s - 1.52 + 0.35);
	EXPECT_TRUE(heard("jingle").empty());
	wait(0.1);
	ASSERT_EQ(heard("jingle_victory").size(), 1u);
	ASSERT_TRUE(wait_until([&] { return heard("jingle").empty(); }, 6));
	EXPECT_NEAR(bus_db("Music"), -60, 1);
	wait(2.4);
	EXPECT_NEAR(bus_db("Music"), -12, 0.7);
	wait(2.5);
	EXPECT_EQ(bus_db("Music"), 0);
}

TEST_F(Sounds, TheMusicFadesInAndIsSilentWithoutItsFile) {
	ProjectSettings *project = ProjectSettings::get_singleton();
	String fault;
	FileAccess::open("user://project.godot", FileAccess::WRITE)->store_string("config_version=5\n");
	ASSERT_EQ(project->_load(user_dir.c_str(), fault), OK); // one without any assets
	sfx->set_music(true);
	ASSERT_EQ(project->_load(KESTOVA_PROJECT_DIR, fault), OK);
	wait(1);
	EXPECT_EQ(sfx->voices_busy(), 0);

	sfx->set_music(true);
	EXPECT_EQ(db_of("feel_good"), -40);
	wait(1.25);
	sfx->set_music(true); // it goes on
	EXPECT_NEAR(db_of("feel_good"), -28.5, 0.2);
	wait(1.5);
	EXPECT_EQ(db_of("feel_good"), -17);
	sfx->set_music(false);
	EXPECT_EQ(sfx->voices_busy(), 0);
}

TEST_F(Sounds, VibrationsKeepApartAndFollowTheirOwnSwitch) {
	const auto felt_after = [&](double seconds, int ms) {
		const int64_t before = Input::get_singleton()->_vibrated_ms;
		wait(seconds);
		sfx->buzz(ms);
		return Input::get_singleton()->_vibrated_ms - before;
	};
	Save::instance->sound_on = false;
	EXPECT_EQ(felt_after(1, 90), 90);
	EXPECT_EQ(felt_after(0.1, 60), 0);
	EXPECT_EQ(felt_after(0.05, 40), 40) << "the refused one doesn't count";
	Save::instance->vibrate_on = false;
	EXPECT_EQ(felt_after(1, 90), 0);
}

TEST_F(Sounds, AQuickRunOfPicksClimbsAndSoftensInRealTime) {
	Engine::get_singleton()->set_time_scale(8);
	const auto pick = [&](float pitch, float db, double then_s) {
		sfx->play("item_pick", 0);
		const StreamPlayer *player = heard().at(0).player;
		EXPECT_FLOAT_EQ(player->get_pitch_scale(), pitch);
		EXPECT_EQ(player->get_volume_db(), db);
		wait(then_s);
	};
	float db = 0;
	for (const float pitch : { 1.0f, 1.1225f, 1.3348f, 1.4983f, 2.0f, 2.0f, 2.0f })
		pick(pitch, db--, 0.25);
	pick(2, -6, 0.45);
	pick(1, 0, 0);
}

TEST_F(Sounds, DistanceDecidesHowAPlayIsHeard) {
	const struct {
		const char *id;
		Vector3 at;
		bool is_placed;
		float db;
	} plays[] = {
		{ "sale", { 8, 30, 0 }, true, 0 },
		{ "toot", { 0, 0, 500 }, false, -14 },
		{ "cow_moo", { 17, 0, 0 }, true, -11 },
		{ "sheep_baa", {}, true, -9 },
		{ "cat_meow", {}, true, -10 },
		{ "pig_oink", {}, true, -8 },
		{ "dog_bark", { 13, 0, 0 }, false, -8 - 7 }, // all five with a place are taken
	};
	for (const auto &play : plays) {
		sfx->play_at(play.id, play.at);
		ASSERT_EQ(heard(play.id).size(), 1u) << play.id;
		EXPECT_EQ(heard(play.id)[0].at, play.is_placed ? std::optional(play.at) : std::nullopt) << play.id;
		EXPECT_FLOAT_EQ(db_of(play.id), play.db) << play.id;
	}
	sfx->play_at("sale", Vector3(40, 0, 0));
	EXPECT_EQ(heard("sale").size(), 2u) << "the far one has its own cooldown";
}

TEST_F(Sounds, AFarmMayGoAtAnyMoment) {
	hold_slot("nature", "amb_pond", 0.2);
	root->remove_child(farm);
	hold_slot("nature", "amb_pond", 0.1);
	sfx->play_at("cow_moo", Vector3());
	memdelete(std::exchange(farm, nullptr));
	Node3D *short_lived = add(memnew(Node3D));
	sfx->set_listener(short_lived, Vector3());
	memdelete(short_lived); // before Sfx has looked at it
	hold_slot("nature", "amb_pond", 0.1);
	sfx->play_at("sheep_baa", Vector3());
	EXPECT_TRUE(!sfx->listener_host() && heard().size() == 2);

	enter_farm();
	hold_slot("nature", "amb_bees", 0.1);
	EXPECT_EQ(heard("amb_bees").size(), 1u);
	EXPECT_EQ(farm->get_child_count(), 11);
}

TEST_F(Sounds, ALoopRunsOnPastTheEndOfItsRecording) {
	hold_slot("mach0", "oven_hum_loop", 1);
	const double length = heard().at(0).player->get_stream()->get_length();
	const Tape hum([&] { hold_slot("mach0", "oven_hum_loop", 2 * length); });
	EXPECT_GT(hum.quietest_db(0.02), -12);
	const size_t round = size_t(std::lround(length * kMixRate));
	float apart = 0;
	for (size_t i = kMixRate / 2; i + round < hum.frames.size(); i++) // before that it still fades in
		apart = std::max(apart, std::abs(hum.frames[i].x - hum.frames[i + round].x));
	EXPECT_LT(apart, 0.0001) << "it doesn't repeat frame by frame";
}

TEST_F(Sounds, ASlotFadesOneLoopOutBeforeTheNextAndRestsInAPause) {
	hold_slot("mach0", "mill_loop", 1);
	sfx->loop_at("mach0", "loom_loop", Vector3(), false);
	wait(0.6);
	EXPECT_FLOAT_EQ(db_of("mill_loop"), -14);
	hold_slot("mach0", "loom_loop", 0.25);
	EXPECT_NEAR(db_of("mill_loop"), -17, 0.5);
	hold_slot("mach0", "loom_loop", 1);
	EXPECT_THAT(files(), UnorderedElementsAre("loom_loop"));
	EXPECT_FLOAT_EQ(db_of("loom_loop"), -20);

	next_stats();
	sfx->loop_at("mach0", "loom_loop", Vector3(), true, 1, 9);
	wait(0.6);
	next_stats();
	tree->set_pause(true);
	EXPECT_EQ(next_stats(), "") << "started again and again";
	tree->set_pause(false);
	sfx->loop_at("mach0", "loom_loop", Vector3());
	wait(0.5);
	EXPECT_EQ(heard().size(), 1u);
	wait(0.8);
	EXPECT_TRUE(heard().empty());
}

TEST_F(Sounds, TheTrickleRunsAsLongAsItIsAskedFor) {
	for (int frames = 0; frames < 300; frames++, frame())
		sfx->loop("build_trickle", true, 1.1f);
	ASSERT_EQ(heard().size(), 1u);
	EXPECT_FLOAT_EQ(heard()[0].player->get_pitch_scale(), 1.1f);
	EXPECT_EQ(log().find("(loop)"), log().rfind("(loop)")) << "it ended in between";
	wait(0.5);
	EXPECT_TRUE(heard().empty());
}

TEST_F(Sounds, TheThreeStrongestBedsSoundAndSnowMufflesTheAnimals) {
	for (const auto &[bed, level] : { std::pair("amb_night", 1.5f), { "rain", 0.6f }, { "snow", 0.4f }, { "storm_layer", 0.5f }, { "no_such_bed", 1.0f } })
		sfx->ambient(bed, level);
	const auto muffled = [&] { return server->is_bus_effect_enabled(server->get_bus_index("Animals"), 0); };
	wait(2);
	EXPECT_THAT(files(), UnorderedElementsAre("amb_night", "rain", "storm_layer"));
	EXPECT_TRUE(db_of("amb_night") == -3 && !muffled());
	sfx->ambient("rain", -1);
	wait(2);
	EXPECT_THAT(files(), UnorderedElementsAre("amb_night", "snow", "storm_layer"));
	EXPECT_TRUE(muffled());
	tree->set_pause(true);
	wait(2);
	EXPECT_NEAR(db_of("amb_night"), -3 - 6.86, 0.01);
	Save::instance->sound_on = false;
	wait(1);
	EXPECT_TRUE(heard().empty());
}

} // namespace godot
