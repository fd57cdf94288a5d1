#pragma once

#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string_name.hpp>

namespace godot {

// What can be asked about classes at run time.
class ClassDBSingleton : public Object {
	ENGINE_CLASS(ClassDBSingleton, Object)

protected:
	static void _bind_methods() {}

public:
	enum APIType {
		API_CORE = 0,
		API_EXTENSION = 2,
		API_NONE = 4,
	};

	static ClassDBSingleton *get_singleton();

	APIType class_get_api_type(const StringName &name) const;
};

} // namespace godot
