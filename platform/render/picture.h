#pragma once

#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

class Viewport;

namespace render {

struct Target;

// The 3D world as the viewport's camera sees it, into the target's world buffers.
void draw_world(Viewport *viewport, const Target &target);

// Tells shaders the size and the time of a picture without a 3D world.
void begin_flat_picture(const Vector2i &size);

} // namespace render
} // namespace godot
