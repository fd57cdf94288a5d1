#include "game/models/parts.h"
#include "support/lasting.h"

namespace godot {

const Array &AddonModels::hive_spots() {
	static const Array &spots = lasting(Array::make(Vector3(-2, 0, -0.5f), Vector3(-0.85f, 0, -0.5f), Vector3(0.85f, 0, -0.5f), Vector3(2, 0, -0.5f),
			Vector3(-1.45f, 0, 0.85f), Vector3(1.45f, 0, 0.85f)));
	return spots;
}

} // namespace godot
