#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/core/gate.hpp>
#include <godot_cpp/variant/char_string.hpp>

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <functional>
#include <string_view>

namespace godot {

class Array;
class NodePath;
class PackedByteArray;
class PackedStringArray;
class StringName;
class Variant;

struct StringData {
	uint32_t references;
	uint32_t length;
	uint32_t hash; // 0 until somebody asks for it

	char32_t *text() { return reinterpret_cast<char32_t *>(this + 1); }
};

// A text of code points in one pointer: copies share the buffer until one of them is changed.
class String {
	StringData *data = nullptr; // null when empty

	static StringData *make(size_t length); // uninitialised, except for the closing zero
	static void free_data(StringData *data);
	void release() {
		if (data && --data->references == 0)
			free_data(data);
	}

public:
	String() { check_gate("String"); }
	String(const String &other) : data(other.data) {
		if (data)
			data->references++;
	}
	String(String &&other) noexcept : data(other.data) { other.data = nullptr; }
	String(const char *latin1); // for UTF-8 see utf8()
	String(const char16_t *text);
	String(const char32_t *text);
	String(const StringName &name);
	String(const NodePath &path);
	template <std::same_as<Variant> V>
	explicit String(const V &value) : String(from_variant(value)) {}
	~String() { release(); }
	String &operator=(const String &other) {
		if (other.data)
			other.data->references++;
		release();
		data = other.data;
		return *this;
	}
	String &operator=(String &&other) noexcept {
		StringData *old = data;
		data = other.data;
		other.data = old;
		return *this;
	}

	// with two of them `text = {}` is ambiguous, as in the official bindings
	String &operator=(const char *latin1) { return *this = String(latin1); }
	String &operator=(const char32_t *text) { return *this = String(text); }

	static String utf8(const char *text, int64_t length = -1);
	static String utf16(const char16_t *text, int64_t length = -1);
	static String num(double number, int64_t decimals = -1);
	static String num_int64(int64_t number, int64_t base = 10, bool capitalize_hex = false);
	static String num_uint64(uint64_t number, int64_t base = 10, bool capitalize_hex = false);
	static String chr(int64_t character);

	int64_t length() const { return data ? data->length : 0; }
	bool is_empty() const { return !data; }
	const char32_t *ptr() const { return data ? data->text() : U""; }
	char32_t *ptrw();
	const char32_t &operator[](int64_t i) const;
	char32_t &operator[](int64_t i);
	// the same in every run, and equal to that of an equal StringName
	int64_t hash() const { return data && data->hash ? data->hash : _work_out_hash(); }

	CharString utf8() const;
	CharString ascii() const; // what doesn't fit becomes "?"
	Char32String utf32() const;
	PackedByteArray to_utf8_buffer() const;
	PackedByteArray hex_decode() const;

	// the standard view compares character by character, to find the lower one
	bool operator==(const String &other) const { return data == other.data || (length() == other.length() && std::memcmp(ptr(), other.ptr(), size_t(length()) * sizeof(char32_t)) == 0); }
	bool operator==(const StringName &other) const;
	bool operator==(const char *latin1) const;
	bool operator==(const char32_t *text) const { return _view() == text; }
#ifdef STRICT_BINDINGS
	bool operator==(const Variant &other) const = delete;
#else
	bool operator==(const Variant &other) const;
#endif
	bool operator<(const String &other) const { return _view() < other._view(); }
	bool operator<=(const String &other) const { return _view() <= other._view(); }
	bool operator>(const String &other) const { return _view() > other._view(); }
	bool operator>=(const String &other) const { return _view() >= other._view(); }
	int64_t naturalcasecmp_to(const String &to) const;

	String operator+(const String &other) const;
	String operator+(const StringName &other) const;
#ifdef STRICT_BINDINGS // in the official bindings these three aren't const
	String operator+(const char *latin1) { return *this + String(latin1); }
	String operator+(const char32_t *text) { return *this + String(text); }
	String operator+(char32_t character) { return *this + chr(character); }
	String operator+(const char *latin1) const = delete;
	String operator+(const char32_t *text) const = delete;
	String operator+(char32_t character) const = delete;
#else
	String operator+(const char *latin1) const;
	String operator+(const char32_t *text) const { return *this + String(text); }
	String operator+(char32_t character) const;
#endif
	String &operator+=(const String &other);
	String &operator+=(const char *latin1);
	String &operator+=(const char32_t *text) { return *this += String(text); }
	String &operator+=(char32_t character);

	// "%d sacks of %s" % Array; any other value fills a single place
	String operator%(const Variant &value) const;
	String operator%(const Array &values) const;
	// replaces "{0}" or "{key}" by the entries of an Array or Dictionary
	String format(const Variant &values, const String &placeholder = "{_}") const;

	int64_t find(const String &what, int64_t from = 0) const;
	int64_t rfind(const String &what, int64_t from = -1) const;
	int64_t count(const String &what, int64_t from = 0, int64_t to = 0) const;
	bool contains(const String &what) const { return find(what) >= 0; }
	bool begins_with(const String &text) const { return _view().starts_with(text._view()); }
	bool begins_with(const char *latin1) const;
	bool ends_with(const String &text) const { return _view().ends_with(text._view()); }
	bool ends_with(const char *latin1) const;
	bool match(const String &pattern) const; // with * and ?
	bool matchn(const String &pattern) const;

	String substr(int64_t from, int64_t length = -1) const;
	String left(int64_t length) const; // a negative length counts from the other end
	String right(int64_t length) const;
	String get_slice(const String &delimiter, int64_t slice) const;
	PackedStringArray split(const String &delimiter = String(), bool allow_empty = true, int64_t maxsplit = 0) const;
	PackedStringArray rsplit(const String &delimiter = String(), bool allow_empty = true, int64_t maxsplit = 0) const;
	String join(const PackedStringArray &parts) const;

	String replace(const String &what, const String &by) const;
	String insert(int64_t position, const String &what) const;
	String repeat(int64_t count) const;
	String strip_edges(bool left = true, bool right = true) const;
	String trim_prefix(const String &prefix) const;
	String trim_suffix(const String &suffix) const;
	String lpad(int64_t min_length, const String &character = " ") const;
	String rpad(int64_t min_length, const String &character = " ") const;
	String pad_decimals(int64_t digits) const;
	String pad_zeros(int64_t digits) const;

	String to_upper() const;
	String to_lower() const;
	String capitalize() const; // "move_local_x" becomes "Move Local X"
	String to_snake_case() const;

	int64_t to_int() const; // skips what is no digit, stops at the first dot
	double to_float() const;
	bool is_valid_int() const;
	bool is_valid_float() const;
	bool is_valid_hex_number(bool with_prefix = false) const;
	bool is_valid_html_color() const;
	bool is_valid_filename() const;

	String get_base_dir() const;
	String get_file() const;
	String get_basename() const;
	String get_extension() const;
	String path_join(const String &file) const;
	String simplify_path() const;

	String uri_encode() const;
	String uri_decode() const;
	String c_escape() const;
	String validate_node_name() const; // . : @ / " % become _

	std::u32string_view _view() const { return { ptr(), size_t(length()) }; }
	RUNTIME_ONLY std::u32string_view view() const { return _view(); }
	static String _from(std::u32string_view text);

private:
	static String from_variant(const Variant &value);
	int64_t _work_out_hash() const;
};

inline String operator+(const char *a, const String &b) { return String(a) + b; }
inline String operator+(const char32_t *a, const String &b) { return String(a) + b; }
inline String operator+(char32_t a, const String &b) { return String::chr(a) + b; }

String itos(int64_t value);

} // namespace godot
