#pragma once

#include <godot_cpp/variant/string.hpp>

namespace godot {

// One for each different name, never freed.
struct StringNameData {
	uint32_t hash;
	String text;
	StringNameData *next;
};

// An interned text: comparing and hashing cost nothing, and making one of a known name allocates nothing.
class StringName {
	const StringNameData *data = nullptr; // null when empty

	template <class C>
	static const StringNameData *intern(const C *text, size_t length);

public:
	StringName() { check_gate("StringName"); }
	StringName(const char *latin1, bool is_static = false);
	StringName(const char32_t *text);
	StringName(const String &text);
	template <std::same_as<Variant> V>
	explicit StringName(const V &value) : StringName(String(value)) {}

	bool is_empty() const { return !data; }
	uint32_t hash() const { return data ? data->hash : 5381; }
	RUNTIME_ONLY const void *data_unique_pointer() const { return data; }

	bool operator==(const StringName &other) const { return data == other.data; }
	bool operator==(const String &other) const { return _text() == other; }
	RUNTIME_ONLY bool operator==(const char *latin1) const { return _text() == latin1; }
#ifdef STRICT_BINDINGS
	bool operator==(const Variant &other) const = delete;
#else
	bool operator==(const Variant &other) const { return _text() == other; }
#endif
	bool operator<(const StringName &other) const { return data != other.data && _text() < other._text(); }

	String operator+(const String &other) const { return _text() + other; }
	RUNTIME_ONLY String operator+(const char *latin1) const { return _text() + String(latin1); }
	String operator%(const Variant &value) const { return _text() % value; }

	bool begins_with(const String &start) const { return _text().begins_with(start); }
	RUNTIME_ONLY CharString utf8() const { return _text().utf8(); }

	const String &_text() const;
	RUNTIME_ONLY const String &text() const { return _text(); }
};

inline String String::operator+(const StringName &other) const { return *this + other._text(); }

} // namespace godot

template <>
struct std::hash<godot::StringName> {
	size_t operator()(const godot::StringName &name) const noexcept { return name.hash(); }
};
