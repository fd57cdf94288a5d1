#pragma once

#include <godot_cpp/core/defs.hpp>

#include <cstdint>
#include <string>

namespace godot {

// The bytes of a String in another encoding.
template <class C>
class CharStringT {
	std::basic_string<C> text;

public:
	CharStringT() {}
	CharStringT(std::basic_string<C> &&from) : text(static_cast<std::basic_string<C> &&>(from)) {}

	const C *get_data() const { return text.c_str(); }
	const C *ptr() const { return text.c_str(); }
	int64_t length() const { return int64_t(text.size()); }
	int64_t size() const { return text.empty() ? 0 : int64_t(text.size()) + 1; } // with the closing zero
	const C &operator[](int64_t i) const { return text[size_t(i)]; }
	operator const C *() const { return text.c_str(); }
	RUNTIME_ONLY bool operator==(const CharStringT &other) const { return text == other.text; }
	bool operator<(const CharStringT &other) const { return text < other.text; }

	const std::basic_string<C> &_std() const { return text; }
};

typedef CharStringT<char> CharString;
typedef CharStringT<char32_t> Char32String;

} // namespace godot
