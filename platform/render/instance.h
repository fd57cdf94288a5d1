#pragma once
// The drawn side of a 3D world: every VisualInstance3D that shows something has one entry here.
//
// For the renderer, once per frame and world:
//   world.sync();                       // entries whose node moved or changed are brought up to date; a still scene costs nothing
//   world.changed                       // … and named here (slots), to refresh what the GPU holds of them
//   for (i …) world.bounds[i] against the frustum, by `layers` first: it's 0 while an entry is hidden or empty
//   world.instances[i]                  // only for those that are in view
// A removed entry's slot is taken by the last one, which `changed` then names.
// Surfaces' own materials and material values aren't watched here: compare Material::_get_version().
//
// The viewport decides which world a node belongs to: draw_world_of() in instance.cpp asks it.
// A viewport that gets or gives up a world of its own calls VisualInstance3D::_change_world() on the instances below it.

#include <godot_cpp/variant/aabb.hpp>
#include <godot_cpp/variant/transform3d.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>
#include <vector>

namespace godot {

class Material;
class Mesh;
class MultiMesh;
class Node;
class VisualInstance3D;

// What culling reads: small, and in an array of its own.
struct DrawBounds {
	Vector3 middle; // global, of the box; visibility ranges are measured from here
	uint32_t layers = 0; // 0 while there is nothing to draw
	Vector3 half; // half the box's size, extra cull margin included
	float range_end = 0; // 0 = seen from any distance
};
static_assert(sizeof(DrawBounds) == 32);

struct DrawInstance {
	VisualInstance3D *node = nullptr;
	Mesh *mesh = nullptr; // kept alive by the node; null = nothing to draw
	MultiMesh *multimesh = nullptr; // null = one copy of `mesh`; else its instances, relative to `transform`
	Material *material = nullptr; // overrides the surfaces' own; null = none
	Transform3D transform; // global
	AABB box; // global, without the cull margin
	float range_margin = 0; // gone beyond end + margin, back inside end − margin
	uint32_t layers = 1; // the node's layer mask, also while it's hidden
	uint8_t shadows = 1; // GeometryInstance3D::ShadowCastingSetting
	bool visible = true;
	bool in_range = true; // the renderer's: the state that the range's margin needs
	uint32_t seen = 0; // the renderer's: `frame` of the world when it was last in view; particles rest while they aren't
	uint32_t batch = 0; // the renderer's own
};

class DrawWorld {
public:
	std::vector<DrawBounds> bounds;
	std::vector<DrawInstance> instances;
	std::vector<uint32_t> changed;
	uint32_t frame = 1; // counted up by the renderer whenever it has drawn this world

	void sync();

	// For VisualInstance3D.
	void add(VisualInstance3D *p_node);
	void remove(uint32_t p_slot);
	void touch(VisualInstance3D *p_node); // the node moved, or shows something else

private:
	std::vector<uint32_t> waiting;
};

DrawWorld *draw_world_of(const Node *p_node);

} // namespace godot
