#pragma once

#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <cstdint>

namespace godot {

// "%d DAY(S) LEFT" gives "1 DAY LEFT" and "2 DAYS LEFT". The other values fill what comes after the number.
template <class... Values>
String counted(const String &text, int64_t n, const Values &...others) {
	return vformat(text.replace("(S)", n == 1 ? "" : "S"), n, others...);
}

} // namespace godot
