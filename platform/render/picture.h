#pragma once

#include <godot_cpp/variant/vector2i.hpp>

namespace godot {

class Viewport;

namespace render {

struct Target;

// The 3D world as the viewport's camera sees it, into the target's world buffers. With `stops` they are left as they are
// while nothing but the time has changed, and it returns false.
bool draw_world(Viewport *viewport, Target &target, bool stops);

// Tells shaders the size and the time of a picture without a 3D world.
void begin_flat_picture(const Vector2i &size);

} // namespace render
} // namespace godot
