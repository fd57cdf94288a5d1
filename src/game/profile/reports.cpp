#include "game/profile/reports.h"

#include "game/profile/web.h"
#include "support/files.h"
#include "support/records.h"
#include "support/switches.h"
#include "support/timer.h"

#include <godot_cpp/classes/crypto.hpp>
#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/project_settings.hpp>
#include <godot_cpp/classes/reg_ex.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scene_tree_timer.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <cmath>

namespace godot {

Reports *Reports::instance = nullptr;

namespace {

constexpr char kFolder[] = "user://reports";
constexpr char kSending[] = ".sending.json"; // a day's errors that are being sent, or didn't arrive
constexpr float kScanSeconds = 30;
constexpr float kSendSeconds = 300;
constexpr float kNextDaySeconds = 2;
constexpr int64_t kScanBytes = 256 * 1024; // the newest part of a long log
constexpr int kDayEntries = 150;
constexpr int kTextLength = 300;
constexpr int kTraceLines = 39;
constexpr int kTraceLength = 2000;

constexpr const char *kCrashStarts[] = { "handle_crash:", "CrashHandlerException" };
constexpr const char *kErrorStarts[] = { "SCRIPT ERROR:", "USER SCRIPT ERROR:", "USER ERROR:", "ERROR:" };

template <size_t N>
String start_of(const String &line, const char *const (&starts)[N]) {
	for (const char *start : starts)
		if (line.begins_with(start))
			return start;
	return String();
}

Dictionary found(const String &kind, const String &msg, const String &at, const String &trace) {
	return dictionary_of({ { "kind", kind }, { "msg", msg }, { "at", at }, { "trace", trace } });
}

// Errors and crashes among whole lines of the engine's log.
Array entries_in(const PackedStringArray &lines) {
	Array entries;
	for (int64_t i = 0; i < lines.size(); i++) {
		const String line = lines[i].strip_edges();
		if (!start_of(line, kCrashStarts).is_empty()) {
			PackedStringArray trace;
			while (trace.size() < kTraceLines && i + 1 < lines.size()) {
				trace.append(lines[++i]);
				if (lines[i].contains("END OF BACKTRACE"))
					break;
			}
			entries.append(found("crash", line, "", String("\n").join(trace).left(kTraceLength)));
			continue;
		}
		const String start = start_of(line, kErrorStarts);
		if (start.is_empty())
			continue;
		String at;
		const String next = i + 1 < lines.size() ? lines[i + 1].strip_edges() : String();
		if (next.begins_with("at:")) {
			at = next.substr(3).strip_edges();
			i++;
		}
		entries.append(found(start.contains("SCRIPT") ? "script" : "error", line.substr(start.length()).strip_edges(), at, ""));
	}
	return entries;
}

} // namespace

Reports::Reports() {
	if (!instance)
		instance = this;
}

Reports::~Reports() {
	if (instance == this)
		instance = nullptr;
}

void Reports::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_report_done", "result", "response_code", "headers", "body"), &Reports::_report_done);
	ClassDB::bind_method(D_METHOD("_ping_done", "result", "response_code", "headers", "body"), &Reports::_ping_done);
}

String Reports::service_url(const String &path) {
	const String service = ProjectSettings::get_singleton()->get_setting("kestova/web/service", "");
	return service.is_empty() ? String() : service.trim_suffix("/") + path;
}

void Reports::_ready() {
	set_process_mode(PROCESS_MODE_ALWAYS);
	DirAccess::make_dir_recursive_absolute(kFolder);
	report_url = service_url("/api/report");
	ping_url = service_url("/api/ping");
	read_launch_words();
	device_id = read_device_id();

	report_request = add_web_request(this, 8, callable_mp(this, &Reports::_report_done));
	ping_request = add_web_request(this, 6, callable_mp(this, &Reports::_ping_done));

	scan_log();
}

void Reports::read_launch_words() {
	const PackedStringArray user_words = OS::get_singleton()->get_cmdline_user_args();
	PackedStringArray words = OS::get_singleton()->get_cmdline_args();
	words.append_array(user_words);
	const Switches given(words), by_user(user_words);
	report_url = given.last("--reporturl=").value_or(report_url);
	if (const std::optional<String> url = given.last("--pingurl=")) {
		ping_url = *url;
		ping_timer = 1;
	}
	if (given.has("--reportnow"))
		send_timer = 3;
	if (given.has("--reporttest"))
		after(this, 2, [] { ERR_PRINT("REPORT TEST: this is a test error"); });
	// Test runs would fill the service with errors of half-built farms.
	if (!by_user.is_empty() && !by_user.has("--reportnow") && !by_user.has("--reporttest") && !by_user.has("--reporturl="))
		send_timer = INFINITY;
}

String Reports::read_device_id() const {
	const String path = String(kFolder).path_join("device.txt");
	if (FileAccess::file_exists(path)) {
		const String stored = FileAccess::get_file_as_string(path).strip_edges();
		if (stored.length() > 15)
			return stored;
	}
	Ref<Crypto> crypto;
	crypto.instantiate();
	const String made = crypto->generate_random_bytes(12).hex_encode();
	Ref<FileAccess> file = FileAccess::open(path, FileAccess::WRITE);
	if (file.is_valid())
		file->store_string(made);
	return made;
}

void Reports::_process(double dt) {
	scan_timer -= float(dt);
	if (scan_timer <= 0) {
		scan_timer = kScanSeconds;
		log_tick();
	}
	send_timer -= float(dt);
	if (send_timer <= 0) {
		send_timer = kSendSeconds;
		send_reports();
	}
	tick_ping(dt);
}

void Reports::_notification(int what) {
	if (what == NOTIFICATION_APPLICATION_PAUSED || what == NOTIFICATION_WM_CLOSE_REQUEST)
		log_tick();
}

// --- finding errors ---

// The last run's log was renamed when this run began; what it logged at its very end isn't scanned yet.
void Reports::scan_log() {
	Dictionary state = load_state();
	const String folder = log_path().get_base_dir();
	const String live = log_path().get_file();
	const String base = live.get_basename();
	String last, last_date;
	const Ref<DirAccess> logs = DirAccess::open(folder);
	const PackedStringArray names = logs.is_valid() ? logs->get_files() : PackedStringArray();
	for (const String &name : names) {
		if (!name.begins_with(base) || !name.ends_with(".log") || name == live)
			continue;
		const String date = name.substr(base.length()).trim_prefix("_"); // both naming schemes occur
		if (date > last_date) {
			last = name;
			last_date = date;
		}
	}
	if (!last.is_empty() && last != read_text(state, "done_file")) {
		const bool was_live = !read_text(state, "live_since").is_empty();
		scan_file(folder.path_join(last), was_live ? read_int64(state, "offset") : 0);
		state["done_file"] = last;
	}
	live_offset = 0;
	state["offset"] = live_offset;
	state["live_since"] = Time::get_singleton()->get_datetime_string_from_system();
	save_state(state);
}

void Reports::log_tick() {
	if (!FileAccess::file_exists(log_path()))
		return;
	const int64_t scanned = scan_file(log_path(), live_offset);
	if (scanned == live_offset)
		return;
	live_offset = scanned;
	Dictionary state = load_state();
	state["offset"] = live_offset;
	save_state(state);
}

int64_t Reports::scan_file(const String &path, int64_t offset) {
	Ref<FileAccess> file = FileAccess::open(path, FileAccess::READ);
	if (file.is_null())
		return offset;
	const int64_t length = file->get_length();
	int64_t start = offset < 0 || offset > length ? 0 : offset; // a log that has become shorter is a new one
	start = MAX(start, length - kScanBytes);
	file->seek(start);
	const PackedByteArray fresh = file->get_buffer(length - start);
	const int64_t whole = fresh.rfind('\n') + 1; // an unfinished line waits for its end
	if (whole == 0)
		return start;
	int64_t first = 0;
	while (first < whole && (fresh[first] & 0xc0) == 0x80)
		first++; // the cut may lie within a character
	const Array entries = entries_in(fresh.slice(first, whole).get_string_from_utf8().split("\n"));
	if (!entries.is_empty())
		queue_entries(entries);
	return start + whole;
}

void Reports::queue_entries(const Array &found_entries) {
	const Time *time = Time::get_singleton();
	const String path = day_file(time->get_date_string_from_system());
	const String now = time->get_datetime_string_from_system(true);
	Dictionary day = read_json(path);
	if (!day.has("made"))
		day["made"] = int64_t(time->get_unix_time_from_system()) + int64_t(time->get_ticks_usec());
	Dictionary entries = read_dictionary(day, "entries");
	for (int i = 0; i < found_entries.size(); i++) {
		const Dictionary seen = found_entries[i];
		const String msg = String(seen["msg"]).left(kTextLength);
		const String key = String::num_int64(UtilityFunctions::hash(String(seen["kind"]) + "|" + msg + "|" + String(seen["at"])));
		if (Dictionary known = read_dictionary(entries, key); !known.is_empty()) {
			known["count"] = int64_t(read_int(known, "count")) + 1;
			known["last"] = now;
			continue;
		}
		if (entries.size() >= kDayEntries)
			continue;
		Dictionary entry = found(seen["kind"], msg, String(seen["at"]).left(kTextLength), seen["trace"]);
		entry["count"] = 1;
		entry["first"] = now;
		entry["last"] = now;
		entries[key] = entry;
	}
	day["entries"] = entries;
	write_json(path, day);
}

// --- sending them ---

void Reports::send_reports() {
	if (report_url.is_empty() || !sending_name.is_empty() || is_busy(report_request))
		return;
	log_tick();
	const Ref<DirAccess> folder = DirAccess::open(kFolder);
	if (folder.is_null())
		return;
	String unsent, day_name; // the oldest of each
	for (const String &name : folder->get_files()) {
		if (!name.left(4).is_valid_int())
			continue;
		String &oldest = name.ends_with(kSending) ? unsent : day_name;
		const bool queued = name.ends_with(kSending) || (name.ends_with(".json") && name.length() == 15);
		if (queued && (oldest.is_empty() || name < oldest))
			oldest = name;
	}
	if (unsent.is_empty()) {
		if (day_name.is_empty())
			return;
		unsent = day_name.get_basename() + kSending; // errors from now on begin a new file
		if (folder->rename(day_name, unsent) != OK)
			return;
	}
	const String path = String(kFolder).path_join(unsent);
	const Dictionary day = read_json(path);
	if (read_dictionary(day, "entries").is_empty()) {
		folder->remove(unsent);
		return;
	}
	if (post_json(report_request, report_url, error_report(unsent, day)))
		sending_name = unsent;
}

Dictionary Reports::error_report(const String &day_name, const Dictionary &day) const {
	const OS *os = OS::get_singleton();
	const String date = day_name.left(10);
	Dictionary game;
	game["version"] = ProjectSettings::get_singleton()->get_setting("application/config/version", "dev");
	game["godot"] = Engine::get_singleton()->get_version_info()["string"];
	game["os"] = os->get_name();
	game["os_version"] = os->get_version();
	game["model"] = os->get_model_name();
	game["locale"] = os->get_locale();
	game["gpu"] = RenderingServer::get_singleton()->get_video_adapter_name();

	// Players' folders have their names, often the real ones. A name may have spaces.
	const Ref<RegEx> user = RegEx::create_from_string(R"((?i)([/\\](?:home|users|media)[/\\]+)[^/\\\n]+)");
	const Array entries = as_records(read_dictionary(day, "entries").values());
	for (int i = 0; i < entries.size(); i++) {
		Dictionary entry = entries[i];
		entry["count"] = read_int(entry, "count", 1); // the file gives it back as a float
		for (const char *text : { "msg", "at", "trace" })
			entry[text] = user->sub(read_text(entry, text), "$1~", true);
	}

	Dictionary report;
	report["device"] = device_id;
	report["date"] = date;
	report["game"] = game;
	report["entries"] = entries;
	report["id"] = vformat("%s-%s-%d", device_id, date, read_int64(day, "made"));
	return report;
}

void Reports::_report_done(int result, int response_code, const PackedStringArray &headers, const PackedByteArray &body) {
	const String sent = sending_name;
	sending_name = "";
	if (!is_answered(result, response_code) || !body.get_string_from_utf8().contains("\"ok\"")) {
		UtilityFunctions::print(vformat("REPORTS not sent (%d / %d): kept for later", result, response_code));
		return;
	}
	UtilityFunctions::print("REPORTS sent ", sent);
	DirAccess::remove_absolute(String(kFolder).path_join(sent));
	send_timer = kNextDaySeconds;
}

// --- files ---

String Reports::log_path() {
	return ProjectSettings::get_singleton()->get_setting("debug/file_logging/log_path", "user://logs/godot.log");
}

Dictionary Reports::load_state() {
	return read_json(String(kFolder).path_join("state.cfg.json"));
}

void Reports::save_state(const Dictionary &state) {
	write_json(String(kFolder).path_join("state.cfg.json"), state);
}

String Reports::day_file(const String &date) {
	return String(kFolder).path_join(date + String(".json"));
}

Dictionary Reports::read_json(const String &path) {
	Dictionary data;
	read_json_file(path, data);
	return data;
}

bool Reports::write_json(const String &path, const Dictionary &data) {
	return bool(write_safely(JSON::stringify(data), path + String(".tmp"), path));
}

} // namespace godot
