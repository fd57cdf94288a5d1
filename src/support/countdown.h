#pragma once

namespace godot {

// Counts a timer down. True when it has run out; it then starts over with the whole period.
inline bool runs_out(float &left_s, float dt, float period_s) {
	left_s -= dt;
	if (left_s > 0)
		return false;
	left_s = period_s;
	return true;
}

} // namespace godot
