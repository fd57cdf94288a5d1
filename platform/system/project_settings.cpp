#include <godot_cpp/classes/project_settings.hpp>

#include "system/files.h"
#include "system/text_format.h"

namespace godot {

ENGINE_CLASS_IMPL(ProjectSettings)

namespace {

Dictionary &settings() {
	static Dictionary *all = new Dictionary;
	return *all;
}

} // namespace

ProjectSettings *ProjectSettings::get_singleton() {
	static ProjectSettings *one = memnew(ProjectSettings);
	return one;
}

Variant ProjectSettings::get_setting(const String &name, const Variant &default_value) const { return settings().get(name, default_value); }

void ProjectSettings::set_setting(const String &name, const Variant &value) {
	if (value.get_type() == Variant::NIL)
		settings().erase(name);
	else
		settings()[name] = value;
}

String ProjectSettings::globalize_path(const String &path) const {
	return from_std(files::real_path(path));
}

String ProjectSettings::localize_path(const String &path) const {
	String project = globalize_path("res://");
	return path.begins_with(project) ? "res://" + path.substr(project.length()) : path;
}

Error ProjectSettings::_load(const String &folder, String &r_error) {
	std::string base = to_std(folder), text;
	while (base.size() > 1 && base.back() == '/')
		base.pop_back();
	std::string path = base + "/project.godot";
	if (!files::read_all(path, text)) {
		r_error = vformat("No project at %s: it needs a readable file project.godot there. Name the project's folder with --path.", folder);
		return ERR_FILE_NOT_FOUND;
	}
	TextReader reader(text);
	TextSection section;
	Dictionary read;
	while (reader.next(section)) {
		String prefix = section.name.empty() ? String() : String(section.name.c_str()) + "/";
		for (const DictionaryEntry *entry = section.values._data()->first; entry; entry = entry->next)
			read[prefix + String(entry->key)] = entry->value;
	}
	if (!reader.error.empty()) {
		r_error = vformat("%s, line %d: %s.", from_std(path), reader.line, from_std(reader.error));
		return ERR_PARSE_ERROR;
	}
	settings() = read;
	files::set_project(base, to_std(read.get("application/config/name", "Kestova")));
	return OK;
}

PackedStringArray ProjectSettings::_names_in(const String &section) const {
	PackedStringArray names;
	String prefix = section + "/";
	for (const DictionaryEntry *entry = settings()._data()->first; entry; entry = entry->next) {
		String name = entry->key;
		if (name.begins_with(prefix))
			names.append(name.substr(prefix.length()));
	}
	return names;
}

} // namespace godot
