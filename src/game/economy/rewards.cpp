#include "game/economy/rewards.h"

#include "game/data/farm_data.h"
#include "game/economy/boosts.h"
#include "game/people/player.h"
#include "game/world/world.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/scene_tree.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

bool plays_at_home(const World *world) {
	return world && !world->visiting && !world->get_tree()->is_paused();
}

double real_seconds(double game_s) {
	return game_s / std::max(0.01, double(Engine::get_singleton()->get_time_scale()));
}

Vector3 above_farmer(const World *world, float height) {
	return world->player->get_global_position() + Vector3(0, height, 0);
}

String give_random_boost(World *world) {
	const String kind = Boosts::random_kind();
	world->boosts->add(kind, 1);
	return Boosts::name_of(kind);
}

int64_t pay_by_farm_size(World *world, int base, int per_level, float minutes) {
	const int64_t reward = world->scaled_reward(base + int64_t(per_level) * world->level_sum(), minutes);
	world->gain(reward, above_farmer(world, 3));
	return reward;
}

int64_t to_tens(double money) {
	return std::llround(std::clamp(money, 0.0, double(FarmData::kMostMoney)) / 10) * 10;
}

} // namespace godot
