#include "core/clock.h"

#include <chrono>

namespace godot {

Clock engine_clock;

uint64_t clock_ticks_usec() {
	static const auto start = std::chrono::steady_clock::now();
	if (engine_clock.follow_steps)
		return uint64_t(engine_clock.stepped_s * 1e6 + 0.5);
	return std::chrono::duration_cast<std::chrono::microseconds>(std::chrono::steady_clock::now() - start).count();
}

void clock_frame_done(double seconds) {
	static double counted_s = 0;
	static uint64_t counted_frames = 0;
	engine_clock.frames++;
	counted_s += seconds;
	counted_frames++;
	if (counted_s < 1)
		return;
	engine_clock.frames_per_second = counted_frames / counted_s;
	counted_s = 0;
	counted_frames = 0;
}

} // namespace godot
