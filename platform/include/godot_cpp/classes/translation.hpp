#pragma once

#include <godot_cpp/classes/resource.hpp>
#include <godot_cpp/variant/string_name.hpp>

#include <unordered_map>

namespace godot {

// Texts of one language: a table, or whatever a class derived from it answers.
class Translation : public Resource {
	ENGINE_CLASS(Translation, Resource)

protected:
	static void _bind_methods();

public:
	void set_locale(const String &to) { locale = to; }
	String get_locale() const { return locale; }
	StringName get_message(const StringName &src_message, const StringName &context = StringName()) const; // empty: none

	virtual StringName _get_message(const StringName &src_message, const StringName &context) const;

private:
	String locale = "en";
	std::unordered_map<std::u32string, StringName> messages; // by context, a line break and the text
};

} // namespace godot
