#pragma once

#include "support/lanes.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <vector>

namespace godot {

class Guard;
class Label3D;
class Node3D;
class Producer;
class World;

// Packs that come for the animals once the dairy's land is open, unless the farmer or the guards chase them off.
// A raid isn't saved, only the time to the next.
class FarmWolves : public Node {
	GDCLASS(FarmWolves, Node)

public:
	struct Wolf {
		enum State { APPROACHING, PROWLING, CHASED, LEAVING };
		bool threatens() const { return node && (state == APPROACHING || state == PROWLING); }

		WeakNode<Node3D> node;
		WeakNode<Label3D> alert;
		WeakNode<Producer> target;
		Vector3 off; // its own spot, from the target
		Route route = {};
		float phase = 0; // of its circling and trotting
		State state = APPROACHING;
		float t = 0; // seconds of prowling
		WeakNode<Guard> hunters[2] = {};
	};

	void load_from(const Dictionary &d);
	Dictionary to_save() const;
	void _process(double delta) override;

	int wolf_count() const; // in a pack
	int max_taken() const; // the most animals that one pack takes
	void _attack();
	bool raid_on() const { return !wolves.empty(); }
	Vector3 wolf_pos() const; // of the threatening one nearest to the farmer, or `nowhere()`

	// Points into the raid's own list. Use it at once: wolves that have left are dropped every frame. Null: none.
	Wolf *guard_target(const Guard *guard);
	void chase_off(Wolf &wolf, const String &by); // "farmer" or "guard"

	// --- The wolf (farm_wolves_models.cpp) ---
	static Node3D *wolf_model(); // one baked mesh, which looks along -z
	static Node3D *_build_wolf();

	static constexpr float kFirstRaid_s = 720;

	World *world = nullptr;
	float t_next = kFirstRaid_s;
	std::vector<Wolf> wolves; // empty between raids

protected:
	static void _bind_methods() {}

private:
	std::vector<Producer *> _prey() const;
	void _add_wolf(float x, const Producer *target);
	void _step_wolf(Wolf &wolf, float dt);
	void _retarget(Wolf &wolf) const;
	void _prowl(Wolf &wolf, float dt);
	Vector3 _way_of(Wolf &wolf, float dt) const;
	void _assign_guards();
	void _raid_over();

	int lost = 0, chased = 0; // animals lost and wolves chased off in this raid
	double clock = 0; // runs only during raids
	float assign_t = 0; // until the guards are assigned again
};

} // namespace godot
