#include "core/property_path.h"

namespace godot {

std::vector<StringName> property_path(const NodePath &path) {
	std::vector<StringName> parts;
	if (path.get_name_count() > 0)
		parts.push_back(path.get_concatenated_names()); // a property's name may hold slashes
	for (int64_t i = 0; i < path.get_subname_count(); i++)
		parts.push_back(path.get_subname(i));
	return parts;
}

bool read_path(const Object *object, const std::vector<StringName> &path, Variant &value) {
	bool valid = !path.empty() && object->_get(path[0], value);
	for (size_t i = 1; valid && i < path.size(); i++)
		value = value.get_named(path[i], valid);
	return valid;
}

static bool set_part(Variant &whole, const std::vector<StringName> &path, size_t i, const Variant &value) {
	bool valid = true;
	if (i + 1 == path.size()) {
		whole.set_named(path[i], value, valid);
		return valid;
	}
	Variant part = whole.get_named(path[i], valid);
	if (!valid || !set_part(part, path, i + 1, value))
		return false;
	whole.set_named(path[i], part, valid);
	return valid;
}

bool write_path(Object *object, const std::vector<StringName> &path, const Variant &value) {
	if (path.size() < 2)
		return !path.empty() && object->_set(path[0], value);
	Variant whole;
	return object->_get(path[0], whole) && set_part(whole, path, 1, value) && object->_set(path[0], whole);
}

} // namespace godot
