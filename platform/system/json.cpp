// JSON text. Saves of some megabytes are written while people play: the text is built in one buffer and turned into a
// String once; the reader walks the characters of its String in place.

#include <godot_cpp/classes/json.hpp>

#include "system/number_text.h"

#include <godot_cpp/core/error_macros.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>
#include <vector>

namespace godot {

ENGINE_CLASS_IMPL(JSON)

void JSON::_bind_methods() {}

namespace {

constexpr int kMostDepth = 512;

// ---- writing ----

class JsonWriter {
public:
	JsonWriter(const String &indent, bool sort_keys, bool full_precision) :
			indent(indent.ptr(), size_t(indent.length())), sort_keys(sort_keys), digits(full_precision ? 17 : 14) {}

	void value(const Variant &v, int depth);

	std::u32string out;

private:
	void ascii(const char *text) {
		while (*text)
			out += char32_t(*text++);
	}
	void quoted(const char32_t *text, size_t length);
	void quoted(const String &text) { quoted(text.ptr(), size_t(text.length())); }
	void whole(int64_t number);
	void fraction(double number);
	void key(const Variant &v);
	void line(int depth) {
		if (indent.empty())
			return;
		out += U'\n';
		while (depth-- > 0)
			out += indent;
	}
	template <class List, class Write>
	void list(const List &items, int depth, Write write);
	void dictionary(const Dictionary &d, int depth);

	std::vector<const DictionaryEntry *> entries; // of all dictionaries that are being written, one upon the other
	std::u32string indent;
	bool sort_keys;
	int digits;
};

void JsonWriter::quoted(const char32_t *text, size_t length) {
	static const char *hex = "0123456789abcdef";
	out += U'"';
	size_t plain = 0; // start of what needs no escape
	for (size_t i = 0; i < length; i++) {
		char32_t c = text[i];
		if (c >= 0x20 && c != U'"' && c != U'\\') [[likely]]
			continue;
		out.append(text + plain, i - plain);
		plain = i + 1;
		out += U'\\';
		switch (c) {
			case U'"': case U'\\': out += c; break;
			case U'\b': out += U'b'; break;
			case U'\f': out += U'f'; break;
			case U'\n': out += U'n'; break;
			case U'\r': out += U'r'; break;
			case U'\t': out += U't'; break;
			default:
				ascii("u00");
				out += char32_t(hex[c >> 4]);
				out += char32_t(hex[c & 15]);
		}
	}
	out.append(text + plain, length - plain);
	out += U'"';
}

void JsonWriter::whole(int64_t number) {
	char text[24];
	char *end = std::to_chars(text, text + sizeof(text), number).ptr;
	out.append(text, end);
}

void JsonWriter::fraction(double number) {
	// these two have no text in JSON: nothing, and a number that reads as infinity
	if (std::isnan(number))
		return ascii("null");
	if (std::isinf(number))
		return ascii(number < 0 ? "-1.0e+511" : "1.0e+511");
	char text[kNumberTextMost];
	out.append(text, text + write_number(text, number, digits));
}

void JsonWriter::key(const Variant &v) {
	if (v.get_type() == Variant::STRING)
		quoted(v._as<String>());
	else
		quoted(String(v));
}

template <class List, class Write>
void JsonWriter::list(const List &items, int depth, Write write) {
	if (items.size() == 0)
		return ascii("[]");
	out += U'[';
	for (int64_t i = 0; i < int64_t(items.size()); i++) {
		if (i > 0)
			out += U',';
		line(depth + 1);
		write(items[i]);
	}
	line(depth);
	out += U']';
}

// texts of either kind are one kind, and so are numbers
int kind_of(const Variant &key) {
	switch (key.get_type()) {
		case Variant::STRING_NAME: return Variant::STRING;
		case Variant::FLOAT: return Variant::INT;
		default: return key.get_type();
	}
}

bool key_less(const DictionaryEntry *a, const DictionaryEntry *b) {
	if (a->key.get_type() == Variant::STRING && b->key.get_type() == Variant::STRING)
		return a->key._as<String>() < b->key._as<String>();
	int kind = kind_of(a->key), other = kind_of(b->key);
	if (kind != other)
		return kind < other;
	return kind == Variant::STRING ? String(a->key) < String(b->key) : a->key < b->key;
}

// Most dictionaries are small: those need no memory of their own. (std::sort isn't safe with keys that are no number.)
void sort_keys_of(const DictionaryEntry **from, const DictionaryEntry **to) {
	if (to - from > 24)
		return std::stable_sort(from, to, key_less);
	for (const DictionaryEntry **i = from; i < to; i++) {
		const DictionaryEntry *entry = *i;
		const DictionaryEntry **place = i;
		for (; place > from && key_less(entry, place[-1]); place--)
			*place = place[-1];
		*place = entry;
	}
}

void JsonWriter::dictionary(const Dictionary &d, int depth) {
	if (d.is_empty())
		return ascii("{}");
	const size_t first = entries.size(), last = first + size_t(d.size());
	for (const DictionaryEntry *entry = d._data()->first; entry; entry = entry->next)
		entries.push_back(entry);
	if (sort_keys)
		sort_keys_of(&entries[first], &entries[first] + d.size());

	out += U'{';
	for (size_t i = first; i < last; i++) {
		const DictionaryEntry *entry = entries[i]; // the list moves when inner ones come on top
		if (i > first)
			out += U',';
		line(depth + 1);
		key(entry->key);
		out += U':';
		if (!indent.empty())
			out += U' ';
		value(entry->value, depth + 1);
	}
	entries.resize(first);
	line(depth);
	out += U'}';
}

void JsonWriter::value(const Variant &v, int depth) {
	if (depth > kMostDepth) {
		ERR_PRINT("JSON structure is too deep. Bailing.");
		return ascii("null");
	}
	auto number = [this](auto n) { whole(int64_t(n)); };
	auto real = [this](double n) { fraction(n); };
	switch (v.get_type()) {
		case Variant::NIL: return ascii("null");
		case Variant::BOOL: return ascii(bool(v) ? "true" : "false");
		case Variant::INT: return whole(int64_t(v));
		case Variant::FLOAT: return fraction(double(v));
		case Variant::STRING: return quoted(v._as<String>());
		case Variant::DICTIONARY: return dictionary(v._as<Dictionary>(), depth);
		case Variant::ARRAY: return list(v._as<Array>(), depth, [&](const Variant &item) { value(item, depth + 1); });
		case Variant::PACKED_BYTE_ARRAY: return list(PackedByteArray(v), depth, number);
		case Variant::PACKED_INT32_ARRAY: return list(PackedInt32Array(v), depth, number);
		case Variant::PACKED_INT64_ARRAY: return list(PackedInt64Array(v), depth, number);
		case Variant::PACKED_FLOAT32_ARRAY: return list(PackedFloat32Array(v), depth, real);
		case Variant::PACKED_FLOAT64_ARRAY: return list(PackedFloat64Array(v), depth, real);
		case Variant::PACKED_STRING_ARRAY: return list(PackedStringArray(v), depth, [this](const String &s) { quoted(s); });
		default: return quoted(String(v)); // vectors, colours and the like: their text
	}
}

// ---- reading ----

class JsonReader {
public:
	explicit JsonReader(const String &text) :
			at(text.ptr()), end(text.ptr() + text.length()) {}

	bool whole_text(Variant &into) {
		if (!value(into, 0))
			return false;
		skip_blanks();
		return at == end || fail("Expected 'EOF'");
	}

	const char *message = "";
	int line = 0;

private:
	bool fail(const char *why) {
		message = why;
		return false;
	}
	void skip_blanks() {
		for (; at < end && *at <= U' '; at++)
			line += *at == U'\n';
	}
	// the next character that counts; 0 at the end
	char32_t next() {
		skip_blanks();
		return at < end ? *at : 0;
	}
	bool word(const char *text) {
		const char32_t *from = at;
		for (; *text; text++, from++) {
			if (from == end || *from != char32_t(*text))
				return false;
		}
		at = from;
		return true;
	}
	bool value(Variant &into, int depth);
	bool string(String &into);
	bool escape();
	bool hex4(char32_t &code);
	bool number(Variant &into);
	bool array(Variant &into, int depth);
	bool dictionary(Variant &into, int depth);

	const char32_t *at, *end;
	std::u32string unescaped;
};

bool JsonReader::hex4(char32_t &code) {
	code = 0;
	for (int i = 0; i < 4; i++, at++) {
		if (at == end)
			return fail("Unterminated string");
		char32_t c = *at;
		int digit = c >= U'0' && c <= U'9' ? int(c - U'0') : c >= U'a' && c <= U'f' ? int(c - U'a') + 10 : c >= U'A' && c <= U'F' ? int(c - U'A') + 10 : -1;
		if (digit < 0)
			return fail("Malformed hex constant in string");
		code = code * 16 + char32_t(digit);
	}
	return true;
}

// after a backslash
bool JsonReader::escape() {
	if (at == end)
		return fail("Unterminated string");
	char32_t c = *at++;
	switch (c) {
		case U'b': unescaped += U'\b'; return true;
		case U'f': unescaped += U'\f'; return true;
		case U'n': unescaped += U'\n'; return true;
		case U'r': unescaped += U'\r'; return true;
		case U't': unescaped += U'\t'; return true;
		case U'"': case U'\\': case U'/': unescaped += c; return true;
		case U'u': break;
		default: return fail("Invalid escape sequence");
	}
	char32_t code;
	if (!hex4(code))
		return false;
	// characters beyond the first plane come as two halves; half a one alone is no character
	if (code >= 0xdc00 && code <= 0xdfff)
		return fail("Invalid UTF-16 sequence in string, unpaired trail surrogate");
	if (code >= 0xd800 && code <= 0xdbff) {
		char32_t trail;
		if (!word("\\u"))
			return fail("Invalid UTF-16 sequence in string, unpaired lead surrogate");
		if (!hex4(trail))
			return false;
		if (trail < 0xdc00 || trail > 0xdfff)
			return fail("Invalid UTF-16 sequence in string, unpaired lead surrogate");
		code = 0x10000 + ((code - 0xd800) << 10) + (trail - 0xdc00);
	}
	if (code == 0)
		return fail("A string can't hold the character 0");
	unescaped += code;
	return true;
}

bool JsonReader::string(String &into) {
	const char32_t *start = ++at;
	while (at < end && *at != U'"' && *at != U'\\')
		line += *at++ == U'\n';
	if (at < end && *at == U'"') { // nearly always
		into = String::_from({ start, size_t(at - start) });
		at++;
		return true;
	}
	unescaped.assign(start, at);
	while (at < end) {
		char32_t c = *at++;
		if (c == U'"') {
			into = String::_from(unescaped);
			return true;
		}
		if (c == U'\\') {
			if (!escape())
				return false;
			continue;
		}
		line += c == U'\n';
		unescaped += c;
	}
	return fail("Unterminated string");
}

bool JsonReader::number(Variant &into) {
	const char32_t *start = at;
	bool is_negative = *at == U'-';
	if (is_negative)
		at++;
	int64_t whole = 0;
	const char32_t *digits = at;
	while (at < end && *at >= U'0' && *at <= U'9')
		whole = at - digits < 16 ? whole * 10 + int64_t(*at++ - U'0') : (at++, whole);
	if (at == digits)
		return fail("Malformed number");
	bool is_whole = at == end || (*at != U'.' && *at != U'e' && *at != U'E');
	if (is_whole && at - digits < 16) {
		into = is_negative ? -double(whole) : double(whole);
		return true;
	}
	std::string text(start, at);
	while (at < end && ((*at >= U'0' && *at <= U'9') || *at == U'.' || *at == U'e' || *at == U'E' || *at == U'+' || *at == U'-'))
		text += char(*at++);
	double number = 0;
	auto [stop, error] = std::from_chars(text.data(), text.data() + text.size(), number);
	if (stop != text.data() + text.size())
		return fail("Malformed number");
	if (error == std::errc::result_out_of_range)
		number = strtod(text.c_str(), nullptr); // infinite, or next to nothing
	into = number;
	return true;
}

bool JsonReader::array(Variant &into, int depth) {
	at++;
	Array list;
	while (true) {
		char32_t c = next();
		if (c == U']')
			break;
		if (c == 0)
			return fail("Expected ']'");
		Variant item;
		if (!value(item, depth + 1))
			return false;
		list.push_back(item);
		c = next();
		if (c == U',')
			at++;
		else if (c != U']')
			return fail("Expected ','");
	}
	at++;
	into = list;
	return true;
}

bool JsonReader::dictionary(Variant &into, int depth) {
	at++;
	Dictionary d;
	while (true) {
		char32_t c = next();
		if (c == U'}')
			break;
		if (c == 0)
			return fail("Expected '}'");
		if (c != U'"')
			return fail("Expected key");
		String key;
		if (!string(key))
			return false;
		if (next() != U':')
			return fail("Expected ':'");
		at++;
		// straight into its place: entries don't move
		if (!value(d[key], depth + 1))
			return false;
		c = next();
		if (c == U',')
			at++;
		else if (c != U'}')
			return fail("Expected '}' or ','");
	}
	at++;
	into = d;
	return true;
}

bool JsonReader::value(Variant &into, int depth) {
	if (depth > kMostDepth + 1)
		return fail("JSON structure is too deep");
	char32_t c = next();
	switch (c) {
		case 0: return fail("Expected value, got 'EOF'");
		case U'{': return dictionary(into, depth);
		case U'[': return array(into, depth);
		case U'"': {
			String text;
			if (!string(text))
				return false;
			into = text;
			return true;
		}
		case U't': return word("true") ? (into = true, true) : fail("Expected 'true', 'false' or 'null'");
		case U'f': return word("false") ? (into = false, true) : fail("Expected 'true', 'false' or 'null'");
		case U'n': return word("null") ? (into = Variant(), true) : fail("Expected 'true', 'false' or 'null'");
	}
	return c == U'-' || (c >= U'0' && c <= U'9') ? number(into) : fail("Unexpected character");
}

} // namespace

String JSON::stringify(const Variant &data, const String &indent, bool sort_keys, bool full_precision) {
	static size_t usual_length = 0; // saves grow slowly: room for the last one spares moving the text again and again
	JsonWriter writer(indent, sort_keys, full_precision);
	writer.out.reserve(usual_length + usual_length / 8);
	writer.value(data, 0);
	usual_length = std::max(writer.out.size(), usual_length - usual_length / 8);
	return String::_from(writer.out);
}

Error JSON::parse(const String &json_text, bool keep_text) {
	JsonReader reader(json_text);
	Variant read;
	bool is_good = reader.whole_text(read);
	data = is_good ? read : Variant();
	text = keep_text ? json_text : String();
	error_message = is_good ? String() : String(reader.message);
	error_line = is_good ? 0 : reader.line;
	return is_good ? OK : ERR_PARSE_ERROR;
}

Variant JSON::parse_string(const String &json_string) {
	JsonReader reader(json_string);
	Variant read;
	ERR_FAIL_COND_V_MSG(!reader.whole_text(read), Variant(), vformat("Parse JSON failed. Error at line %d: %s", reader.line, reader.message));
	return read;
}

} // namespace godot
