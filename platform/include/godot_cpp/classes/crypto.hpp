#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>

namespace godot {

class Crypto : public RefCounted {
	ENGINE_CLASS(Crypto, RefCounted)

protected:
	static void _bind_methods() {}

public:
	PackedByteArray generate_random_bytes(int32_t size);
};

} // namespace godot
