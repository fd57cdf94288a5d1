#pragma once

namespace godot {

// Makes every class of the library known to the engine, in one fixed order: the simulation cores first, then the game's
// classes, after the statics that some of them keep got their start values.
void register_classes();

} // namespace godot
