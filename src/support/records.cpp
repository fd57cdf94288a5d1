#include "support/records.h"

#include <cmath>

namespace godot {

namespace {

// An Array that begins with as many numbers as the vector has axes
template <class V>
V vector_from(const Variant &value, Variant::Type type, int axes, const V &fallback) {
	V vector = fallback;
	const Array numbers = as_array(value);
	if (value.get_type() == type)
		vector = value;
	else if (numbers.size() >= axes)
		for (int i = 0; i < axes; i++)
			vector[i] = real_t(as_number(numbers[i], NAN));
	return vector.is_finite() ? vector : fallback;
}

} // namespace

Dictionary dictionary_of(std::initializer_list<std::pair<const char *, Variant>> entries) {
	Dictionary made;
	for (const auto &[key, value] : entries)
		made[key] = value;
	return made;
}

bool is_number(const Variant &value) {
	return value.get_type() == Variant::INT || (value.get_type() == Variant::FLOAT && std::isfinite(double(value)));
}

int as_int(const Variant &value, int fallback, int low, int high) {
	return int(as_int64(value, fallback, low, high));
}

int64_t as_int64(const Variant &value, int64_t fallback, int64_t low, int64_t high) {
	if (!is_number(value))
		return fallback;
	if (value.get_type() == Variant::INT)
		return CLAMP(int64_t(value), low, high);
	const double number = value;
	if (number <= double(low))
		return low;
	return number >= double(high) ? high : int64_t(number);
}

double as_number(const Variant &value, double fallback, double low, double high) {
	return is_number(value) ? CLAMP(double(value), low, high) : fallback;
}

bool as_flag(const Variant &value, bool fallback) {
	return value.get_type() == Variant::BOOL || is_number(value) ? value.booleanize() : fallback;
}

String as_text(const Variant &value, const String &fallback, int longest) {
	if (value.get_type() != Variant::STRING && value.get_type() != Variant::STRING_NAME)
		return fallback;
	const String text = value;
	return text.length() > longest ? text.left(longest) : text;
}

Vector2 as_vector2(const Variant &value, const Vector2 &fallback) {
	return vector_from(value, Variant::VECTOR2, 2, fallback);
}

Vector3 as_vector3(const Variant &value, const Vector3 &fallback) {
	return vector_from(value, Variant::VECTOR3, 3, fallback);
}

Array as_array(const Variant &value) {
	return value.get_type() == Variant::ARRAY ? Array(value) : Array();
}

Dictionary as_dictionary(const Variant &value) {
	return value.get_type() == Variant::DICTIONARY ? Dictionary(value) : Dictionary();
}

Array as_records(const Variant &value) {
	const Array all = as_array(value);
	Array records;
	for (int i = 0; i < all.size(); i++)
		if (all[i].get_type() == Variant::DICTIONARY)
			records.append(Dictionary(all[i]).duplicate(true));
	return records;
}

Dictionary as_counts(const Variant &value, int64_t most) {
	const Dictionary all = as_dictionary(value);
	const Array keys = all.keys();
	Dictionary counts;
	for (int i = 0; i < keys.size(); i++)
		if (is_number(all[keys[i]]))
			counts[keys[i]] = as_int64(all[keys[i]], 0, 0, most);
	return counts;
}

} // namespace godot
