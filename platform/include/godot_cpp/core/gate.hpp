#pragma once

// Values of the engine (String, Array, Dictionary, …) can't be made before the engine runs: while an extension
// library loads, the real engine would crash in their constructors. The gate makes that visible here as well.

namespace godot {

extern bool gate_open; // shut until main starts, and again while the host loads the library
[[noreturn]] void gate_abort(const char *type);

inline void check_gate(const char *type) {
	if (!gate_open) [[unlikely]]
		gate_abort(type);
}

} // namespace godot
