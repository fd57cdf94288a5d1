#pragma once

namespace godot {

// Registers the engine's classes, area by area. Only once per process: later calls do nothing.
void start_runtime();

void register_core_classes();
void register_system_classes();
void register_scene_classes();
void register_render_classes();
void register_gui_classes();
void register_sound_classes();
void register_net_classes();

} // namespace godot
