#include "game/profile/game_log.h"

#include "support/fixture.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>

using namespace godot;

namespace {

struct RunLog : KestovaTest {
	void SetUp() override {
		KestovaTest::SetUp();
		OS::get_singleton()->_set_feature("template", false); // into the user's folder
		ProjectSettings::get_singleton()->set_setting("debug/file_logging/log_path", "user://engine.log");
	}
	static std::string read(const char *name) { return text(FileAccess::get_file_as_string(String("user://logs/") + name)); }
	static void log_engine(const char *content) { FileAccess::open("user://engine.log", FileAccess::WRITE)->store_string(content); }
};

} // namespace

TEST_F(RunLog, KeepsThisRunAndTheLast) {
	for (const char *run : { "first", "second", "third" }) {
		log_engine(run);
		GameLog *log = add(memnew(GameLog));
		tree->set_pause(true);
		log->call("line", String("this is the ") + run);
		log_engine((std::string(run) + ", and more").c_str());
		step(5.1, 0.1);
		EXPECT_NE(read("Kestova_log.txt").find("nodes "), std::string::npos) << "must run while the game is paused";
		EXPECT_EQ(read("Kestova_engine_log.txt"), std::string(run) + ", and more");
		memdelete(log);
		tree->set_pause(false);
	}
	const std::string last = read("Kestova_log.txt");
	EXPECT_NE(last.find("===== Kestova started ====="), std::string::npos);
	EXPECT_NE(last.find("this is the third"), std::string::npos);
	EXPECT_TRUE(last.ends_with("===== Kestova closed normally =====\n")) << last;
	EXPECT_NE(read("Kestova_log_previous.txt").find("this is the second"), std::string::npos);
	EXPECT_EQ(read("Kestova_engine_log_previous.txt"), "second, and more");
	EXPECT_EQ(DirAccess::get_files_at("user://logs").size(), 4);
}

TEST_F(RunLog, SaysHowTheGameWasStartedButHidesPasswords) {
	OS::get_singleton()->_set_launch_words({ "--play", "--hotspotcode=WIFI:S:Farm;P:secret;;", "--lang=ar" });
	add(memnew(GameLog));
	OS::get_singleton()->_set_launch_words({});
	EXPECT_NE(read("Kestova_log.txt").find("args: --play --hotspotcode=... --lang=ar\n"), std::string::npos) << read("Kestova_log.txt");
}

TEST_F(RunLog, StaysOutOfAnAppOfMacOS) {
	OS *os = OS::get_singleton();
	os->_set_feature("template", true);
	os->_set_feature("macos", true);
	add(memnew(GameLog));
	EXPECT_NE(read("Kestova_log.txt").find("started"), std::string::npos);
	os->_set_feature("macos", false);
	os->_set_feature("template", false);
}

TEST_F(RunLog, IdleOnPhones) {
	OS::get_singleton()->_set_feature("pc", false);
	GameLog *log = add(memnew(GameLog));
	log->line("nothing");
	EXPECT_FALSE(log->is_processing());
	EXPECT_FALSE(DirAccess::dir_exists_absolute("user://logs"));
	OS::get_singleton()->_set_feature("pc", true);
}
