#pragma once

// How resource files become resources. Each area registers the endings that it reads.

#include <godot_cpp/classes/resource.hpp>

namespace godot {

// Gets the path as it was asked for ("res://…"); null when the file is no good, after an error line of its own.
using LoadFunction = Ref<Resource> (*)(const String &path);
void add_resource_loader(const char *ending, LoadFunction load); // "ttf", without the dot

} // namespace godot
