#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace godot {

// How the program was started. Where the engine has such an option, the name is its own.
struct Options {
	std::string project = ".";
	std::string movie; // FILE.png: one numbered picture per frame
	std::string rendering_method; // empty: as the project says
	int width = 0, height = 0; // 0: as the project says
	double fixed_fps = 0; // 0: real time
	double time_scale = 1;
	int64_t quit_after = 0; // frames; 0: never
	int64_t seed = 0; // of the global random generator; 0: a different one each time
	int turns = 0; // a socket's descriptor; 0: the frames wait for nobody
	double packet_loss = 0; // percent
	bool keeps_real_clock = false;
	bool is_headless = false;
	bool is_strict = false;
	bool wants_help = false;
	std::vector<std::string> game_words; // after a lone "--"
};

// False on a fault, with one line in `fault` that says what is wrong.
bool read_options(int count, char **words, Options &options, std::string &fault);
std::string help_text();

} // namespace godot
