#include "support/switches.h"

#include <godot_cpp/variant/variant.hpp>

namespace godot {

Switches::Switches(const Array &p_words) {
	for (int i = 0; i < p_words.size(); i++)
		words.append(p_words[i]);
}

bool Switches::has(const String &name) const {
	return name.ends_with("=") ? first(name).has_value() : words.has(name);
}

std::optional<String> Switches::first(const String &prefix) const {
	for (const String &word : words)
		if (word.begins_with(prefix))
			return value_in(word, prefix);
	return std::nullopt;
}

std::optional<String> Switches::last(const String &prefix) const {
	for (int64_t i = words.size() - 1; i >= 0; i--)
		if (words[i].begins_with(prefix))
			return value_in(words[i], prefix);
	return std::nullopt;
}

std::optional<String> Switches::value_in(const String &word, const String &prefix) {
	if (!word.begins_with(prefix))
		return std::nullopt;
	return word.substr(prefix.length());
}

} // namespace godot
