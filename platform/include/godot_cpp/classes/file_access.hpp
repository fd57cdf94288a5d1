#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// One open file. Opened with the static function, closed with the last reference.
class FileAccess : public RefCounted {
	ENGINE_CLASS(FileAccess, RefCounted)

protected:
	static void _bind_methods() {}

public:
	enum ModeFlags {
		READ = 1,
		WRITE = 2, // cuts the file to nothing
		READ_WRITE = 3,
		WRITE_READ = 7,
	};

	~FileAccess();

	static Ref<FileAccess> open(const String &path, ModeFlags flags); // null on failure: get_open_error says why
	static Error get_open_error();
	static bool file_exists(const String &path);
	static PackedByteArray get_file_as_bytes(const String &path);
	static String get_file_as_string(const String &path);
	static uint64_t get_modified_time(const String &path);

	uint64_t get_length() const;
	uint64_t get_position() const { return position; }
	void seek(uint64_t to);
	void seek_end(int64_t from_end = 0);
	bool eof_reached() const { return at_end; }

	PackedByteArray get_buffer(int64_t length) const;
	String get_as_text(bool skip_cr = false) const; // the whole file, wherever the position is
	String get_line() const;
	uint8_t get_8() const;

	bool store_buffer(const PackedByteArray &buffer);
	bool store_string(const String &text);
	bool store_line(const String &line);
	bool store_8(uint8_t value);

	void flush();
	Error get_error() const { return error; }
	void close();

private:
	bool write(const void *bytes, size_t count);
	size_t read(void *bytes, size_t count) const;

	int fd = -1;
	ModeFlags mode = READ;
	mutable uint64_t position = 0;
	mutable bool at_end = false; // a read went past the end
	mutable Error error = OK;
};

} // namespace godot
