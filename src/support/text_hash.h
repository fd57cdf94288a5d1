#pragma once

#include <godot_cpp/variant/string.hpp>

#include <cstddef>

namespace godot {

// For the standard library's unordered maps.
struct TextHash {
	size_t operator()(const String &text) const { return size_t(text.hash()); }
};

} // namespace godot
