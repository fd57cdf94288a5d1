#pragma once

namespace godot {

// On a crash, prints the call stack to the terminal and to the engine's log.
void watch_for_crashes();

} // namespace godot
