#pragma once

#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

void print_error(const String &p_string);
void print_line(const String &p_string);

} // namespace godot
