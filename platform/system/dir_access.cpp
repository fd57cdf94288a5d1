#include <godot_cpp/classes/dir_access.hpp>

#include "system/files.h"

#include <godot_cpp/classes/file_access.hpp>

namespace godot {

ENGINE_CLASS_IMPL(DirAccess)

namespace {

PackedStringArray names(const String &folder, bool folders) {
	PackedStringArray list;
	for (const std::string &name : files::names(files::real_path(folder), folders))
		list.append(from_std(name));
	return list;
}

} // namespace

Ref<DirAccess> DirAccess::open(const String &path) {
	if (!files::is_folder(files::real_path(path)))
		return Ref<DirAccess>();
	Ref<DirAccess> dir;
	dir.instantiate();
	dir->folder = path;
	return dir;
}

String DirAccess::inside(const String &path) const {
	bool is_whole = path.begins_with("/") || path.begins_with("res://") || path.begins_with("user://");
	return is_whole ? path : folder.ends_with("/") ? folder + path : folder + "/" + path;
}

PackedStringArray DirAccess::get_files() { return names(folder, false); }
PackedStringArray DirAccess::get_directories() { return names(folder, true); }
bool DirAccess::file_exists(const String &path) { return files::is_file(files::real_path(inside(path))); }
Error DirAccess::copy(const String &from, const String &to, int32_t chmod_flags) { return copy_absolute(inside(from), inside(to), chmod_flags); }
Error DirAccess::rename(const String &from, const String &to) { return rename_absolute(inside(from), inside(to)); }
Error DirAccess::remove(const String &path) { return remove_absolute(inside(path)); }

PackedStringArray DirAccess::get_files_at(const String &path) { return names(path, false); }
PackedStringArray DirAccess::get_directories_at(const String &path) { return names(path, true); }
bool DirAccess::dir_exists_absolute(const String &path) { return files::is_folder(files::real_path(path)); }
Error DirAccess::make_dir_recursive_absolute(const String &path) { return files::make_folder(files::real_path(path), true); }
Error DirAccess::rename_absolute(const String &from, const String &to) { return files::rename(files::real_path(from), files::real_path(to)); }
Error DirAccess::remove_absolute(const String &path) { return files::remove(files::real_path(path)); }

Error DirAccess::copy_absolute(const String &from, const String &to, int32_t) {
	Ref<FileAccess> source = FileAccess::open(from, FileAccess::READ);
	if (source.is_null())
		return FileAccess::get_open_error();
	Ref<FileAccess> target = FileAccess::open(to, FileAccess::WRITE);
	if (target.is_null())
		return FileAccess::get_open_error();
	return target->store_buffer(source->get_buffer(int64_t(source->get_length()))) ? OK : ERR_FILE_CANT_WRITE;
}

} // namespace godot
