#pragma once

#include "cores/core_util.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class CashTile;
class Customer;
class Item;
class Machine;
class Pile;
class World;

// The diner's tables: guests come, sit, wait for a breakfast, eat, pay and leave. The node stays at the world's origin;
// what it builds are children of the world, and all its points are in world space.
class DinerTables : public Node3D {
	GDCLASS(DinerTables, Node3D)

public:
	struct Seat {
		WeakNode<Customer> guest; // sits here or is on the way
		WeakNode<Item> plate;
		bool seated = false;
		bool claimed = false; // a waiter has taken the order
		bool served = false;
		float eat_s = 0; // still to go

		bool is_free() const { return guest.id() == 0; }
		bool is_hungry() const { return seated && !served && bool(guest); }
		void clear(); // and frees the plate
	};
	struct Table {
		Vector3 pos;
		Seat seats[2]; // west and east of it
		Node3D *tip = nullptr;
		float tip_s = 0; // how long the tip still lies there
	};
	struct Place {
		int table, seat;
	};

	void _ready() override;
	void _process(double delta) override;
	void set_level(int p_level);
	int table_count() const;

	// For waiters
	Seat &seat_at(const Place &place) { return tables[place.table].seats[place.seat]; }
	Vector3 seat_pos(int t, int s) const;
	Vector3 beside_seat(const Place &place) const { return seat_pos(place.table, place.seat) + Vector3(0, 0, 0.9f); }
	std::vector<Place> waiting_places() const; // of hungry guests that nobody has claimed, longest wait first
	Array waiting() const; // the same as [table, seat]
	Machine *kitchen() const; // null while there is none
	Pile *kitchen_pile() const;
	void serve(int i, int s, Item *plate);

	// Set before it is added
	World *world = nullptr;
	String kitchen_id; // among the world's stations

	int level = 1;
	CashTile *tips = nullptr; // takes all that the guests pay
	std::vector<Table> tables;

protected:
	static void _bind_methods();

private:
	void _add_table(const Vector3 &pos);
	float _next_guest_s() const;
	void _send_guest();
	void _tend(const Place &place, float dt);
	void _pay(const Place &place);
	void _let_player_serve();

	float _spawn_s = 2; // until the next guest
	FarThrottle _far;
};

} // namespace godot
