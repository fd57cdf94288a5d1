#pragma once

namespace godot {

// Counts a timer down, and winds it up again when it has run out. What it was overdue is not made up for.
inline bool runs_out(float &left_s, float dt, float period_s) {
	left_s -= dt;
	if (left_s > 0)
		return false;
	left_s = period_s;
	return true;
}

} // namespace godot
