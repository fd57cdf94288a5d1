#pragma once

namespace godot {

// Makes every class of the library known to the engine, in one fixed order: the simulation cores first, then the game's
// classes, after the statics that some of them keep got their start values.
void register_classes();

// Gives all that the game keeps for the whole run its start value. No static of an engine type may be constructed
// while the library loads, so this comes first; tests start the game anew with it.
void reset_statics();
void reset_core_statics(); // the simulation's share of it

} // namespace godot
