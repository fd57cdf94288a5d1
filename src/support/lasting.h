#pragma once

// Engine values can't be made while the library loads, and may not be destroyed after the engine. So anything kept for
// the whole run is a function's static, made on first use and never destroyed.

#include <godot_cpp/variant/string_name.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <utility>

namespace godot {

//   static const Array &colors = lasting(Array::make(…));
//   static Dictionary &cache = lasting<Dictionary>();
template <class T>
T &lasting(T value) {
	return *new T(std::move(value));
}
template <class T>
T &lasting() {
	return *new T();
}

} // namespace godot

#define LASTING_TEXT(m_type, m_text)                                            \
	([]() -> const m_type & {                                                   \
		static const m_type &made_once = ::godot::lasting(m_type(m_text)); \
		return made_once;                                                       \
	}())

// Texts for what runs every frame, made once: `call(INTERNED("give"), front)`, `record[KEY("level")]`, `kind == WORD("egg")`.
#define INTERNED(m_text) LASTING_TEXT(::godot::StringName, m_text)
#define KEY(m_text) LASTING_TEXT(::godot::Variant, m_text)
#define WORD(m_text) LASTING_TEXT(::godot::String, m_text)
