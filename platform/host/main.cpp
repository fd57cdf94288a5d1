// Plays the project: settings, extension library, autoload nodes, main scene, frames.

#include "core/clock.h"
#include "core/log.h"
#include "core/runtime.h"
#include "host/crash.h"
#include "host/options.h"
#include "net/network.h"
#include "render/gl_tables.h"
#include "render/server.h"
#include "scene/project_tree.h"
#include "sound/sound.h"
#include "system/files.h"
#include "system/log_file.h"
#include "system/text_format.h"

#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/core/gate.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <SDL2/SDL.h>
#include <gdextension_interface.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <thread>

#include <dlfcn.h>
#include <sys/socket.h>

namespace godot {

namespace {

using SteadyClock = std::chrono::steady_clock;

constexpr double kHeadlessFps = 60; // nobody waits for a screen then
constexpr double kMostFps = 500; // in case the screen sets no pace

volatile std::sig_atomic_t wants_end = 0;

PackedStringArray strings(const std::vector<std::string> &words) {
	PackedStringArray list;
	for (const std::string &word : words)
		list.append(from_std(word));
	return list;
}

// ---- the game's library ----

struct Library {
	GDExtensionInitialization steps = {};

	bool load(std::string &fault);
	void start() {
		for (int level = 0; level < GDEXTENSION_MAX_INITIALIZATION_LEVEL; level++)
			steps.initialize(steps.userdata, GDExtensionInitializationLevel(level));
	}
	void end() {
		for (int level = GDEXTENSION_MAX_INITIALIZATION_LEVEL; level-- > 0;)
			steps.deinitialize(steps.userdata, GDExtensionInitializationLevel(level));
	}
};

// The game's library is linked against this program, and asks for nothing by name.
GDExtensionInterfaceFunctionPtr no_function(const char *) {
	return nullptr;
}

bool Library::load(std::string &fault) {
	std::string folder = files::project_folder(), file;
	for (const std::string &name : files::names(folder, false)) {
		if (name.ends_with(".gdextension"))
			file = name;
	}
	std::string text;
	if (file.empty() || !files::read_all(folder + "/" + file, text)) {
		fault = "The project " + folder + " names no library: a readable .gdextension file is missing there.";
		return false;
	}
	TextReader reader(text);
	TextSection section;
	String symbol, path;
	while (reader.next(section)) {
		if (section.name == "configuration")
			symbol = section.values.get("entry_symbol", "");
		else if (section.name == "libraries")
			path = section.values.get("linux.x86_64", "");
	}
	if (!reader.error.empty() || symbol.is_empty() || path.is_empty()) {
		fault = folder + "/" + file + ": " + (reader.error.empty() ? "entry_symbol or the library linux.x86_64 is missing" : "line " + std::to_string(reader.line) + ": " + reader.error) + ".";
		return false;
	}

	// the one that was built together with this program goes first
	std::string beside = to_std(OS::get_singleton()->get_executable_path().get_base_dir() + "/" + path.get_file());
	std::string library = files::is_file(beside) ? beside : files::real_path(path);
	if (!files::is_file(library)) {
		fault = "The game's library " + library + " is missing: ./play builds it.";
		return false;
	}
	gate_open = false;
	void *handle = dlopen(library.c_str(), RTLD_NOW | RTLD_LOCAL);
	gate_open = true;
	if (!handle) {
		fault = std::string("The game's library can't be loaded: ") + dlerror() + ". Build it anew with ./play.";
		return false;
	}
	auto entry = reinterpret_cast<GDExtensionInitializationFunction>(dlsym(handle, to_std(symbol).c_str()));
	if (!entry || !entry(no_function, handle, &steps) || !steps.initialize || !steps.deinitialize) {
		fault = "The game's library " + library + (entry ? " refuses to start." : " has no entry symbol '" + to_std(symbol) + "'. " + file + " must name the right one.");
		return false;
	}
	return true;
}

// ---- its window ----

bool open_window(const Options &options, SceneTree *tree, std::string &fault) {
	ProjectSettings *settings = ProjectSettings::get_singleton();
	Vector2i size = fit_root_to_project(tree);
	if (options.width > 0)
		size = Vector2i(options.width, options.height);
	if (options.is_headless) {
		gl::forbid();
		DisplayServer::get_singleton()->_draws = false;
	} else {
		std::string why;
		if (!gl::open_window(to_std(settings->get_setting("application/config/name", "")), size.x, size.y, &why)) {
			fault = "No window can be opened: " + why + ". Start it on a desktop, or with --headless, or draw without a screen with SDL_VIDEODRIVER=offscreen.";
			return false;
		}
	}
	tree->get_root()->set_size(size);
	return true;
}

bool write_picture(SceneTree *tree, const std::string &movie, int64_t frame) {
	char number[16];
	snprintf(number, sizeof(number), "%08d", int(frame));
	std::string path = movie.substr(0, movie.size() - 4) + number + ".png";
	Ref<ViewportTexture> texture = tree->get_root()->get_texture();
	Ref<Image> image = texture.is_valid() ? texture->get_image() : Ref<Image>();
	if (image.is_valid() && image->save_png(from_std(path)) == OK)
		return true;
	log_error("write_picture", __FILE__, __LINE__, "Can't write the picture " + path + ": the run ends here.");
	return false;
}

// ---- its frames ----

// False once the other end has gone.
bool wait_for_turn(int socket) {
	char byte = 0;
	return send(socket, &byte, 1, MSG_NOSIGNAL) == 1 && recv(socket, &byte, 1, 0) == 1;
}

void play(SceneTree *tree, const Options &options) {
	SteadyClock::time_point last = SteadyClock::now();
	for (int64_t frame = 0; options.quit_after == 0 || frame < options.quit_after; frame++) {
		SteadyClock::time_point now = SteadyClock::now();
		double seconds = options.fixed_fps > 0 ? 1 / options.fixed_fps : std::min(std::chrono::duration<double>(now - last).count(), kLongestFrame_s);
		last = now;
		if (options.turns && !wait_for_turn(options.turns))
			wants_end = 1;
		if (wants_end) {
			wants_end = 0;
			tree->_close_request();
		}
		bool goes_on = tree->_frame(seconds);
		if (!options.movie.empty() && !write_picture(tree, options.movie, frame))
			return tree->quit(1); // the usual way out, so that the farm is saved
		if (!goes_on)
			return;
		if (options.fixed_fps > 0)
			continue;
		double fps = options.is_headless || gl::is_minimized() ? kHeadlessFps : kMostFps;
		std::this_thread::sleep_until(now + std::chrono::duration_cast<SteadyClock::duration>(std::chrono::duration<double>(1 / fps)));
	}
}

int fail(const std::string &fault) {
	log_print_error("kestova: " + fault);
	return 1;
}

int run(int count, char **words) {
	Options options;
	std::string fault;
	if (!read_options(count, words, options, fault))
		return fail(fault);
	if (options.wants_help) {
		printf("%s", help_text().c_str());
		return 0;
	}

	log_strict = options.is_strict;
	start_runtime();
	OS::get_singleton()->_set_launch_words(strings(options.game_words));
	OS::get_singleton()->_set_feature("movie", !options.movie.empty());
	ProjectSettings *settings = ProjectSettings::get_singleton();
	String text_fault;
	if (settings->_load(from_std(options.project), text_fault) != OK)
		return fail(to_std(text_fault));
	if (files::make_folder(files::user_folder(), true) != OK)
		return fail("The folder " + files::user_folder() + " for the saved game can't be made: give the user the right to write there.");
	render::choose_method(from_std(options.rendering_method));
	Library library;
	if (!library.load(fault))
		return fail(fault);
	if (bool(settings->get_setting("debug/file_logging/enable_file_logging", false)))
		start_log_file(settings->get_setting("debug/file_logging/log_path", "user://logs/godot.log"));
	watch_for_crashes();
	Engine::get_singleton()->set_time_scale(options.time_scale);
	engine_clock.follow_steps = options.fixed_fps > 0 && !options.keeps_real_clock;
	network().loss = options.packet_loss / 100;
	if (options.seed)
		UtilityFunctions::seed(options.seed);
	library.start();

	SceneTree *tree = memnew(SceneTree);
	if (!open_window(options, tree, fault) || !fill_tree(tree, fault)) {
		memdelete(tree);
		return fail(fault);
	}
	// asked to end, the game saves first; asked again, it ends
	for (int number : { SIGINT, SIGTERM, SIGHUP }) {
		struct sigaction action = {};
		action.sa_handler = [](int) { wants_end = 1; };
		action.sa_flags = int(SA_RESETHAND);
		sigaction(number, &action, nullptr);
	}
	tree->_start();
	if (!options.is_headless && options.fixed_fps == 0) // a sound card knows only real time
		open_sound_device();
	play(tree, options);
	close_sound_device();
	tree->_finish();
	int exit_code = tree->_get_exit_code();
	memdelete(tree);
	library.end();
	stop_log_file();
	return exit_code;
}

} // namespace

} // namespace godot

int main(int count, char **words) {
	godot::gate_open = true;
	return godot::run(count, words);
}
