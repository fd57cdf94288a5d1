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

template <class T>
T *memnew_arr_template(size_t count) {
	return new T[count]();
}

#define memnew_arr(m_class, m_count) (::godot::memnew_arr_template<m_class>(m_count))

template <class T>
void memdelete_arr(T *array) {
	delete[] array;
}

} // namespace godot
