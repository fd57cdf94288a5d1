#pragma once

#include "support/weak_node.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <cmath>
#include <vector>

namespace godot {

// A vehicle that drives eastwards where people cross: nobody steps in front of it, and it waits for whoever is there already.
struct Vehicle {
	WeakNode<Node3D> body;
	Rect2 way; // seen from above: the ground that it covers, and ahead of it what it needs to stop; none while it waits itself
	float nose_x = 0, lane_z = 0, half_width = 0;
	float next_x = INFINITY; // of the nearest person ahead, as told since the driver last looked

	// Those in view. Everybody who walks there asks every frame.
	inline static std::vector<Vehicle *> all;
	// Whether somebody who walks that way from `at` has to let a vehicle pass. If he is in its lane already, this also tells the
	// driver, who waits for him; he then walks on unless he can turn back, or the two would wait for each other.
	static bool comes_by(const Vector3 &at, const Vector3 &way, bool can_turn_back = false);
	// Where a pet stands that would otherwise rest at this place: beside the lane while a vehicle is near, else right there
	static Vector3 clear_of_traffic(const Vector3 &place);
};

} // namespace godot
