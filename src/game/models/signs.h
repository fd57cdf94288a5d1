#pragma once

#include <godot_cpp/classes/label3d.hpp>

namespace godot {

// For texts in the world that change often. Each change makes a new mesh, so the text of a sign out of view is only noted,
// and written when it comes into view.
void write_sign(Label3D *sign, const String &text);
void write_signs_in_view(); // a few times a second

} // namespace godot
