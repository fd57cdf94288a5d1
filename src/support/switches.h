#pragma once

#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/string.hpp>

#include <optional>

namespace godot {

// Launch switches: plain ones ("--play") and those with a value ("--save=name"). Most readers ask `Save::switches()`.
//
//   if (const auto name = switches.last("--save=")) path = "save_" + *name;
class Switches {
public:
	explicit Switches(const PackedStringArray &p_words) : words(p_words) {}
	explicit Switches(const Array &p_words);

	bool has(const String &name) const; // a name that ends in "=": with any value
	std::optional<String> first(const String &prefix) const;
	std::optional<String> last(const String &prefix) const;
	bool is_empty() const { return words.is_empty(); }

	// What follows `prefix` in one word, for callers that care about the order of the words.
	static std::optional<String> value_in(const String &word, const String &prefix);

	PackedStringArray words;
};

} // namespace godot
