#include "game/models/parts.h"
#include "support/lasting.h"

namespace godot {

const Array &AddonModels::tree_spots() {
	static const Array &spots = lasting(Array::make(Vector3(-1.85f, 0, -0.4f), Vector3(1.85f, 0, -0.4f), Vector3(-1.85f, 0, 0.9f), Vector3(1.85f, 0, 0.9f)));
	return spots;
}

} // namespace godot
