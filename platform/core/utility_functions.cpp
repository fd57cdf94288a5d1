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

bool UtilityFunctions::is_same(const Variant &a, const Variant &b) {
	if (a.get_type() != b.get_type())
		return false;
	if (a.get_type() == Variant::ARRAY)
		return a._as<Array>()._data() == b._as<Array>()._data();
	if (a.get_type() == Variant::DICTIONARY)
		return a._as<Dictionary>()._data() == b._as<Dictionary>()._data();
	return a.hash_compare(b);
}


Object *UtilityFunctions::instance_from_id(int64_t id) { return ObjectDB::get_instance(uint64_t(id)); }
bool UtilityFunctions::is_instance_id_valid(int64_t id) { return instance_from_id(id) != nullptr; }
bool UtilityFunctions::is_instance_valid(const Variant &instance) { return ObjectDB::get_instance(instance._object_id()) != nullptr; }

} // namespace godot
