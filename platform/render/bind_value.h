#pragma once
// Binds a setter and a getter, and makes a stored property of them.

#include <godot_cpp/core/class_db.hpp>

#define BIND_VALUE(m_class, m_type, m_name, m_set, m_get) \
	ClassDB::bind_method(D_METHOD(#m_set, #m_name), &m_class::m_set); \
	ClassDB::bind_method(D_METHOD(#m_get), &m_class::m_get); \
	ADD_PROPERTY(PropertyInfo(Variant::m_type, #m_name), #m_set, #m_get)
