#pragma once

// The time that the engine's services tell: Time reads the ticks, Engine the scale and the frames.

#include <cstdint>

namespace godot {

struct Clock {
	double time_scale = 1;
	uint64_t frames = 0; // finished ones
	double frames_per_second = 1; // of the last whole second

	// Tests and runs at a fixed frame rate: the ticks stand still but for what the frames are given.
	bool follow_steps = false;
	double stepped_s = 0;
};

extern Clock engine_clock;

uint64_t clock_ticks_usec(); // since the start
void clock_frame_done(double seconds); // after each frame: unscaled seconds

// The real time that a frame may stand for: after a stall the game lags behind instead of jumping.
constexpr double kLongestFrame_s = 8.0 / 60.0;

} // namespace godot
