#pragma once

#include "core/log.h"

#include <string>
#include <vector>

namespace godot {

// Gathers the engine's error lines while it lives, for tests that need no scene tree.
struct ErrorTrap {
	std::vector<std::string> lines;

	ErrorTrap() : list_before(log_error_list), quiet_before(log_quiet) {
		log_error_list = &lines;
		log_quiet = true;
	}
	~ErrorTrap() {
		log_error_list = list_before;
		log_quiet = quiet_before;
	}
	size_t take() { // how many since the last call
		size_t count = lines.size();
		lines.clear();
		return count;
	}

private:
	std::vector<std::string> *list_before;
	bool quiet_before;
};

} // namespace godot
