#pragma once

#include "game/world/zone.h"
#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class CPUParticles3D;
class Qahwagi;
class Walker;
class World;

// The coffee house, where the staff spend their coffee breaks: a kiosk with a stock of coffee, and tables for two.
// What a guest drinks decides how well it rests.
class Ahwa : public Node3D {
	GDCLASS(Ahwa, Node3D)

public:
	enum class Drink { NONE, COFFEE, TEA, SELF };
	struct Seat {
		WeakNode<Walker> guest; // sits here or is on the way
		bool seated = false;
		bool claimed = false; // a waiter has taken the order
		Drink served = Drink::NONE;
		float drink_s = 0; // still to go
		float wait_s = 0; // seated without a drink
		Node3D *cup = nullptr, *glass = nullptr;

		bool is_free() const { return guest.id() == 0; }
		bool is_thirsty() const { return seated && served == Drink::NONE; }
	};

	static Vector3 site() { return Vector3(362.8f, 0, -18.5f); } // it places itself there

	void _ready() override;
	void _process(double delta) override;
	void set_level(int p_level);
	int stock_cap() const { return 10 * level + 10; }
	static int tables(int level);
	int table_count() const { return tables(level); }

	// A break, in the order of its steps
	int claim_seat(Walker *w); // -1: none is free
	Vector3 seat_pos(int i) const; // in the world
	void sit(Walker *w, int i);
	bool seat_done(int i) const;
	float bonus_for(int i) const;
	void leave_seat(int i);
	int guests() const;

	// For waiters. The drinks are "coffee", "tea" and "self".
	Array waiting() const; // thirsty seats that nobody has claimed, longest wait first
	bool has_coffee() const;
	String brew();
	void serve(int i, const String &kind);
	float drink_time(const String &kind) const;

	// For the repair service, which calls them by name
	Array svc_trades() const;
	void set_broken(const String &trade, bool on);
	Vector3 svc_anchor() const;
	Vector3 svc_spot() const;
	Vector3 svc_damage_pos(const String &trade) const; // in its own frame

	World *world = nullptr; // set before it is added
	int level = 1;
	int cups = 0; // brewed and not served yet
	Ref<Zone> stock_zone; // its pile is the stock
	Dictionary broken; // trade: true
	WeakList<Qahwagi> waiters; // the world adds each one that it hires
	std::vector<Seat> seats; // 2t and 2t + 1 are at table t

protected:
	static void _bind_methods();

private:
	void _build_kiosk();
	void _build_stock();
	void _add_table(int t);
	bool _has_seat(int i) const { return i >= 0 && i < int(seats.size()); }
	void _tend(int i, float dt);

	struct Steam {
		int table;
		CPUParticles3D *emitter;
	};
	std::vector<Steam> _steam;
	float _steam_s = 0; // until it is looked at again
	FarThrottle _far;
};

} // namespace godot
