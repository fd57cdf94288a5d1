#pragma once

// What the farm's goals have in common: their clocks, and how they pay.

#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>

namespace godot {

class World;

// Far beyond any real farm. Every reward is sized by the income, so with these no sum of rewards leaves 64 bits.
constexpr double kMostEarnedASecond = 1e9;
constexpr int64_t kMostReward = 1'000'000'000'000'000; // that a save may claim

bool plays_at_home(const World *world); // the player's own farm, and not paused
double real_seconds(double game_s);

Vector3 above_farmer(const World *world, float height); // where a reward's bill starts
String give_random_boost(World *world); // its name
int64_t pay_by_farm_size(World *world, int base, int per_level, float minutes); // of income; answers the sum
int64_t to_tens(double money); // and no more than a farm can own

} // namespace godot
