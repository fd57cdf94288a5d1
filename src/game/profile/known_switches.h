#pragma once

#include <godot_cpp/variant/string.hpp>

namespace godot {

// Whether any part of the game reads this word of the command line. known_switches.cpp lists them all.
bool is_known_switch(const String &word);

} // namespace godot
