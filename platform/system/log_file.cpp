#include "system/log_file.h"

#include "core/log.h"
#include "system/files.h"

#include <ctime>

#include <fcntl.h>
#include <unistd.h>

namespace godot {

namespace {

constexpr size_t kMostLogs = 5; // including the current one
int log_fd = -1;

// Not through the file layer: the log isn't part of the game's files, and it must not report its own faults.
void write_log(LogKind, const std::string &text) {
	size_t done = 0;
	while (done < text.size()) {
		ssize_t n = write(log_fd, text.data() + done, text.size() - done);
		if (n <= 0)
			return;
		done += size_t(n);
	}
}

} // namespace

bool start_log_file(const String &path) {
	stop_log_file();
	std::string file = files::real_path(path);
	std::string folder = file.substr(0, file.rfind('/')), name = file.substr(file.rfind('/') + 1);
	std::string stem = name.substr(0, name.rfind('.')), ending = name.substr(stem.size());
	files::make_folder(folder, true);
	if (int64_t made = files::modified(file)) {
		char date[32];
		time_t when = time_t(made);
		tm local;
		localtime_r(&when, &local);
		strftime(date, sizeof(date), "%Y-%m-%dT%H.%M.%S", &local);
		::rename(file.c_str(), (folder + "/" + stem + date + ending).c_str());
	}
	std::vector<std::string> old;
	for (const std::string &other : files::names(folder, false)) {
		if (other != name && other.rfind(stem, 0) == 0 && other.size() == name.size() + 19)
			old.push_back(other);
	}
	for (size_t i = 0; i + kMostLogs - 1 < old.size(); i++) // sorted by date
		::unlink((folder + "/" + old[i]).c_str());

	log_fd = ::open(file.c_str(), O_CREAT | O_TRUNC | O_WRONLY | O_APPEND | O_CLOEXEC, 0666);
	if (log_fd < 0)
		return false;
	log_sink = write_log;
	return true;
}

void stop_log_file() {
	if (log_fd < 0)
		return;
	log_sink = nullptr;
	::close(log_fd);
	log_fd = -1;
}

} // namespace godot
