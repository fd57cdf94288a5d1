#pragma once

// "position:x": a property, then parts of its value.

#include <godot_cpp/core/object.hpp>

#include <vector>

namespace godot {

std::vector<StringName> property_path(const NodePath &path);

// false: there is no such property or part
bool read_path(const Object *object, const std::vector<StringName> &path, Variant &value);
bool write_path(Object *object, const std::vector<StringName> &path, const Variant &value);

} // namespace godot
