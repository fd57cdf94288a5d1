#pragma once

// Where everything that the game or the engine prints goes: the terminal and, through the hook, the engine's log file.

#include <string>
#include <vector>

namespace godot {

enum class LogKind { PRINT, PRINT_ERROR, ERROR, WARNING };

void log_print(const std::string &line); // one line; its line break is added here
void log_print_error(const std::string &line); // the same on the error stream
void log_error(const char *function, const char *file, int line, const std::string &message, bool is_warning = false);
// push_error and push_warning of the game itself: "USER ERROR: …" in the log
void log_user_error(const std::string &message, bool is_warning = false);

// Receives every text that is printed, line breaks included; the engine's log file uses it.
extern void (*log_sink)(LogKind kind, const std::string &text);

// While not null, error and warning messages are appended here as well (tests read them).
extern std::vector<std::string> *log_error_list;
extern bool log_quiet; // no terminal output: tests

// A call by name that finds no method or property, or has wrong arguments. The engine ignores it silently; while
// `log_strict` is set (tests, --strict) it is an error line.
extern bool log_strict;
void log_bad_call(const std::string &what);

} // namespace godot
