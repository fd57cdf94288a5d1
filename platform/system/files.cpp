#include "system/files.h"

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <future>
#include <map>

#include <dirent.h>
#include <fcntl.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace godot {

namespace {

struct Faults {
	int changes = 0;
	int nth = 0; // 0: none
	FileFaults::Kind kind = FileFaults::FAIL;
} faults;

// Counts an operation that changes the disk; false: it must not happen.
bool may_change() {
	faults.changes++;
	if (faults.nth == 0)
		return true;
	bool is_hit = faults.kind == FileFaults::STOP ? faults.changes >= faults.nth : faults.changes == faults.nth;
	if (is_hit)
		errno = EIO;
	return !is_hit;
}

struct Folders {
	std::string project = ".";
	std::string name = "Kestova";
	std::string user; // "": the engine's own place
};

Folders &folders() {
	static Folders *all = new Folders;
	return *all;
}

// A file that takes another one's place must have reached the disk, or a power cut could cost both. That takes some
// milliseconds, on a slow disk many, and nobody should wait for it. So a file's first move sends it there in the
// background, and by the time it replaces another one, as a backup does, it has long arrived.
void send_to_disk(const std::string &path, bool replaces) {
	using File = std::pair<ino_t, int64_t>; // inode and time of writing: inode numbers are reused
	static std::map<File, std::future<void>> sent;

	const int descriptor = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
	struct stat info;
	if (descriptor < 0)
		return;
	if (fstat(descriptor, &info) != 0 || !S_ISREG(info.st_mode)) {
		::close(descriptor);
		return;
	}
	const auto send = [descriptor] {
		fdatasync(descriptor);
		::close(descriptor);
	};
	const File file(info.st_ino, info.st_mtim.tv_sec * 1'000'000'000 + info.st_mtim.tv_nsec);
	const auto earlier = sent.find(file);
	if (earlier == sent.end()) {
		if (replaces)
			send();
		else
			sent[file] = std::async(std::launch::async, send);
		return;
	}
	::close(descriptor);
	if (replaces) {
		earlier->second.wait();
		sent.erase(earlier);
	}
}

} // namespace

void FileFaults::arm(int nth, Kind kind) {
	faults = { 0, nth, kind };
}

void FileFaults::clear() {
	faults = {};
}

int FileFaults::changes() {
	return faults.changes;
}

namespace files {

void set_project(const std::string &folder, const std::string &name) {
	folders().project = folder;
	folders().name = name;
}

const std::string &project_folder() {
	return folders().project;
}

void set_user_folder(const std::string &folder) {
	folders().user = folder;
}

std::string user_folder() {
	if (!folders().user.empty())
		return folders().user;
	std::string own = "/godot/app_userdata/" + folders().name;
	const char *data = getenv("XDG_DATA_HOME");
	if (data && data[0] == '/')
		return data + own;
	const char *home = getenv("HOME");
	if (!home || !home[0]) {
		passwd *user = getpwuid(getuid());
		home = user ? user->pw_dir : "/tmp";
	}
	return std::string(home) + "/.local/share" + own;
}

std::string real_path(const String &path) {
	std::string bytes = to_std(path);
	if (bytes.rfind("res://", 0) == 0)
		return folders().project + "/" + bytes.substr(6);
	if (bytes.rfind("user://", 0) == 0)
		return user_folder() + "/" + bytes.substr(7);
	return bytes;
}

Error last_error() {
	switch (errno) {
		case ENOENT: case ENOTDIR: return ERR_FILE_NOT_FOUND;
		case EACCES: case EPERM: case EROFS: return ERR_FILE_NO_PERMISSION;
		case EEXIST: return ERR_ALREADY_EXISTS;
		case EISDIR: return ERR_FILE_CANT_OPEN;
		case ENOSPC: case EDQUOT: case EIO: return ERR_FILE_CANT_WRITE;
		default: return FAILED;
	}
}

int open(const std::string &path, bool read, bool write, bool cut) {
	if (is_folder(path)) {
		errno = EISDIR;
		return -1;
	}
	if ((cut || (write && !is_file(path))) && !may_change())
		return -1;
	int flags = O_CLOEXEC | (read && write ? O_RDWR : write ? O_WRONLY : O_RDONLY) | (cut ? O_CREAT | O_TRUNC : 0);
	return ::open(path.c_str(), flags, 0666);
}

void close(int descriptor) {
	::close(descriptor);
}

size_t write_at(int descriptor, const void *bytes, size_t count, uint64_t position) {
	bool is_whole = may_change();
	const size_t asked = count;
	if (!is_whole) {
		// the rest of a stopped process's writes doesn't happen at all
		if (faults.changes != faults.nth)
			return 0;
		count /= 2;
	}
	size_t done = 0;
	while (done < count) {
		ssize_t n = pwrite(descriptor, static_cast<const char *>(bytes) + done, count - done, off_t(position + done));
		if (n < 0 && errno == EINTR)
			continue;
		if (n <= 0)
			break;
		done += size_t(n);
	}
	if (!is_whole)
		errno = EIO;
	return !is_whole && faults.kind == FileFaults::LOSE ? asked : done;
}

size_t read_at(int descriptor, void *bytes, size_t count, uint64_t position) {
	size_t done = 0;
	while (done < count) {
		ssize_t n = pread(descriptor, static_cast<char *>(bytes) + done, count - done, off_t(position + done));
		if (n < 0 && errno == EINTR)
			continue;
		if (n <= 0)
			break;
		done += size_t(n);
	}
	return done;
}

uint64_t length(int descriptor) {
	struct stat info;
	return fstat(descriptor, &info) == 0 ? uint64_t(info.st_size) : 0;
}

bool is_file(const std::string &path) {
	struct stat info;
	return stat(path.c_str(), &info) == 0 && !S_ISDIR(info.st_mode);
}

bool is_folder(const std::string &path) {
	struct stat info;
	return stat(path.c_str(), &info) == 0 && S_ISDIR(info.st_mode);
}

int64_t modified(const std::string &path) {
	struct stat info;
	return stat(path.c_str(), &info) == 0 ? info.st_mtime : 0;
}

std::vector<std::string> names(const std::string &folder, bool want_folders) {
	std::vector<std::string> found;
	DIR *dir = opendir(folder.c_str());
	if (!dir)
		return found;
	while (dirent *entry = readdir(dir)) {
		std::string name = entry->d_name;
		if (name != "." && name != ".." && is_folder(folder + "/" + name) == want_folders)
			found.push_back(name);
	}
	closedir(dir);
	std::sort(found.begin(), found.end());
	return found;
}

Error make_folder(const std::string &path, bool with_parents) {
	if (with_parents) {
		if (is_folder(path))
			return OK;
		size_t slash = path.find_last_not_of('/');
		slash = slash == std::string::npos ? slash : path.rfind('/', slash);
		if (slash != std::string::npos && slash > 0) {
			Error error = make_folder(path.substr(0, slash), true);
			if (error != OK)
				return error;
		}
	}
	if (may_change() && mkdir(path.c_str(), 0777) == 0)
		return OK;
	return errno == EEXIST && with_parents && is_folder(path) ? OK : last_error();
}

Error rename(const std::string &from, const std::string &to) {
	if (!may_change())
		return last_error();
	send_to_disk(from, is_file(to));
	return ::rename(from.c_str(), to.c_str()) == 0 ? OK : last_error();
}

Error remove(const std::string &path) {
	return may_change() && ::remove(path.c_str()) == 0 ? OK : last_error();
}

bool read_all(const std::string &path, std::string &into) {
	int descriptor = open(path, true, false, false);
	if (descriptor < 0)
		return false;
	into.resize(length(descriptor));
	into.resize(read_at(descriptor, into.data(), into.size(), 0));
	close(descriptor);
	return true;
}

} // namespace files
} // namespace godot
