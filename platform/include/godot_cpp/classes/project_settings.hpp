#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/object.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>

namespace godot {

// The settings of project.godot, by their full path ("application/config/version").
class ProjectSettings : public Object {
	ENGINE_CLASS(ProjectSettings, Object)

protected:
	static void _bind_methods() {}

public:
	static ProjectSettings *get_singleton();

	void set_setting(const String &name, const Variant &value); // nil removes it
	Variant get_setting(const String &name, const Variant &default_value = Variant()) const;
	String globalize_path(const String &path) const; // "res://…" and "user://…" to paths of the machine
	String localize_path(const String &path) const;

	// Reads FOLDER/project.godot and makes FOLDER "res://". On an error it leaves everything as it was, and says why
	// in one line of text.
	Error _load(const String &folder, String &r_error);
	// Names below "section/", in the order of the file: autoload nodes, input actions, global shader parameters.
	PackedStringArray _names_in(const String &section) const;
};

} // namespace godot
