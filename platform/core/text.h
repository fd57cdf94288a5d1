#pragma once

// Helpers of the runtime for texts and numbers as text.

#include <godot_cpp/variant/string.hpp>

#include <string>

namespace godot {

// Whole floats end in ".0": "12.0". Off, they read "12", as in engines before 4.4; nothing in the game may depend on it.
extern bool whole_floats_have_point;

// A float as print, String(variant) and containers show it: at most 14 digits.
std::string real_text(double value);
// The same for a part of a vector, which has fewer digits to show.
std::string real_text(float value);
// "1", "a", [2.0]: a value as it reads inside an Array or a Dictionary
String text_in_container(const Variant &value, int depth = 0);

std::string to_std(const String &text); // UTF-8
String from_std(const std::string &utf8);

inline bool is_digit(char32_t c) { return c >= U'0' && c <= U'9'; }
inline bool is_letter(char32_t c) { return (c >= U'a' && c <= U'z') || (c >= U'A' && c <= U'Z'); }
int hex_digit(char32_t c); // -1: none
char32_t upper_of(char32_t c);
char32_t lower_of(char32_t c);

} // namespace godot
