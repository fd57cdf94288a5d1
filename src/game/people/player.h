#pragma once

#include "game/people/walker.h"
#include "support/maths.h"
#include "support/weak_node.h"

#include <optional>
#include <vector>

namespace godot {

class CPUParticles3D;
class MoneyStack;

// The farmer whom the player steers. The world takes care of hand-offs, cash and camera.
class Player : public Walker {
	GDCLASS(Player, Walker)

public:
	void _ready() override;
	void _process(double delta) override;

	void sit_on(Node3D *p_chair, float p_seat_y);
	void stand_at(const Vector3 &place); // on his land, and out in the open; see World::bring_farmer
	bool at_home(const Vector3 &p = nowhere()) const; // without a point: where the farmer stands
	const Rect2 &own_land() const; // that of his two areas on which he stands; elsewhere the first
	Vector3 open_place(const Vector3 &wanted) const; // that place, or free ground next to what stands there
	Vector3 turn_towards(const Vector3 &home) const; // the place to walk to first, from elsewhere on the shared map
	Vector3 reachable(const Vector3 &p) const; // that place, or on the shared map the nearest to it that isn't closed
	Vector3 home_point() const; // where the farmer stands, would stand up, or last stood on the farm's own land
	void set_look(const Dictionary &cfg);
	void wear_boosts(const Array &ids); // these and no others

	Vector2 move_input; // along x and z, of length 1 at most
	float speed_factor = 1;
	float pace = 0; // metres a second that he really moves; `velocity` is what he tries, also against a fence
	MoneyStack *money_stack = nullptr;
	Label3D *max_label = nullptr;
	WeakNode<Node3D> chair; // none while standing

	// The ground, in x and z. An area without width means none.
	Rect2 home_area = Rect2(-10.5f, -21, 21, 32);
	Rect2 second_home_area;
	std::vector<Rect2> blockers; // buildings
	// The shared map's
	Rect2 roam_area;
	Rect2 roam_hole; // closed, except for what lies beyond the home area's far edge
	std::vector<Rect2> roam_blockers;

protected:
	static void _bind_methods();
	bool limbs_cast_shadows() const override { return true; }

private:
	// player.cpp
	void arrange_load(float dt);
	void stay_seated(const Node3D *seat, float dt);
	Vector3 feet() const;
	void walk(float dt);
	bool may_roam_to(const Vector3 &p) const;
	const Rect2 &land_near(const Vector3 &p) const;
	Vector3 kept_on_land(const Vector3 &from, const Vector3 &to) const;
	std::optional<Rect2> building_at(const Vector3 &p) const;
	Vector3 kept_out_of_buildings(const Vector3 &from, Vector3 to) const;
	Vector3 kept_out_of_traffic(const Vector3 &from, const Vector3 &to) const;
	void show_when_full(float dt);

	float seat_y = 0;
	Vector3 last_home = nowhere();
	float full_s = 0; // since the stack filled up

	// player_gear.cpp: what the running boosts look like
	struct Gear {
		WeakList<Node3D> shoes;
		WeakNode<CPUParticles3D> trail;
		WeakNode<Node3D> bag, coin, heart;
		float worn_s = 0;
	};
	void wear(bool turbo, bool bag, bool cash, bool animals);
	void put_on_shoes();
	void put_on_bag();
	void move_gear(float dt);

	Gear gear;
};

} // namespace godot
