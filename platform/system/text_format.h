#pragma once

// The engine's text format: project.godot, scenes, resources and the extension file are all lists of sections.
//
//   [node name="Sun" type="DirectionalLight3D" parent="."]
//   light_energy = 1.2

#include <godot_cpp/variant/variant.hpp>

#include <functional>
#include <string>

namespace godot {

struct TextSection {
	std::string name; // "node"; "" for the lines before the first section
	Dictionary attributes; // name, type, parent
	Dictionary values; // the lines below it, in their order
};

class TextReader {
public:
	explicit TextReader(const std::string &text); // kept by reference
	bool next(TextSection &section); // false at the end and on an error
	bool value(Variant &into); // reads a single value

	// ExtResource("id") and SubResource("id") are looked up here; without it they are an error.
	std::function<Variant(const std::string &kind, const String &id)> find_resource;

	std::string error; // "" when all went well
	int line = 1;

private:
	bool fail(const std::string &why);
	void skip_blanks(bool over_lines = true);
	bool take(char c); // skips blanks first
	std::string word();
	bool quoted(String &into);
	bool number(Variant &into);
	bool list(char end, Array &into);
	bool dictionary(Dictionary &into);
	bool named(const std::string &name, Variant &into);
	bool object(Variant &into);

	const char *at, *end;
	int depth = 0;
};

} // namespace godot
