#include "game/models/canteen_models.h"

namespace godot {

static constexpr float kBenchOffset = 0.48f; // from the middle of its table

Vector3 CanteenModels::seat_pos(int table, int seat) {
	const Vector2 spot = table_spots()[table];
	return { float(spot.x + seat_offsets()[seat % 3]), 0, spot.y + (seat < 3 ? -kBenchOffset : kBenchOffset) };
}

} // namespace godot
