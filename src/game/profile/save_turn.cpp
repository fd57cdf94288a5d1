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

// The process's number isn't enough: two sandboxes may give the same.
String new_name() {
	return vformat("%d_%d", OS::get_singleton()->get_process_id(), int64_t(Time::get_singleton()->get_unix_time_from_system() * 1e6));
}

// Complete before it stands where others see it: a folder doesn't take the place of one that holds something.
bool make_folders(const String &shared, const String &name) {
	const String made = shared + name;
	if (DirAccess::make_dir_recursive_absolute(made.path_join(kFree)) == OK && move(made, shared))
		return true;
	DirAccess::remove_absolute(made.path_join(kFree));
	DirAccess::remove_absolute(made);
	return DirAccess::dir_exists_absolute(shared); // another copy was quicker
}

} // namespace

SaveTurn::SaveTurn(const String &p_path) :
		path(p_path), shared(path + String(".turn")), folder(shared.path_join(new_name())) {
	for (int waited_ms = 0; !move(shared.path_join(kFree), folder); waited_ms++) {
		if (waited_ms == 2 * kPatience_ms) // it belongs to another user, as after a start as administrator
			move(shared, vformat("%s_%s", shared, folder.get_file()));
		if (!DirAccess::dir_exists_absolute(shared) && !make_folders(shared, folder.get_file()))
			return;
		if (waited_ms > 3 * kPatience_ms || (waited_ms > kPatience_ms && take_over()))
			return;
		if (waited_ms > 0)
			OS::get_singleton()->delay_msec(1);
	}
}

SaveTurn::~SaveTurn() {
	if (FileAccess::file_exists(fresh()))
		DirAccess::remove_absolute(fresh());
	move(folder, shared.path_join(kFree));
}

SaveTurn::operator bool() const {
	return DirAccess::dir_exists_absolute(folder);
}

bool SaveTurn::take_over() {
	for (const String &owner : DirAccess::get_directories_at(shared))
		if (move(shared.path_join(owner), folder)) {
			finish();
			for (const String &rest : { draft(), fresh() }) // hasn't been weighed against the save
				DirAccess::remove_absolute(rest);
			return true;
		}
	DirAccess::remove_absolute(shared); // it only goes when it is empty, and is made anew
	return false;
}

bool SaveTurn::replace() {
	return (!FileAccess::file_exists(path) || move(path, old())) && finish();
}

bool SaveTurn::put(const String &from) {
	return move(from, fresh()) && finish();
}

bool SaveTurn::take_away(const String &to) {
	if (move(path, old()) && move(old(), to))
		return true;
	finish();
	return false;
}

// Whenever it is called, one whole file is the save after it. True when that is the new one.
bool SaveTurn::finish() {
	bool is_new = false;
	if (!FileAccess::file_exists(path)) {
		is_new = move(fresh(), path);
		if (!is_new)
			move(old(), path);
	}
	if (FileAccess::file_exists(path) && FileAccess::file_exists(old()))
		move(old(), path + String(".bak"));
	return is_new;
}

} // namespace godot
