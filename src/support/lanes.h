#pragma once

#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <vector>

namespace godot {

// Ways past buildings. Staff keep to lanes between the road and what lies behind the buildings beside it.

constexpr float kHalfLane = 0.7f; // wide enough for a crowd
constexpr float kShoreLaneZ = -33.2f, kRoadLaneZ = 1.2f; // free of buildings from one end of the farm to the other

// The x nearest to `x` at which one can walk past all buildings between two lines, and that can be reached along the northern one
float lane_to(float x, float north_z, float south_z, const std::vector<Rect2> &buildings);

// Where the way from a place to the road turns behind the buildings in between, to pass them on the side of `end_x`, or behind
// those that it would brush against; the place itself if there are none. One walks straight up to them, aside to this corner,
// and straight on to the road.
Vector3 corner_behind(const Vector3 &place, float road_z, float end_x, const std::vector<Rect2> &buildings);

// The shortest way round all buildings, as far as there is one: its corners and its end. One to a place far along the farm
// takes the lane by the shore or the road.
Array way_round(const Vector3 &from, const Vector3 &to, const std::vector<Rect2> &buildings);

// An animal's route round the buildings. It is looked for again now and then, as the goal may move and the farm may change.
class Route {
public:
	Vector3 next_leg(const Vector3 &at, const Vector3 &goal, const std::vector<Rect2> &buildings, float dt);

private:
	Array corners = Array();
	float look_s = 0;
};

} // namespace godot
