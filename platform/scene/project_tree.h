#pragma once

// The tree as the project's settings describe it at the start.

#include <godot_cpp/variant/vector2i.hpp>

#include <string>

namespace godot {

class SceneTree;

bool fill_tree(SceneTree *tree, std::string &fault); // buses, autoload nodes, then the main scene; false and the reason in one line
Vector2i fit_root_to_project(SceneTree *tree); // canvas and smoothing; returns the size that the window should have

} // namespace godot
