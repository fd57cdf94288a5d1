#pragma once

#include <godot_cpp/variant/string.hpp>

namespace godot {

// Whether some part of the game reads this word of its command line. Their list is in known_switches.cpp.
bool is_known_switch(const String &word);

} // namespace godot
