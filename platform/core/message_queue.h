#pragma once

#include <godot_cpp/variant/variant.hpp>

// Calls that were put off to the next flush of the frame.

namespace godot {

void push_deferred(const Callable &callable, const Array &arguments);
void flush_deferred(); // until the queue is empty: calls made meanwhile run as well
void clear_deferred(); // at the end of a run or a test

} // namespace godot
