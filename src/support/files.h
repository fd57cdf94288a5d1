#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// What became of a file that was to be written
struct Written {
	const char *failed_step = nullptr; // "open", "write", "check" or "rename"; null when all went well
	Error error = OK; // as far as the engine reports one

	explicit operator bool() const { return !failed_step; }
};

// Writes the text to `draft` first, which replaces `to` only when all of it is on the disk.
Written write_safely(const String &text, const String &draft, const String &to);

// False unless the file holds one whole JSON object. `is_utf8`: whether all its bytes were valid UTF-8.
bool read_json_file(const String &path, Dictionary &data, bool *is_utf8 = nullptr);

// What tells one file from another. Both are empty when there is none.
struct FileMark {
	String digest; // of all that is in it
	String stamp; // its length and when it was written
};
FileMark mark_of(const String &path);

} // namespace godot
