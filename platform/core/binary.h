#pragma once

#include <godot_cpp/variant/variant.hpp>

namespace godot {

// UtilityFunctions::bytes_to_var without its error line: false when the bytes hold no whole value.
bool read_binary(const uint8_t *bytes, size_t count, Variant &value);

} // namespace godot
