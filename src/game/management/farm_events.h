#pragma once

#include "support/lanes.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

class Label3D;
class Node3D;
class Producer;
class World;

// The small surprises of a day: rush hour, a golden egg, a fox at the coop, a VIP truck. None of this is saved.
// They also happen on a friend's farm, but earn nothing there.
class FarmEvents : public Node {
	GDCLASS(FarmEvents, Node)

public:
	void _process(double delta) override;
	void _exit_tree() override;

	// A point is `nowhere()` while there is nothing to find. `by` is the pet's kind, or empty for the farmer.
	Vector3 golden_egg_pos() const;
	void pick_golden_egg(const String &by);
	Vector3 fox_pos() const; // only while it can be chased
	void chase_fox(const String &by);
	void _spawn_fox();

	World *world = nullptr;
	float rush_t = 110, egg_t = 35, fox_t = 150, vip_t = 90; // seconds until the next of each

protected:
	static void _bind_methods() {}

private:
	void _rush_tick(float dt);
	void _egg_tick(float dt);
	void _lay_golden_egg();
	void _remove_egg();
	void _fox_tick(float dt);
	Vector3 _fox_goal() const;
	void _fox_steals(float dt);
	void _reward_chase(const String &by, const Vector3 &at);
	void _vip_tick(float dt);

	float rush_left = 0; // seconds

	WeakNode<Node3D> egg;
	float egg_life = 0; // seconds

	struct Fox {
		enum State { COMING, STEALING, ESCAPING, CHASED };
		bool can_be_chased() const { return node && (state == COMING || state == STEALING); }

		WeakNode<Node3D> node;
		WeakNode<Label3D> alert;
		WeakNode<Producer> coop;
		Route route = {};
		State state = COMING;
		float steal_t = 0; // since the last egg
		float hungry_t = 0; // seconds at the tray without an egg
		int stolen = 0;
	} fox;
};

} // namespace godot
