#pragma once

// The engine's clock: Time reads the ticks, Engine the scale and the frames.

#include <cstdint>

namespace godot {

struct Clock {
	double time_scale = 1;
	uint64_t frames = 0; // finished ones
	double frames_per_second = 1; // of the last whole second

	// For tests and runs at a fixed frame rate: the ticks advance only by the time that each frame is given.
	bool follow_steps = false;
	double stepped_s = 0;
};

extern Clock engine_clock;

uint64_t clock_ticks_usec(); // since the start
void clock_frame_done(double seconds); // call it after each frame, with unscaled seconds

// The most real time that one frame may cover: after a stall the game lags behind instead of jumping.
constexpr double kLongestFrame_s = 8.0 / 60.0;

} // namespace godot
