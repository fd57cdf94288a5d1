#pragma once

// What the farm's goals have in common: their clocks, and how they pay.

#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cstdint>

namespace godot {

class World;

// Far more than any real farm earns. Rewards depend on the income, so this keeps every sum of rewards within 64 bits.
constexpr double kMostEarnedASecond = 1e9;
constexpr int64_t kMostReward = 1'000'000'000'000'000; // the most that a save may claim

bool plays_at_home(const World *world); // the player's own farm, and not paused
double real_seconds(double game_s);

Vector3 above_farmer(const World *world, float height); // where a reward's bill starts
String give_random_boost(World *world); // returns its name
int64_t pay_by_farm_size(World *world, int base, int per_level, float minutes); // `minutes`: of income; returns the sum
int64_t to_tens(double money); // rounded, and no more than a farm can own

} // namespace godot
