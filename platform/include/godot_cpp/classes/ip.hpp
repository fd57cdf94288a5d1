#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>

namespace godot {

class IP : public Object {
	ENGINE_CLASS(IP, Object)

protected:
	static void _bind_methods() {}

public:
	static IP *get_singleton();

	PackedStringArray get_local_addresses() const; // all of them: IPv6 and 127.0.0.1 too
};

} // namespace godot
