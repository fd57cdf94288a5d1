#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>

namespace godot {

// A checksum over any number of pieces: start, update…, finish.
class HashingContext : public RefCounted {
	ENGINE_CLASS(HashingContext, RefCounted)

protected:
	static void _bind_methods() {}

public:
	enum HashType {
		HASH_MD5 = 0,
		HASH_SHA1 = 1, // not built: start() says so
		HASH_SHA256 = 2,
	};

	Error start(HashType type);
	Error update(const PackedByteArray &chunk); // an empty piece is an error
	PackedByteArray finish();

private:
	void add(const uint8_t *bytes, size_t count);
	void mix(const uint8_t *block);

	bool started = false;
	HashType type = HASH_MD5;
	uint32_t state[8];
	uint8_t block[64];
	uint64_t length = 0; // bytes so far
};

} // namespace godot
