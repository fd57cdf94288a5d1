#pragma once

#include "cores/farm_animals.h"

#include <godot_cpp/core/class_db.hpp>

#include <array>

namespace godot {

class Item;
class StackCore;
class Walker;
class World;

// The farmer's dog, cat, pig or horse: keeps him company, does its one job, and waits by the house when sent home.
// Set world and kind before it enters the tree. The core's `lead` is the world's player unless it is set by then.
class Pet : public PetCore {
	GDCLASS(Pet, PetCore)

public:
	static Node3D *model(const String &k); // without a rig; the pig for any kind but dog and cat

	void _ready() override;
	void _exit_tree() override;
	void place(); // puts it where it belongs, at once
	static void place_all(const World &world); // after the farmer has jumped somewhere
	void set_gear(int horse_lv, int cart_lv);

	// Called by the core
	void think(float dt);
	void _work(const Vector3 &p_goal, float dt);
	void horse_tick();

	World *world = nullptr;
	String kind = "dog";
	bool ghost = false; // a visiting friend's: it only heels, and has that friend's gear
	int ghost_horse_lv = 0, ghost_cart_lv = 0;

	Node3D *pivot = nullptr; // holds the model
	// The horse's
	Node3D *pack = nullptr; // where goods ride on its back
	MeshInstance3D *rope = nullptr;
	Node3D *cart = nullptr; // null without one
	Node3D *collar = nullptr;

	struct Breed;

protected:
	static void _bind_methods();

private:
	Walker *_farmer() const; // null when he is gone
	bool _is_at_home() const;
	bool _may_roam() const;
	Vector3 _home_spot() const;
	void _add_rig();

	// A point is `nowhere()` when there is none.
	Vector3 _job() const;
	Vector3 _nearest_cash() const;
	Vector3 _golden_egg() const;
	Vector3 _wander(float dt);
	void _leap_towards(const Vector3 &goal); // while nobody sees it
	float _heel_speed() const;
	void _collect_cash(const Vector3 &at, float dt);
	Item *_take_bill_at(const Vector3 &at);
	void _dig(const Vector3 &at);

	// The horse (pet_horse.cpp)
	void _saddle(Node3D *body);
	StackCore *_farmers_stack() const;
	void _change_cart(int level);
	void _pull_cart();
	bool _stretch_rope();

	const Breed *_breed = nullptr;
	Node3D *_head_joint = nullptr, *_neck_joint = nullptr;
	float _bill_credit = 0; // bills that the cat may take by now
	Vector3 _wander_to = nowhere();
	float _linger_s = 0;

	struct Hitch {
		int level = 0; // of the cart
		std::array<Node3D *, 2> wheels = {};
		float wheel_spin = 0;
	} _hitch;
};

} // namespace godot
