// The coins that lightning drops near the farmer.

#include "game/sky/farm_sky.h"

#include "game/hud/hud.h"
#include "game/models/parts.h"
#include "game/people/player.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/joints.h"
#include "support/random.h"

#include <algorithm>

namespace godot {

namespace {

const Color kGold = "ffd54f"_c;
constexpr int kTries = 12;
constexpr float kNearest = 2; // metres from the farmer, who has to run for it
constexpr float kStalls_z = 4.6f; // none falls among the customers
constexpr float kFarmerReach = 1.3f, kPetReach = 0.3f;
constexpr float kLife_s = 30;

Vector3 free_place_near(const Player &farmer) {
	const Vector3 at = farmer.get_position();
	const Rect2 land = farmer.own_land().grow(-0.5f);
	for (int i = 0; i < kTries; i++) {
		const float x = at.x + random_between(-6, 6), z = at.z + random_between(-5, 3);
		const Vector2 place(MAX(MIN(x, land.get_end().x), land.position.x), MAX(MIN(z, MIN(land.get_end().y, kStalls_z)), land.position.y));
		const bool blocked = std::ranges::any_of(farmer.blockers, [&](const Rect2 &building) { return building.grow(0.4f).has_point(place); });
		if (!blocked && place.distance_to(from_above(at)) > kNearest)
			return on_ground(place, at.y);
	}
	return nowhere();
}

} // namespace

void FarmSky::strike() {
	flash = 1;
	Sfx::instance->buzz(120);
	Sfx::instance->play("thunder");
	const Vector3 place = world && world->player->at_home() ? free_place_near(*world->player) : nowhere();
	if (place.is_finite())
		spawn_gold(place);
}

void FarmSky::spawn_gold(const Vector3 &point) {
	Node3D *coin = memnew(Node3D);
	Node3D *spinner = Models::pivot(coin, Vector3(), Vector3());
	parts::placed(Models::money("gold"), Vector3(), spinner, 2.2f);
	Models::label("$$", 64, kGold, { 0, 1.2f, 0 }, coin, true, 14)->set_outline_modulate("e65100"_c);
	parts::placed(coin, point, world);
	gold.push_back({ coin, spinner, kLife_s });
	world->_burst(point + Vector3(0, 0.4f, 0), kGold);
}

void FarmSky::step_gold(float dt) {
	for (size_t i = 0; i < gold.size();) {
		Coin &coin = gold[i];
		coin.life -= dt;
		coin.spinner->rotate_y(3 * dt);
		lift(coin.spinner, 0.25f + 0.12f * std::sin(5 * coin.life));
		if (ground_distance(world->player->get_position(), coin.node->get_position()) < kFarmerReach)
			collect_gold(i, String());
		else if (coin.life <= 0)
			remove_gold(i);
		else
			i++;
	}
}

Vector3 FarmSky::nearest_gold(const Vector3 &point, float radius) const {
	Vector3 nearest = nowhere();
	for (const Coin &coin : gold) {
		const float distance = ground_distance(point, coin.node->get_position());
		if (distance < radius) {
			radius = distance;
			nearest = coin.node->get_position();
		}
	}
	return nearest;
}

void FarmSky::take_gold_near(const Vector3 &point, const String &finder) {
	for (size_t i = 0; i < gold.size(); i++)
		if (ground_distance(point, gold[i].node->get_position()) < kPetReach)
			return collect_gold(i, finder);
}

void FarmSky::collect_gold(size_t index, const String &finder) {
	const Vector3 from = gold[index].node->get_global_position() + Vector3(0, 0.6f, 0);
	remove_gold(index);
	const int64_t amount = 20 * int64_t(world->level_sum()) + 60;
	world->gain(amount, from);
	if (finder == "pig")
		world->hud->push_note("pig", "YOUR PIG FOUND LIGHTNING GOLD!", vformat("+$%d", amount));
	else
		announce(vformat("LIGHTNING GOLD! +$%d", amount), Hud::GOOD);
	world->mission_event("lightning", String(), 1);
	Sfx::instance->play("jingle_small");
}

void FarmSky::remove_gold(size_t index) {
	gold[index].node->queue_free();
	gold.erase(gold.begin() + index);
}

} // namespace godot
