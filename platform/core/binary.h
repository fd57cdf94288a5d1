#pragma once

#include <godot_cpp/variant/variant.hpp>

namespace godot {

// UtilityFunctions::bytes_to_var without its error line: false when the bytes hold no whole value. Names and node
// paths arrive as plain text: a name is never freed, so a stranger could fill the memory with them.
bool read_peers_binary(const uint8_t *bytes, size_t count, Variant &value);

} // namespace godot
