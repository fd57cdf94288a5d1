// Vertices and instances on the GPU.
#pragma once

#include "render/gl.h"

#include <cstdint>
#include <vector>

namespace godot {

struct MultiMeshItem;
struct SurfaceData;

namespace render {

// What the pictures of one frame cost.
struct Counts {
	uint64_t objects = 0, primitives = 0;
	uint64_t calls = 0; // as the engine would make them
	uint64_t own_calls = 0; // those really made in the world; fewer, since we merge more
};
extern Counts counts;

void write_instances(GLuint &buffer, const std::vector<MultiMeshItem> &items); // makes the buffer too
void draw_instances(const SurfaceData &surface, GLuint buffer, uint32_t first, uint32_t count);
void draw_with_an_instance_a_vertex(const SurfaceData &surface, GLuint buffer); // for a surface that is never drawn otherwise
void write_again(const SurfaceData &surface); // for the renderer's own surfaces, the only ones that change
void drop_surface(uint32_t number);

} // namespace render
} // namespace godot
