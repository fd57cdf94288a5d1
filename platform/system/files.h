#pragma once

// The one way to the disk: every file operation of FileAccess and DirAccess goes through here, so that tests can make
// any single one of them fail.

#include "core/text.h"

#include <godot_cpp/classes/global_constants.hpp>

#include <string>
#include <vector>

namespace godot {

// What can go wrong with a disk. Only operations that change it are counted: creating, writing, renaming, removing.
struct FileFaults {
	enum Kind {
		FAIL, // this one operation fails; a write gets half of its bytes onto the disk
		LOSE, // a write gets half of its bytes onto the disk, and reports success; anything else fails
		STOP, // as if the process ended in the middle of it: nothing after it reaches the disk either
	};
	static void arm(int nth, Kind kind); // 1: the next one
	static void clear();
	static int changes(); // since the last arm() or clear()
};

namespace files {

std::string real_path(const String &path); // of "res://…" and "user://…"; others stay as they are
void set_project(const std::string &folder, const std::string &name); // the name is that of the user's folder
const std::string &project_folder();
void set_user_folder(const std::string &folder); // "": the engine's own place
std::string user_folder();

Error last_error(); // the system's last error

int open(const std::string &path, bool read, bool write, bool cut); // a descriptor, or -1
void close(int descriptor);
size_t write_at(int descriptor, const void *bytes, size_t count, uint64_t position); // how many were written
size_t read_at(int descriptor, void *bytes, size_t count, uint64_t position);
uint64_t length(int descriptor);

bool is_file(const std::string &path);
bool is_folder(const std::string &path);
int64_t modified(const std::string &path); // unix time; 0 when missing
std::vector<std::string> names(const std::string &folder, bool folders); // sorted
Error make_folder(const std::string &path, bool with_parents);
Error rename(const std::string &from, const std::string &to);
Error remove(const std::string &path); // a file or an empty folder

bool read_all(const std::string &path, std::string &into);

} // namespace files
} // namespace godot
