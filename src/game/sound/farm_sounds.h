#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <array>
#include <unordered_map>

namespace godot {

class Machine;
class TruckDepot;
class World;

// Turns what happens around the farmer into sounds: animals, pets, trucks, the cart, machines, pond and bees.
// It runs on the slow tick, and has no players of its own.
class FarmSounds : public Node {
	GDCLASS(FarmSounds, Node)

public:
	void _ready() override;
	void _process(double delta) override;

protected:
	static void _bind_methods() {}

private:
	struct Source { // of a loop
		String id; // empty: there is none
		Vector3 at;
		float distance = 0;
	};
	struct TruckSeen {
		int state, goods;
	};

	void _enter_farm(const World &world);
	bool _within(const Vector3 &point, float metres) const; // of the farmer, along the ground

	void _scan_trucks(const World &world);
	void _watch_truck(const TruckDepot &depot);
	void _cart_loop(const World &world) const;

	static String _machine_loop(const Machine &machine);
	void _machines_scan(const World &world);
	void _find_machine_loops();
	void _fill_machine_slots();
	void _creak();
	void _snip(const World &world);
	void _scan_nature(const World &world);
	void _hold_loops() const;

	static float _call_gap_factor(const World &world);
	void _animal_call(const World &world) const;
	void _pet_calls(const World &world, float step);

	uint64_t _world_id = 0;
	Vector3 _ear; // where the farmer stands in this tick

	// Real seconds to go
	float _call_timer = 4, _scan_timer = 0, _creak_timer = 8, _snip_timer = 0, _machines_timer = 0;
	std::array<float, 4> _pet_timers = {};

	WeakList<Machine> _machines;
	std::vector<Source> _machine_loops; // the nearest first
	std::array<Source, 2> _machine_slots; // a loop that goes on stays in its slot
	Source _nature, _idle_truck;
	std::unordered_map<uint64_t, TruckSeen, IdHash> _truck_states;
};

} // namespace godot
