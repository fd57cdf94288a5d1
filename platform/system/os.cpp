#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/scene_tree.hpp>

#include "system/files.h"

#include <godot_cpp/core/error_macros.hpp>

#include <cstdlib>
#include <fstream>
#include <set>

#include <fcntl.h>
#include <malloc.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

namespace godot {

ENGINE_CLASS_IMPL(OS)

namespace {

#ifdef NDEBUG
constexpr bool kIsDebug = false;
#else
constexpr bool kIsDebug = true;
#endif

struct Machine {
	PackedStringArray user_words;
	std::set<std::string> features_on, features_off; // set from outside
	String name = "Linux", version, unique_id;
	PackedStringArray asked, granted; // permissions
	void (*shell)(const String &uri) = nullptr;
};

Machine &machine() {
	static Machine *one = new Machine;
	return *one;
}

// "RECORD_AUDIO" is short for "android.permission.RECORD_AUDIO".
String full_permission(const String &name) {
	return name.contains(".") ? name : "android.permission." + name;
}

// The value of a line "KEY: value" or KEY="value" in one of the system's text files.
std::string find_line(const char *file, const std::string &key, char separator) {
	std::ifstream in(file);
	for (std::string line; std::getline(in, line);) {
		size_t at = line.find(separator);
		if (at == std::string::npos || line.compare(0, key.size(), key) != 0 || line.find_first_not_of(" \t", key.size()) != at)
			continue;
		size_t from = line.find_first_not_of(" \t\"", at + 1);
		size_t to = line.find_last_not_of(" \t\"");
		return from == std::string::npos ? "" : line.substr(from, to - from + 1);
	}
	return "";
}

uint64_t memory_line(const char *key) {
	return strtoull(find_line("/proc/meminfo", key, ':').c_str(), nullptr, 10) * 1024;
}

// Starts a program of the desktop and doesn't wait for it.
bool start(const char *program, const char *argument) {
	pid_t child = fork();
	if (child == 0) {
		// the grandchild belongs to the system: nobody has to wait for it
		if (fork() != 0)
			_exit(0);
		int nothing = ::open("/dev/null", O_RDWR);
		dup2(nothing, 1);
		dup2(nothing, 2);
		execlp(program, program, argument, nullptr);
		_exit(127);
	}
	return child > 0 && waitpid(child, nullptr, 0) == child;
}

} // namespace

OS *OS::get_singleton() {
	static OS *one = memnew(OS);
	return one;
}

PackedStringArray OS::get_cmdline_args() { return PackedStringArray(); }
PackedStringArray OS::get_cmdline_user_args() { return machine().user_words; }
bool OS::is_debug_build() const { return has_feature("debug"); }

bool OS::has_feature(const String &tag_name) const {
	std::string tag = to_std(tag_name);
	if (machine().features_on.count(tag) || machine().features_off.count(tag))
		return machine().features_on.count(tag) > 0;
	// the game runs from its project folder: it is no exported "template"
	return tag == (kIsDebug ? "debug" : "release") || tag == "pc" || tag == "linux" || tag == "linuxbsd" || tag == "x86_64" || tag == "64";
}

String OS::get_name() const { return machine().name; }

String OS::get_version() const {
	if (machine().name == "Android") // the engine reports no version on Android
		return String();
	return machine().version.is_empty() ? from_std(find_line("/etc/os-release", "VERSION_ID", '=')) : machine().version;
}

String OS::get_model_name() const {
	return "GenericDevice";
}

String OS::get_unique_id() const {
	if (!machine().unique_id.is_empty())
		return machine().unique_id;
	std::ifstream in("/etc/machine-id");
	std::string id;
	in >> id;
	return from_std(id);
}

String OS::get_locale() const {
	const char *lang = nullptr;
	for (const char *variable : { "LC_ALL", "LC_MESSAGES", "LANG" }) {
		lang = getenv(variable);
		if (lang && lang[0])
			break;
	}
	std::string locale = lang ? lang : "";
	locale = locale.substr(0, locale.find_first_of(".@"));
	return locale.empty() || locale == "C" || locale == "POSIX" ? String("en") : from_std(locale);
}

String OS::get_locale_language() const {
	return get_locale().get_slice("_", 0);
}

String OS::get_executable_path() const {
	char path[4096];
	ssize_t length = readlink("/proc/self/exe", path, sizeof(path) - 1);
	return length > 0 ? from_std(std::string(path, size_t(length))) : String();
}

String OS::get_user_data_dir() const {
	return from_std(files::user_folder());
}

String OS::get_system_dir(SystemDir dir, bool) const {
	static const struct {
		const char *key, *fallback;
	} kDirs[] = {
		{ "XDG_DESKTOP_DIR", "Desktop" },
		{ "XDG_PICTURES_DIR", "Pictures" },
		{ "XDG_DOCUMENTS_DIR", "Documents" },
		{ "XDG_DOWNLOAD_DIR", "Downloads" },
		{ "XDG_VIDEOS_DIR", "Videos" },
		{ "XDG_MUSIC_DIR", "Music" },
		{ "XDG_PICTURES_DIR", "Pictures" },
		{ "XDG_MUSIC_DIR", "Music" },
	};
	ERR_FAIL_INDEX_V(int(dir), int(std::size(kDirs)), String());
	const char *home = getenv("HOME");
	std::string base = home ? home : "";
	const char *config = getenv("XDG_CONFIG_HOME");
	std::string file = (config && config[0] ? std::string(config) : base + "/.config") + "/user-dirs.dirs";
	std::string path = find_line(file.c_str(), kDirs[dir].key, '=');
	if (path.rfind("$HOME", 0) == 0)
		path = base + path.substr(5);
	return from_std(path.empty() ? base + "/" + kDirs[dir].fallback : path);
}

int32_t OS::get_process_id() const { return getpid(); }
void OS::delay_msec(int32_t msec) const { usleep(useconds_t(msec) * 1000); }
String OS::get_processor_name() const { return from_std(find_line("/proc/cpuinfo", "model name", ':')); }
int32_t OS::get_processor_count() const { return int32_t(sysconf(_SC_NPROCESSORS_ONLN)); }

Dictionary OS::get_memory_info() const {
	Dictionary info;
	info["physical"] = memory_line("MemTotal");
	info["free"] = memory_line("MemFree");
	info["available"] = memory_line("MemAvailable") + memory_line("SwapFree");
	info["stack"] = int64_t(8) << 20;
	return info;
}

uint64_t OS::get_static_memory_usage() const {
	return kIsDebug ? mallinfo2().uordblks : 0;
}

Error OS::shell_open(const String &uri) {
	if (machine().shell) {
		machine().shell(uri);
		return OK;
	}
	return start("xdg-open", to_std(uri).c_str()) ? OK : FAILED;
}

// A desktop has nothing to ask for.
PackedStringArray OS::get_granted_permissions() const { return machine().granted; }

bool OS::request_permission(const String &name) {
	const String full = full_permission(name);
	if (machine().name != "Android" || machine().granted.has(full))
		return true;
	if (full == "android.permission.READ_MEDIA_IMAGES" && machine().version.to_int() < 13) // unknown there, and nobody is asked
		return true;
	machine().asked.append(full);
	return false;
}

void OS::_answer_permission(const String &name, bool granted) {
	if (granted)
		machine().granted.append(full_permission(name));
	if (SceneTree *tree = SceneTree::_get_singleton())
		tree->emit_signal("on_request_permissions_result", full_permission(name), granted);
}

PackedStringArray OS::_get_asked_permissions() const { return machine().asked; }

void OS::_set_launch_words(const PackedStringArray &user) {
	machine().user_words = user;
}

void OS::_set_user_data_dir(const String &folder) { files::set_user_folder(to_std(folder)); }
void OS::_set_version(const String &version) { machine().version = version; }
void OS::_set_unique_id(const String &id) { machine().unique_id = id; }
void OS::_set_shell(void (*opener)(const String &uri)) { machine().shell = opener; }

void OS::_set_name(const String &system) {
	machine().name = system;
	machine().asked.clear();
	machine().granted.clear();
}

void OS::_set_feature(const String &tag_name, bool on) {
	std::string tag = to_std(tag_name);
	(on ? machine().features_on : machine().features_off).insert(tag);
	(on ? machine().features_off : machine().features_on).erase(tag);
}

} // namespace godot
