#include "render/world.h"

#include "render/heaps.h"

#include <algorithm>

namespace godot::render {

static void drop_buffers(const std::vector<Batch> &batches) {
	for (const Batch &batch : batches)
		for (const GLuint buffer : { batch.picture.buffer, batch.shadow.buffer })
			if (buffer)
				glDeleteBuffers(1, &buffer);
}

World3D::World3D() :
		heaps(new Heaps), shadow_heaps(new Heaps) {}

World3D::~World3D() {
	drop_buffers(batches);
}

void World3D::update() {
	drawn.sync();
	const auto assign = [this](DrawInstance &instance) {
		if (!instance.mesh)
			return;
		const Batch::Key key = { instance.mesh, instance.material, instance.layers, instance.shadows, instance.transform.basis.determinant() < 0 };
		const auto [found, is_new] = batch_of.try_emplace(key, uint32_t(batches.size()));
		if (is_new)
			batches.emplace_back().key = key;
		instance.batch = found->second;
		Batch &batch = batches[instance.batch];
		batch.picture.stale = batch.shadow.stale = true;
		batch.size = std::max(batch.size, instance.box.size.length());
	};
	for (const uint32_t slot : drawn.changed)
		assign(drawn.instances[slot]);

	// Instances that leave a batch aren't counted: sort all of them again when the batches have doubled.
	if (batches.size() < next_sweep_at)
		return;
	drop_buffers(batches);
	batches.clear();
	batch_of.clear();
	for (DrawInstance &instance : drawn.instances)
		assign(instance);
	next_sweep_at = std::max<size_t>(64, batches.size() * 2);
}

} // namespace godot::render
