#pragma once

#include "cores/farm_items.h"

namespace godot {

// The farm's one node that draws goods in bulk. It also gives the crowds their poses for the frame.
class ItemBatch : public ItemBatchCore {
	GDCLASS(ItemBatch, ItemBatchCore)

public:
	static Vector2i stats(); // goods drawn, buckets in use; zero without a batch

	void _enter_tree() override;
	void _process(double delta) override;

protected:
	static void _bind_methods() {}
};

} // namespace godot
