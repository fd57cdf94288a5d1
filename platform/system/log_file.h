#pragma once

#include <godot_cpp/variant/string.hpp>

namespace godot {

// Writes everything that is printed to this file as well. The previous run's log is renamed after its date.
bool start_log_file(const String &path);
void stop_log_file();

} // namespace godot
