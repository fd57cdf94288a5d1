#include "support/files.h"

#include <godot_cpp/classes/dir_access.hpp>
#include <godot_cpp/classes/file_access.hpp>
#include <godot_cpp/classes/json.hpp>

#include <algorithm>
#include <cstring>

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

// For every save, so it must be quicker than a cryptographic one. Each step can be undone, so that one changed word always shows.
void add_to_digest(uint64_t &digest, const PackedByteArray &bytes) {
	const uint8_t *next = bytes.ptr();
	for (int64_t left = bytes.size(); left > 0; left -= 8, next += 8) {
		uint64_t word = 0;
		std::memcpy(&word, next, size_t(std::min<int64_t>(left, 8)));
		digest = (digest ^ word) * 0x9e3779b97f4a7c15u;
		digest ^= digest >> 32;
	}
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
	PackedByteArray bytes = file->get_buffer(int64_t(file->get_length()));
	if (bytes.size() >= 3 && bytes[0] == 0xef && bytes[1] == 0xbb && bytes[2] == 0xbf) // a byte-order mark, from some editors
		bytes = bytes.slice(3);
	const String text = bytes.get_string_from_utf8();
	Ref<JSON> json;
	json.instantiate();
	if (json->parse(text) != OK || json->get_data().get_type() != Variant::DICTIONARY)
		return false;
	data = json->get_data();
	if (is_utf8) // a bad byte reads as U+FFFD, but so does that character itself
		*is_utf8 = !text.contains(U"\uFFFD") || text.to_utf8_buffer() == bytes;
	return true;
}

FileMark mark_of(const String &path) {
	constexpr int64_t kPiece = 1 << 16; // which stays in the processor's cache
	const Ref<FileAccess> file = FileAccess::open(path, FileAccess::READ);
	if (file.is_null())
		return {};
	const uint64_t length = file->get_length();
	uint64_t digest = length;
	while (file->get_position() < length) {
		const PackedByteArray piece = file->get_buffer(kPiece);
		if (piece.is_empty())
			break;
		add_to_digest(digest, piece);
	}
	return { String::num_uint64(digest, 16), vformat("%d %d", int64_t(length), int64_t(FileAccess::get_modified_time(path))) };
}

} // namespace godot
