#pragma once

namespace godot {

void register_scene_classes();

} // namespace godot
