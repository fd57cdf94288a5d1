#pragma once

namespace godot {

// When the program crashes, the terminal and the engine's log get the calls that led there.
void watch_for_crashes();

} // namespace godot
