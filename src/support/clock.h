#pragma once

#include <godot_cpp/classes/time.hpp>

#include <cstdint>

namespace godot {

// The time since the program was started. Keep it in a double: as a float it would jerk after some hours.
inline int64_t clock_ms() {
	return int64_t(Time::get_singleton()->get_ticks_msec());
}
inline double clock_s() {
	return double(clock_ms()) / 1000;
}

} // namespace godot
