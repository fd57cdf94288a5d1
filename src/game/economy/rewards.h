#pragma once

// What the farm's goals have in common: their clocks, and how they pay.

#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>

namespace godot {

class World;

bool plays_at_home(const World *world); // the player's own farm, and not paused
double real_seconds(double game_s);

Vector3 above_farmer(const World *world, float height); // where a reward's bill starts
String give_random_boost(World *world); // its name
int64_t to_tens(double money);

String good_in_words(const String &kind); // "APPLE JUICE"

} // namespace godot
