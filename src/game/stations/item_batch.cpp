#include "game/stations/item_batch.h"

#include "game/models/models.h"

namespace godot {

Vector2i ItemBatch::stats() {
	return _current ? _current->stats() : Vector2i();
}

void ItemBatch::_enter_tree() {
	mat = Models::farm_material(false);
	configure(-31.0f, 5.2f);
}

void ItemBatch::_process(double delta) {
	Models::sync_crowds();
	push();
}

} // namespace godot
