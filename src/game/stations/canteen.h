#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class CPUParticles3D;
class Label3D;
class Walker;
class World;

// Where the staff have lunch. The schedule sends them here and hands out the seats.
// Set world, site, site_scale and level before it enters the tree.
class Canteen : public Node3D {
	GDCLASS(Canteen, Node3D)

public:
	struct Seat {
		WeakNode<Walker> w; // who has claimed it
		bool seated = false;
		Node3D *tray = nullptr; // the meal in front of the guest
	};

	void _ready() override;
	void _process(double delta) override; // by the slow tick
	void set_level(int p_level);

	float meal_time() const; // seconds
	float bonus() const; // the rest bonus that a meal gives
	Vector3 doorstep() const;
	Vector3 door() const; // behind the doorstep: where those without a seat go in
	Vector3 seat_pos(int i) const;
	int free_seats() const;
	int guests() const; // people who sit
	int claim_seat(Walker *w); // -1 when none is free
	void sit(Walker *w, int i);
	void leave_seat(int i);

	World *world = nullptr;
	Vector3 site = Vector3(9, 0, -26.4f);
	float site_scale = 1;
	int level = 1;
	int inside = 0; // people who eat indoors, without a seat; the schedule counts them
	std::vector<Seat> seats; // six per table

protected:
	static void _bind_methods();

private:
	void _add_cook();
	void _add_steam();
	void _add_seat();
	void _tend_seats(bool seen);
	void _refresh(bool seen, bool busy);

	Node3D *_building = nullptr;
	Node3D *_cook_arm = nullptr;
	std::vector<CPUParticles3D *> _steam; // over each pot
	Label3D *_count_label = nullptr;
	float _refresh_s = 0;
};

} // namespace godot
