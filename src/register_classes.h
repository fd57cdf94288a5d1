#pragma once

namespace godot {

// Sets the statics of the classes that keep some, then makes every class of the library known to the engine, in one
// fixed order: the simulation cores first, then the game's classes.
void register_classes();

} // namespace godot
