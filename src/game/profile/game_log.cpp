#include "game/profile/game_log.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

GameLog *GameLog::instance = nullptr;

namespace {

constexpr float kPerfSeconds = 5;
constexpr char kLog[] = "Kestova_log";
constexpr char kEngineLog[] = "Kestova_engine_log";

int64_t megabytes(uint64_t bytes) {
	return int64_t(bytes >> 20);
}

// The engine's own, then the game's.
String launch_words() {
	PackedStringArray words = OS::get_singleton()->get_cmdline_args();
	for (const String &word : OS::get_singleton()->get_cmdline_user_args())
		words.append(word.begins_with("--hotspotcode=") ? String("--hotspotcode=...") : word); // a Wi-Fi password
	return String(" ").join(words);
}

} // namespace

GameLog::GameLog() {
	if (!instance)
		instance = this;
}

GameLog::~GameLog() {
	if (instance == this)
		instance = nullptr;
}

void GameLog::_bind_methods() {
	ClassDB::bind_method(D_METHOD("line", "msg"), &GameLog::line);
}

void GameLog::_ready() {
	set_process_mode(PROCESS_MODE_ALWAYS);
	if (OS::get_singleton()->has_feature("pc")) {
		log_dir = log_dir_choice();
		rotate();
		file = FileAccess::open(log_dir.path_join(kLog) + ".txt", FileAccess::WRITE);
	}
	if (file.is_null()) {
		set_process(false);
		return;
	}
	write_header();
	copy_engine_log();
}

// Beside the program, where players find it, unless it is installed where nobody may write. On macOS that is inside the
// app, whose signature a new file would break.
String GameLog::log_dir_choice() const {
	if (OS::get_singleton()->has_feature("template") && !OS::get_singleton()->has_feature("macos")) {
		const String beside = OS::get_singleton()->get_executable_path().get_base_dir().path_join("logs");
		const String probe = beside.path_join(".write_test");
		if (DirAccess::make_dir_recursive_absolute(beside) == OK && FileAccess::open(probe, FileAccess::WRITE).is_valid()) {
			DirAccess::remove_absolute(probe);
			return beside;
		}
	}
	const String user = ProjectSettings::get_singleton()->globalize_path("user://logs");
	DirAccess::make_dir_recursive_absolute(user);
	return user;
}

void GameLog::rotate() const {
	for (const char *name : { kEngineLog, kLog }) {
		const String last = log_dir.path_join(name) + ".txt";
		if (FileAccess::file_exists(last))
			DirAccess::rename_absolute(last, log_dir.path_join(name) + "_previous.txt");
	}
}

void GameLog::write_header() {
	const OS *os = OS::get_singleton();
	const ProjectSettings *settings = ProjectSettings::get_singleton();
	DisplayServer *display = DisplayServer::get_singleton();
	RenderingServer *rendering = RenderingServer::get_singleton();
	const Dictionary memory = os->get_memory_info();
	const int32_t screen = display->window_get_current_screen();

	line("===== Kestova started =====");
	line(vformat("date: %s", Time::get_singleton()->get_datetime_string_from_system(false, true)));
	line(vformat("game: %s  godot: %s  debug_build: %s", settings->get_setting("application/config/version", "dev"), Engine::get_singleton()->get_version_info()["string"], os->is_debug_build() ? "true" : "false"));
	line(vformat("os: %s %s  locale: %s", os->get_name(), os->get_version(), os->get_locale()));
	line(vformat("cpu: %s  cores: %d", os->get_processor_name(), os->get_processor_count()));
	line(vformat("ram: %d MB total, %d MB free", megabytes(int64_t(memory.get("physical", 0))), megabytes(int64_t(memory.get("free", 0)))));
	line(vformat("gpu: %s | %s", rendering->get_video_adapter_vendor(), rendering->get_video_adapter_name()));
	line(vformat("graphics api: %s  renderer: %s", rendering->get_video_adapter_api_version(), rendering->get_rendering_device() ? settings->get_setting("rendering/renderer/rendering_method", "") : Variant("gl_compatibility")));
	line(vformat("screen: %s @ %.0f Hz, scale %.2f  window: %s", display->screen_get_size(screen), display->screen_get_refresh_rate(screen), display->screen_get_scale(screen), display->window_get_size()));
	line(vformat("exe: %s", os->get_executable_path()));
	line(vformat("save/user dir: %s", os->get_user_data_dir()));
	line(vformat("args: %s", launch_words()));
	line(vformat("log dir: %s", log_dir));
}

void GameLog::line(const String &msg) {
	if (file.is_null())
		return;
	file->store_string(vformat("[%s] %s\n", Time::get_singleton()->get_time_string_from_system(), msg));
	file->flush(); // a crash must not take the last lines with it
}

void GameLog::_process(double dt) {
	perf_timer += float(dt);
	if (perf_timer < kPerfSeconds)
		return;
	perf_timer = 0;
	const Node *scene = get_tree()->get_current_scene();
	Performance *monitors = Performance::get_singleton();
	line(vformat("fps %d  mem %d MB  nodes %d  draw_calls %d  scene %s",
			Engine::get_singleton()->get_frames_per_second(),
			megabytes(OS::get_singleton()->get_static_memory_usage()),
			monitors->get_monitor(Performance::OBJECT_NODE_COUNT),
			monitors->get_monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME),
			scene ? String(scene->get_name()) : String("-")));
	copy_engine_log();
}

void GameLog::_notification(int what) {
	if (file.is_null())
		return;
	switch (what) {
		case NOTIFICATION_PREDELETE:
			line("===== Kestova closed normally =====");
			copy_engine_log();
			break;
		case NOTIFICATION_WM_CLOSE_REQUEST:
			line("close requested");
			break;
		case NOTIFICATION_CRASH:
			line("CRASH");
			copy_engine_log();
			break;
		case NOTIFICATION_APPLICATION_FOCUS_IN:
			line("window focused");
			break;
		case NOTIFICATION_APPLICATION_FOCUS_OUT:
			line("window lost focus");
			break;
	}
}

String GameLog::engine_log_path() const {
	const ProjectSettings *settings = ProjectSettings::get_singleton();
	return settings->globalize_path(settings->get_setting("debug/file_logging/log_path", "user://logs/godot.log"));
}

// The engine's log only grows: what is new goes to the end of the copy.
void GameLog::copy_engine_log() {
	const String from = engine_log_path();
	const String to = log_dir.path_join(kEngineLog) + ".txt";
	if (!FileAccess::file_exists(from))
		return;
	Ref<FileAccess> log = FileAccess::open(from, FileAccess::READ);
	if (log.is_null())
		return;
	const int64_t length = log->get_length();
	if (length == engine_len)
		return;
	const bool grown = engine_len >= 0 && length > engine_len;
	Ref<FileAccess> copy = FileAccess::open(to, grown ? FileAccess::READ_WRITE : FileAccess::WRITE);
	if (copy.is_null())
		return;
	const int64_t start = grown ? engine_len : 0;
	log->seek(start);
	copy->seek(start);
	copy->store_buffer(log->get_buffer(length - start));
	engine_len = length;
}

} // namespace godot
