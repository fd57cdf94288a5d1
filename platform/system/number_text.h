#pragma once

#include <cstddef>

namespace godot {

constexpr size_t kNumberTextMost = 400; // the longest text of a double without an exponent

// Writes a finite number without exponent: the whole part in full, at most `digits` significant digits in all, and
// always one decimal ("3.0"). Returns the length; there is no terminating zero.
size_t write_number(char *text, double number, int digits);

} // namespace godot
