#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// One folder. Relative paths given to its methods start there.
class DirAccess : public RefCounted {
	ENGINE_CLASS(DirAccess, RefCounted)

protected:
	static void _bind_methods() {}

public:
	static Ref<DirAccess> open(const String &path); // null when missing

	PackedStringArray get_files(); // names only, sorted
	PackedStringArray get_directories();
	bool file_exists(const String &path);
	Error copy(const String &from, const String &to, int32_t chmod_flags = -1);
	Error rename(const String &from, const String &to); // replaces an existing target
	Error remove(const String &path);

	static PackedStringArray get_files_at(const String &path);
	static PackedStringArray get_directories_at(const String &path);
	static bool dir_exists_absolute(const String &path);
	static Error make_dir_recursive_absolute(const String &path);
	static Error copy_absolute(const String &from, const String &to, int32_t chmod_flags = -1);
	static Error rename_absolute(const String &from, const String &to);
	static Error remove_absolute(const String &path);

private:
	String inside(const String &path) const;

	String folder;
};

} // namespace godot
