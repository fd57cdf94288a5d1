#include "core/log.h"
#include "core/text.h"

#include <godot_cpp/core/object.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

String UtilityFunctions::join_texts(const Variant *values, size_t count, const char *between) {
	if (count == 1)
		return values[0].stringify();
	std::u32string joined;
	for (size_t i = 0; i < count; i++) {
		for (const char *c = i ? between : ""; *c; c++)
			joined += char32_t(*c);
		joined += values[i].stringify().view();
	}
	return String::_from(joined);
}

void UtilityFunctions::print_text(const String &text) { log_print(to_std(text)); }
void UtilityFunctions::print_error_text(const String &text) { log_print_error(to_std(text)); }
void UtilityFunctions::push_error_text(const String &text, bool is_warning) { log_user_error(to_std(text), is_warning); }

Object *UtilityFunctions::instance_from_id(int64_t id) { return ObjectDB::get_instance(uint64_t(id)); }
bool UtilityFunctions::is_instance_valid(const Variant &instance) { return ObjectDB::get_instance(instance._object_id()) != nullptr; }

} // namespace godot
