#pragma once

#include "cores/farm_belts.h"

namespace godot {

// A belt that can be seen. Its builder sets the points, and the core's source, destination, kinds and height, before it
// enters the tree.
class Conveyor : public ConveyorCore {
	GDCLASS(Conveyor, ConveyorCore)

public:
	void _ready() override;

	Array points; // its corners: Vector3 of the world, on the ground

protected:
	static void _bind_methods() {}
};

} // namespace godot
