#pragma once

#include "cores/farm_items.h"
#include "game/people/van_trip.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <memory>

namespace godot {

// Keeps a depot or a machine stocked with bought goods: now and then a van comes by on the road and drops them.
// Set pile, zone, kinds and level before it enters the tree.
class SupplyVan : public Node3D {
	GDCLASS(SupplyVan, Node3D)

public:
	static MeshInstance3D *model(); // as it drives along the road

	void _ready() override;
	void _process(double delta) override;
	static int room(int level) { return 8 * level + 16; } // for each good
	void apply_capacity(); // raises the limits of zone and pile to the level's
	float interval() const; // seconds from one delivery to the next, by day
	void _unload();

	PileCore *pile = nullptr;
	Ref<ZoneCore> zone; // its room decides what is brought
	Array kinds;
	int level = 1;
	MeshInstance3D *van = nullptr;

protected:
	static void _bind_methods() {}

private:
	float _t = 3; // seconds until it looks for room again
	std::unique_ptr<VanTrip> _trip; // none while it isn't on the road
};

} // namespace godot
