#pragma once

#include <godot_cpp/core/class_db.hpp>

// In `_bind_methods`: a property and its two accessors. BIND_PROPERTY(INT, cols) takes `set_cols` and `get_cols`.
#define BIND_PROPERTY(m_type, m_name) BIND_PROPERTY_VIA(m_type, m_name, set_##m_name, get_##m_name)

#define BIND_PROPERTY_VIA(m_type, m_name, m_setter, m_getter)             \
	ClassDB::bind_method(D_METHOD(#m_setter, "v"), &self_type::m_setter); \
	ClassDB::bind_method(D_METHOD(#m_getter), &self_type::m_getter);      \
	ADD_PROPERTY(PropertyInfo(Variant::m_type, #m_name), #m_setter, #m_getter)
