#include "game/economy/tutorial.h"

#include "game/world/world.h"

namespace godot {

NOT_BUILT void Tutorial::finish() {
	world->tutorial_done();
	queue_free();
}

} // namespace godot
