// What could cost a player his farm: two copies of the game on one save, a flipped bit, a full disk.

#include "play/farm_play.h"

#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/profile/updater.h"
#include "game/world/world.h"
#include "support/files.h"
#include "system/files.h"

#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/json.hpp>

#include <filesystem>
#include <fstream>
#include <random>

#include <sched.h>
#include <sys/mount.h>

namespace godot {

namespace {

struct SafeFarm : FarmPlay {
	SafeFarm() { frame_s = 0.05; }

	std::string save_file() const { return user_dir + "/save.json"; }

	static Dictionary saved_farm(const String &path) {
		Dictionary data;
		EXPECT_TRUE(read_json_file(path, data)) << text(path);
		const Array farms = read_array(data, "farms");
		return farms.is_empty() ? Dictionary() : read_dictionary(farms[0], "farm");
	}
	static int64_t money_in(const String &path) { return read_int64(saved_farm(path), "money"); }
	// A second copy of the game has played on and saved.
	static void save_elsewhere(int64_t money) {
		Dictionary data;
		ASSERT_TRUE(read_json_file("user://save.json", data));
		read_dictionary(read_array(data, "farms")[0], "farm")["money"] = money;
		FileAccess::open("user://save.json", FileAccess::WRITE)->store_string(JSON::stringify(data));
	}
	void pause_and_save() {
		world()->hud->open_pause();
		wait(0.5);
		tap("SAVE GAME");
		wait(0.5);
	}
};

struct SafeFarmOnAnyScreen : SafeFarm, ::testing::WithParamInterface<bool> {};
INSTANTIATE_TEST_SUITE_P(, SafeFarmOnAnyScreen, ::testing::Bool(), [](const auto &wide) { return wide.param ? "Wide" : "Upright"; });

TEST_P(SafeFarmOnAnyScreen, OfTwoCopiesOfTheGameNeitherWritesOverTheOther) {
	window = GetParam() ? kWide : kUpright;
	const auto look = [this](const std::string &name) { shot((GetParam() ? "wide_" : "upright_") + name); };
	play({ "--money=100" });
	Save::instance->name = "Nadia";
	world()->save_now();
	save_elsewhere(5000);
	expect_error("its own is kept as");
	ASSERT_TRUE(wait_until([this] { return !world(); }, 25)) << "the next automatic save finds it";
	wait(1);
	expect_text("YOUR FARM WAS OPEN TWICE!");
	expect_text("save_2.json");
	look("open_twice");
	EXPECT_EQ(money_in("user://save.json"), 5000);
	EXPECT_EQ(money_in("user://save_2.json"), 100);
	tap("OK");
	tap("CONTINUE");
	wait_for_farm();
	EXPECT_EQ(world()->money, 5000);

	world()->money = 5001;
	save_elsewhere(9000);
	restart({}); // a player who closes the window is told at the next start
	wait(1);
	expect_text("save_3.json");
	EXPECT_EQ(money_in("user://save_3.json"), 5001);
	tap("OK");
	restart({});
	wait(1);
	EXPECT_FALSE(sees("YOUR FARM WAS OPEN TWICE!")) << "once is enough";

	tap("MY FARMS");
	wait(0.5);
	save_elsewhere(9300);
	tap("NEW FARM"); // in a list that is out of date
	wait(1.5);
	expect_text("save_4.json");
	EXPECT_FALSE(scene_root()->is_loading() || world());
	EXPECT_EQ(Save::instance->farms.size(), 1);
	tap("OK");

	save_elsewhere(9500); // while this one shows its title
	tap("CONTINUE");
	wait_for_farm();
	EXPECT_EQ(world()->money, 9500);
	EXPECT_FALSE(FileAccess::file_exists("user://save_5.json"));
}

TEST_F(SafeFarm, TheTitleTellsOfASaveThatItCantRead) {
	play({ "--money=100" });
	Save::instance->name = "Nadia";
	world()->save_now();
	end();
	save_elsewhere(200);
	std::string saved;
	ASSERT_TRUE(files::read_all(save_file(), saved));
	const auto put_back = [this](const std::string &bytes) { std::ofstream(save_file()) << bytes; };

	put_back("\xef\xbb\xbf" + saved); // by an editor that marks its files
	start();
	wait(1);
	EXPECT_FALSE(sees("YOUR SAVE CAN'T BE READ!"));
	EXPECT_EQ(read_int64(Save::instance->farm, "money"), 200);

	put_back("PK" + saved); // while the title shows
	expect_error("unreadable: kept as .corrupt");
	expect_error("save restored from");
	tap("CONTINUE");
	wait(1.5);
	expect_text("YOUR SAVE CAN'T BE READ!");
	expect_text("AN OLDER ONE IS HERE");
	expect_text("save.json.corrupt");
	shot("unreadable_save");
	find<Updater>()->emit_signal("found", dictionary_of({ { "version", "99" } }));
	wait(0.5);
	tap("KEEP PLAYING THIS VERSION");
	expect_text("save.json.corrupt");
	wait(0.5);
	EXPECT_FALSE(scene_root()->is_loading() || world());
	tap("OK");
	tap("CONTINUE");
	wait_for_farm();
	EXPECT_EQ(world()->money, 100);
}

struct LanSafeFarm : SafeFarm {};

TEST_F(LanSafeFarm, ASessionEndsWhenAnotherCopyOfTheGameHasChangedFarms) {
	play({ "--money=100" });
	Save::instance->name = "Nadia";
	ASSERT_EQ(text(Net::instance->host("", "sep", "")), "");
	const auto go_to_title = [this] {
		world()->hud->open_pause();
		wait(0.5);
		tap("SAVE & MENU");
		wait(1.5);
	};
	go_to_title();
	save_elsewhere(5000);
	tap("CONTINUE");
	wait_for_farm();
	EXPECT_EQ(world()->money, 5000);
	EXPECT_TRUE(Net::instance->is_host()) << "it is still the same farm";

	for (const char *button : { "CONTINUE", "MY FARMS" }) {
		if (!Net::instance->is_host()) {
			ASSERT_EQ(text(Net::instance->host("", "sep", "")), "");
		}
		go_to_title();
		Dictionary data;
		ASSERT_TRUE(read_json_file("user://save.json", data));
		read_array(data, "farms").append(dictionary_of({ { "name", "NEXT" }, { "id", button }, { "farm", dictionary_of({ { "money", 7 } }) } }));
		data["active"] = read_array(data, "farms").size() - 1;
		FileAccess::open("user://save.json", FileAccess::WRITE)->store_string(JSON::stringify(data));
		tap(button);
		wait(1);
		EXPECT_EQ(Net::instance->state, NetState::OFF) << button;
		if (sees("PLAYING"))
			tap("PLAYING");
		wait_for_farm();
		EXPECT_EQ(world()->money, 7);
	}
}

// KESTOVA_FLIPS: how many bits are flipped, one at a time
TEST_F(SafeFarm, AFlippedBitCostsOneSaveAndNeverLoadsAnotherFarm) {
	play({ "--stage=120", "--money=5000" });
	wait(20);
	world()->save_now();
	wait(1);
	end();
	tree->_start();
	const Dictionary older = saved_farm("user://save.json.bak");
	for (const char *file : { "/save.json", "/save.json.bak" })
		std::filesystem::copy(user_dir + file, user_dir + file + ".whole");
	const auto put_back = [this](const std::string &file) {
		std::filesystem::remove(user_dir + file);
		std::filesystem::create_hard_link(user_dir + file + ".whole", user_dir + file);
	};

	std::string whole;
	ASSERT_TRUE(files::read_all(save_file(), whole));
	const auto written_at = std::filesystem::last_write_time(save_file());
	std::mt19937 random(1);
	const int flips = getenv("KESTOVA_FLIPS") ? atoi(getenv("KESTOVA_FLIPS")) : 100;
	for (int flip = 0; flip < flips; flip++) {
		std::string altered = whole;
		const size_t place = random() % altered.size();
		altered[place] ^= char(1 << random() % 8);
		std::filesystem::remove(save_file());
		std::ofstream(save_file()) << altered;
		std::filesystem::last_write_time(save_file(), written_at);

		Save *save = add(memnew(Save));
		ASSERT_TRUE(save->farm == older) << "byte " << place << ", now " << altered.substr(place, 1);
		memdelete(save);
		put_back("/save.json.bak");
	}
	for (const std::string &error : errors())
		expect_error(error);
	EXPECT_GE(errors().size(), size_t(flips));
}

// The save's folder becomes a disk of its own, which other things fill.
TEST_F(SafeFarm, OnAFullDiskTheGameSaysThatItCantSave) {
	if (unshare(CLONE_NEWNS) != 0 || mount("none", "/", nullptr, MS_REC | MS_PRIVATE, nullptr) != 0 || mount("tmpfs", user_dir.c_str(), "tmpfs", 0, "size=1m") != 0)
		GTEST_SKIP() << "this system allows no disk of one's own";
	play({ "--money=100" });
	Save::instance->name = "Nadia";
	world()->save_now();
	std::ofstream(user_dir + "/film") << std::string(2 << 20, 'x');

	world()->money = 200;
	expect_error("KESTOVA");
	expect_text(Save::kUnsavedText, 25);
	shot("full_disk");
	wait(8);
	EXPECT_FALSE(sees(Save::kUnsavedText));
	wait(25);
	EXPECT_FALSE(sees(Save::kUnsavedText)) << "once is enough";
	pause_and_save();
	expect_text("NOT SAVED!");
	shot("not_saved");
	tap("SAVE & MENU");
	wait(1);
	expect_text(Save::kUnsavedText);
	shot("full_disk_title");
	tap("CONTINUE");
	wait_for_farm();
	EXPECT_EQ(world()->money, 200) << "as long as the game runs nothing is lost";

	std::filesystem::remove(user_dir + "/film");
	expect_text("YOUR FARM IS SAVED AGAIN!", 25);
	pause_and_save();
	expect_text("SAVED!");
	EXPECT_FALSE(sees("NOT SAVED!"));
	end();
	EXPECT_EQ(money_in("user://save.json"), 200);
	umount2(user_dir.c_str(), MNT_DETACH);
}

} // namespace

} // namespace godot
