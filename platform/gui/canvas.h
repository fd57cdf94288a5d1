#pragma once

// What all canvases share: which items have to be redrawn, and which ones show a texture, font or style box that changes.

#include <godot_cpp/classes/ref.hpp>

#include <cstdint>
#include <vector>

namespace godot {

class CanvasItem;
class CanvasLayer;
class Resource;
class Viewport;

namespace canvas {

// Call it when something looks different or has moved: pictures are then put together again. Otherwise the last buffers
// are drawn again as they are.
void changed();
uint64_t version();

void wants_redraw(const CanvasItem *item);
void redraw(); // everything that asked for it and can be seen

void watch(const Ref<Resource> &resource); // its signal "changed" reaches all items in the tree that show it
void resource_changed(const Resource *resource);

// The top items of one canvas, in the order in which they are drawn; `layer` null: the viewport's own.
struct Canvas {
	CanvasLayer *layer;
	const std::vector<CanvasItem *> *items;
};
std::vector<Canvas> canvases_of(const Viewport *viewport); // lowest first, without the hidden ones

extern uint64_t redrawn_items; // since the start

} // namespace canvas
} // namespace godot
