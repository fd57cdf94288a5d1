#pragma once

namespace godot {

// Registers every class of the library with the engine, in one fixed order: the simulation cores first, then the game's
// classes, after the statics that some of them keep have got their start values.
void register_classes();

// Gives everything that the game keeps for the whole run its start value. No static of an engine type may be constructed
// while the library loads, so this comes first; tests call it to start the game again.
void reset_statics();
void reset_core_statics(); // the simulation's part of it

} // namespace godot
