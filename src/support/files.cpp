#include "support/files.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/hashing_context.hpp>
#include <godot_cpp/classes/json.hpp>

namespace godot {

namespace {

uint64_t length_of(const String &path) {
	const Ref<FileAccess> file = FileAccess::open(path, FileAccess::READ);
	return file.is_valid() ? file->get_length() : 0;
}

Written write_and_move(const String &text, const String &draft, const String &to) {
	const Ref<FileAccess> file = FileAccess::open(draft, FileAccess::WRITE);
	if (file.is_null())
		return { "open", FileAccess::get_open_error() };
	const bool stored = file->store_string(text);
	file->flush();
	const Error error = file->get_error();
	const uint64_t length = file->get_position();
	file->close();
	if (!stored || error != OK)
		return { "write", error };
	if (length_of(draft) != length) // the last bytes may get lost on a full disk when the file is closed, and nobody reports that
		return { "check" };
	const Error moved = DirAccess::rename_absolute(draft, to);
	return moved == OK ? Written() : Written{ "rename", moved };
}

} // namespace

Written write_safely(const String &text, const String &draft, const String &to) {
	const Written written = write_and_move(text, draft, to);
	if (!written && FileAccess::file_exists(draft))
		DirAccess::remove_absolute(draft);
	return written;
}

bool read_json_file(const String &path, Dictionary &data, bool *is_utf8) {
	const Ref<FileAccess> file = FileAccess::file_exists(path) ? FileAccess::open(path, FileAccess::READ) : Ref<FileAccess>();
	if (file.is_null())
		return false;
	const String text = file->get_as_text();
	Ref<JSON> json;
	json.instantiate();
	if (json->parse(text) != OK || json->get_data().get_type() != Variant::DICTIONARY)
		return false;
	data = json->get_data();
	if (is_utf8) // a bad byte reads as U+FFFD, but so does that sign itself
		*is_utf8 = !text.contains(U"\uFFFD") || text.to_utf8_buffer() == FileAccess::get_file_as_bytes(path);
	return true;
}

String md5_of(const PackedByteArray &bytes) {
	Ref<HashingContext> md5;
	md5.instantiate();
	md5->start(HashingContext::HASH_MD5);
	if (!bytes.is_empty())
		md5->update(bytes);
	return md5->finish().hex_encode();
}

FileMark mark_of(const String &path) {
	if (!FileAccess::file_exists(path))
		return {};
	const PackedByteArray bytes = FileAccess::get_file_as_bytes(path);
	return { md5_of(bytes), vformat("%d %d", bytes.size(), int64_t(FileAccess::get_modified_time(path))) };
}

} // namespace godot
