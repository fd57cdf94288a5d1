#include "support/lanes.h"

#include "support/maths.h"

#include <godot_cpp/variant/variant.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kLongestDetour = 20;
constexpr float kBehindWall = 1.5f; // a windmill's sails reach that far
constexpr float kFromWalls = 0.5f; // too wide for the gap between a house and its own fence
constexpr float kFar = 80; // metres along the farm

bool crosses(const Vector2 &from, const Vector2 &to, const Rect2 &building) {
	const Vector2 offset = to - from, end = building.get_end();
	float enters = 0, leaves = 1; // parts of the offset
	for (int axis = 0; axis < 2; axis++) {
		const float to_start = building.position[axis] - from[axis], to_end = end[axis] - from[axis];
		if (offset[axis] == 0 && (to_start >= 0 || to_end <= 0))
			return false;
		if (offset[axis] != 0) {
			enters = std::max(enters, std::min(to_start / offset[axis], to_end / offset[axis]));
			leaves = std::min(leaves, std::max(to_start / offset[axis], to_end / offset[axis]));
		}
	}
	return enters < leaves;
}

// From corner to corner, the most promising first; straight through if there is no other way.
std::vector<Vector2> shortest_way(const Vector2 &from, const Vector2 &to, const std::vector<Rect2> &buildings) {
	struct Corner {
		Vector2 at;
		float length = INFINITY, rest = 0; // of the way to here, and at least from here on
		int before = 0;
		bool settled = false;
	};
	std::vector<Corner> corners = { { .at = from, .length = 0 }, { .at = to } };
	corners.reserve(2 + 4 * buildings.size());
	for (const Rect2 &building : buildings) {
		const Rect2 round = building.grow(0.01f);
		const Vector2 end = round.get_end();
		for (const Vector2 &at : { round.position, Vector2(end.x, round.position.y), end, Vector2(round.position.x, end.y) })
			corners.push_back({ .at = at, .rest = at.distance_to(to) });
	}

	while (!corners[1].settled) {
		const auto promise = [](const Corner &corner) { return corner.settled ? INFINITY : corner.length + corner.rest; };
		const int here = int(std::ranges::min_element(corners, {}, promise) - corners.begin());
		if (promise(corners[here]) == INFINITY)
			return { to };
		corners[here].settled = true;
		for (Corner &next : corners) {
			const float length = corners[here].length + corners[here].at.distance_to(next.at);
			if (length < next.length && std::ranges::none_of(buildings, [&](const Rect2 &building) { return crosses(corners[here].at, next.at, building); })) {
				next.length = length;
				next.before = here;
			}
		}
	}
	std::vector<Vector2> way;
	for (int i = 1; i != 0; i = corners[i].before)
		way.insert(way.begin(), corners[i].at);
	return way;
}

// A way between the houses of half a farm would take too long to find. This takes the lane that is nearer to its start:
// whoever chases somebody asks again and again, and would turn back each time that the other one came nearer to the other lane.
Array way_by_lane(const Vector3 &from, const Vector3 &to, const std::vector<Rect2> &buildings) {
	const float lane_z = from.z < (kShoreLaneZ + kRoadLaneZ) / 2 ? kShoreLaneZ : kRoadLaneZ;
	const float aside = std::copysign(kFar / 2, to.x - from.x);
	const Vector3 end(to.x - aside, 0, lane_z);
	Array way = way_round(from, { from.x + aside, 0, lane_z }, buildings);
	way.append(end);
	way.append_array(way_round(end, to, buildings));
	return way;
}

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
	bool is_free = true;
	for (const Rect2 &building : buildings) {
		const float west = building.position.x, east = building.get_end().x, north = building.position.y;
		if (place.x <= west - kHalfLane || place.x >= east + kHalfLane || place.z >= north || north >= road_z)
			continue;
		is_free = false;
		if (place.x > west && place.x < east)
			x = end_x < place.x ? std::min(x, west) : std::max(x, east);
		wall_z = std::min(wall_z, north);
	}
	if (is_free)
		return place;
	const float z = std::max(place.z, wall_z - kBehindWall);
	return Vector3(lane_to(x, z, road_z, buildings), 0, z);
}

// Few buildings are ever in the way: each is looked at only once a way has led through it.
Array way_round(const Vector3 &from, const Vector3 &to, const std::vector<Rect2> &buildings) {
	if (std::abs(to.x - from.x) > kFar)
		return way_by_lane(from, to, buildings);
	const Rect2 surroundings = Rect2(from_above(from), Vector2()).expand(from_above(to)).grow(kLongestDetour);
	std::vector<Rect2> ahead, in_the_way;
	for (const Rect2 &building : buildings) {
		if (!surroundings.intersects(building))
			continue;
		float room = kFromWalls; // less for one who stands at the wall
		while (room >= 0 && (building.grow(room).has_point(from_above(from)) || building.grow(room).has_point(from_above(to))))
			room -= 0.1f;
		if (room >= 0)
			ahead.push_back(building.grow(room));
	}
	std::vector<Vector2> way;
	for (bool is_free = false; !is_free;) {
		way = shortest_way(from_above(from), from_above(to), in_the_way);
		is_free = true;
		Vector2 at = from_above(from);
		for (const Vector2 &corner : way) {
			const auto met = std::partition(ahead.begin(), ahead.end(), [&](const Rect2 &area) { return !crosses(at, corner, area); });
			is_free &= met == ahead.end();
			in_the_way.insert(in_the_way.end(), met, ahead.end());
			ahead.erase(met, ahead.end());
			at = corner;
		}
	}
	Array corners;
	for (const Vector2 &corner : way)
		corners.append(on_ground(corner));
	return corners;
}

Vector3 Route::next_leg(const Vector3 &at, const Vector3 &goal, const std::vector<Rect2> &buildings, float dt) {
	if ((look_s -= dt) <= 0 || ground_distance(corners.back(), goal) > 1) {
		look_s = 0.5f;
		corners = way_round(at, goal, buildings);
	}
	if (corners.size() > 1 && ground_distance(corners.front(), at) < 0.1f)
		corners.pop_front();
	return on_ground(from_above(Vector3(corners.front()) - at));
}

} // namespace godot
