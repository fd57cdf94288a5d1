#pragma once

#include <cstdint>
#include <optional>

namespace godot {

// What launch switches ask of the farms that are loaded next.
struct Launch {
	bool coffee = false; // the first farm gets the coffee chain
	int stage = 0; // how many of its cheapest levels the first farm starts with
	int64_t money = -1; // of the first home farm; -1: as saved
	bool max_farm = false;
	std::optional<float> at_x, at_z; // where the farmer starts
	bool hide_player = false;
	bool tutorial = false;
	bool test_visit = false; // the visited farm came from a file
	bool bot_mode = false;
	float zoom = 1;
	int away_s = -1; // how long ago the next farm was left; -1: as saved
};
inline Launch launch;

} // namespace godot
