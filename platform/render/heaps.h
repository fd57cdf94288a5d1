// Small things of one plain colour, such as the parts of a tool: a draw call for each costs more than all their corners.
// They are put together on the processor, picture by picture, and drawn with one call for each kind of surface.
#pragma once

#include "render/mesh_data.h"
#include "render/surface_look.h"
#include "render/world.h"

#include <godot_cpp/classes/standard_material3d.hpp>

#include <memory>
#include <vector>

namespace godot::render {

class Heaps {
public:
	struct Heap {
		Ref<StandardMaterial3D> material; // like those of its things, but coloured by the vertices
		int lamps = 0;
		SurfaceData surface; // in the world's frame
	};

	// Takes this surface of all instances in the list; false unless they are small things of one plain colour.
	bool take(const Look &look, const SurfaceData &surface, const Batch::List &list, const DrawWorld &world, int lamps);

	// Draws all heaps and empties them; `prepare(look, lamps)` sets the state for each.
	template <class F>
	void draw(const F &prepare) {
		std::erase_if(heaps, [](const std::unique_ptr<Heap> &heap) { return heap->surface.vertices.empty(); });
		for (const std::unique_ptr<Heap> &heap : heaps) {
			prepare(look_of(heap->material.ptr()), heap->lamps);
			draw_and_empty(*heap);
		}
	}

private:
	std::vector<std::unique_ptr<Heap>> heaps;

	Heap &heap_for(const BaseMaterial3D &material, int lamps);
	static void draw_and_empty(Heap &heap);
};

} // namespace godot::render
