#pragma once

#include <godot_cpp/variant/string_name.hpp>

// A name that is interned once, on first use.
#define SNAME(m_text)                                            \
	([]() -> const ::godot::StringName & {                       \
		static const ::godot::StringName name(m_text);           \
		return name;                                             \
	}())
