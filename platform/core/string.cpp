#include "core/text.h"

#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/node_path.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/packed_float64_array.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <charconv>
#include <cmath>
#include <locale.h>
#include <wctype.h>

namespace godot {

using Text = std::u32string_view;

constexpr int kFloatDigits = 14;
constexpr char32_t kReplacement = 0xFFFD; // stands for bytes that are no character

// ---- storage ----

String String::_from(Text text) {
	String s;
	s.data = make(text.size());
	if (s.data)
		memcpy(s.data->text(), text.data(), text.size() * sizeof(char32_t));
	return s;
}

StringData *String::make(size_t length) {
	if (length == 0)
		return nullptr;
	StringData *fresh = static_cast<StringData *>(malloc(sizeof(StringData) + (length + 1) * sizeof(char32_t)));
	fresh->references = 1;
	fresh->length = uint32_t(length);
	fresh->hash = 0;
	fresh->text()[length] = 0;
	return fresh;
}

void String::free_data(StringData *data) {
	free(data);
}

String::String(const char *latin1) {
	check_gate("String");
	size_t length = latin1 ? strlen(latin1) : 0;
	data = make(length);
	for (size_t i = 0; i < length; i++)
		data->text()[i] = static_cast<unsigned char>(latin1[i]);
}

String::String(const char32_t *text) {
	check_gate("String");
	if (text)
		*this = _from(text);
}

String::String(const char16_t *text) : String(utf16(text)) {}

String::String(const StringName &name) : String(name.text()) {}

String::String(const NodePath &path) {
	check_gate("String");
	if (path.is_empty())
		return;
	if (path.is_absolute())
		*this += "/";
	*this += path.get_concatenated_names().text();
	if (path.get_subname_count() > 0)
		*this += ":" + path.get_concatenated_subnames().text();
}

String String::from_variant(const Variant &value) {
	return value.operator String();
}

char32_t *String::ptrw() {
	if (data && data->references > 1)
		*this = _from(view());
	if (!data)
		return nullptr;
	data->hash = 0;
	return data->text();
}

const char32_t &String::operator[](int64_t i) const {
	if (uint64_t(i) > uint64_t(length())) [[unlikely]]
		packed_index_abort("String", i, length());
	return ptr()[i];
}

char32_t &String::operator[](int64_t i) {
	if (uint64_t(i) >= uint64_t(length())) [[unlikely]]
		packed_index_abort("String", i, length());
	return ptrw()[i];
}

int64_t String::_work_out_hash() const {
	uint32_t hash = 5381;
	for (char32_t c : view())
		hash = hash * 33 + c;
	if (data)
		data->hash = hash;
	return hash;
}

// ---- encodings ----

// One character of UTF-8, moving on by at least a byte. Overlong forms, surrogates and cut ends are replaced.
static char32_t read_utf8(const unsigned char *&at, const unsigned char *end) {
	unsigned char lead = *at++;
	if (lead < 0x80)
		return lead;
	int more = lead >= 0xF0 && lead < 0xF5 ? 3 : lead >= 0xE0 ? 2 : 1;
	if (lead < 0xC2 || lead >= 0xF5)
		return kReplacement;
	char32_t c = lead & (0x3F >> more);
	for (int i = 0; i < more; i++) {
		if (at == end || (*at & 0xC0) != 0x80)
			return kReplacement;
		c = c << 6 | (*at++ & 0x3F);
	}
	static constexpr char32_t kLeast[] = { 0, 0x80, 0x800, 0x10000 };
	return c < kLeast[more] || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000) ? kReplacement : c;
}

// Texts of several megabytes are read here during play. Most of their characters are ASCII, and those are read
// sixteen at a time.
constexpr ptrdiff_t kRun = 16;

String String::utf8(const char *text, int64_t length) {
	if (!text)
		return String();
	const size_t bytes = length < 0 ? strlen(text) : strnlen(text, size_t(length));
	String decoded;
	decoded.data = make(bytes); // never more characters than bytes
	if (!decoded.data)
		return decoded;
	const unsigned char *at = reinterpret_cast<const unsigned char *>(text), *end = at + bytes;
	char32_t *to = decoded.data->text();
	while (at < end) {
		unsigned char all = 0;
		if (end - at >= kRun) {
			for (ptrdiff_t i = 0; i < kRun; i++)
				all |= at[i];
		}
		if (end - at < kRun || all >= 0x80) {
			*to++ = read_utf8(at, end);
			continue;
		}
		for (ptrdiff_t i = 0; i < kRun; i++)
			to[i] = at[i];
		at += kRun;
		to += kRun;
	}
	const size_t characters = size_t(to - decoded.data->text());
	return characters == bytes ? decoded : _from({ decoded.data->text(), characters });
}

static std::string encode_utf8(Text text) {
	size_t size = 0;
	for (char32_t c : text)
		size += 1 + (c >= 0x80) + (c >= 0x800) + (c >= 0x10000);
	std::string bytes(size, 0);
	const char32_t *at = text.data(), *end = at + text.size();
	char *to = bytes.data();
	while (at < end) {
		char32_t all = 0;
		if (end - at >= kRun) {
			for (ptrdiff_t i = 0; i < kRun; i++)
				all |= at[i];
			if (all < 0x80) {
				for (ptrdiff_t i = 0; i < kRun; i++)
					to[i] = char(at[i]);
				at += kRun;
				to += kRun;
				continue;
			}
		}
		const char32_t c = *at++;
		if (c < 0x80) {
			*to++ = char(c);
			continue;
		}
		const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
		*to++ = char((more == 1 ? 0xC0 : more == 2 ? 0xE0 : 0xF0) | c >> 6 * more);
		for (int i = more; i-- > 0;)
			*to++ = char(0x80 | (c >> 6 * i & 0x3F));
	}
	return bytes;
}

String String::utf16(const char16_t *text, int64_t length) {
	std::u16string_view units = !text ? std::u16string_view() : length < 0 ? std::u16string_view(text) : std::u16string_view(text, size_t(length));
	std::u32string decoded;
	for (size_t i = 0; i < units.size(); i++) {
		char32_t c = units[i];
		if (c >= 0xD800 && c < 0xDC00 && i + 1 < units.size() && units[i + 1] >= 0xDC00 && units[i + 1] < 0xE000)
			c = 0x10000 + ((c - 0xD800) << 10) + (units[++i] - 0xDC00);
		else if (c >= 0xD800 && c < 0xE000)
			c = kReplacement;
		decoded += c;
	}
	return _from(decoded);
}

std::string to_std(const String &text) { return encode_utf8(text.view()); }
String from_std(const std::string &utf8) { return String::utf8(utf8.data(), int64_t(utf8.size())); }

CharString String::utf8() const { return encode_utf8(view()); }

CharString String::ascii() const {
	std::string bytes;
	for (char32_t c : view())
		bytes += c < 0x80 ? char(c) : '?';
	return bytes;
}

Char32String String::utf32() const { return std::u32string(view()); }

static PackedByteArray to_bytes(const std::string &text) {
	PackedByteArray bytes;
	bytes.resize(int64_t(text.size()));
	if (!text.empty())
		memcpy(bytes.ptrw(), text.data(), text.size());
	return bytes;
}

PackedByteArray String::to_utf8_buffer() const { return to_bytes(encode_utf8(view())); }

int hex_digit(char32_t c) {
	return is_digit(c) ? int(c - U'0') : c >= U'a' && c <= U'f' ? int(c - U'a' + 10) : c >= U'A' && c <= U'F' ? int(c - U'A' + 10) : -1;
}

PackedByteArray String::hex_decode() const {
	Text text = view();
	PackedByteArray bytes;
	ERR_FAIL_COND_V_MSG(text.size() % 2 != 0, bytes, "A hexadecimal text has two digits a byte.");
	for (size_t i = 0; i < text.size(); i += 2) {
		int high = hex_digit(text[i]), low = hex_digit(text[i + 1]);
		ERR_FAIL_COND_V_MSG(high < 0 || low < 0, PackedByteArray(), "Not a hexadecimal text.");
		bytes.push_back(uint8_t(high * 16 + low));
	}
	return bytes;
}

// ---- numbers as text ----

bool whole_floats_have_point = true;

// Fixed decimals, the zeros at the end cut off.
static std::string decimal_text(double number, int decimals) {
	if (!std::isfinite(number))
		return std::isnan(number) ? "nan" : number > 0 ? "inf" : "-inf";
	if (std::fabs(number) < 1e15 && number == double(int64_t(number)))
		return std::to_string(int64_t(number));
	char digits[400]; // enough for the largest double with 32 decimals
	std::string text(digits, std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, decimals).ptr);
	if (text.find('.') != std::string::npos) {
		text.resize(text.find_last_not_of('0') + 1);
		if (text.back() == '.')
			text.pop_back();
	}
	return text == "-0" ? "0" : text;
}

// Digits before the point leave fewer for those after it.
static int decimals_left(double number, int digits) {
	double size = std::fabs(number);
	return size > 10 && std::isfinite(size) ? std::max(0, digits - int(std::floor(std::log10(size)))) : digits;
}

static std::string float_text(double value, int digits) {
	std::string text = decimal_text(value, decimals_left(value, digits));
	if (whole_floats_have_point && std::isfinite(value) && text.find('.') == std::string::npos)
		text += ".0";
	return text;
}

std::string real_text(double value) { return float_text(value, kFloatDigits); }
std::string real_text(float value) { return float_text(value, 6); }

String String::num(double number, int64_t decimals) {
	return decimal_text(number, decimals < 0 ? decimals_left(number, kFloatDigits) : int(std::min<int64_t>(decimals, 32))).c_str();
}

String String::num_uint64(uint64_t number, int64_t base, bool capitalize_hex) {
	ERR_FAIL_COND_V_MSG(base < 2 || base > 36, String(), "Numbers have a base from 2 to 36.");
	char text[65];
	char *end = std::to_chars(text, text + 64, number, int(base)).ptr;
	*end = 0;
	return capitalize_hex ? String(text).to_upper() : String(text);
}

String String::num_int64(int64_t number, int64_t base, bool capitalize_hex) {
	if (number >= 0)
		return num_uint64(uint64_t(number), base, capitalize_hex);
	return "-" + num_uint64(-uint64_t(number), base, capitalize_hex);
}

String String::chr(int64_t character) {
	if (character <= 0 || character > 0x10FFFF)
		return String();
	char32_t c = char32_t(character);
	return _from({ &c, 1 });
}

String itos(int64_t value) { return String::num_int64(value); }

// ---- comparing ----

bool String::operator==(const StringName &other) const { return *this == other.text(); }

static bool same_start(Text text, const char *latin1, size_t count) {
	for (size_t i = 0; i < count; i++)
		if (text[i] != static_cast<unsigned char>(latin1[i]))
			return false;
	return true;
}

bool String::operator==(const char *latin1) const {
	size_t count = strlen(latin1);
	return count == size_t(length()) && same_start(view(), latin1, count);
}

bool String::operator==(const Variant &other) const { return Variant(*this) == other; }

bool String::begins_with(const char *latin1) const {
	size_t count = strlen(latin1);
	return count <= size_t(length()) && same_start(view(), latin1, count);
}

bool String::ends_with(const char *latin1) const {
	size_t count = strlen(latin1);
	return count <= size_t(length()) && same_start(view().substr(size_t(length()) - count), latin1, count);
}

static int64_t compare(Text a, Text b) {
	int order = a.compare(b);
	return SIGN(order);
}

// "file 9" comes before "file 10"
static int64_t compare_naturally(Text a, Text b) {
	size_t i = 0, j = 0;
	while (i < a.size() && j < b.size()) {
		if (!is_digit(a[i]) || !is_digit(b[j])) {
			if (a[i] != b[j])
				return a[i] < b[j] ? -1 : 1;
			i++, j++;
			continue;
		}
		auto number = [](Text text, size_t &at) {
			while (at < text.size() && text[at] == U'0')
				at++;
			size_t start = at;
			while (at < text.size() && is_digit(text[at]))
				at++;
			return text.substr(start, at - start);
		};
		Text x = number(a, i), y = number(b, j);
		if (x.size() != y.size())
			return x.size() < y.size() ? -1 : 1;
		if (x != y)
			return x < y ? -1 : 1;
	}
	return compare(a.substr(i), b.substr(j));
}

int64_t String::naturalcasecmp_to(const String &to) const { return compare_naturally(view(), to.view()); }

// ---- joining ----

String String::operator+(const String &other) const {
	if (!data)
		return other;
	if (!other.data)
		return *this;
	String sum;
	sum.data = make(size_t(data->length) + other.data->length);
	memcpy(sum.data->text(), data->text(), data->length * sizeof(char32_t));
	memcpy(sum.data->text() + data->length, other.data->text(), other.data->length * sizeof(char32_t));
	return sum;
}

String String::operator+(const char *latin1) const {
	String sum = *this;
	sum += latin1;
	return sum;
}

String String::operator+(char32_t character) const { return *this + chr(character); }
String &String::operator+=(const String &other) { return *this = *this + other; }

String &String::operator+=(const char *latin1) {
	size_t held = size_t(length()), more = strlen(latin1);
	if (more == 0)
		return *this;
	StringData *sum = make(held + more);
	memcpy(sum->text(), ptr(), held * sizeof(char32_t));
	for (size_t i = 0; i < more; i++)
		sum->text()[held + i] = static_cast<unsigned char>(latin1[i]);
	release();
	data = sum;
	return *this;
}

String &String::operator+=(char32_t character) { return *this = *this + chr(character); }

String String::join(const PackedStringArray &parts) const {
	std::u32string joined;
	for (const String &part : parts) {
		if (&part != parts.ptr())
			joined += view();
		joined += part.view();
	}
	return _from(joined);
}

// ---- searching ----

static int64_t place(size_t found) { return found == Text::npos ? -1 : int64_t(found); }

int64_t String::find(const String &what, int64_t from) const {
	return from < 0 || what.is_empty() ? -1 : place(view().find(what.view(), size_t(from)));
}

int64_t String::rfind(const String &what, int64_t from) const {
	if (what.is_empty())
		return -1;
	return place(view().rfind(what.view(), from < 0 ? Text::npos : size_t(from)));
}

int64_t String::count(const String &what, int64_t from, int64_t to) const {
	Text text = view().substr(0, to > 0 ? size_t(to) : Text::npos);
	if (what.is_empty() || from < 0)
		return 0;
	int64_t found = 0;
	for (size_t at = text.find(what.view(), size_t(from)); at != Text::npos; at = text.find(what.view(), at + what.view().size()))
		found++;
	return found;
}

static bool matches(Text text, Text pattern) {
	size_t t = 0, p = 0, star = Text::npos, star_text = 0;
	while (t < text.size()) {
		if (p < pattern.size() && pattern[p] == U'*') {
			star = p++;
			star_text = t;
		} else if (p < pattern.size() && (pattern[p] == text[t] || (pattern[p] == U'?' && text[t] != U'.'))) {
			p++, t++;
		} else if (star != Text::npos) { // let the last star match one more character
			p = star + 1;
			t = ++star_text;
		} else {
			return false;
		}
	}
	return pattern.find_first_not_of(U'*', p) == Text::npos;
}

bool String::match(const String &pattern) const { return !is_empty() && !pattern.is_empty() && matches(view(), pattern.view()); }
bool String::matchn(const String &pattern) const { return to_lower().match(pattern.to_lower()); }

// ---- parts ----

String String::substr(int64_t from, int64_t count) const {
	if (from < 0 || from >= length() || count == 0)
		return String();
	if (from == 0 && (count < 0 || count >= length()))
		return *this;
	return _from(view().substr(size_t(from), count < 0 ? Text::npos : size_t(count)));
}

String String::left(int64_t count) const {
	if (count < 0)
		count += length();
	return count <= 0 ? String() : substr(0, count);
}

String String::right(int64_t count) const {
	if (count < 0)
		count += length();
	return count <= 0 ? String() : substr(std::max<int64_t>(0, length() - count));
}

String String::get_slice(const String &delimiter, int64_t slice) const {
	if (slice < 0 || delimiter.is_empty())
		return String();
	int64_t from = 0;
	for (; slice > 0; slice--) {
		int64_t end = find(delimiter, from);
		if (end < 0)
			return String();
		from = end + delimiter.length();
	}
	int64_t end = find(delimiter, from);
	return substr(from, end < 0 ? -1 : end - from);
}

PackedStringArray String::split(const String &delimiter, bool allow_empty, int64_t maxsplit) const {
	PackedStringArray parts;
	if (is_empty()) {
		if (allow_empty)
			parts.push_back(String());
		return parts;
	}
	int64_t from = 0;
	while (true) {
		int64_t end = delimiter.is_empty() ? from + 1 : find(delimiter, from);
		bool is_last = end < 0 || (delimiter.is_empty() && end >= length()) || (maxsplit > 0 && parts.size() == maxsplit);
		if (is_last)
			end = length();
		if (allow_empty || end > from)
			parts.push_back(substr(from, end - from));
		if (is_last)
			return parts;
		from = end + delimiter.length();
	}
}

PackedStringArray String::rsplit(const String &delimiter, bool allow_empty, int64_t maxsplit) const {
	if (maxsplit <= 0 || is_empty())
		return split(delimiter, allow_empty);
	PackedStringArray parts;
	int64_t end = length();
	while (true) {
		int64_t at = delimiter.is_empty() ? end - 1 : end >= delimiter.length() ? rfind(delimiter, end - delimiter.length()) : -1;
		bool is_last = at < 0 || (delimiter.is_empty() && at == 0) || parts.size() == maxsplit;
		int64_t from = is_last ? 0 : at + delimiter.length();
		if (allow_empty || end > from)
			parts.push_back(substr(from, end - from));
		if (is_last)
			break;
		end = at;
	}
	parts.reverse();
	return parts;
}

// ---- changed copies ----

String String::replace(const String &what, const String &by) const {
	size_t at = what.is_empty() ? Text::npos : view().find(what.view());
	if (at == Text::npos)
		return *this;
	std::u32string result;
	size_t from = 0;
	for (; at != Text::npos; at = view().find(what.view(), from)) {
		result += view().substr(from, at - from);
		result += by.view();
		from = at + what.view().size();
	}
	result += view().substr(from);
	return _from(result);
}

String String::insert(int64_t position, const String &what) const {
	return position < 0 ? *this : left(std::min(position, length())) + what + substr(position);
}

String String::repeat(int64_t count) const {
	ERR_FAIL_COND_V_MSG(count < 0, String(), "A text can't be repeated less than 0 times.");
	std::u32string result;
	result.reserve(size_t(length() * count));
	for (int64_t i = 0; i < count; i++)
		result += view();
	return _from(result);
}

String String::strip_edges(bool left, bool right) const {
	int64_t from = 0, to = length();
	while (left && from < to && ptr()[from] <= U' ')
		from++;
	while (right && to > from && ptr()[to - 1] <= U' ')
		to--;
	return substr(from, to - from);
}

String String::trim_prefix(const String &prefix) const { return begins_with(prefix) ? substr(prefix.length()) : *this; }
String String::trim_suffix(const String &suffix) const { return ends_with(suffix) ? substr(0, length() - suffix.length()) : *this; }
String String::lpad(int64_t min_length, const String &character) const { return character.repeat(std::max<int64_t>(0, min_length - length())) + *this; }
String String::rpad(int64_t min_length, const String &character) const { return *this + character.repeat(std::max<int64_t>(0, min_length - length())); }

String String::pad_decimals(int64_t digits) const {
	int64_t point = find(".");
	if (digits <= 0)
		return point < 0 ? *this : substr(0, point);
	String whole = point < 0 ? *this + "." : *this;
	int64_t wanted = whole.find(".") + 1 + digits;
	return whole.left(wanted).rpad(wanted, "0");
}

String String::pad_zeros(int64_t digits) const {
	int64_t sign = begins_with("-") ? 1 : 0;
	int64_t point = find(".");
	int64_t whole = (point < 0 ? length() : point) - sign;
	return insert(sign, String("0").repeat(std::max<int64_t>(0, digits - whole)));
}

// ---- upper and lower case ----

static locale_t unicode_locale() {
	static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
	return locale;
}

char32_t upper_of(char32_t c) {
	if (c < 0x80)
		return c >= U'a' && c <= U'z' ? c - 32 : c;
	return unicode_locale() ? char32_t(towupper_l(wint_t(c), unicode_locale())) : c;
}

char32_t lower_of(char32_t c) {
	if (c < 0x80)
		return c >= U'A' && c <= U'Z' ? c + 32 : c;
	return unicode_locale() ? char32_t(towlower_l(wint_t(c), unicode_locale())) : c;
}

template <class F>
static String each(const String &text, F change) {
	String copy = text;
	for (int64_t i = 0; i < copy.length(); i++) {
		char32_t c = change(copy.ptr()[i]);
		if (c != copy.ptr()[i])
			copy.ptrw()[i] = c;
	}
	return copy;
}

String String::to_upper() const { return each(*this, upper_of); }
String String::to_lower() const { return each(*this, lower_of); }

// The lower case words of an identifier: "HTTPRequest2D_node" has http, request, 2d and node.
static PackedStringArray words_of(Text text) {
	PackedStringArray words;
	std::u32string word;
	auto is_upper = [](char32_t c) { return lower_of(c) != c; };
	auto is_lower = [](char32_t c) { return upper_of(c) != c; };
	for (size_t i = 0; i < text.size(); i++) {
		char32_t c = text[i], before = i > 0 ? text[i - 1] : 0, after = i + 1 < text.size() ? text[i + 1] : 0;
		bool is_gap = c == U'_' || c == U' ' || c == U'-';
		bool begins = (is_upper(c) && (is_lower(before) || ((is_upper(before) || is_digit(before)) && is_lower(after)))) || (is_digit(c) && is_lower(before));
		if ((is_gap || begins) && !word.empty()) {
			words.push_back(String::_from(word));
			word.clear();
		}
		if (!is_gap)
			word += lower_of(c);
	}
	if (!word.empty())
		words.push_back(String::_from(word));
	return words;
}

static String joined_words(const String &text, const char *between, bool first_upper, bool others_upper) {
	PackedStringArray words = words_of(text.view());
	for (int64_t i = 0; i < words.size(); i++)
		if (i == 0 ? first_upper : others_upper)
			words[i][0] = upper_of(words[i][0]);
	return String(between).join(words);
}

String String::capitalize() const { return joined_words(*this, " ", true, true); }
String String::to_snake_case() const { return joined_words(*this, "_", false, false); }

// ---- text as numbers ----

int64_t String::to_int() const {
	uint64_t number = 0;
	bool is_negative = false;
	for (char32_t c : view()) {
		if (c == U'.')
			break;
		if (c == U'-' && number == 0)
			is_negative = !is_negative;
		if (!is_digit(c))
			continue;
		uint64_t digit = c - U'0';
		if (number > (uint64_t(INT64_MAX) - digit) / 10) {
			ERR_PRINT("The number is too long: " + *this);
			return is_negative ? INT64_MIN : INT64_MAX;
		}
		number = number * 10 + digit;
	}
	return is_negative ? -int64_t(number) : int64_t(number);
}

double String::to_float() const {
	std::string text = strip_edges(true, false).ascii()._std();
	const char *from = text.c_str(), *end = from + text.size();
	bool is_negative = *from == '-';
	if (*from == '-' || *from == '+')
		from++;
	if (!is_digit(char32_t(*from)) && *from != '.')
		return 0; // neither "inf" nor "nan" are numbers
	double number = 0;
	std::from_chars_result read = std::from_chars(from, end, number);
	if (read.ec == std::errc::result_out_of_range)
		number = strtod(std::string(from, read.ptr).c_str(), nullptr); // infinite or 0
	return is_negative ? -number : number;
}

static Text without_sign(Text text) {
	return text.starts_with(U'-') || text.starts_with(U'+') ? text.substr(1) : text;
}

static bool all_digits(Text text) {
	return !text.empty() && std::all_of(text.begin(), text.end(), is_digit);
}

bool String::is_valid_int() const { return all_digits(without_sign(view())); }

bool String::is_valid_float() const {
	Text text = without_sign(view());
	size_t exponent = text.find_first_of(U"eE");
	if (exponent != Text::npos && !all_digits(without_sign(text.substr(exponent + 1))))
		return false;
	Text number = text.substr(0, exponent);
	size_t point = number.find(U'.');
	if (point == Text::npos)
		return all_digits(number);
	Text whole = number.substr(0, point), part = number.substr(point + 1);
	return (whole.empty() || all_digits(whole)) && (part.empty() || all_digits(part)) && whole.size() + part.size() > 0;
}

bool String::is_valid_hex_number(bool with_prefix) const {
	Text digits = without_sign(view());
	if (with_prefix) {
		if (!digits.starts_with(U"0x"))
			return false;
		digits.remove_prefix(2);
	}
	return !digits.empty() && std::all_of(digits.begin(), digits.end(), [](char32_t c) { return hex_digit(c) >= 0; });
}

bool String::is_valid_html_color() const { return Color::html_is_valid(*this); }

constexpr Text kNotInFileNames = U":/\\?*\"|%<>";

bool String::is_valid_filename() const {
	return !is_empty() && strip_edges() == *this && *this != "." && *this != ".." && view().find_first_of(kNotInFileNames) == Text::npos;
}

// ---- paths ----

// "res://", "C:/" or "/" at the start
static size_t root_length(Text path) {
	size_t protocol = path.find(U"://");
	if (protocol != Text::npos && path.substr(0, protocol).find(U'/') == Text::npos)
		return protocol + 3;
	if (path.size() >= 3 && is_letter(path[0]) && path[1] == U':' && (path[2] == U'/' || path[2] == U'\\'))
		return 3;
	return path.starts_with(U'/') || path.starts_with(U'\\') ? 1 : 0;
}

String String::get_base_dir() const {
	size_t root = root_length(view());
	size_t slash = view().substr(root).find_last_of(U"/\\");
	return _from(view().substr(0, slash == Text::npos ? root : root + slash));
}

String String::get_file() const {
	int64_t slash = place(view().find_last_of(U"/\\"));
	return substr(slash + 1);
}

static int64_t extension_at(const String &path) {
	int64_t dot = path.rfind(".");
	return dot > place(path.view().find_last_of(U"/\\")) ? dot : -1;
}

String String::get_basename() const {
	int64_t dot = extension_at(*this);
	return dot < 0 ? *this : substr(0, dot);
}

String String::get_extension() const {
	int64_t dot = extension_at(*this);
	return dot < 0 ? String() : substr(dot + 1);
}

String String::path_join(const String &file) const {
	if (is_empty())
		return file;
	return ends_with("/") || file.begins_with("/") ? *this + file : *this + "/" + file;
}

String String::simplify_path() const {
	size_t root = root_length(view());
	PackedStringArray kept;
	for (const String &part : substr(int64_t(root)).replace("\\", "/").split("/", false)) {
		if (part == ".")
			continue;
		if (part == ".." && !kept.is_empty() && kept[kept.size() - 1] != "..")
			kept.remove_at(kept.size() - 1);
		else if (part != ".." || root == 0)
			kept.push_back(part);
	}
	return substr(0, int64_t(root)) + String("/").join(kept);
}

// ---- escapes ----

String String::uri_encode() const {
	std::string encoded;
	char byte[4];
	for (char c : encode_utf8(view())) {
		if (is_digit(char32_t(c)) || is_letter(char32_t(c)) || strchr("-_.~", c)) {
			encoded += c;
		} else {
			snprintf(byte, sizeof(byte), "%%%02X", static_cast<unsigned char>(c));
			encoded += byte;
		}
	}
	return encoded.c_str();
}

String String::uri_decode() const {
	std::string text = encode_utf8(view()), decoded;
	for (size_t i = 0; i < text.size(); i++) {
		int high = i + 2 < text.size() ? hex_digit(char32_t(text[i + 1])) : -1;
		int low = high >= 0 ? hex_digit(char32_t(text[i + 2])) : -1;
		if (text[i] == '%' && low >= 0) {
			decoded += char(high * 16 + low);
			i += 2;
		} else {
			decoded += text[i] == '+' ? ' ' : text[i];
		}
	}
	return from_std(decoded);
}

struct Escape {
	const char *plain;
	const char *escaped;
};
constexpr Escape kTextEscapes[] = {
	{ "\\", "\\\\" }, { "\"", "\\\"" }, { "\n", "\\n" }, { "\t", "\\t" }, { "\r", "\\r" }, { "\b", "\\b" }, { "\f", "\\f" },
	{ "\v", "\\v" }, { "\a", "\\a" },
};

String String::c_escape() const {
	String text = *this;
	for (const Escape &escape : kTextEscapes)
		text = text.replace(escape.plain, escape.escaped);
	return text;
}

String String::validate_node_name() const {
	return each(*this, [](char32_t c) { return Text(U".:@/\"%").find(c) != Text::npos ? U'_' : c; });
}

} // namespace godot
