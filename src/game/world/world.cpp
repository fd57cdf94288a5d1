#include "game/world/world.h"

namespace godot {

Vector3 World::house_pos() {
	return Vector3(10, 0, -17);
}

} // namespace godot
