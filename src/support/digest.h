#pragma once

#include <godot_cpp/classes/hashing_context.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

// The first hexadecimal digits of the text's SHA-256
inline String digest_of(const String &text, int digits) {
	Ref<HashingContext> sha;
	sha.instantiate();
	sha->start(HashingContext::HASH_SHA256);
	sha->update(text.to_utf8_buffer());
	return sha->finish().hex_encode().left(digits);
}

} // namespace godot
