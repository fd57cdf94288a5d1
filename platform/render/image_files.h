#pragma once

namespace godot {

void register_image_loaders(); // picture files become textures

} // namespace godot
