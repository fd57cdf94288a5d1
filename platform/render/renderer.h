// Draws the frame: every viewport's 3D world, the 2D canvas over it, and the window.
#pragma once

#include <godot_cpp/classes/image.hpp>
#include <godot_cpp/classes/ref.hpp>

#include <cstdint>

namespace godot {

class Viewport;

namespace render {

// Set by the 2D side; called for each drawn viewport after its 3D world. The viewport's colour target is
// bound (no depth), glViewport covers its `width` x `height` pixels, depth test and culling are off,
// blending is on with straight alpha (colour: a, 1 - a; alpha: 1, 1 - a), and the colours are sRGB as they are.
// Row 0 is the top: clip space is x = 2 px / width - 1, y = 2 py / height - 1 for a pixel that counts downward.
// Any program, vertex array, texture, sampler and scissor state may be left behind.
extern void (*draw_canvas)(Viewport *viewport, int width, int height);
extern bool (*canvas_moves)(Viewport *viewport, int width, int height); // whether it would draw anything new

// The 2D side adds what it drew, for the Performance monitors.
void count_draw(uint64_t calls, uint64_t primitives);

// Draws everything that is due: frame_pre_draw, sub-viewports, the root, the window, frame_post_draw.
// Without a window only the signals are sent: pictures are then drawn when somebody reads them, so that a test pays
// for OpenGL only when it looks.
void draw_frame();

// The viewport's picture; drawn now if one is due. Null with --headless.
Ref<Image> read_picture(Viewport *viewport);

// Milliseconds that the last draw_frame took before the first viewport.
double setup_ms();

} // namespace render
} // namespace godot
