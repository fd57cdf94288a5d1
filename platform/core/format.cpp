// "%d sacks of %s" % [3, "wheat"] and "{0} sacks".format([3])

#include "core/text.h"

#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>

namespace godot {

namespace {

struct Place { // "%-08.2f"
	char32_t kind = 0;
	int width = 0;
	int decimals = 6;
	bool to_left = false;
	bool zeros = false;
	bool plus = false;
};

bool is_number(const Variant &value) {
	return value.get_type() == Variant::INT || value.get_type() == Variant::FLOAT;
}

// The sign stays before the zeros, and after the blanks.
std::string padded_number(const Place &place, const std::string &digits, bool is_negative) {
	std::string sign = is_negative ? "-" : place.plus ? "+" : "";
	size_t length = sign.size() + digits.size();
	std::string padding(size_t(place.width) > length ? size_t(place.width) - length : 0, place.zeros && !place.to_left ? '0' : ' ');
	if (place.to_left)
		return sign + digits + padding;
	return place.zeros ? sign + padding + digits : padding + sign + digits;
}

std::string float_text(const Place &place, double value) {
	char digits[512]; // enough for the largest double with 200 decimals
	const std::string text(digits, std::to_chars(digits, std::end(digits), std::fabs(value), std::chars_format::fixed, std::min(place.decimals, 200)).ptr);
	Place numeric = place;
	numeric.zeros = place.zeros && std::isfinite(value);
	return padded_number(numeric, text, std::signbit(value) && !std::isnan(value));
}

// Reads the parts of any vector and returns how many there are; 0: it isn't a vector.
int vector_parts(const Variant &value, double *parts) {
	Vector3 v;
	int count = 3;
	switch (value.get_type()) {
		case Variant::VECTOR2:
		case Variant::VECTOR2I: {
			Vector2 flat = value;
			v = Vector3(flat.x, flat.y, 0);
			count = 2;
			break;
		}
		case Variant::VECTOR3:
		case Variant::VECTOR3I: v = value; break;
		default: return 0;
	}
	for (int i = 0; i < count; i++)
		parts[i] = v[i];
	return count;
}

// Writes one value; returns what is wrong with it, or null.
const char *write_value(const Place &place, const Variant &value, std::u32string &result) {
	auto write = [&result](const std::string &text) { result.append(text.begin(), text.end()); };
	auto write_text = [&](const String &text) {
		size_t padding = size_t(std::max<int64_t>(0, place.width - text.length()));
		result.append(place.to_left ? 0 : padding, U' ');
		result += text.view();
		result.append(place.to_left ? padding : 0, U' ');
	};
	switch (place.kind) {
		case U's':
			write_text(String(value));
			return nullptr;
		case U'd':
		case U'o':
		case U'x':
		case U'X': {
			if (!is_number(value))
				return "a number is required";
			int64_t number = value; // floats are cut toward zero
			int base = place.kind == U'd' ? 10 : place.kind == U'o' ? 8 : 16;
			uint64_t size = number < 0 ? -uint64_t(number) : uint64_t(number);
			write(padded_number(place, to_std(String::num_uint64(size, base, place.kind == U'X')), number < 0));
			return nullptr;
		}
		case U'f':
			if (!is_number(value))
				return "a number is required";
			write(float_text(place, value));
			return nullptr;
		case U'v': {
			double parts[4];
			int count = vector_parts(value, parts);
			if (count == 0)
				return "%v requires a vector type (Vector2/3, Vector2i/3i)";
			for (int i = 0; i < count; i++) {
				write(i ? ", " : "(");
				write(float_text(place, parts[i]));
			}
			write(")");
			return nullptr;
		}
		case U'c':
			if (is_number(value))
				write_text(String::chr(value));
			else if (value.get_type() == Variant::STRING && String(value).length() == 1)
				write_text(value);
			else
				return "%c requires number or single-character string";
			return nullptr;
		default:
			return "unsupported format character";
	}
}

// Fills the placeholders of a text; an error replaces the result.
const char *fill_places(std::u32string_view text, const Array &values, std::u32string &result) {
	int64_t used = 0;
	for (size_t i = 0; i < text.size(); i++) {
		if (text[i] != U'%') {
			result += text[i];
			continue;
		}
		if (i + 1 < text.size() && text[i + 1] == U'%') {
			result += text[++i];
			continue;
		}
		Place place;
		bool after_point = false;
		while (++i < text.size() && !place.kind) {
			char32_t c = text[i];
			int &number = after_point ? place.decimals : place.width;
			if (c == U'-') {
				place.to_left = true;
			} else if (c == U'+') {
				place.plus = true;
			} else if (c == U'0' && number == 0 && !after_point) {
				place.zeros = true;
			} else if (is_digit(c)) {
				number = std::min(number * 10 + int(c - U'0'), 300);
			} else if (c == U'.') {
				after_point = true;
				place.decimals = 0;
			} else if (c == U'*') {
				if (used >= values.size())
					return "not enough arguments for format string";
				if (!is_number(values[used]))
					return "* wants number";
				number = CLAMP(values[used++].operator int32_t(), 0, 300);
			} else {
				place.kind = c;
				break;
			}
		}
		if (!place.kind)
			return "incomplete format";
		if (used >= values.size())
			return "not enough arguments for format string";
		if (const char *error = write_value(place, values[used++], result))
			return error;
	}
	return used < values.size() ? "not all arguments converted during string formatting" : nullptr;
}

} // namespace

String String::operator%(const Array &values) const {
	std::u32string result;
	if (const char *error = fill_places(view(), values, result)) {
		ERR_PRINT("String formatting error: " + String(error) + " in \"" + *this + "\".");
		return error;
	}
	return _from(result);
}

String String::operator%(const Variant &value) const {
	return *this % (value.get_type() == Variant::ARRAY ? value.operator Array() : Array::make(value));
}

String String::format(const Variant &values, const String &placeholder) const {
	String text = *this;
	auto fill = [&](const Variant &key, const Variant &value) {
		text = text.replace(placeholder.replace("_", String(key)), String(value));
	};
	if (values.get_type() == Variant::DICTIONARY) {
		const Dictionary entries = values;
		for (const DictionaryEntry *entry = entries._data()->first; entry; entry = entry->next)
			fill(entry->key, entry->value);
		return text;
	}
	ERR_FAIL_COND_V_MSG(values.get_type() < Variant::ARRAY, text, "A text is formatted with an Array or a Dictionary.");
	const Array list = values;
	for (int64_t i = 0; i < list.size(); i++) {
		const Array pair = list[i];
		if (list[i].get_type() == Variant::ARRAY && pair.size() == 2)
			fill(pair[0], pair[1]);
		else
			fill(i, list[i]);
	}
	return text;
}

} // namespace godot
