// JSON text. Saves of some megabytes are written while people play: the text is built as bytes in one buffer and turned
// into a String once; the reader walks the characters of its String in place.

#include <godot_cpp/classes/json.hpp>

#include "system/files.h"
#include "system/number_text.h"

#include <godot_cpp/core/error_macros.hpp>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>

namespace godot {

ENGINE_CLASS_IMPL(JSON)

void JSON::_bind_methods() {}

namespace {

constexpr int kMostDepth = 512;

// ---- writing ----

// A UTF-8 buffer that grows. The writer makes room first, once for many characters.
class Bytes {
public:
	explicit Bytes(size_t room) { grow(room + 1); }
	~Bytes() { free(start); }
	Bytes(const Bytes &) = delete;

	char *room(size_t count) {
		if (size_t(end - at) < count) [[unlikely]]
			grow(count);
		return at;
	}
	void wrote(char *to) { at = to; }
	void add(char c) {
		*room(1) = c;
		at++;
	}
	void add(const char *text, size_t length) {
		memcpy(room(length), text, length);
		at += length;
	}
	const char *data() const { return start; }
	size_t size() const { return size_t(at - start); }

private:
	void grow(size_t count) {
		const size_t used = size(), whole = std::max(size_t(end - start) * 2, used + count);
		start = static_cast<char *>(realloc(start, whole));
		at = start + used;
		end = start + whole;
	}

	char *start = nullptr, *at = nullptr, *end = nullptr;
};

class JsonWriter {
public:
	JsonWriter(const String &indent, bool sort_keys, bool full_precision, size_t room) :
			out(room), indent(to_std(indent)), sort_keys(sort_keys), digits(full_precision ? 17 : 14) {}

	void value(const Variant &v, int depth);

	Bytes out;

private:
	void word(const char *text) { out.add(text, strlen(text)); }
	void quoted(const String &text);
	void whole(int64_t number);
	void fraction(double number);
	void key(const Variant &v);
	void line(int depth) {
		if (indent.empty())
			return;
		out.add('\n');
		while (depth-- > 0)
			out.add(indent.data(), indent.size());
	}
	template <class List, class Write>
	void list(const List &items, int depth, Write write);
	void dictionary(const Dictionary &d, int depth);

	std::vector<const DictionaryEntry *> entries; // of all dictionaries that are being written, the innermost last
	std::string indent;
	bool sort_keys;
	int digits;
};

// Writes a character that can't be copied as it is: an escape, or the bytes of one beyond ASCII.
char *write_special(char *to, char32_t c) {
	static const char *hex = "0123456789abcdef";
	static const char *escaped = "\"\\\b\f\n\r\t", *letters = "\"\\bfnrt";
	if (c >= 0x80) {
		const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
		*to++ = char((more == 1 ? 0xC0 : more == 2 ? 0xE0 : 0xF0) | c >> 6 * more);
		for (int i = more; i-- > 0;)
			*to++ = char(0x80 | (c >> 6 * i & 0x3F));
		return to;
	}
	if (c == 0) // no part of a text
		return to;
	*to++ = '\\';
	if (const char *found = strchr(escaped, int(c))) {
		*to++ = letters[found - escaped];
		return to;
	}
	memcpy(to, "u00", 3);
	to[3] = hex[c >> 4];
	to[4] = hex[c & 15];
	return to + 5;
}

void JsonWriter::quoted(const String &text) {
	const std::u32string_view characters = text.view();
	char *to = out.room(characters.size() * 6 + 2);
	*to++ = '"';
	for (char32_t c : characters) {
		if (c >= 0x20 && c < 0x80 && c != U'"' && c != U'\\') [[likely]]
			*to++ = char(c);
		else
			to = write_special(to, c);
	}
	*to++ = '"';
	out.wrote(to);
}

void JsonWriter::whole(int64_t number) {
	char *to = out.room(24);
	out.wrote(std::to_chars(to, to + 24, number).ptr);
}

void JsonWriter::fraction(double number) {
	// JSON has no text for these two: they become null, and a number that reads as infinity
	if (std::isnan(number))
		return word("null");
	if (std::isinf(number))
		return word(number < 0 ? "-1.0e+511" : "1.0e+511");
	char *to = out.room(kNumberTextMost);
	out.wrote(to + write_number(to, number, digits));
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
		return word("[]");
	out.add('[');
	for (int64_t i = 0; i < int64_t(items.size()); i++) {
		if (i > 0)
			out.add(',');
		line(depth + 1);
		write(items[i]);
	}
	line(depth);
	out.add(']');
}

// both types of text count as one kind, and so do both types of number
int kind_of(const Variant &key) {
	switch (key.get_type()) {
		case Variant::STRING_NAME: return Variant::STRING;
		case Variant::FLOAT: return Variant::INT;
		default: return key.get_type();
	}
}

constexpr auto key_less = [](const DictionaryEntry *a, const DictionaryEntry *b) {
	if (a->key.get_type() == Variant::STRING && b->key.get_type() == Variant::STRING)
		return a->key._as<String>().view() < b->key._as<String>().view();
	int kind = kind_of(a->key), other = kind_of(b->key);
	if (kind != other)
		return kind < other;
	return kind == Variant::STRING ? String(a->key) < String(b->key) : a->key._goes_before(b->key);
};

// The keys of a large dictionary mostly start alike ("x_coop_12"). The eight characters after that fit into
// one number, which compares far faster than text does.
void sort_many(const DictionaryEntry **from, const DictionaryEntry **to) {
	// NaN keys have no order, and std::sort would run past the end of the list
	if (!std::all_of(from, to, [](const DictionaryEntry *entry) { return entry->key.get_type() == Variant::STRING; }))
		return std::stable_sort(from, to, key_less);
	const auto text = [](const DictionaryEntry *entry) { return entry->key._as<String>().view(); };
	size_t alike = text(*from).size();
	for (const DictionaryEntry **i = from; i < to; i++) {
		const std::u32string_view first = text(*from), other = text(*i);
		alike = size_t(std::mismatch(first.begin(), first.begin() + ptrdiff_t(std::min(alike, other.size())), other.begin()).first - first.begin());
	}
	struct Place {
		uint64_t start;
		const DictionaryEntry *entry;
	};
	std::vector<Place> places;
	places.reserve(size_t(to - from));
	for (const DictionaryEntry **i = from; i < to; i++) {
		const std::u32string_view rest = text(*i).substr(alike, 8);
		uint64_t start = 0;
		int shift = 56;
		for (size_t c = 0; c < rest.size(); c++, shift -= 8) {
			start |= uint64_t(std::min(rest[c], char32_t(255))) << shift;
			if (rest[c] >= 255)
				break; // larger ones look alike here: such keys are compared whole
		}
		places.push_back({ start, *i });
	}
	std::sort(places.begin(), places.end(), [](const Place &a, const Place &b) {
		return a.start != b.start ? a.start < b.start : key_less(a.entry, b.entry);
	});
	for (const Place &place : places)
		*from++ = place.entry;
}

// What was loaded once is in order already. Most others are small and need no memory of their own.
void sort_keys_of(const DictionaryEntry **from, const DictionaryEntry **to) {
	if (std::is_sorted(from, to, key_less))
		return;
	if (to - from > 24)
		return sort_many(from, to);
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
		return word("{}");
	const size_t first = entries.size(), last = first + size_t(d.size());
	for (const DictionaryEntry *entry = d._data()->first; entry; entry = entry->next)
		entries.push_back(entry);
	if (sort_keys)
		sort_keys_of(&entries[first], &entries[first] + d.size());

	out.add('{');
	for (size_t i = first; i < last; i++) {
		const DictionaryEntry *entry = entries[i]; // the list may move when inner dictionaries are added
		if (i > first)
			out.add(',');
		line(depth + 1);
		key(entry->key);
		out.add(':');
		if (!indent.empty())
			out.add(' ');
		value(entry->value, depth + 1);
	}
	entries.resize(first);
	line(depth);
	out.add('}');
}

void JsonWriter::value(const Variant &v, int depth) {
	if (depth > kMostDepth) {
		ERR_PRINT("JSON structure is too deep. Bailing.");
		return word("null");
	}
	auto number = [this](auto n) { whole(int64_t(n)); };
	auto real = [this](double n) { fraction(n); };
	switch (v.get_type()) {
		case Variant::NIL: return word("null");
		case Variant::BOOL: return word(bool(v) ? "true" : "false");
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
		const int digit = hex_digit(*at);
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
	// characters beyond the first plane come as two halves; one half alone is no character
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
	static size_t usual_length = 0; // saves grow slowly: with room for the last one, the text needn't be moved again and again
	JsonWriter writer(indent, sort_keys, full_precision, usual_length + usual_length / 8);
	writer.value(data, 0);
	usual_length = std::max(writer.out.size(), usual_length - usual_length / 8);
	return String::utf8(writer.out.data(), int64_t(writer.out.size()));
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
