#include "game/profile/save.h"

#include "game/profile/known_switches.h"
#include "game/profile/save_turn.h"
#include "support/files.h"
#include "support/fixture.h"
#include "system/files.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/time.hpp>

#include <atomic>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <map>
#include <random>
#include <regex>
#include <sstream>
#include <utility>

#include <csignal>
#include <sched.h>
#include <sys/mman.h>
#include <sys/mount.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace godot;

namespace {

constexpr char kSave[] = "user://save.json";

void write(const String &path, const String &content) {
	FileAccess::open(path, FileAccess::WRITE)->store_string(content);
}

struct SaveFile : KestovaTest {
	Save *save = nullptr;

	// Starts the game afresh with these launch words.
	Save *start(const PackedStringArray &words = PackedStringArray()) {
		if (save)
			memdelete(save);
		OS::get_singleton()->_set_launch_words(words);
		return save = add(memnew(Save));
	}

	void earn(int money) {
		save->farm["money"] = money;
		save->write_file();
	}

	int money() { return start()->farm.get("money", 0); }

	// The errors of a damaged save are the point of some tests: all of them are the save's own.
	void allow_save_errors() {
		for (const std::string &error : errors())
			if (error.find("KESTOVA") != std::string::npos)
				expect_error(error);
	}

	void clean() {
		for (const char *rest : { "", ".tmp", ".bak", ".corrupt", ".other", ".sums" })
			if (FileAccess::file_exists(String(kSave) + rest))
				DirAccess::remove_absolute(String(kSave) + rest);
	}

	void TearDown() override {
		FileFaults::clear();
		OS::get_singleton()->_set_launch_words(PackedStringArray());
		allow_save_errors();
		KestovaTest::TearDown();
	}
};

} // namespace

TEST_F(SaveFile, KeepsEverything) {
	start();
	EXPECT_TRUE(save->farms.is_empty());
	save->sound_on = false;
	const auto off_at_first = { &Save::moved, &Save::notify_asked, &Save::voice_open, &Save::quality_chosen };
	for (bool Save::*flag : off_at_first)
		save->*flag = true;
	save->vol_music = double(0.7f);
	save->zoom = 2;
	save->name = String::utf8("Zoë \"مزرعة\"\n");
	save->net_nudge_at = 1766736000;
	save->net_last["code"] = "abc";
	save->coop["streak"] = 4;
	earn(50);
	const String token = save->net_token();
	EXPECT_EQ(token.length(), 16);

	start();
	EXPECT_FALSE(save->sound_on);
	EXPECT_TRUE(save->music_on);
	for (bool Save::*flag : off_at_first)
		EXPECT_TRUE(save->*flag);
	EXPECT_EQ(save->vol_music, 0.7);
	EXPECT_EQ(save->zoom, 2);
	EXPECT_EQ(save->name, String::utf8("Zoë \"مزرعة\"\n"));
	EXPECT_EQ(save->net_nudge_at, 1766736000);
	EXPECT_EQ(text(save->net_last["code"]), "abc");
	EXPECT_EQ(int(save->coop["streak"]), 4);
	EXPECT_EQ(save->net_token(), token);
	EXPECT_EQ(int(save->farm["money"]), 50);
	EXPECT_EQ(save->farm_id(0).length(), 8);
}

TEST_F(SaveFile, ACopyOnAnotherDeviceIsAnotherPlayer) {
	const auto token_on = [&](const char *device) {
		OS::get_singleton()->_set_unique_id(device);
		start();
		save->net_last["sess"] = save->net_last.is_empty() ? "new" : "kept";
		save->write_file();
		return text(save->net_token() + " " + String(save->net_last["sess"]));
	};
	const std::string first = token_on("phone one"), kept = first.substr(0, 17) + "kept";
	EXPECT_EQ(token_on("phone one"), kept);
	const std::string second = token_on("phone two");
	EXPECT_NE(second.substr(0, 16), first.substr(0, 16));
	EXPECT_TRUE(second.ends_with(" new")) << "the first phone goes back into that session";

	EXPECT_FALSE(FileAccess::get_file_as_string(kSave).contains("phone")) << "players pass their saves on";

	const struct {
		const char *writer; // as older games wrote it
		bool is_same_player;
	} kOlder[] = { { R"("device":"phone two",)", true }, { R"("device":"the first phone",)", false }, { "", true } };
	for (const auto &[writer, is_same_player] : kOlder) {
		write(kSave, vformat(R"({"version":3,%s"net_tok":"0123456789abcdef","farms":[]})", writer));
		EXPECT_EQ(token_on("phone two") == "0123456789abcdef new", is_same_player) << writer;
	}
}

// The disk fails, or the machine stops, at every single step of a write.
TEST_F(SaveFile, EveryStepOfAWriteMayFail) {
	FileFaults::clear();
	start();
	earn(1);
	earn(2);
	FileFaults::clear();
	earn(2);
	const int steps = FileFaults::changes();
	ASSERT_GE(steps, 4) << "create, write and two renames at least";
	for (FileFaults::Kind kind : { FileFaults::FAIL, FileFaults::LOSE, FileFaults::STOP })
		for (int step = 1; step <= steps; step++) {
			clean();
			start();
			earn(1);
			earn(2);
			const size_t told = errors().size();
			FileFaults::arm(step, kind);
			earn(3);
			const bool reported = errors().size() > told;
			FileFaults::clear();
			const int kept = money();
			if (kind != FileFaults::STOP) {
				EXPECT_TRUE(kept == 3 || (kept == 2 && reported)) << "step " << step << " kept " << kept;
			} else {
				EXPECT_TRUE(kept == 3 || kept == 2) << "stopped at step " << step << " kept " << kept;
			}
			earn(4);
			EXPECT_EQ(money(), 4) << "the next write must work again, after step " << step;
			EXPECT_EQ(DirAccess::get_directories_at(String(kSave) + ".turn"), PackedStringArray{ "free" }) << "after step " << step;
			EXPECT_TRUE(DirAccess::get_files_at(String(kSave) + ".turn/free").is_empty()) << "left for good, after step " << step;
		}
}

TEST_F(SaveFile, StoppedBetweenTheRenames) {
	start();
	earn(1);
	earn(2);
	DirAccess::rename_absolute(kSave, String(kSave) + ".tmp"); // newest, whole, not yet in its place
	EXPECT_EQ(money(), 2);
	EXPECT_TRUE(FileAccess::file_exists(kSave)) << "the next write would cut the only copy to nothing";

	const String whole = FileAccess::get_file_as_string(kSave);
	DirAccess::rename_absolute(kSave, String(kSave) + ".bak");
	write(String(kSave) + ".tmp", whole.left(100)); // a power cut has cost the newest
	EXPECT_EQ(money(), 2);
	EXPECT_EQ(FileAccess::get_file_as_string(String(kSave) + ".corrupt"), whole.left(100));
	EXPECT_TRUE(save->read_instead) << "the title tells it";
}

// The next start is killed, too, at every single step.
TEST_F(SaveFile, StoppedTwice) {
	start();
	earn(1);
	earn(2);
	earn(3);
	bool is_stopped = true;
	for (int step = 1; is_stopped; step++) {
		DirAccess::rename_absolute(kSave, String(kSave) + ".turn/free/old"); // what was to replace it never came
		FileFaults::arm(step, FileFaults::STOP);
		start();
		is_stopped = FileFaults::changes() >= step;
		FileFaults::clear();
		EXPECT_EQ(money(), 3) << "step " << step;
	}

	const String turn = String(kSave) + ".turn/";
	DirAccess::rename_absolute(turn + "free", turn + "killed");
	DirAccess::rename_absolute(kSave, turn + "killed/old");
	FileFaults::arm(2, FileFaults::FAIL); // a full disk has no room for one more folder
	EXPECT_EQ(money(), 3);
}

TEST_F(SaveFile, WhatAnOlderGameLeftWeeksAgoNeverComesBack) {
	const String left = String(kSave) + ".tmp";
	start();
	for (int money = 2; money < 5; money++)
		earn(money);
	write(left, R"({"version":3,"farms":[{"farm":{"money":1}}]})");
	std::filesystem::last_write_time(user_dir + "/save.json.tmp", std::filesystem::file_time_type::clock::now() - std::chrono::hours(500));
	write(kSave, "");
	EXPECT_EQ(money(), 3) << "of the backup";
	EXPECT_EQ(money(), 3) << "nothing has been saved since";

	earn(4);
	EXPECT_EQ(money(), 4);
	EXPECT_FALSE(FileAccess::file_exists(left)) << "it would be the newest when the backup is lost, too";
}

// As on a disk that layers changes over an image: folders of the image can be read, but not renamed.
TEST_F(SaveFile, OnALayeredDisk) {
	const std::string layer = user_dir + "/layer";
	std::filesystem::create_directory(layer);
	const auto mount_over = [&] {
		if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 || mount("tmpfs", layer.c_str(), "tmpfs", 0, nullptr) != 0)
			return false;
		for (const char *part : { "/upper", "/work" })
			std::filesystem::create_directory(layer + part);
		const std::string options = "userxattr,lowerdir=" + user_dir + ",upperdir=" + layer + "/upper,workdir=" + layer + "/work";
		return mount("overlay", user_dir.c_str(), "overlay", 0, options.c_str()) == 0;
	};
	start();
	earn(1);
	earn(2);
	DirAccess::rename_absolute(kSave, String(kSave) + ".turn/free/old"); // killed in the middle of a save
	if (!mount_over())
		GTEST_SKIP() << "this system allows no layers";
	EXPECT_EQ(money(), 2);
	earn(3);
	EXPECT_EQ(money(), 3);
	umount2(user_dir.c_str(), MNT_DETACH);
	umount2(layer.c_str(), MNT_DETACH);
}

TEST_F(SaveFile, GivesUpAtOnceWhereNothingCanBeWritten) {
	start();
	earn(1);
	FileFaults::arm(1, FileFaults::STOP);
	earn(2);
	EXPECT_TRUE(save->unsaved);
	EXPECT_LT(FileFaults::changes(), 100) << "each try again is a halt";
}

TEST_F(SaveFile, DamagedFiles) {
	start();
	earn(1);
	earn(2);
	const String whole = FileAccess::get_file_as_string(kSave);
	std::vector<String> damages = { "", "\x01garbage", "[]", "null", "{\"farms\":" };
	for (int64_t length = 100; length < whole.length(); length += 100)
		damages.push_back(whole.left(length));
	for (const String &damage : damages)
		for (const char *backup : { "whole", "damaged", "missing" }) {
			clean();
			write(kSave, damage);
			if (backup[0] != 'm')
				write(String(kSave) + ".bak", backup[0] == 'w' ? whole : damage);
			const size_t told = errors().size();
			EXPECT_EQ(money(), backup[0] == 'w' ? 2 : 0) << text(damage) << ", backup " << backup;
			EXPECT_GT(errors().size(), told) << "silent loss";
			EXPECT_EQ(FileAccess::get_file_as_string(String(kSave) + ".corrupt"), damage) << "kept for whoever can mend it";
		}
}

TEST_F(SaveFile, OneFlippedBitCostsNoFarm) {
	const char *flips[][2] = { { "\"farms\"", "\"farmq\"" }, { "\"farm\"", "\"barm\"" }, { "\"money\"", "\"m\xefney\"" } };
	for (const auto &[good, bad] : flips)
		for (const bool has_backup : { true, false }) {
			clean();
			start()->name = String(U"\uFFFD"); // which may stand in a name
			earn(1);
			earn(2);
			ASSERT_EQ(money(), 2);
			std::string bytes;
			files::read_all(user_dir + "/save.json", bytes);
			std::ofstream(user_dir + "/save.json") << bytes.replace(bytes.find(good), strlen(good), bad);
			if (!has_backup)
				DirAccess::remove_absolute(String(kSave) + ".bak");
			const size_t told = errors().size();
			EXPECT_EQ(money(), has_backup ? 1 : 0) << bad;
			EXPECT_EQ(save->name, String(U"\uFFFD")) << "the rest is read all the same";
			EXPECT_GT(errors().size(), told) << bad;
			EXPECT_TRUE(FileAccess::file_exists(String(kSave) + ".corrupt")) << bad;
		}
}

TEST_F(SaveFile, ACopyThatWasTakenForDeadChangesNothing) {
	start();
	earn(1);
	SaveTurn slow(kSave);
	write(slow.fresh(), "{}");
	Time::get_singleton()->_set_unix_time(1e9); // or both turns would have one name
	earn(2);
	EXPECT_FALSE(slow);
	EXPECT_FALSE(slow.replace());
	EXPECT_FALSE(slow.take_away("user://taken"));
	EXPECT_EQ(money(), 2);
}

TEST_F(SaveFile, OlderAndOddFiles) {
	// clang-format off
	struct { const char *content; int slots; int active; const char *name; } cases[] = {
		{ R"({"farm":{"money":7}})",                                         1, 0, "FARM 1" }, // before there were several farms
		{ R"({"farms":[],"farm":{"money":7},"active":4})",                   1, 0, "FARM 1" },
		{ R"({"version":99,"farms":[{"farm":{"money":7}}],"active":1e300})", 1, 0, "FARM 1" },
	};
	// clang-format on
	for (const auto &c : cases) {
		write(kSave, c.content);
		start();
		EXPECT_EQ(save->farms.size(), c.slots) << c.content;
		EXPECT_EQ(save->active, c.active) << c.content;
		EXPECT_EQ(text(Dictionary(save->farms[save->active])["name"]), c.name);
		EXPECT_EQ(int(save->farm.get("money", 0)), 7) << c.content;
		EXPECT_EQ(save->farm_id(-1).length(), 8);
	}
	write(kSave, R"({"zoom":7,"quality":-1,"vol_music":1.5,"vol_voice":-0.2,"coop":[1],"net_nudge_at":1e300})");
	start();
	EXPECT_EQ(save->zoom, 2);
	EXPECT_EQ(save->quality, 0);
	EXPECT_EQ(save->vol_music, 1.0);
	EXPECT_EQ(save->vol_voice, 0.0);
	EXPECT_TRUE(save->coop.is_empty());
	ASSERT_EQ(errors().size(), 1u);
	EXPECT_NE(errors()[0].find("holds what this game drops"), std::string::npos) << "of the newer version";
}

// What becomes the backup is gone with the next write but one.
TEST_F(SaveFile, KeepsWhatItCannotKnow) {
	const String other = String(kSave) + ".other";
	start();
	for (int money = 1; money < 4; money++)
		earn(money);
	EXPECT_FALSE(FileAccess::file_exists(other));

	// clang-format off
	struct { const char *content; int slots; const char *name; } cases[] = {
		{ R"({"version":4,"farms":[{"farm":{"money":7},"well":{}}]})",    1, "FARM 1" }, // by a newer game
		{ R"({"farms":[5,{"name":"A","farm":{"money":7}}],"active":3})",  1, "A"      },
		{ R"({"farms":[{"farm":3},{"farm":{"money":7}}],"active":1})",    2, "FARM 2" },
		{ R"({"farms":{"a":1},"farm":{"money":7}})",                      1, "FARM 1" },
	};
	// clang-format on
	for (const auto &c : cases) {
		write(kSave, c.content);
		EXPECT_EQ(money(), 7) << c.content;
		EXPECT_EQ(save->farms.size(), c.slots) << c.content;
		EXPECT_EQ(text(Dictionary(save->farms[save->active])["name"]), c.name);
		for (int money = 1; money < 4; money++)
			earn(money);
		EXPECT_EQ(FileAccess::get_file_as_string(other), c.content);
	}
}

// However quickly they follow each other, and however alike they are
TEST_F(SaveFile, OfTwoCopiesOfTheGameNeitherWritesOverTheOther) {
	start();
	earn(1);
	Save *idle = std::exchange(save, nullptr);
	start();
	earn(5);
	idle->farm["money"] = 2;
	for (int i = 0; i < 2; i++)
		idle->write_file();
	earn(6);
	EXPECT_TRUE(FileAccess::get_file_as_string("user://save_2.json").contains("\"money\":2"));
	EXPECT_FALSE(FileAccess::file_exists("user://save_3.json"));
	EXPECT_EQ(text(idle->set_aside()), "save_2.json");
	idle->overtaken = false;
	EXPECT_TRUE(idle->catch_up());
	EXPECT_EQ(int(idle->farm["money"]), 6);
	idle->write_file();
	EXPECT_FALSE(idle->overtaken);

	DirAccess::remove_absolute(kSave);
	earn(7);
	EXPECT_EQ(money(), 7) << "a missing file is written";
	EXPECT_EQ(text(save->set_aside()), "save_2.json");
}

// Real processes, whose saves meet in every possible way; some are killed, others taken for dead. KESTOVA_MEETINGS: how often
TEST_F(SaveFile, CopiesThatSaveAtTheSameMomentLoseNoFarm) {
	struct Player {
		std::atomic<int> money; // of the last farm that the game called saved
	};
	struct Meeting {
		std::atomic<int> ready;
		Player players[3];
	};
	void *memory = mmap(nullptr, sizeof(Meeting), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
	ASSERT_NE(memory, MAP_FAILED);
	std::mt19937 random(1);
	const int meetings = getenv("KESTOVA_MEETINGS") ? atoi(getenv("KESTOVA_MEETINGS")) : 30;
	for (int round = 0; round < meetings && !HasFailure(); round++) {
		std::filesystem::remove_all(user_dir);
		std::filesystem::create_directory(user_dir);
		if (round % 3 > 0) // else it is everybody's first save
			write(kSave, R"({"version":3,"farms":[{"name":"FARM 1","id":"01234567","farm":{"money":1}}]})");
		Meeting *meeting = new (memory) Meeting();
		const int copies = 2 + round % 2, saves = 1 + int(random() % 3);
		const bool one_is_killed = round % 4 == 3, one_is_slow = round % 4 == 1;
		std::vector<pid_t> processes;
		for (int i = 0; i < copies; i++) {
			const int pause_us = int(random() % 300);
			processes.push_back(fork());
			if (processes.back() > 0)
				continue;
			start();
			for (meeting->ready++; meeting->ready < copies;)
				sched_yield();
			for (int n = 1; n <= saves && !save->overtaken; n++) {
				usleep(useconds_t(pause_us));
				earn(1000 * (i + 1) + n);
				if (!save->unsaved)
					meeting->players[i].money = 1000 * (i + 1) + n;
			}
			_exit(0);
		}
		if (one_is_killed || one_is_slow) {
			while (meeting->ready < copies)
				sched_yield();
			usleep(useconds_t(random() % 2000));
			kill(processes[0], one_is_killed ? SIGKILL : SIGSTOP);
		}
		if (one_is_slow) {
			usleep(200'000);
			kill(processes[0], SIGCONT);
		}
		for (const pid_t process : processes)
			waitpid(process, nullptr, 0);

		std::map<int, int> kept; // of each player
		const int shown = money();
		kept[shown / 1000] = shown;
		const PackedStringArray others = save->set_aside().split("\n", false);
		for (const String &name : others) {
			Dictionary data;
			ASSERT_TRUE(read_json_file("user://" + name, data)) << text(name);
			const int there = int(Dictionary(Dictionary(Array(data["farms"])[0])["farm"])["money"]);
			EXPECT_FALSE(kept.contains(there / 1000)) << "the title tells of one farm twice";
			kept[there / 1000] = there;
		}
		for (int i = 0; i < copies; i++)
			EXPECT_GE(kept[i + 1], meeting->players[i].money) << "player " << i + 1 << " of round " << round;
	}
	munmap(memory, sizeof(Meeting));
}

TEST_F(SaveFile, OwnFarmWaitsDuringAVisit) {
	start();
	earn(10);
	Dictionary theirs;
	theirs["money"] = 999;
	save->begin_visit(theirs);
	save->begin_visit(theirs); // on to the next friend
	save->farm_state()["money"] = 11; // sold to a friend meanwhile
	save->write_file();
	EXPECT_FALSE(save->new_farm());
	save->switch_farm(0);
	EXPECT_EQ(int(save->farm["money"]), 999);
	save->end_visit();
	EXPECT_EQ(int(save->farm["money"]), 11);
	EXPECT_EQ(money(), 11);
	Dictionary(save->farms[0]).get("farm", Dictionary()).operator Dictionary()["money"] = 12;
	EXPECT_EQ(int(save->farm["money"]), 12) << "the slot and the farm on the screen are one";
}

TEST_F(SaveFile, FarmsComeAndGo) {
	start();
	earn(1);
	EXPECT_TRUE(save->new_farm());
	EXPECT_TRUE(save->new_farm());
	earn(3);
	EXPECT_TRUE(save->new_farm());
	save->switch_farm(2);
	save->delete_farm(1);
	EXPECT_EQ(save->active, 1);
	EXPECT_EQ(int(save->farm["money"]), 3) << "the same farm stays on the screen";
	EXPECT_TRUE(save->new_farm());
	EXPECT_EQ(text(Dictionary(save->farms[3])["name"]), "FARM 2");
	while (save->farms.size() < 6)
		EXPECT_TRUE(save->new_farm());
	EXPECT_FALSE(save->new_farm());
	save->switch_farm(0);
	EXPECT_EQ(money(), 1);
	while (save->farms.size() > 1)
		save->delete_farm(0);
	save->delete_farm(0);
	EXPECT_EQ(save->farms.size(), 1);
	EXPECT_TRUE(save->farm.is_empty());
}

TEST_F(SaveFile, Progress) {
	Dictionary levels, farm;
	farm["levels"] = levels;
	levels["stack"] = 1.0;
	const float one_level = Save::farm_progress(farm);
	EXPECT_GT(one_level, 0.0f);
	levels["coop_a"] = 20.0;
	EXPECT_FALSE(Save::has_progress(farm));
	EXPECT_FLOAT_EQ(Save::farm_progress(farm), 21 * one_level);
	levels["shoes"] = 0;
	EXPECT_TRUE(Save::has_progress(farm));
	farm.erase("levels");
	farm["money"] = 0.9;
	EXPECT_FALSE(Save::has_progress(farm));
	EXPECT_EQ(Save::farm_progress(Dictionary()), 0.0f);
}

TEST_F(SaveFile, LaunchWords) {
	write("user://debug_args.txt", "  --calm   --save=c\n");
	start({ "--save=a", "--save=b" });
	EXPECT_EQ(Save::launch_args(), Array::make("--save=a", "--save=b", "--calm", "--save=c"));
	save->write_file();
	EXPECT_TRUE(FileAccess::file_exists("user://save_c.json"));
	EXPECT_FALSE(FileAccess::file_exists(kSave));
}

TEST_F(SaveFile, AnUnknownSwitchStopsTheStart) {
	write(kSave, R"({"farm":{"money":7}})");
	const String before = FileAccess::get_file_as_string(kSave);
	write("user://debug_args.txt", "--sav=look");
	for (const char *word : { "--sav=look", "--save", "--maxfarm=1", "play" }) {
		start({ "--play", word, "--maxfarm" });
		EXPECT_TRUE(tree->_wants_quit()) << word;
		expect_error(text(vformat("KESTOVA doesn't know the switch \"%s\"", word)));
		save->farm["money"] = 1;
		save->write_file();
	}
	EXPECT_EQ(FileAccess::get_file_as_string(kSave), before);
	start({ "--play", "--walk", "--walk=2", "--save=look" });
	EXPECT_EQ(text(save->path), "user://save_look.json");
}

// A switch that is missing there would stop the very start that it was written for.
TEST(KnownSwitches, AreAllThatTheSourcesRead) {
	const std::regex name(R"re("(--[a-z0-9-]+=?)")re");
	int found = 0;
	for (const auto &entry : std::filesystem::recursive_directory_iterator(KESTOVA_PROJECT_DIR "/../src")) {
		if (!entry.is_regular_file() || entry.path().filename() == "known_switches.cpp")
			continue;
		std::stringstream source;
		source << std::ifstream(entry.path()).rdbuf();
		const std::string code = source.str();
		for (std::sregex_iterator match(code.begin(), code.end(), name), none; match != none; ++match, found++)
			EXPECT_TRUE(is_known_switch(String((*match)[1].str().c_str()))) << (*match)[1] << " in " << entry.path();
	}
	EXPECT_GT(found, 100);
}

TEST_F(SaveFile, RefusesOtherPeoplesPaths) {
	write(kSave, R"({"farm":{"money":7}})");
	const String before = FileAccess::get_file_as_string(kSave);
	for (const char *name : { "/../save", "../save", "a/b", "a:b", "a\\b" }) {
		start({ String("--save=") + name });
		save->farm["money"] = 1;
		save->write_file();
		expect_error("KESTOVA --save= takes a plain file name");
	}
	EXPECT_EQ(FileAccess::get_file_as_string(kSave), before);
	EXPECT_EQ(DirAccess::get_files_at("user://").size(), 1);
}
