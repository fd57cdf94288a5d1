#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/variant/string.hpp>

// They print an error line and return, never throw.

namespace godot {

void _err_print_error(const char *p_function, const char *p_file, int p_line, const char *p_error, const char *p_message = "", bool p_editor_notify = false, bool p_is_warning = false);
void _err_print_error(const char *p_function, const char *p_file, int p_line, const char *p_error, const String &p_message, bool p_editor_notify = false, bool p_is_warning = false);
void _err_print_error(const char *p_function, const char *p_file, int p_line, const String &p_error, const char *p_message = "", bool p_editor_notify = false, bool p_is_warning = false);
void _err_print_index_error(const char *p_function, const char *p_file, int p_line, int64_t p_index, int64_t p_size, const char *p_index_str, const char *p_size_str, const String &p_message = String());

} // namespace godot

#define _ERR_HERE __FUNCTION__, __FILE__, __LINE__

#define ERR_PRINT(m_msg) ::godot::_err_print_error(_ERR_HERE, m_msg)
#define WARN_PRINT(m_msg) ::godot::_err_print_error(_ERR_HERE, m_msg, "", false, true)

#define _ERR_IF(m_test, m_text, m_msg, m_then)                    \
	if (unlikely(m_test)) {                                       \
		::godot::_err_print_error(_ERR_HERE, m_text, m_msg);      \
		m_then;                                                   \
	} else                                                        \
		((void)0)

#define ERR_FAIL_COND(m_cond) _ERR_IF(m_cond, "Condition \"" #m_cond "\" is true.", "", return)
#define ERR_FAIL_COND_MSG(m_cond, m_msg) _ERR_IF(m_cond, "Condition \"" #m_cond "\" is true.", m_msg, return)
#define ERR_FAIL_COND_V(m_cond, m_retval) _ERR_IF(m_cond, "Condition \"" #m_cond "\" is true. Returning: " #m_retval, "", return m_retval)
#define ERR_FAIL_COND_V_MSG(m_cond, m_retval, m_msg) _ERR_IF(m_cond, "Condition \"" #m_cond "\" is true. Returning: " #m_retval, m_msg, return m_retval)
#define ERR_CONTINUE(m_cond) _ERR_IF(m_cond, "Condition \"" #m_cond "\" is true. Continuing.", "", continue)
#define ERR_CONTINUE_MSG(m_cond, m_msg) _ERR_IF(m_cond, "Condition \"" #m_cond "\" is true. Continuing.", m_msg, continue)

#define ERR_FAIL_NULL(m_param) _ERR_IF(m_param == nullptr, "Parameter \"" #m_param "\" is null.", "", return)
#define ERR_FAIL_NULL_MSG(m_param, m_msg) _ERR_IF(m_param == nullptr, "Parameter \"" #m_param "\" is null.", m_msg, return)
#define ERR_FAIL_NULL_V(m_param, m_retval) _ERR_IF(m_param == nullptr, "Parameter \"" #m_param "\" is null.", "", return m_retval)
#define ERR_FAIL_NULL_V_MSG(m_param, m_retval, m_msg) _ERR_IF(m_param == nullptr, "Parameter \"" #m_param "\" is null.", m_msg, return m_retval)

#define _ERR_INDEX(m_index, m_size, m_msg, m_then)                                                                       \
	if (unlikely(int64_t(m_index) < 0 || int64_t(m_index) >= int64_t(m_size))) {                                         \
		::godot::_err_print_index_error(_ERR_HERE, int64_t(m_index), int64_t(m_size), #m_index, #m_size, m_msg);         \
		m_then;                                                                                                          \
	} else                                                                                                               \
		((void)0)

#define ERR_FAIL_INDEX(m_index, m_size) _ERR_INDEX(m_index, m_size, "", return)
#define ERR_FAIL_INDEX_V(m_index, m_size, m_retval) _ERR_INDEX(m_index, m_size, "", return m_retval)

#define ERR_FAIL_V_MSG(m_retval, m_msg)                                       \
	do {                                                                      \
		::godot::_err_print_error(_ERR_HERE, "Method/function failed. Returning: " #m_retval, m_msg); \
		return m_retval;                                                      \
	} while (0)
