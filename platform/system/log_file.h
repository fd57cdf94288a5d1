#pragma once

#include <godot_cpp/variant/string.hpp>

namespace godot {

// Writes everything that is printed to this file as well. The log of the run before gets its date into its name.
bool start_log_file(const String &path);
void stop_log_file();

} // namespace godot
