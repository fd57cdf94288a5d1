#pragma once

#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

inline void print_error(const String &p_string) { UtilityFunctions::printerr(p_string); }
inline void print_line(const String &p_string) { UtilityFunctions::print(p_string); }

} // namespace godot
