#include "game/management/farm_events.h"

#include "cores/farm_shop.h"
#include "game/data/goods.h"
#include "game/hud/hud.h"
#include "game/management/raiders.h"
#include "game/models/models.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/stations/producer.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/color.h"
#include "support/joints.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/random.h"

#include <algorithm>
#include <iterator>

namespace godot {

namespace {

constexpr float kRush_s = 20, kEggStays_s = 25;
constexpr float kPutOffAtNight_s = 30;
constexpr float kFoxSpeeds[] = { 4.2f, 0, 5, 8 }; // by its state
constexpr float kFoxFlees_z = -35, kFoxGone_z = -34.5f;
constexpr int kMostEggsStolen = 8;
constexpr float kFoxSteals_s = 0.8f, kFoxWaits_s = 60;

bool lays_eggs(const Producer *house) {
	return house->kind == WORD("egg");
}

void cheer() {
	Sfx::instance->play("jingle_small");
	Sfx::instance->buzz(80);
}

} // namespace

void FarmEvents::_process(double delta) {
	_rush_tick(delta);
	_egg_tick(delta);
	_fox_tick(delta);
	_vip_tick(delta);
}

// The counters of the next farm read the same flag.
void FarmEvents::_exit_tree() {
	if (rush_left > 0)
		CounterCore::set_rush(false);
}

// --- Rush hour

void FarmEvents::_rush_tick(float dt) {
	if (world->counters.size() < 2)
		return;
	if (rush_left > 0) {
		rush_left -= dt;
		if (rush_left <= 0 || world->sky->is_night())
			CounterCore::set_rush(false);
		return;
	}
	if ((rush_t -= dt) > 0)
		return;
	if (world->sky->is_night()) {
		rush_t = kPutOffAtNight_s;
		return;
	}
	rush_t = random_between(100, 160);
	rush_left = kRush_s;
	CounterCore::set_rush(true);
	world->hud->toast("RUSH HOUR!", Hud::WARNING);
	Sfx::instance->play("rush_start");
}

// --- The golden egg

void FarmEvents::_egg_tick(float dt) {
	Node3D *lying = egg.get();
	if (!lying) {
		if (std::ranges::any_of(world->producers, lays_eggs) && (egg_t -= dt) <= 0)
			_lay_golden_egg();
		return;
	}
	egg_life -= dt;
	lying->rotate_y(2.5f * dt);
	lift(Object::cast_to<Node3D>(lying->get_child(0)), 0.15f + 0.12f * wave(5 * egg_life));
	if (ground_distance(world->player->get_position(), lying->get_position()) < 1.3f)
		pick_golden_egg(String());
	else if (egg_life <= 0)
		_remove_egg();
}

void FarmEvents::_lay_golden_egg() {
	egg_t = random_between(140, 240) * (world->pet_active("pig") ? 0.5f : 1);
	std::vector<Producer *> coops;
	std::ranges::copy_if(world->producers, std::back_inserter(coops), lays_eggs);
	const Producer *coop = coops[random_index(coops.size())];

	Node3D *root = memnew(Node3D);
	Models::pivot(root, {}, {})->add_child(Models::golden_egg());
	Models::label("$", 64, "ffd54f"_c, { 0, 1.3f, 0 }, root, true, 14)->set_outline_modulate("e65100"_c);
	root->set_position(coop->get_position() + Vector3{ random_between(-1.8f, 1.8f), 0, random_between(0.6f, 1.4f) });
	world->add_child(root);
	egg = root;
	egg_life = kEggStays_s;
	Sfx::instance->play_at("golden_egg_spawn", root->get_global_position());
}

void FarmEvents::_remove_egg() {
	egg->queue_free();
	egg = {};
}

Vector3 FarmEvents::golden_egg_pos() const {
	return egg ? egg->get_global_position() : nowhere();
}

void FarmEvents::pick_golden_egg(const String &by) {
	if (!egg)
		return;
	_remove_egg();
	if (world->visiting) // a friend's farm is never saved
		return;
	world->add_gold(1);
	if (by == "pig")
		world->hud->push_note("pig", "YOUR PIG FOUND A GOLDEN EGG!", "+1 GOLDEN EGG");
	else
		world->hud->toast("+1 GOLDEN EGG!", Hud::GOOD);
	world->mission_event("gold", "", 1);
	Net::instance->post_act("FOUND A GOLDEN EGG", 1, "");
	cheer();
}

// --- The fox

void FarmEvents::_fox_tick(float dt) {
	Node3D *animal = fox.node.get();
	if (!animal) {
		if (world->level_of(WORD("coop_b")) > 0 && (fox_t -= dt) <= 0) {
			fox_t = random_between(110, 190);
			_spawn_fox();
		}
		return;
	}
	if (fox.state == Fox::STEALING)
		_fox_steals(dt);
	else if (fox.state == Fox::COMING && ground_distance(animal->get_position(), _fox_goal()) < 0.3f)
		fox.state = Fox::STEALING;
	if (raiders::meets_farmer(world, animal->get_position()))
		chase_fox(String());

	const double now_ms = clock_s() * 1000;
	if (fox.state != Fox::STEALING) {
		const Vector3 way = fox.route.next_leg(animal->get_position(), _fox_goal(), world->player->blockers, dt);
		raiders::trot(animal, way, kFoxSpeeds[fox.state], std::abs(wave(now_ms / 70)) * 0.12f, dt);
	}
	raiders::bob_mark(fox.alert.get(), animal, 1.6f, now_ms / 120, fox.can_be_chased());

	if (!fox.can_be_chased() && animal->get_position().z <= kFoxGone_z) {
		animal->queue_free();
		fox.alert->queue_free();
		fox = {};
	}
}

void FarmEvents::_spawn_fox() {
	const Producer *coop = raiders::fullest_house(world, lays_eggs);
	if (!coop || fox.node)
		return;
	Node3D *animal = memnew(Node3D);
	animal->add_child(Models::fox());
	animal->set_position({ coop->get_position().x + 3.4f, 0, -34 });
	world->add_child(animal);
	fox = { .node = animal, .alert = raiders::mark(world), .coop = coop };
	fox.alert->set_position(animal->get_position() + Vector3(0, 1.6f, 0));
	world->hud->toast_now("A FOX! CHASE IT!", Hud::WARNING);
	Sfx::instance->play("fox");
}

Vector3 FarmEvents::_fox_goal() const {
	const Vector3 at = fox.node->get_position();
	if (!fox.can_be_chased())
		return Vector3(at.x + (fox.state == Fox::CHASED ? 2 : 0), 0, kFoxFlees_z);
	return fox.coop ? fox.coop->zone->pos + Vector3(0.9f, 0, 0.6f) : at;
}

// At an empty tray it waits a while for its first egg.
void FarmEvents::_fox_steals(float dt) {
	if ((fox.steal_t += dt) < kFoxSteals_s)
		return;
	fox.steal_t = 0;
	const bool took = raiders::snatch(fox.coop.get(), fox.node->get_position() + Vector3(0, 0.5f, 0));
	if (took) {
		fox.stolen++;
		Sfx::instance->play("fox_steal");
	}
	if (fox.stolen >= (took ? kMostEggsStolen : 1)) {
		fox.state = Fox::ESCAPING;
		world->hud->toast("THE FOX GOT AWAY!", Hud::BAD);
	} else if (!took && (fox.hungry_t += kFoxSteals_s) >= kFoxWaits_s) {
		fox.state = Fox::ESCAPING;
		world->hud->toast("THE FOX FOUND NOTHING AND LEFT");
	}
}

Vector3 FarmEvents::fox_pos() const {
	return fox.can_be_chased() ? fox.node->get_global_position() : nowhere();
}

void FarmEvents::chase_fox(const String &by) {
	if (!fox.can_be_chased())
		return;
	fox.state = Fox::CHASED;
	const Vector3 at = fox.node->get_global_position();
	raiders::give_back(fox.coop.get(), fox.stolen, at + Vector3(0, 0.6f, 0));
	if (by == "dog")
		Sfx::instance->play_at("dog_bark", at);
	if (!world->visiting)
		_reward_chase(by, at);
}

void FarmEvents::_reward_chase(const String &by, const Vector3 &at) {
	const int reward = 30 + 10 * fox.stolen;
	world->mission_event("fox", "", 1);
	world->gain(reward, at + Vector3(0, 0.8f, 0));
	if (by == "dog")
		world->hud->push_note("dog", "YOUR DOG CHASED THE FOX AWAY!", vformat(fox.stolen > 0 ? "+$%d  EGGS SAVED" : "+$%d", reward));
	else
		world->hud->toast(vformat("FOX CHASED! +$%d", reward), Hud::GOOD);
	cheer();
}

// --- The VIP truck, for a factory's dock

void FarmEvents::_vip_tick(float dt) {
	if (world->docks.size() < 2 || (vip_t -= dt) > 0)
		return;
	if (world->sky->is_night()) {
		vip_t = kPutOffAtNight_s;
		return;
	}
	std::vector<TruckDepot *> vacant = world->working_docks();
	std::erase_if(vacant, [](const TruckDepot *dock) { return dock->state != TruckCore::AWAY || dock->vip_next; });
	if (vacant.empty()) {
		vip_t = 10;
		return;
	}
	vip_t = random_between(150, 230);
	TruckDepot *dock = vacant[random_index(vacant.size())];
	dock->vip_next = true;
	dock->set_t(std::min(dock->get_t(), 4.0f));
	world->hud->toast(vformat("VIP TRUCK COMING TO %s!", Good::name_of(dock->kinds[0])));
	Sfx::instance->play("vip_announce");
}

} // namespace godot
