#include "game/profile/save.h"

#include "game/data/farm_data.h"
#include "game/hud/lang.h"
#include "game/net/net.h"
#include "game/profile/known_switches.h"
#include "game/profile/save_turn.h"
#include "game/sound/sfx.h"
#include "support/digest.h"
#include "support/records.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

Save *Save::instance = nullptr;

namespace {

constexpr int kVersion = 3;
constexpr char kDebugArgs[] = "user://debug_args.txt";
constexpr char kSums[] = ".sums"; // the digests of the last two saves, each with its stamp
constexpr char kAside[] = ".aside"; // the names of files that the player hasn't heard of yet
constexpr int kMostTurns = 5; // for one save, if other copies take them over
constexpr char kWriter[] = "device_mark"; // of the device that wrote the file

// clang-format off
// Every key of the save file except the farms. What a file lacks keeps the value of a new profile.
struct Flag { const char *key; bool Save::*field; };
constexpr Flag kFlags[] = {
	{ "sound_on",       &Save::sound_on       },
	{ "music_on",       &Save::music_on       },
	{ "moved",          &Save::moved          },
	{ "notify_on",      &Save::notify_on      },
	{ "notify_asked",   &Save::notify_asked   },
	{ "vibrate_on",     &Save::vibrate_on     },
	{ "voice_open",     &Save::voice_open     },
	{ "quality_chosen", &Save::quality_chosen },
};

struct Volume { const char *key; double Save::*field; };
constexpr Volume kVolumes[] = {
	{ "vol_music",    &Save::vol_music    },
	{ "vol_ambience", &Save::vol_ambience },
	{ "vol_effects",  &Save::vol_effects  },
	{ "vol_voice",    &Save::vol_voice    },
};

struct Step { const char *key; int Save::*field; int most; };
constexpr Step kSteps[] = {
	{ "zoom",    &Save::zoom,    2 },
	{ "quality", &Save::quality, 3 },
};

struct Text { const char *key; String Save::*field; };
constexpr Text kTexts[] = {
	{ "avatar",      &Save::avatar      },
	{ "lang",        &Save::lang        },
	{ "name",        &Save::name        },
	{ "net_keys",    &Save::net_keys    },
	{ "net_own_key", &Save::net_own_key },
	{ "net_tok",     &Save::net_tok     },
};

struct Record { const char *key; Dictionary Save::*field; };
constexpr Record kRecords[] = {
	{ "net_last",  &Save::net_last  },
	{ "net_done",  &Save::net_done  },
	{ "net_await", &Save::net_await },
	{ "net_ship",  &Save::net_ship  },
	{ "net_gift",  &Save::net_gift  },
	{ "coop",      &Save::coop      },
};
// clang-format on

String random_id() {
	return vformat("%08x", UtilityFunctions::randi());
}

Dictionary new_slot(const String &name, const Dictionary &farm) {
	return dictionary_of({ { "name", name }, { "farm", farm } });
}

// Sliders keep 0.7 as 0.699999988…: write what the player chose.
double without_float_noise(double volume) {
	return double(float(volume)) == volume ? String::num(volume, 7).to_float() : volume;
}

// One flipped bit in a key leaves valid JSON, but no farm under that key.
bool has_all_farms(const Dictionary &data) {
	if (read_int(data, "version") != kVersion)
		return true;
	const Array slots = read_array(data, "farms");
	for (int i = 0; i < slots.size(); i++)
		if (as_dictionary(slots[i]).get("farm", Variant()).get_type() != Variant::DICTIONARY)
			return false;
	return data.get("farms", Variant()).get_type() == Variant::ARRAY;
}

// Enough to tell two devices apart. The id itself may be a serial number, and players pass their saves on.
String device_mark(const String &id) {
	return id.is_empty() ? id : digest_of(id, 8);
}

String own_mark() {
	return device_mark(OS::get_singleton()->get_unique_id());
}

// True on a phone that was set up from another one's backup. False if either device is unknown.
bool is_from_another_device(const Dictionary &data) {
	const String writer = read_text(data, kWriter, device_mark(read_text(data, "device"))), here = own_mark(); // older games wrote the id itself
	return !writer.is_empty() && !here.is_empty() && writer != here;
}

// Why the game mustn't start with these switches, or nothing: a misspelt one could make it change a real farm.
String fault_in(const Switches &given) {
	for (const String &word : OS::get_singleton()->get_cmdline_user_args())
		if (!is_known_switch(word))
			return vformat("doesn't know the switch \"%s\"", word);
	const String save_name = given.last("--save=").value_or(String());
	return ("save_" + save_name).is_valid_filename() ? String() : vformat("--save= takes a plain file name, not \"%s\"", save_name);
}

bool is_newer(const String &path, const String &than) {
	return FileAccess::file_exists(path) && FileAccess::get_modified_time(path) > FileAccess::get_modified_time(than);
}

enum class Health { UNREADABLE, DAMAGED, WHOLE };

// True if it has the length and time of a known save, but other contents. A file that somebody edited or put back is fine.
bool is_altered(const String &path, const Dictionary &sums) {
	const FileMark mark = mark_of(path);
	return !sums.has(mark.digest) && sums.values().has(mark.stamp);
}

// Call it before the save takes its place. If a kill leaves half of this file, it reads as empty, and no save counts as
// altered.
void write_sums(const String &path, std::initializer_list<FileMark> marks) {
	Dictionary sums;
	for (const FileMark &mark : marks)
		sums[mark.digest] = mark.stamp;
	if (const Ref<FileAccess> file = FileAccess::open(path + String(kSums), FileAccess::WRITE); file.is_valid())
		file->store_string(JSON::stringify(sums));
	else
		DirAccess::remove_absolute(path + String(kSums)); // the old ones might make the new save look altered
}

Health read_save(const String &path, const Dictionary &sums, Dictionary &data) {
	bool is_utf8 = false;
	if (!read_json_file(path, data, &is_utf8))
		return Health::UNREADABLE;
	return is_utf8 && has_all_farms(data) && !is_altered(path, sums) ? Health::WHOLE : Health::DAMAGED;
}

enum class Outcome { WRITTEN, ANOTHERS, FAILED }; // ANOTHERS: the file isn't the known one, and stays

// Whenever the game stops, one whole file is left as the save. With the stand-in for the engine this holds after a power
// cut, too: there a file has reached the disk before it takes another one's place. The engine itself has no call for that.
// With the engine, a power cut loses what the system hasn't written yet: maybe both files, the save and its backup.
Outcome write_save(const String &text, const String &to, FileMark &known) {
	for (int turns = 1;; turns++) {
		SaveTurn turn(to);
		const bool had_turn = bool(turn);
		const Written written = write_safely(text, turn.draft(), turn.fresh());
		const FileMark fresh = mark_of(turn.fresh()), found = mark_of(to);
		const bool is_known = !found.digest.is_empty() && (found.digest == known.digest || found.digest == fresh.digest);
		if (FileAccess::file_exists(to) && !is_known)
			return Outcome::ANOTHERS;
		if (written) {
			write_sums(to, { known, fresh });
			if (turn.replace()) {
				known = fresh;
				return Outcome::WRITTEN;
			}
		}
		if (turn || !had_turn || turns == kMostTurns) {
			if (written)
				UtilityFunctions::push_error("KESTOVA save ", to, " can't be moved: the old save is kept");
			else if (String(written.failed_step) == "open")
				UtilityFunctions::push_error("KESTOVA cannot write ", to);
			else
				UtilityFunctions::push_error("KESTOVA save write failed (", written.error, "): the old save is kept");
			UtilityFunctions::print("KESTOVA save ", to, " failed at the step \"", written ? "replace" : written.failed_step, "\"");
			return Outcome::FAILED;
		}
		DirAccess::remove_absolute(to + String(kSums)); // mine may be newer than another copy's save, and make it look altered
	}
}

// The names of files that hold other copies' farms
void write_names(const String &path, const String &names) {
	if (names.strip_edges().is_empty())
		DirAccess::remove_absolute(path + String(kAside));
	else if (const Ref<FileAccess> file = FileAccess::open(path + String(kAside), FileAccess::WRITE); file.is_valid())
		file->store_string(names.strip_edges());
}

} // namespace

Save::Save() {
	if (!instance)
		instance = this;
}

Save::~Save() {
	if (instance == this)
		instance = nullptr;
}

void Save::_ready() {
	const Switches given = switches();
	if (given.has("--trmiss"))
		Lang::trace_misses = true;
	if (const String fault = fault_in(given); !fault.is_empty()) {
		UtilityFunctions::push_error("KESTOVA ", fault, ": the game doesn't start");
		path = "";
		get_tree()->quit(1);
		return;
	}
	if (const std::optional<String> save_name = given.last("--save="))
		path = "user://save_" + *save_name + ".json";
	load_file();
	Lang::code() = language();
	Lang::setup();
}

String Save::language() const {
	if (const String given = switches().last("--lang=").value_or(String()); !given.is_empty())
		return given;
	if (!lang.is_empty())
		return lang;
	return OS::get_singleton()->get_locale_language() == "ar" ? "ar" : "en";
}

void Save::_exit_tree() {
	Lang::shutdown();
}

void Save::set_lang(const String &code) {
	lang = code;
	Lang::apply(code);
	write_file();
}

String Save::net_token() {
	if (net_tok.is_empty())
		net_tok = random_id() + random_id();
	return net_tok;
}

// --- writing ---

void Save::write_file() {
	if (path.is_empty() || overtaken)
		return;
	if (farms.is_empty()) {
		farms.append(new_slot("FARM 1", Dictionary()));
		active = 0;
	}
	slot(active)["farm"] = farm_state();

	Dictionary data;
	data["version"] = kVersion;
	for (const Flag &flag : kFlags)
		data[flag.key] = this->*flag.field;
	for (const Volume &volume : kVolumes)
		data[volume.key] = without_float_noise(this->*volume.field);
	for (const Step &step : kSteps)
		data[step.key] = this->*step.field;
	net_token();
	for (const Text &text : kTexts)
		data[text.key] = this->*text.field;
	data[kWriter] = own_mark();
	data["net_nudge_at"] = net_nudge_at;
	for (const Record &record : kRecords)
		data[record.key] = this->*record.field;
	data["farms"] = farms;
	data["active"] = active;
	unsaved = !replace_file(JSON::stringify(data));
}

bool Save::replace_file(const String &text) {
	const Outcome outcome = write_save(text, path, known);
	if (outcome == Outcome::WRITTEN)
		writes++;
	return outcome == Outcome::ANOTHERS ? step_aside(text) : outcome == Outcome::WRITTEN;
}

// Another copy of the game has written the save, or somebody has put another one there. It stays, and what this run has
// goes into a file of its own, which can be played as another save.
bool Save::step_aside(const String &text) {
	String own;
	Outcome outcome = Outcome::ANOTHERS;
	for (int n = 2; outcome == Outcome::ANOTHERS; n++) {
		own = vformat("%s_%d.json", path.get_basename(), n);
		FileMark none;
		outcome = write_save(text, own, none);
	}
	if (outcome == Outcome::FAILED)
		return false;
	UtilityFunctions::push_warning("KESTOVA save ", path, " holds what this game hasn't written: its own is kept as ", own);
	const SaveTurn turn(path);
	write_names(path, set_aside() + String("\n") + own.get_file());
	overtaken = true;
	return true;
}

String Save::set_aside() const {
	const String names = path + String(kAside);
	return FileAccess::file_exists(names) ? FileAccess::get_file_as_string(names) : String();
}

// Only what the player was told: another copy may have added a name meanwhile.
void Save::forget_set_aside(const String &told) {
	const SaveTurn turn(path);
	write_names(path, set_aside().trim_prefix(told));
}

// --- reading ---

// Older versions left the newest state in ".tmp" when a write was interrupted between its two renames. If it was
// interrupted elsewhere, that file is useless: it is removed if the save is whole, and a newer backup is preferred to it.
bool Save::read_newest(Dictionary &data, SaveTurn &turn) {
	const String cut_off = path + String(".tmp"), backup = path + String(".bak");
	const bool is_newest = FileAccess::file_exists(cut_off) && !is_newer(backup, cut_off);
	if (is_newest && !FileAccess::file_exists(path))
		DirAccess::rename_absolute(cut_off, path);
	Dictionary sums;
	read_json_file(path + String(kSums), sums);
	known = mark_of(path);
	const Health health = read_save(path, sums, data);
	if (health == Health::WHOLE) {
		if (FileAccess::file_exists(cut_off))
			DirAccess::remove_absolute(cut_off);
		return true;
	}
	Dictionary older;
	if (health == Health::DAMAGED && read_save(backup, sums, older) != Health::WHOLE) { // one bad slot must not cost the others
		UtilityFunctions::push_error("KESTOVA save ", path, " is damaged and has no whole backup: read as it is, and kept as .corrupt");
		DirAccess::copy_absolute(path, path + String(".corrupt"));
		read_instead = "WHAT CAN STILL BE READ IS HERE. THE WHOLE FILE IS KEPT AS:";
		unread = path.get_file() + ".corrupt";
		return true;
	}
	bool lost = false;
	if (FileAccess::file_exists(path)) {
		lost = true;
		read_instead = "A NEW FARM IS HERE. THE OTHER FILE IS KEPT AS:";
		unread = path.get_file();
		if (turn.take_away(path + ".corrupt")) {
			UtilityFunctions::push_error("KESTOVA save ", path, " unreadable: kept as .corrupt");
			unread += ".corrupt";
		} else {
			UtilityFunctions::push_error("KESTOVA save ", path, " unreadable, and can't be moved aside");
			known = {}; // so that nothing is written over it
		}
	}
	for (const String &from : is_newest ? PackedStringArray{ cut_off, backup } : PackedStringArray{ backup, cut_off }) {
		if (!FileAccess::file_exists(from))
			continue;
		const Health of_this = read_save(from, sums, data);
		if (of_this == Health::WHOLE || (of_this == Health::DAMAGED && from == backup)) {
			UtilityFunctions::push_warning("KESTOVA save restored from ", from);
			if (read_instead)
				read_instead = "AN OLDER ONE IS HERE. THE OTHER FILE IS KEPT AS:";
			return true;
		}
		lost = true;
		UtilityFunctions::push_error("KESTOVA save ", from, " unreadable");
	}
	if (lost)
		UtilityFunctions::push_error("KESTOVA save lost: the game starts with a new farm");
	return false;
}

void Save::load_file() {
	SaveTurn turn(path);
	Dictionary data;
	if (!read_newest(data, turn))
		return;
	for (const Flag &flag : kFlags)
		this->*flag.field = read_flag(data, flag.key, this->*flag.field);
	for (const Volume &volume : kVolumes)
		this->*volume.field = read_number(data, volume.key, this->*volume.field, 0, 1);
	for (const Step &step : kSteps)
		this->*step.field = read_int(data, step.key, this->*step.field, 0, step.most);
	for (const Text &text : kTexts)
		this->*text.field = read_text(data, text.key, this->*text.field);
	net_nudge_at = read_int64(data, "net_nudge_at", net_nudge_at);
	for (const Record &record : kRecords)
		this->*record.field = read_dictionary(data, record.key);
	if (is_from_another_device(data)) { // both would be the same player, in the same session
		net_tok = net_own_key = net_keys = String();
		net_last = Dictionary();
	}
	const bool whole = load_farms(data);
	if ((!whole || read_number(data, "version") > kVersion) && FileAccess::file_exists(path)) {
		UtilityFunctions::push_warning("KESTOVA save ", path, " holds what this game drops: kept as .other");
		DirAccess::copy_absolute(path, path + String(".other"));
	}
	ensure_ids();
	play_slot(active);
}

// Another copy of the game may have played on while this one showed the title. What couldn't be saved isn't given up for
// that: the next write that succeeds puts it beside the file.
bool Save::catch_up() {
	const auto has_changed = [this] {
		const SaveTurn turn(path);
		return FileAccess::file_exists(path) && mark_of(path).digest != known.digest;
	};
	if (path.is_empty() || overtaken || unsaved || !has_changed())
		return false;
	const String played = farm_id(-1);
	load_file();
	if (Net *net = Net::instance; net && farm_id(-1) != played)
		net->leave(); // the friends know the other farm
	Lang::apply(language());
	if (Sfx *sound = Sfx::instance) {
		sound->apply_volumes();
		sound->set_music(music_on);
	}
	return true;
}

// False when it couldn't read all of the file
bool Save::load_farms(const Dictionary &data) {
	farms = Array();
	const Variant stored = data.get("farms", Variant());
	const Array slots = as_array(stored);
	bool whole = stored.get_type() == Variant::ARRAY || stored.get_type() == Variant::NIL;
	for (int i = 0; i < slots.size(); i++) {
		if (slots[i].get_type() != Variant::DICTIONARY) {
			whole = false;
			continue;
		}
		const Dictionary read = slots[i];
		whole &= read.get("farm", Dictionary()).get_type() == Variant::DICTIONARY;
		Dictionary kept = new_slot(read_text(read, "name", vformat("FARM %d", farms.size() + 1)), read_dictionary(read, "farm"));
		kept["id"] = read_text(read, "id");
		farms.append(kept);
	}
	if (!whole)
		UtilityFunctions::push_error("KESTOVA save ", path, " has a farm that can't be read");
	active = read_int(data, "active", 0, 0, MAX(int(farms.size()) - 1, 0));
	if (farms.is_empty()) // a file from before there were several farms has one at its top level
		farms.append(new_slot("FARM 1", slots.is_empty() ? read_dictionary(data, "farm") : Dictionary()));
	return whole;
}

// --- the farm on the screen, and a friend's ---

Dictionary Save::farm_state() const {
	return visiting ? home_stash : farm;
}

void Save::begin_visit(const Dictionary &state) {
	if (!visiting)
		home_stash = farm;
	visiting = true;
	farm = state;
}

void Save::end_visit() {
	if (!visiting)
		return;
	farm = home_stash;
	home_stash = Dictionary();
	visiting = false;
}

// --- the farms ---

Dictionary Save::slot(int i) const {
	return farms[i];
}

void Save::ensure_ids() {
	for (int i = 0; i < farms.size(); i++)
		if (String(slot(i).get("id", "")).is_empty())
			slot(i)["id"] = random_id();
}

void Save::play_slot(int i) {
	active = i;
	farm = slot(i)["farm"];
}

String Save::farm_id(int i) {
	if (farms.is_empty())
		return "";
	ensure_ids();
	return slot(i < 0 ? active : MIN(i, int(farms.size()) - 1))["id"];
}

int Save::farm_index(const String &id) const {
	for (int i = 0; i < farms.size(); i++)
		if (String(slot(i).get("id", "")) == id)
			return i;
	return -1;
}

void Save::switch_farm(int i) {
	if (i < 0 || i >= farms.size() || visiting)
		return;
	write_file();
	play_slot(i);
	write_file();
}

bool Save::new_farm() {
	if (visiting || farms.size() >= kMostFarms)
		return false;
	write_file();
	int n = 1;
	for (int i = 0; i < farms.size(); i++)
		if (String(slot(i)["name"]) == vformat("FARM %d", n)) {
			n++;
			i = -1; // from the start again: the names are in any order
		}
	Dictionary added = new_slot(vformat("FARM %d", n), Dictionary());
	added["id"] = random_id();
	farms.append(added);
	play_slot(farms.size() - 1);
	write_file();
	return true;
}

void Save::delete_farm(int i) {
	if (i < 0 || i >= farms.size() || visiting)
		return;
	write_file();
	farms.remove_at(i);
	if (farms.is_empty())
		farms.append(new_slot("FARM 1", Dictionary()));
	if (i < active)
		active--;
	play_slot(MIN(active, int(farms.size()) - 1));
	write_file();
}

bool Save::started() const {
	return has_progress(farm);
}

bool Save::has_progress(const Dictionary &state) {
	return read_int64(state, "money") >= 1 || read_dictionary(state, "levels").size() >= 3;
}

float Save::farm_progress(const Dictionary &state) {
	int64_t most = 0;
	const Array entries = FarmData::catalog();
	for (int i = 0; i < entries.size(); i++)
		most += Array(Dictionary(entries[i])["costs"]).size();
	double owned = 0;
	const Array levels = read_dictionary(state, "levels").values();
	for (int i = 0; i < levels.size(); i++)
		owned += as_int(levels[i]);
	return float(CLAMP(owned / MAX(most, 1), 0.0, 1.0));
}

// --- launch words ---

Array Save::launch_args() {
	Array args;
	for (const String &word : OS::get_singleton()->get_cmdline_user_args())
		args.append(word);
	if (!OS::get_singleton()->is_debug_build() || !FileAccess::file_exists(kDebugArgs))
		return args;
	for (const String &word : FileAccess::get_file_as_string(kDebugArgs).strip_edges().split(" ", false))
		args.append(word);
	return args;
}

} // namespace godot
