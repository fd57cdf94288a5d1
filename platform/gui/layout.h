#pragma once

// Deferred layout: sizes that have to be looked at again and containers that have to place their children. Everything
// settles in one deferred call, however deep the containers are nested.

namespace godot {

class Container;
class Control;

namespace layout {

void check_size(Control *control);
void sort(Container *container);
void settle(); // does all of it now

} // namespace layout
} // namespace godot
