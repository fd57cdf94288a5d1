#pragma once

// From the real window to the game: mouse, wheel, keys, fingers, typed text, and what the window manager wants.

namespace godot {

class LineEdit;
class SceneTree;

void read_window_events(SceneTree *tree); // first in every frame
void take_text_for(const LineEdit *field); // switches typing (and an input method) on, or off for null

} // namespace godot
