// The program that people start: what it does with bad input, and a short run.

#include "support/fixture.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include <sys/wait.h>

namespace godot {

namespace {

namespace fs = std::filesystem;

struct Host : KestovaTest {
	std::string output;

	fs::path folder(const char *name) {
		fs::path made = fs::path(user_dir) / name;
		fs::create_directories(made);
		return made;
	}

	static void write(const fs::path &path, const std::string &content) { std::ofstream(path) << content; }

	// The exit status; `output` gets everything that it printed.
	int run(const std::string &arguments, const std::string &before = "") {
		output.clear();
		std::string command = before + "XDG_DATA_HOME='" + user_dir + "/data' " KESTOVA_HOST " " + arguments + " 2>&1";
		FILE *pipe = popen(command.c_str(), "r");
		char part[4096];
		while (size_t count = fread(part, 1, sizeof(part), pipe))
			output.append(part, count);
		return WEXITSTATUS(pclose(pipe));
	}
};

TEST_F(Host, BadInputIsOneLineThatSaysHowToMendIt) {
	const std::string whole = "[application]\nrun/main_scene=\"res://main.tscn\"\n";
	const std::string library = "[configuration]\nentry_symbol=\"quorvel_init\"\n[libraries]\nlinux.x86_64=\"res://libquorvel.linux.template_release.x86_64.so\"\n";
	const struct {
		const char *name, *options;
		std::string settings, extension, scene;
		const char *told;
	} kCases[] = {
		{ "option", "--fast", whole, library, "", "Unknown option '--fast'" },
		{ "number", "--fixed-fps none", whole, library, "", "--fixed-fps needs N, not 'none'" },
		{ "size", "--resolution 100", whole, library, "", "--resolution needs WxH" },
		{ "value", "--quit-after", whole, library, "", "--quit-after needs FRAMES" },
		{ "movie_folder", "--write-movie lost/a.png", whole, library, "", "folder lost for --write-movie is missing" },
		{ "movie", "--headless --write-movie a.png", whole, library, "", "nothing to write with --headless" },
		{ "nothing", "", "", "", "", "file project.godot" },
		{ "settings", "", "[application]\nx=", library, "", "project.godot, line 2: a value is missing" },
		{ "no_library", "", whole, "", "", ".gdextension file is missing" },
		{ "lost_library", "", whole, "[configuration]\nentry_symbol=\"a\"\n[libraries]\nlinux.x86_64=\"res://lost.so\"\n", "", "lost.so is missing" },
		{ "bad_library", "", whole, "[configuration]\nentry_symbol=\"a\"\n[libraries]\nlinux.x86_64=\"res://main.tscn\"\n", "no ELF", "can't be loaded" },
		{ "symbol", "", whole, "[configuration]\nentry_symbol=\"lost_init\"\n" + library.substr(library.find("[lib")), "", "no entry symbol 'lost_init'" },
		{ "no_main", "", "[application]\n", library, "", "no main scene" },
		{ "lost_main", "", whole, library, "", "res://main.tscn" },
		{ "class", "", whole, library, "[gd_scene]\n[node name=\"A\" type=\"NoSuchNode\"]\n", "no node class 'NoSuchNode'" },
		{ "uid", "", "[application]\nrun/main_scene=\"uid://b4\"\n", library, "[gd_scene format=3 uid=\"uid://b4\"]\n[node name=\"A\" type=\"NoSuchNode\"]\n", "no node class 'NoSuchNode'" },
		{ "lost_uid", "", "[application]\nrun/main_scene=\"uid://b4\"\n", library, "[gd_scene format=3 uid=\"uid://b5\"]\n", "uid://b4" },
	};
	for (const auto &c : kCases) {
		fs::path project = folder(c.name);
		const std::pair<const char *, const std::string &> files[] = { { "project.godot", c.settings }, { "game.gdextension", c.extension }, { "main.tscn", c.scene } };
		for (const auto &[name, content] : files) {
			if (!content.empty())
				write(project / name, content);
		}
		EXPECT_EQ(run("--headless --path " + project.string() + " " + c.options), 1) << c.name;
		EXPECT_NE(output.find(c.told), std::string::npos) << c.name << ": " << output;
		EXPECT_EQ(std::count(output.begin(), output.end(), '\n'), 1) << c.name << ": " << output;
	}
}

TEST_F(Host, WithoutADisplayItSaysSo) {
	if (getenv("DISPLAY") || getenv("WAYLAND_DISPLAY"))
		GTEST_SKIP() << "this machine has a display";
	const char *driver = getenv("SDL_VIDEODRIVER");
	const std::string before = driver ? driver : "";
	unsetenv("SDL_VIDEODRIVER");
	int status = run("--quit-after 1 --path " KESTOVA_PROJECT_DIR);
	if (driver)
		setenv("SDL_VIDEODRIVER", before.c_str(), 1);
	EXPECT_EQ(status, 1);
	EXPECT_NE(output.find("--headless"), std::string::npos) << output;
}

TEST_F(Host, PlaysTheProjectAndEnds) {
	EXPECT_EQ(run("--headless --path " KESTOVA_PROJECT_DIR " --fixed-fps 60 --quit-after 30 -- --play"), 0) << output;
	EXPECT_EQ(output.find("ERROR"), std::string::npos) << output;
	EXPECT_TRUE(fs::exists(fs::path(user_dir) / "data/godot/app_userdata/Kestova/logs/godot.log"));
	EXPECT_EQ(run("--help"), 0);
	EXPECT_NE(output.find("--write-movie FILE.png"), std::string::npos);
}

#ifndef __SANITIZE_ADDRESS__ // it has a report of its own
TEST_F(Host, ACrashIsLoggedWithTheGamesFunctionsEvenWhenTheStackIsFull) {
	run("--headless --path " KESTOVA_PROJECT_DIR " --quit-after 1", "ulimit -s 24; env -i "); // kilobytes: enough to start, but not to get the texts ready
	for (const char *part : { "handle_crash: ", "godot::Save::_ready() (libquorvel.", "godot::SceneTree::_start() (kestova+", "END OF BACKTRACE" })
		EXPECT_NE(output.find(part), std::string::npos) << part << " is missing in: " << output;
}
#endif

} // namespace

} // namespace godot
