#include "game/sound/farm_sounds.h"

#include "cores/quorvel.h"
#include "game/people/farm_hand.h"
#include "game/people/pet.h"
#include "game/profile/save.h"
#include "game/screens/cinematic.h"
#include "game/sky/farm_sky.h"
#include "game/sound/sfx.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/stations/truck_depot.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/random.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>
#include <godot_cpp/classes/engine.hpp>

#include <algorithm>
#include <utility>

namespace godot {

namespace {

struct PetCall {
	const char *kind;
	float first_s, least_s, most_s; // until the first call on a farm, and between two
	float within;
	const char *usual, *rarer;
};
// clang-format off
constexpr PetCall kPetCalls[] = {
	{ "dog",   30, 40, 90,  14, "dog_woof_soft",   "dog_pant" },
	{ "cat",   40, 45, 90,  12, "cat_meow",        nullptr },
	{ "pig",   35, 30, 60,  14, "pig_snort",       "pig_oink" },
	{ "horse", 60, 70, 140, 18, "horse_neigh_far", "horse_neigh" },
};
// clang-format on

constexpr float kScan_s = 0.5f, kMachineList_s = 5;
constexpr float kDark = 0.6f; // of the sky
constexpr double kHurry = 1.5; // from this time scale on, calls are rarer
// Metres up to which they are heard
constexpr float kTrucks = 25, kIdleTruck = 16, kCart = 14, kMachines = 12, kShears = 9, kNature = 10, kAnimals = 16;

template <class Sources>
auto with_id(Sources &sources, const String &id) {
	return std::find_if(sources.begin(), sources.end(), [&](const auto &source) { return source.id == id; });
}

// The kinds as keys of the world's table, in the order of kPetCalls
const Variant &pet_key(size_t row) {
	static const auto &keys = lasting([] {
		std::vector<Variant> kinds;
		for (const PetCall &call : kPetCalls)
			kinds.push_back(call.kind);
		return kinds;
	}());
	return keys[row];
}

} // namespace

void FarmSounds::_ready() {
	Quorvel::slow_add(this);
}

void FarmSounds::_process(double delta) {
	const World *world = Object::cast_to<World>(Sfx::instance->listener_host());
	_ear = Sfx::instance->listener_pos();
	if (!world || !world->is_inside_tree() || !Save::instance->sound_on || !_ear.is_finite())
		return;
	if (world->get_instance_id() != _world_id)
		_enter_farm(*world);
	const double time_scale = Engine::get_singleton()->get_time_scale();
	const float dt = float(delta / MAX(time_scale, 0.001));

	_scan_trucks(*world);
	_cart_loop(*world);
	_scan_timer -= dt;
	if (_scan_timer <= 0) {
		_scan_timer = kScan_s;
		_machines_scan(*world);
		_scan_nature(*world);
	}
	_hold_loops();
	if (world->cinematic && world->cinematic->playing)
		return;

	const bool hurries = time_scale > kHurry;
	_call_timer -= dt;
	if (_call_timer <= 0) {
		_call_timer = random_between(6, 12) * _call_gap_factor(*world) * (hurries ? MIN(float(time_scale), 4.0f) : 1);
		_animal_call(*world);
	}
	_pet_calls(*world, hurries ? dt / 4 : dt);
	_creak_timer -= dt;
	_snip_timer -= dt;
}

void FarmSounds::_enter_farm(const World &world) {
	_world_id = world.get_instance_id();
	_machines.clear();
	_machines_timer = 0;
	_machine_loops.clear();
	_machine_slots = {};
	_nature = {};
	_truck_states.clear();
	for (size_t i = 0; i < _pet_timers.size(); i++)
		_pet_timers[i] = kPetCalls[i].first_s;
}

bool FarmSounds::_within(const Vector3 &point, float metres) const {
	return ground_distance(point, _ear) <= metres;
}

// --- On the road

void FarmSounds::_scan_trucks(const World &world) {
	_idle_truck = { String(), Vector3(), kIdleTruck };
	for (const TruckDepot *depot : world.depots)
		_watch_truck(*depot);
	for (const TruckDepot *dock : world.docks)
		_watch_truck(*dock);
}

// Far trucks are noted too: what they did while nobody was near makes no sound later.
void FarmSounds::_watch_truck(const TruckDepot &depot) {
	const uint64_t id = depot.get_instance_id();
	const TruckSeen now = { depot.state, depot.bed ? depot.bed->count() : 0 };
	const TruckSeen before = std::exchange(_truck_states.try_emplace(id, now).first->second, now);
	const Vector3 at = depot.to_global(Vector3(0, 0.8f, 1.9f));
	const float distance = ground_distance(at, _ear);
	if (distance > kTrucks)
		return;
	if (now.state == TruckCore::WAIT && distance < _idle_truck.distance)
		_idle_truck = { WORD("truck_idle"), at, distance };

	if (now.state == before.state) {
		if (now.state == TruckCore::WAIT && now.goods > before.goods)
			Sfx::instance->play_at(WORD("crate_thud"), at, id);
	} else if (now.state == TruckCore::ARRIVE) {
		Sfx::instance->play_at("truck_arrive", depot.to_global(Vector3(0, 0.8f, 10)), id);
	} else if (now.state != TruckCore::AWAY) {
		Sfx::instance->play_at(now.state == TruckCore::WAIT ? "truck_air_brake" : "truck_leave", at, id);
	}
}

void FarmSounds::_cart_loop(const World &world) const {
	const Pet *horse = live_in<Pet>(world.pet_nodes.get(KEY("horse"), Variant()));
	if (!horse || horse->_speed < 0.6f || !_within(horse->get_global_position(), kCart))
		return;
	const Node3D *heard = horse->cart ? horse->cart : horse;
	const float pitch = CLAMP(0.8f + 0.06f * horse->_speed, 0.85f, 1.2f);
	Sfx::instance->loop_at(WORD("cart"), horse->cart ? WORD("cart_roll") : WORD("horse_steps"), heard->get_global_position(), true, pitch, 0.3f);
}

// --- Machines and nature

// Empty for one that makes no sound
String FarmSounds::_machine_loop(const Machine &machine) {
	return Machine::kind_of(machine.product).loop;
}

void FarmSounds::_machines_scan(const World &world) {
	_machines_timer -= kScan_s;
	if (_machines_timer <= 0) {
		_machines_timer = kMachineList_s;
		_machines.clear();
		const Array stations = world.stations.values();
		for (int64_t i = 0; i < stations.size(); i++)
			if (const Machine *machine = live_in<Machine>(stations[i]))
				_machines.add(machine);
	}
	_find_machine_loops();
	_fill_machine_slots();
	if (_creak_timer <= 0)
		_creak();
	if (_snip_timer <= 0)
		_snip(world);
}

// Of each kind the nearest machine, and of those the nearest two
void FarmSounds::_find_machine_loops() {
	_machine_loops.clear();
	for (const Machine *machine : _machines) {
		const Vector3 at = machine->get_global_position();
		if (!machine->smoke || !machine->smoke->is_emitting() || !_within(at, kMachines))
			continue;
		const Source source = { _machine_loop(*machine), at + Vector3(0, 1, 0), ground_distance(at, _ear) };
		const auto same = with_id(_machine_loops, source.id);
		if (same == _machine_loops.end() && !source.id.is_empty())
			_machine_loops.push_back(source);
		else if (same != _machine_loops.end() && source.distance < same->distance)
			*same = source;
	}
	const auto by_distance = [](const Source &a, const Source &b) { return a.distance < b.distance; };
	std::sort(_machine_loops.begin(), _machine_loops.end(), by_distance);
	_machine_loops.resize(MIN(_machine_loops.size(), _machine_slots.size()));
}

void FarmSounds::_fill_machine_slots() {
	for (Source &slot : _machine_slots)
		if (with_id(_machine_loops, slot.id) == _machine_loops.end())
			slot = {};
	for (const Source &source : _machine_loops) {
		const auto held = with_id(_machine_slots, source.id);
		*(held != _machine_slots.end() ? held : with_id(_machine_slots, String())) = source;
	}
}

void FarmSounds::_creak() {
	_creak_timer = random_between(7, 14);
	for (const Source &source : _machine_loops)
		if (source.id == "mill_loop" || source.id == "press_loop")
			return Sfx::instance->play_at(source.id == "mill_loop" ? "wood_creak" : "press_squeak", source.at);
}

void FarmSounds::_snip(const World &world) {
	for (const Producer *producer : world.producers) {
		const FarmHand *hand = producer->hand;
		if (!producer->regrows || !hand || hand->state() != FarmHand::WORK || !_within(hand->get_global_position(), kShears))
			continue;
		_snip_timer = random_between(1.2f, 2.4f);
		return Sfx::instance->play_at("scissors_snip", hand->get_global_position(), producer->get_instance_id());
	}
}

void FarmSounds::_scan_nature(const World &world) {
	const FarmSky *sky = world.sky;
	const bool bees_fly = !sky || !(sky->is_winter() || sky->night_amount >= kDark || sky->is_wet());
	_nature = { String(), Vector3(), kNature };
	for (const Producer *producer : world.producers) {
		const bool is_pond = producer->kind == "fish";
		if (!is_pond && !(bees_fly && producer->kind == "honey"))
			continue;
		const Vector3 at = producer->get_global_position();
		if (const float distance = ground_distance(at, _ear); distance < _nature.distance)
			_nature = { is_pond ? WORD("amb_pond") : WORD("amb_bees"), at + Vector3(0, 0.5f, 0), distance };
	}
}

// Nothing is ever stopped: a loop that isn't asked for any more fades by itself.
void FarmSounds::_hold_loops() const {
	const auto hold = [](const String &slot, const Source &source) {
		if (!source.id.is_empty())
			Sfx::instance->loop_at(slot, source.id, source.at);
	};
	hold(WORD("mach0"), _machine_slots[0]);
	hold(WORD("mach1"), _machine_slots[1]);
	hold(WORD("nature"), _nature);
	hold(WORD("truck"), _idle_truck);
}

// --- Calls

float FarmSounds::_call_gap_factor(const World &world) {
	const FarmSky *sky = world.sky;
	return sky ? 1.0f + (sky->night_amount > kDark) + (sky->weather == FarmSky::Weather::STORM) : 1;
}

// Every animal near and in view is as likely as any other.
void FarmSounds::_animal_call(const World &world) const {
	std::vector<const Producer *> callers; // each as often as it shows animals
	for (const Producer *producer : world.producers) {
		const Vector3 at = producer->get_global_position();
		if (Producer::kind_row(producer->kind).sounds.call && _within(at, kAnimals) && World::in_view(at, 0) && !producer->animals.empty())
			callers.insert(callers.end(), size_t(MAX(producer->visible_animals(), 0)), producer);
	}
	if (callers.empty())
		return;
	const Producer *chosen = callers[random_index(callers.size())];
	const Node3D *animal = chosen->animals[random_index(chosen->animals.size())];
	Sfx::instance->play_at(Producer::kind_row(chosen->kind).sounds.call, animal->get_global_position(), chosen->get_instance_id());
}

void FarmSounds::_pet_calls(const World &world, float step) {
	for (size_t i = 0; i < _pet_timers.size(); i++) {
		const Node3D *pet = live_in<Node3D>(world.pet_nodes.get(pet_key(i), Variant()));
		if (!pet)
			continue;
		_pet_timers[i] -= step;
		if (_pet_timers[i] > 0)
			continue;
		const PetCall &call = kPetCalls[i];
		_pet_timers[i] = random_between(call.least_s, call.most_s); // one that is too far away misses its turn
		const Vector3 at = pet->get_global_position() + Vector3(0, 0.5f, 0);
		if (_within(at, call.within))
			Sfx::instance->play_at(!call.rarer || chance(0.6) ? call.usual : call.rarer, at);
	}
}

} // namespace godot
