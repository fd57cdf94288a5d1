#include <godot_cpp/classes/file_access.hpp>

#include "system/files.h"

#include <godot_cpp/core/error_macros.hpp>

namespace godot {

ENGINE_CLASS_IMPL(FileAccess)

namespace {
Error open_error = OK; // of the last open()
}

Ref<FileAccess> FileAccess::open(const String &path, ModeFlags flags) {
	bool cut = flags == WRITE || flags == WRITE_READ;
	int descriptor = files::open(files::real_path(path), flags & READ, flags & WRITE, cut);
	if (descriptor < 0) {
		open_error = files::last_error();
		return Ref<FileAccess>();
	}
	open_error = OK;
	Ref<FileAccess> file;
	file.instantiate();
	file->fd = descriptor;
	file->mode = flags;
	return file;
}

FileAccess::~FileAccess() {
	close();
}

void FileAccess::close() {
	if (fd >= 0)
		files::close(fd);
	fd = -1;
}

Error FileAccess::get_open_error() {
	return open_error;
}

bool FileAccess::file_exists(const String &path) {
	return files::is_file(files::real_path(path));
}

uint64_t FileAccess::get_modified_time(const String &path) {
	return uint64_t(files::modified(files::real_path(path)));
}

PackedByteArray FileAccess::get_file_as_bytes(const String &path) {
	Ref<FileAccess> file = open(path, READ);
	ERR_FAIL_COND_V_MSG(file.is_null(), PackedByteArray(), vformat("Can't open file from path '%s'.", path));
	return file->get_buffer(int64_t(file->get_length()));
}

String FileAccess::get_file_as_string(const String &path) {
	Ref<FileAccess> file = open(path, READ);
	ERR_FAIL_COND_V_MSG(file.is_null(), String(), vformat("Can't open file from path '%s'.", path));
	return file->get_as_text();
}

uint64_t FileAccess::get_length() const {
	ERR_FAIL_COND_V_MSG(fd < 0, 0, "The file is closed.");
	return files::length(fd);
}

void FileAccess::seek(uint64_t to) {
	ERR_FAIL_COND_MSG(fd < 0, "The file is closed.");
	position = to;
	at_end = false;
}

void FileAccess::seek_end(int64_t from_end) {
	seek(uint64_t(MAX(int64_t(0), int64_t(get_length()) + from_end)));
}

size_t FileAccess::read(void *bytes, size_t count) const {
	ERR_FAIL_COND_V_MSG(fd < 0, 0, "The file is closed.");
	ERR_FAIL_COND_V_MSG(!(mode & READ), 0, "The file was opened for writing only.");
	size_t got = files::read_at(fd, bytes, count, position);
	position += got;
	at_end = got < count;
	error = at_end ? ERR_FILE_EOF : OK;
	return got;
}

bool FileAccess::write(const void *bytes, size_t count) {
	ERR_FAIL_COND_V_MSG(fd < 0, false, "The file is closed.");
	ERR_FAIL_COND_V_MSG(!(mode & WRITE), false, "The file was opened for reading only.");
	if (count == 0)
		return true;
	size_t done = files::write_at(fd, bytes, count, position);
	position += done;
	if (done < count)
		error = ERR_FILE_CANT_WRITE; // stays until the file is closed: one look at the end is enough
	return done == count;
}

PackedByteArray FileAccess::get_buffer(int64_t length) const {
	PackedByteArray bytes;
	ERR_FAIL_COND_V_MSG(length < 0, bytes, "Length of buffer cannot be smaller than 0.");
	ERR_FAIL_COND_V_MSG(fd < 0, bytes, "The file is closed.");
	// never more room than there is file: a wrong length must not eat the memory
	uint64_t whole = files::length(fd);
	int64_t rest = whole > position ? int64_t(whole - position) : 0;
	bytes.resize(MIN(length, rest));
	size_t got = bytes.size() > 0 ? read(bytes.ptrw(), size_t(bytes.size())) : 0;
	if (int64_t(got) < bytes.size())
		bytes.resize(int64_t(got));
	if (int64_t(got) < length) {
		at_end = true;
		error = ERR_FILE_EOF;
	}
	return bytes;
}

String FileAccess::get_as_text(bool skip_cr) const {
	ERR_FAIL_COND_V_MSG(fd < 0, String(), "The file is closed.");
	uint64_t before = position;
	position = 0;
	PackedByteArray bytes = get_buffer(int64_t(files::length(fd)));
	position = before;
	String text = String::utf8(reinterpret_cast<const char *>(bytes.ptr()), int(bytes.size()));
	return skip_cr ? text.replace("\r", "") : text;
}

String FileAccess::get_line() const {
	std::string line;
	char piece[256];
	while (size_t got = read(piece, sizeof(piece))) {
		const char *end = static_cast<const char *>(memchr(piece, '\n', got));
		if (end) {
			line.append(piece, size_t(end - piece));
			position -= got - size_t(end - piece) - 1;
			at_end = false;
			error = OK;
			break;
		}
		line.append(piece, got);
	}
	if (!line.empty() && line.back() == '\r')
		line.pop_back();
	return String::utf8(line.data(), int(line.size()));
}

uint8_t FileAccess::get_8() const {
	uint8_t byte = 0;
	read(&byte, 1);
	return byte;
}

bool FileAccess::store_buffer(const PackedByteArray &buffer) {
	return write(buffer.ptr(), size_t(buffer.size()));
}

bool FileAccess::store_string(const String &text) {
	CharString bytes = text.utf8();
	return write(bytes.get_data(), size_t(bytes.length()));
}

bool FileAccess::store_line(const String &line) {
	return store_string(line + "\n");
}

bool FileAccess::store_8(uint8_t value) {
	return write(&value, 1);
}

void FileAccess::flush() {
	ERR_FAIL_COND_MSG(fd < 0, "The file is closed."); // nothing is held back: every store has gone to the system
}

} // namespace godot
