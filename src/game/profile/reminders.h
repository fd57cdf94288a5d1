#pragma once

// The reminders that a phone shows while the game is in the background. Without the phone's plug-in nothing happens.

namespace godot {

class Object;
class World;

Object *farm_net(); // the plug-in, or null

void notify_ask(); // asks for the permission, once in a profile's life
void notify_set(const World *world);
void notify_clear();

} // namespace godot
