#pragma once

// From the real window to the game: mouse, wheel, keys, fingers, typed text, and what the window manager wants.

namespace godot {

class Control;
class SceneTree;

void read_window_events(SceneTree *tree); // first in every frame
void take_text_for(const Control *control); // switches typing (and an input method) on for a text field, off for all others

} // namespace godot
