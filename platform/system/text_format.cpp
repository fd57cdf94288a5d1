#include "system/text_format.h"

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <charconv>
#include <cstdlib>

namespace godot {

namespace {

constexpr int kMostDepth = 100;

bool is_word(char c) {
	return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
}

// "Vector3(1, 2, 3)" and the like: how many numbers each takes, and what is made of them.
struct Builder {
	const char *name;
	int count;
	Variant (*build)(const float *n);
};

const Builder kBuilders[] = {
	{ "Vector2", 2, [](const float *n) -> Variant { return Vector2(n[0], n[1]); } },
	{ "Vector2i", 2, [](const float *n) -> Variant { return Vector2i(int(n[0]), int(n[1])); } },
	{ "Vector3", 3, [](const float *n) -> Variant { return Vector3(n[0], n[1], n[2]); } },
	{ "Vector3i", 3, [](const float *n) -> Variant { return Vector3i(int(n[0]), int(n[1]), int(n[2])); } },
	{ "Color", 4, [](const float *n) -> Variant { return Color(n[0], n[1], n[2], n[3]); } },
	{ "Rect2", 4, [](const float *n) -> Variant { return Rect2(n[0], n[1], n[2], n[3]); } },
	{ "Quaternion", 4, [](const float *n) -> Variant { return Quaternion(n[0], n[1], n[2], n[3]); } },
	{ "Basis", 9, [](const float *n) -> Variant { return Basis(n[0], n[1], n[2], n[3], n[4], n[5], n[6], n[7], n[8]); } },
	{ "Transform3D", 12, [](const float *n) -> Variant { return Transform3D(Basis(n[0], n[1], n[2], n[3], n[4], n[5], n[6], n[7], n[8]), Vector3(n[9], n[10], n[11])); } },
};

template <class Packed, class Item>
Variant pack(const Array &items) {
	Packed packed;
	for (int64_t i = 0; i < items.size(); i++)
		packed.append(items[i].operator Item());
	return packed;
}

const struct {
	const char *name;
	Variant (*build)(const Array &items);
} kPackers[] = {
	{ "PackedByteArray", pack<PackedByteArray, int64_t> },
	{ "PackedInt32Array", pack<PackedInt32Array, int64_t> },
	{ "PackedInt64Array", pack<PackedInt64Array, int64_t> },
	{ "PackedFloat32Array", pack<PackedFloat32Array, double> },
	{ "PackedFloat64Array", pack<PackedFloat64Array, double> },
	{ "PackedStringArray", pack<PackedStringArray, String> },
};

template <class Vector, int parts, class Packed>
Variant pack_vectors(const Array &items) {
	Packed packed;
	for (int64_t i = 0; i + parts <= items.size(); i += parts) {
		Vector v;
		for (int k = 0; k < parts; k++)
			v[k] = float(items[i + k]);
		packed.append(v);
	}
	return packed;
}

const struct {
	const char *name;
	Variant (*build)(const Array &items);
} kVectorPackers[] = {
	{ "PackedVector2Array", pack_vectors<Vector2, 2, PackedVector2Array> },
	{ "PackedVector3Array", pack_vectors<Vector3, 3, PackedVector3Array> },
	{ "PackedColorArray", pack_vectors<Color, 4, PackedColorArray> },
};

} // namespace

TextReader::TextReader(const std::string &text) :
		at(text.data()), end(text.data() + text.size()) {}

bool TextReader::fail(const std::string &why) {
	if (error.empty())
		error = why;
	return false;
}

void TextReader::skip_blanks(bool over_lines) {
	while (at < end) {
		if (*at == ';' && over_lines) {
			while (at < end && *at != '\n')
				at++;
		} else if (*at == '\n' && over_lines) {
			line++;
			at++;
		} else if (*at == ' ' || *at == '\t' || *at == '\r') {
			at++;
		} else {
			return;
		}
	}
}

bool TextReader::take(char c) {
	skip_blanks();
	if (at == end || *at != c)
		return false;
	at++;
	return true;
}

std::string TextReader::word() {
	skip_blanks();
	const char *start = at;
	while (at < end && is_word(*at))
		at++;
	return std::string(start, at);
}

bool TextReader::quoted(String &into) {
	if (!take('"'))
		return fail("a text in quotes is missing");
	std::string text;
	while (at < end && *at != '"') {
		char c = *at++;
		line += c == '\n';
		if (c != '\\' || at == end) {
			text += c;
			continue;
		}
		c = *at++;
		switch (c) {
			case 'n': text += '\n'; break;
			case 't': text += '\t'; break;
			case 'r': text += '\r'; break;
			case 'u': {
				char32_t code = 0;
				auto [stop, bad] = std::from_chars(at, std::min(at + 4, end), reinterpret_cast<uint32_t &>(code), 16);
				if (bad != std::errc() || stop != at + 4)
					return fail("\\u takes four hex digits");
				at = stop;
				CharString bytes = String::chr(code).utf8();
				text += bytes.get_data();
				break;
			}
			default: text += c;
		}
	}
	if (at == end)
		return fail("a text in quotes has no end");
	at++;
	into = String::utf8(text.data(), int(text.size()));
	return true;
}

bool TextReader::number(Variant &into) {
	const char *start = at;
	while (at < end && (is_word(*at) || *at == '-' || *at == '+' || *at == '.'))
		at++;
	std::string text(start, at);
	int64_t whole = 0;
	auto [stop, bad] = std::from_chars(text.data(), text.data() + text.size(), whole);
	if (bad == std::errc() && stop == text.data() + text.size()) {
		into = whole;
		return true;
	}
	char *parsed = nullptr;
	double fraction = strtod(text.c_str(), &parsed);
	if (text.empty() || *parsed)
		return fail("'" + text + "' is no number");
	into = fraction;
	return true;
}

bool TextReader::list(char close, Array &into) {
	while (!take(close)) {
		Variant item;
		if (!value(item))
			return false;
		into.push_back(item);
		if (!take(',')) {
			if (!take(close))
				return fail(std::string("',' or '") + close + "' is missing");
			break;
		}
	}
	return true;
}

bool TextReader::dictionary(Dictionary &into) {
	while (!take('}')) {
		Variant key, item;
		if (!value(key))
			return false;
		if (!take(':'))
			return fail("':' is missing");
		if (!value(item))
			return false;
		into[key] = item;
		if (!take(',')) {
			if (!take('}'))
				return fail("',' or '}' is missing");
			break;
		}
	}
	return true;
}

// Object(InputEventKey,"keycode":4194319,…)
bool TextReader::object(Variant &into) {
	std::string class_name = word();
	ClassInfo *info = ClassDB::_find(class_name.c_str());
	if (!info || !info->create)
		return fail("there is no class '" + class_name + "' here");
	Object *made = ClassDB::_instantiate(class_name.c_str());
	Ref<RefCounted> held(Object::cast_to<RefCounted>(made)); // freed again on an error
	if (held.is_null()) {
		memdelete(made);
		return fail("'" + class_name + "' is no resource");
	}
	while (take(',')) {
		String property;
		Variant item;
		if (!quoted(property))
			return false;
		if (!take(':'))
			return fail("':' is missing");
		if (!value(item))
			return false;
		made->_set(property, item); // the engine knows more properties than this class may have
	}
	if (!take(')'))
		return fail("')' is missing");
	into = held;
	return true;
}

// a word and what follows it
bool TextReader::named(const std::string &name, Variant &into) {
	if (name == "true" || name == "false") {
		into = name == "true";
		return true;
	}
	if (name == "null" || name == "nil") {
		into = Variant();
		return true;
	}
	if (name == "inf" || name == "nan") {
		into = strtod(name.c_str(), nullptr);
		return true;
	}
	if ((name == "Array" || name == "Dictionary") && take('[')) {
		// the element type is skipped: Array[Vector3]([…])
		while (at < end && *at != ']')
			at++;
		take(']');
	}
	if (at == end || *at != '(')
		return fail("'" + name + "' is no value");
	at++;
	if (name == "Object")
		return object(into);
	if (name == "Array" || name == "Dictionary")
		return value(into) && (take(')') || fail("')' is missing"));

	Array items;
	if (!list(')', items))
		return false;
	if (name == "ExtResource" || name == "SubResource") {
		if (!find_resource || items.size() != 1)
			return fail(name + " has no place here");
		into = find_resource(name, String(items[0]));
		return into.get_type() != Variant::NIL || fail(name + "(\"" + String(items[0]).utf8().get_data() + "\") isn't there");
	}
	if (name == "NodePath" && items.size() == 1) {
		into = NodePath(String(items[0]));
		return true;
	}
	for (const Builder &builder : kBuilders) {
		if (name != builder.name)
			continue;
		if (items.size() != builder.count)
			return fail(name + " takes " + std::to_string(builder.count) + " numbers");
		float numbers[12];
		for (int i = 0; i < builder.count; i++)
			numbers[i] = float(items[i]);
		into = builder.build(numbers);
		return true;
	}
	for (const auto &packer : kPackers) {
		if (name == packer.name) {
			into = packer.build(items);
			return true;
		}
	}
	for (const auto &packer : kVectorPackers) {
		if (name == packer.name) {
			into = packer.build(items);
			return true;
		}
	}
	return fail("'" + name + "' is no value");
}

bool TextReader::value(Variant &into) {
	skip_blanks();
	if (at == end)
		return fail("a value is missing");
	if (depth >= kMostDepth)
		return fail("too many brackets in brackets");
	struct Level {
		int &depth;
		~Level() { depth--; }
	} level{ ++depth };

	char c = *at;
	if (c == '"' || c == '&' || c == '^') {
		String text;
		at += c != '"';
		if (!quoted(text))
			return false;
		into = c == '"' ? Variant(text) : c == '&' ? Variant(StringName(text)) : Variant(NodePath(text));
		return true;
	}
	if (c == '[') {
		at++;
		Array items;
		into = items;
		return list(']', items);
	}
	if (c == '{') {
		at++;
		Dictionary items;
		into = items;
		return dictionary(items);
	}
	if (c == '-' || c == '+' || c == '.' || (c >= '0' && c <= '9'))
		return number(into);
	std::string name = word();
	return name.empty() ? fail(std::string("'") + c + "' is no value") : named(name, into);
}

bool TextReader::next(TextSection &section) {
	section = TextSection();
	if (!error.empty())
		return false;
	skip_blanks();
	if (at == end)
		return false;
	if (*at == '[') {
		at++;
		section.name = word();
		while (!take(']')) {
			std::string key = word();
			Variant item;
			if (key.empty() || !take('='))
				return fail("the section's line is broken");
			if (!value(item))
				return false;
			section.attributes[String(key.c_str())] = item;
		}
	}
	while (true) {
		skip_blanks();
		if (at == end || *at == '[')
			return true;
		String key;
		if (*at == '"') {
			if (!quoted(key))
				return false;
			skip_blanks(false);
		} else {
			const char *start = at;
			while (at < end && *at != '=' && *at != '\n')
				at++;
			const char *stop = at;
			while (stop > start && (stop[-1] == ' ' || stop[-1] == '\t' || stop[-1] == '\r'))
				stop--;
			key = String::utf8(start, int(stop - start));
		}
		if (at == end || *at != '=')
			return fail("'=' is missing");
		at++;
		Variant item;
		if (!value(item))
			return false;
		section.values[key] = item;
	}
}

} // namespace godot
