#pragma once

// Dictionaries as records: written in one line, and read safely when they come from a file or a peer. There every
// number is a float, and any key may be missing or hold anything: each reader then returns its default.

#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>
#include <godot_cpp/variant/vector2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>
#include <initializer_list>
#include <limits>
#include <utility>

namespace godot {

// dictionary_of({ { "kind", "egg" }, { "n", 3 } }), in this order
Dictionary dictionary_of(std::initializer_list<std::pair<const char *, Variant>> entries);

bool is_number(const Variant &value); // and finite

// One value, such as an Array's element. Numbers outside the range become its nearer end; fractions are cut off.
int as_int(const Variant &value, int fallback = 0, int low = INT32_MIN, int high = INT32_MAX);
int64_t as_int64(const Variant &value, int64_t fallback = 0, int64_t low = INT64_MIN, int64_t high = INT64_MAX);
double as_number(const Variant &value, double fallback = 0, double low = std::numeric_limits<double>::lowest(), double high = std::numeric_limits<double>::max());
bool as_flag(const Variant &value, bool fallback = false); // a number counts too
String as_text(const Variant &value, const String &fallback = String(), int longest = INT32_MAX); // cut to that many characters
Vector2 as_vector2(const Variant &value, const Vector2 &fallback = Vector2()); // finite; also from an Array of numbers
Vector3 as_vector3(const Variant &value, const Vector3 &fallback = Vector3());
Array as_array(const Variant &value); // the same one, not a copy; else a new, empty one
Dictionary as_dictionary(const Variant &value);
Array as_records(const Variant &value); // copies of those elements of an Array that are Dictionaries
Dictionary as_counts(const Variant &value, int64_t most); // a copy of a Dictionary's numbers, each whole and from 0 to `most`

// The same for a key of a record: read_int(farm, "horse_lv", 1, 1, 5)
#define RECORD_READER(m_reader, m_as)                                                 \
	template <class... A>                                                             \
	auto m_reader(const Dictionary &record, const Variant &key, const A &...limits) { \
		return m_as(record.get(key, Variant()), limits...);                           \
	}
RECORD_READER(read_int, as_int)
RECORD_READER(read_int64, as_int64)
RECORD_READER(read_number, as_number)
RECORD_READER(read_flag, as_flag)
RECORD_READER(read_text, as_text)
RECORD_READER(read_vector2, as_vector2)
RECORD_READER(read_vector3, as_vector3)
RECORD_READER(read_array, as_array)
RECORD_READER(read_dictionary, as_dictionary)
RECORD_READER(read_records, as_records)
RECORD_READER(read_counts, as_counts)
#undef RECORD_READER

} // namespace godot
