#pragma once

#include <godot_cpp/core/defs.hpp>

#include <type_traits>
#include <utility>

namespace godot {

class Object;

// What an engine object needs right after its last constructor, and right before its first destructor.
void object_made(Object *object);
void object_deleted(Object *object);

template <class T>
T *post_initialize(T *object) {
	if constexpr (std::is_base_of_v<Object, T>)
		object_made(object);
	return object;
}

template <class T>
void memdelete(T *object) {
	if (!object)
		return;
	if constexpr (std::is_base_of_v<Object, T>)
		object_deleted(object);
	delete object;
}

#define memnew(m_class) (::godot::post_initialize(new m_class))

} // namespace godot
