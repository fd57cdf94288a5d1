#include "core/log.h"

#include <cstdio>
#include <cstdlib>

#include <godot_cpp/core/gate.hpp>

namespace godot {

void (*log_sink)(LogKind, const std::string &) = nullptr;
std::vector<std::string> *log_error_list = nullptr;
bool log_quiet = false;
bool log_strict = false;
bool gate_open = false; // the program opens it first thing in main

namespace {

void write(LogKind kind, const std::string &text) {
	if (!log_quiet) {
		FILE *to = kind == LogKind::PRINT ? stdout : stderr;
		fwrite(text.data(), 1, text.size(), to);
		fflush(to);
	}
	if (log_sink)
		log_sink(kind, text);
}

} // namespace

void gate_abort(const char *type) {
	fprintf(stderr, "A %s was constructed while the library loads: the engine isn't there yet. Make it on first use.\n", type);
	abort();
}

void log_print(const std::string &line) {
	write(LogKind::PRINT, line + "\n");
}

void log_print_error(const std::string &line) {
	write(LogKind::PRINT_ERROR, line + "\n");
}

void log_error(const char *function, const char *file, int line, const std::string &message, bool is_warning) {
	if (log_error_list)
		log_error_list->push_back(message);
	write(is_warning ? LogKind::WARNING : LogKind::ERROR,
			(is_warning ? "WARNING: " : "ERROR: ") + message + "\n   at: " + function + " (" + file + ":" + std::to_string(line) + ")\n");
}

void log_user_error(const std::string &message, bool is_warning) {
	if (log_error_list)
		log_error_list->push_back(message);
	write(is_warning ? LogKind::WARNING : LogKind::ERROR,
			(is_warning ? "USER WARNING: " : "USER ERROR: ") + message + "\n   at: push_" + (is_warning ? "warning" : "error") + " (game:0)\n");
}

void log_bad_call(const std::string &what) {
	if (log_strict)
		log_error("call", __FILE__, __LINE__, "Bad call of " + what + ".");
}

} // namespace godot
