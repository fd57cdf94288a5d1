#include "game/profile/save_turn.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/os.hpp>
#include <godot_cpp/classes/time.hpp>

namespace godot {

namespace {

constexpr char kFree[] = "free";
constexpr int kPatience_ms = 100; // a turn takes one or two

bool move(const String &from, const String &to) {
	return DirAccess::rename_absolute(from, to) == OK;
}

// On Windows the engine removes what is at the target even if there is nothing to move there.
bool move_file(const String &from, const String &to) {
	return FileAccess::file_exists(from) && move(from, to);
}

// The process id isn't enough: two sandboxes may have the same.
String new_name() {
	return vformat("%d_%d", OS::get_singleton()->get_process_id(), int64_t(Time::get_singleton()->get_unix_time_from_system() * 1e6));
}

// The folder is complete before it moves to where others see it: a rename can't replace a folder that isn't empty.
// False when nothing can be made here at all.
bool make_folders(const String &shared, const String &name) {
	const String made = shared + name;
	const bool can_make = DirAccess::make_dir_recursive_absolute(made.path_join(kFree)) == OK;
	if (!can_make || !move(made, shared)) {
		DirAccess::remove_absolute(made.path_join(kFree));
		DirAccess::remove_absolute(made);
	}
	return can_make;
}

} // namespace

SaveTurn::SaveTurn(const String &p_path) :
		path(p_path), shared(path + String(".turn")), folder(shared.path_join(new_name())) {
	for (int waited_ms = 0; waited_ms < 3 * kPatience_ms && !take(waited_ms > kPatience_ms); waited_ms++) {
		if (waited_ms == 2 * kPatience_ms)
			clear_away();
		if ((waited_ms == 0 || !DirAccess::dir_exists_absolute(shared)) && !make_folders(shared, folder.get_file())) {
			if (DirAccess::dir_exists_absolute(shared))
				take(true); // a full disk has no room for a folder, but the contents of an old one can still be put back
			return;
		}
		OS::get_singleton()->delay_msec(1);
	}
}

SaveTurn::~SaveTurn() {
	settle(folder);
	move(folder, shared.path_join(kFree));
}

SaveTurn::operator bool() const {
	return DirAccess::dir_exists_absolute(folder);
}

bool SaveTurn::take(bool from_anybody) {
	for (const String &name : from_anybody ? DirAccess::get_directories_at(shared) : PackedStringArray{ kFree })
		if (move(shared.path_join(name), folder)) {
			settle(folder);
			return true;
		}
	return false;
}

// For folders that can't be renamed: they are another user's, as after a start as administrator, or part of a disk's lower
// layer, out of which only files can be moved.
void SaveTurn::clear_away() {
	for (const String &name : DirAccess::get_directories_at(shared)) {
		settle(shared.path_join(name));
		DirAccess::remove_absolute(shared.path_join(name));
	}
	DirAccess::remove_absolute(shared); // only works when it is empty
	move(shared, vformat("%s_%s", shared, folder.get_file()));
}

bool SaveTurn::replace() {
	if (FileAccess::file_exists(path) && !move(path, old()))
		return false;
	return !FileAccess::file_exists(path) && move_file(fresh(), path); // older versions take no turns, and may just have saved
}

bool SaveTurn::take_away(const String &to) {
	if (move(path, old()) && move_file(old(), to))
		return true;
	settle(folder);
	return false;
}

// A save that was taken away is put back, or becomes the backup if there is another one. A new one that didn't get into
// place is dropped: it was never reported as saved.
void SaveTurn::settle(const String &left) {
	move_file(left.path_join(kOld), FileAccess::file_exists(path) ? path + String(".bak") : path);
	for (const char *name : { kDraft, kFresh })
		if (const String rest = left.path_join(name); FileAccess::file_exists(rest))
			DirAccess::remove_absolute(rest);
}

} // namespace godot
