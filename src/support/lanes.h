#pragma once

#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <vector>

namespace godot {

// Ways between the road and what lies behind the buildings beside it.

constexpr float kHalfLane = 0.7f; // wide enough for a crowd

// The x nearest to `x` at which one passes all buildings between two lines
float lane_to(float x, float north_z, float south_z, const std::vector<Rect2> &buildings);

// The x at which one walks between a place and the road: its own, or past the buildings in between on the side of `end_x`
float lane_from(const Vector3 &place, float road_z, float end_x, const std::vector<Rect2> &buildings);

} // namespace godot
