#include "game/management/farm_wolves.h"

#include "game/hud/hud.h"
#include "game/management/farm_security.h"
#include "game/management/guard.h"
#include "game/management/raiders.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/sound/sfx.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/joints.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/random.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int kRegionsForAnotherWolf[] = { 4, 7, 11, 15 };
constexpr float kSpeeds[] = { 4.3f, 1.6f, 6.5f, 4.3f }; // by a wolf's state
constexpr float kProwl_s = 8, kProwls_m = 0.4f; // round its spot, inside the fence
constexpr float kFlees_z = -38, kGone_z = -37;

bool keeps_animals(const Producer *house) {
	return house && house->zone->active && house->animal_count() >= 1;
}

bool has_left(const FarmWolves::Wolf &wolf) {
	return !wolf.node || (!wolf.threatens() && wolf.node->get_position().z <= kGone_z);
}

} // namespace

void FarmWolves::load_from(const Dictionary &d) {
	t_next = read_number(d, "t_next", kFirstRaid_s, 0, 1e6);
	if (const auto seconds = Save::switches().last("--wolves="))
		t_next = seconds->to_float();
}

Dictionary FarmWolves::to_save() const {
	return dictionary_of({ { "t_next", t_next } });
}

int FarmWolves::wolf_count() const {
	return 2 + int(std::ranges::upper_bound(kRegionsForAnotherWolf, int(world->open_regions.size())) - kRegionsForAnotherWolf);
}

int FarmWolves::max_taken() const {
	return std::min(int(world->open_regions.size()) / 6, 2) + 1;
}

void FarmWolves::_process(double delta) {
	if (!world || world->visiting || !world->open_regions.has(KEY("dairy")))
		return;
	if (!raid_on()) {
		if ((t_next -= delta) <= 0) {
			t_next = random_between(360, 600);
			_attack();
		}
		return;
	}
	clock += delta;
	assign_t -= delta;
	for (Wolf &wolf : wolves) {
		if (wolf.node)
			_step_wolf(wolf, delta);
		if (!has_left(wolf))
			continue;
		wolf.alert->queue_free();
		if (wolf.node)
			wolf.node->queue_free();
	}
	std::erase_if(wolves, has_left);
	if (!raid_on())
		_raid_over();
}

// --- The pack comes

std::vector<Producer *> FarmWolves::_prey() const {
	std::vector<Producer *> prey;
	for (Producer *house : world->producers)
		if (house->is_livestock() && keeps_animals(house))
			prey.push_back(house);
	return prey;
}

// Two wolves per house, from one house outwards
void FarmWolves::_attack() {
	std::vector<Producer *> prey = _prey();
	if (prey.empty())
		return;
	std::swap(prey.front(), prey[random_index(prey.size())]);
	const float anchor_x = prey.front()->get_position().x;
	std::ranges::stable_sort(prey, {}, [anchor_x](const Producer *house) { return std::abs(house->get_position().x - anchor_x); });

	lost = chased = 0;
	assign_t = 0;
	const int n = wolf_count();
	for (int i = 0; i < n; i++)
		_add_wolf(anchor_x + (i - n * 0.5f) * 1.3f + random_between(-4, 4), prey[std::min<size_t>(i / 2, prey.size() - 1)]);
	world->hud->toast("WOLVES ARE ATTACKING THE FARM!", Hud::BAD);
	Sfx::instance->play("fox");
	UtilityFunctions::print(vformat("WOLVES attack: %d wolves near x %.0f, guards %d", n, anchor_x, world->security->guards.count()));
}

void FarmWolves::_add_wolf(float x, const Producer *target) {
	Node3D *animal = memnew(Node3D), *model = wolf_model();
	model->set_scale({ 1.25f, 1.25f, 1.25f });
	animal->add_child(model);
	animal->set_position({ x, 0, random_between(-37, -35.5f) });
	world->add_child(animal);
	Label3D *alert = raiders::mark(world);
	alert->set_position(animal->get_position() + Vector3(0, 1.5f, 0));
	wolves.push_back({ .node = animal, .alert = alert, .target = target,
			.off = { random_between(-1.6f, 1.6f), 0, random_between(0.2f, 1.4f) }, .phase = random_angle() });
}

// --- One wolf

void FarmWolves::_step_wolf(Wolf &wolf, float dt) {
	if (wolf.state == Wolf::APPROACHING && !keeps_animals(wolf.target.get())) {
		_retarget(wolf);
		return;
	}
	if (wolf.state == Wolf::PROWLING)
		_prowl(wolf, dt);
	else if (wolf.state == Wolf::APPROACHING && ground_distance(wolf.node->get_position(), wolf.target->get_position() + wolf.off) < 0.5f)
		wolf.state = Wolf::PROWLING;

	Node3D *animal = wolf.node.get();
	if (raiders::meets_farmer(world, animal->get_position()))
		chase_off(wolf, WORD("farmer"));
	if (const Vector3 way = _way_of(wolf, dt); way.length() > 0.01f)
		raiders::trot(animal, way, kSpeeds[wolf.state], std::abs(wave(14 * clock + wolf.phase)) * 0.1f, dt);
	raiders::bob_mark(wolf.alert.get(), animal, 1.5f, 8 * clock, wolf.threatens());
}

void FarmWolves::_retarget(Wolf &wolf) const {
	const std::vector<Producer *> prey = _prey();
	if (prey.empty())
		wolf.state = Wolf::CHASED;
	else
		wolf.target = prey.front();
}

void FarmWolves::_prowl(Wolf &wolf, float dt) {
	Producer *house = wolf.target.get();
	if (!keeps_animals(house)) {
		wolf.state = Wolf::CHASED;
		return;
	}
	if ((wolf.t += dt) < kProwl_s)
		return;
	wolf.state = Wolf::LEAVING;
	if (lost >= max_taken() || !world->lose_animals(house))
		return;
	lost++;
	world->hud->toast("A WOLF TOOK AN ANIMAL!", Hud::BAD);
	Sfx::instance->play("fox_steal");
}

Vector3 FarmWolves::_way_of(Wolf &wolf, float dt) const {
	const Vector3 at = wolf.node->get_position();
	const Vector3 goal = wolf.threatens() ? wolf.target->get_position() + wolf.off : Vector3(at.x, 0, kFlees_z);
	if (wolf.state == Wolf::PROWLING)
		return goal + Vector3(std::sin(2 * clock + wolf.phase), 0, std::cos(2 * clock + wolf.phase)) * kProwls_m - at;
	return wolf.route.next_leg(at, goal, world->player->blockers, dt);
}

// --- The defence

Vector3 FarmWolves::wolf_pos() const {
	Vector3 nearest = nowhere();
	float least = Math_INF;
	for (const Wolf &wolf : wolves) {
		if (!wolf.threatens())
			continue;
		const Vector3 at = wolf.node->get_position();
		if (const float distance = at.distance_squared_to(world->player->get_position()); distance < least) {
			least = distance;
			nearest = at;
		}
	}
	return nearest;
}

FarmWolves::Wolf *FarmWolves::guard_target(const Guard *guard) {
	if (assign_t <= 0) {
		assign_t = 0.5f;
		_assign_guards();
	}
	for (Wolf &wolf : wolves)
		if (wolf.node && std::ranges::count(wolf.hunters, WeakNode<Guard>(guard)) > 0)
			return &wolf;
	return nullptr;
}

// Every wolf gets the nearest guard who is left, and then a second one.
void FarmWolves::_assign_guards() {
	std::vector<const Guard *> left;
	for (const Guard *guard : world->security->guards)
		left.push_back(guard);
	for (int pass = 0; pass < 2; pass++)
		for (Wolf &wolf : wolves) {
			wolf.hunters[pass] = {};
			if (left.empty() || !wolf.threatens())
				continue;
			const Vector3 at = wolf.node->get_position();
			const auto nearest = std::ranges::min_element(left, {}, [&at](const Guard *guard) { return guard->get_position().distance_squared_to(at); });
			wolf.hunters[pass] = *nearest;
			left.erase(nearest);
		}
}

void FarmWolves::chase_off(Wolf &wolf, const String &by) {
	if (!wolf.threatens())
		return;
	wolf.state = Wolf::CHASED;
	chased++;
	Sfx::instance->play_at("fox_steal", wolf.node->get_position());
	if (by == "farmer")
		world->mission_event("fox", "", 1);
}

void FarmWolves::_raid_over() {
	if (lost == 0)
		world->hud->toast(chased > 0 ? "THE FARM IS SAFE! WOLVES CHASED OFF" : "THE FARM IS SAFE! THE WOLVES LEFT", Hud::GOOD);
	else
		world->hud->toast(counted("WOLVES TOOK %d ANIMAL(S)", lost), Hud::BAD);
	UtilityFunctions::print(vformat("WOLVES over: lost %d, chased %d", lost, chased));
}

} // namespace godot
