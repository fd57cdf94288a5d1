#include "game/stations/item_batch.h"

#include "cores/quorvel.h"
#include "game/models/models.h"
#include "game/people/walker.h"

#include <godot_cpp/classes/display_server.hpp>

namespace godot {

Vector2i ItemBatch::stats() {
	return _current ? _current->stats() : Vector2i();
}

void ItemBatch::_enter_tree() {
	mat = Models::farm_material(false);
	configure(-31.0f, 5.2f);
}

void ItemBatch::_process(double delta) {
	Walker::change_poses(delta);
	Quorvel::sync_poses(delta);
	if (DisplayServer::get_singleton()->window_can_draw())
		push();
}

} // namespace godot
