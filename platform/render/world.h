// A 3D world: what is drawn in it, what lights it, what surrounds it. Each viewport shows its own or that of the one above.
#pragma once

#include "render/gl.h"
#include "render/instance.h"

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

namespace godot {

class Light3D;
class WorldEnvironment;

namespace render {

class Heaps;

// All instances with the same mesh and material: one draw call for each of its surfaces.
struct Batch {
	struct Key {
		const Mesh *mesh;
		const Material *material; // null: the surfaces' own
		uint32_t layers; // some lamps light only some layers
		uint8_t shadows;
		bool mirrored; // turns the faces round
		bool operator==(const Key &) const = default;
	};
	struct KeyHash {
		size_t operator()(const Key &k) const {
			return (size_t(k.mesh) * 31 + size_t(k.material)) * 31 + (k.layers * 4 + k.shadows) * 2 + k.mirrored;
		}
	};
	// The instances in view, and the buffer with their places. It's written only when one has moved, come or gone.
	struct List {
		std::vector<uint64_t> now, written; // slot, and the version of its multimesh in the upper half
		GLuint buffer = 0;
		uint32_t count = 0; // instances in the buffer
		bool stale = true;
	};
	Key key;
	List picture, shadow;
	float size = 0; // of the largest one
};

struct World3D {
	DrawWorld drawn;
	std::vector<Light3D *> lights;
	std::vector<WorldEnvironment *> environments; // the first one counts

	std::vector<Batch> batches;
	std::unordered_map<Batch::Key, uint32_t, Batch::KeyHash> batch_of;
	size_t next_sweep_at = 64; // the number of batches at which unused ones are dropped
	std::unique_ptr<Heaps> heaps, shadow_heaps;

	World3D();
	~World3D();
	void update(); // brings batches in line with what changed
};

} // namespace render
} // namespace godot
