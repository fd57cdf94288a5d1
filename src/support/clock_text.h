#pragma once

#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <cstdint>

namespace godot {

// "2:05", and "1439:59" for a day
inline String minutes_and_seconds(int64_t seconds) {
	return vformat("%d:%02d", seconds / 60, seconds % 60);
}

} // namespace godot
