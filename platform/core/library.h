#pragma once

namespace godot {

int count_library_classes(); // registered by the extension library so far

} // namespace godot
