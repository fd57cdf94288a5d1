#pragma once

#include <godot_cpp/classes/time.hpp>

#include <cstdint>

namespace godot {

constexpr int64_t kRealDay_s = 86400;

// The system's clock in whole seconds: it runs on while the game is closed, and the player can set it.
inline int64_t unix_now() {
	return int64_t(Time::get_singleton()->get_unix_time_from_system());
}

} // namespace godot
