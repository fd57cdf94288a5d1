#pragma once

// The reminders that a phone shows while the game is in the background.

#include "support/not_built.h"

namespace godot {

class World;

NOT_BUILT inline void notify_ask() {}
NOT_BUILT inline void notify_set(const World *world) {}
NOT_BUILT inline void notify_clear() {}

} // namespace godot
