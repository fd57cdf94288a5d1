#pragma once

#include <cstdint>

namespace godot {

class Viewport;

// Draws a viewport's canvases over its picture. For render::draw_canvas.
void draw_canvases(Viewport *viewport, int width, int height);

// Whether they would look different from the last time. For render::canvas_moves.
bool canvases_move(Viewport *viewport, int width, int height);

// How much work the last picture was.
struct CanvasWork {
	int draw_calls = 0;
	bool rebuilt = false; // something had changed
};
extern CanvasWork canvas_work;

} // namespace godot
