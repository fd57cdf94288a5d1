#pragma once

#include <godot_cpp/variant/variant.hpp>

// Calls deferred to the next flush of the frame.

namespace godot {

void push_deferred(const Callable &callable, const Array &arguments);
void flush_deferred(); // runs until the queue is empty, including calls deferred meanwhile
void clear_deferred(); // call it at the end of a run or a test

} // namespace godot
