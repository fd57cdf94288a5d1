#include "support/lanes.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kLongestDetour = 20;
constexpr float kBehindWall = 1.5f; // a windmill's sails reach that far

} // namespace

float lane_to(float x, float north_z, float south_z, const std::vector<Rect2> &buildings) {
	const Rect2 yard(x - kLongestDetour, north_z, 2 * kLongestDetour, south_z - north_z);
	std::vector<Vector2> closed; // from west to east
	for (const Rect2 &building : buildings) {
		if (!yard.intersects(building))
			continue;
		float west = building.position.x, east = building.get_end().x;
		if (building.position.y < north_z) { // it blocks the way along the northern line
			west = east < x ? yard.position.x : west;
			east = west > x ? yard.get_end().x : east;
		}
		closed.emplace_back(west - kHalfLane, east + kHalfLane);
	}
	const auto is_open = [&](float lane) { return std::ranges::none_of(closed, [lane](const Vector2 &part) { return lane > part.x && lane < part.y; }); };
	for (float aside = 0; aside < kLongestDetour; aside += 0.1f)
		for (const float lane : { x - aside, x + aside })
			if (is_open(lane))
				return lane;
	return x;
}

Vector3 corner_behind(const Vector3 &place, float road_z, float end_x, const std::vector<Rect2> &buildings) {
	float x = place.x, wall_z = road_z;
	for (const Rect2 &building : buildings) {
		const float west = building.position.x, east = building.get_end().x, north = building.position.y;
		if (place.x <= west || place.x >= east || place.z >= north || north >= road_z)
			continue;
		x = end_x < place.x ? std::min(x, west) : std::max(x, east);
		wall_z = std::min(wall_z, north);
	}
	if (x == place.x)
		return place;
	const float z = std::max(place.z, wall_z - kBehindWall);
	return Vector3(lane_to(x, z, road_z, buildings), 0, z);
}

} // namespace godot
