#pragma once

namespace godot {

void register_shader_loader();

} // namespace godot
