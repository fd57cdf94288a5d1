#pragma once

// Draws from the engine's global generator.

#include <godot_cpp/core/math.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <iterator>

namespace godot {

inline float random_between(float low, float high) {
	return float(UtilityFunctions::randf_range(low, high));
}
// Includes both ends.
inline int random_whole(int low, int high) {
	return int(UtilityFunctions::randi_range(low, high));
}
inline float random_angle() {
	return random_between(0, float(Math_TAU));
}
inline bool chance(double probability) {
	return UtilityFunctions::randf() < probability;
}
// For a list that isn't empty
inline int random_index(int64_t size) {
	return int(UtilityFunctions::randi() % size);
}
template <class List>
const auto &one_of(const List &list) {
	return list[random_index(std::size(list))];
}

} // namespace godot
