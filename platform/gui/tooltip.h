#pragma once

namespace godot {

class SceneTree;

void update_tooltip(SceneTree *tree); // every frame: shows what a control says when the mouse rests on it

} // namespace godot
