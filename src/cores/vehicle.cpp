#include "cores/vehicle.h"

#include "support/maths.h"

#include <algorithm>

namespace godot {

namespace {

constexpr float kKerb = 0.8f; // metres between a vehicle's way and those who wait beside it
constexpr float kNearAhead = 12, kNearBehind = 4; // metres along the lane from a vehicle's nose; it is shorter than that

} // namespace

bool Vehicle::comes_by(const Vector3 &at, const Vector3 &way, bool can_turn_back) {
	const Vector2 here = from_above(at), next = here + from_above(way).normalized() * kKerb;
	bool comes = false;
	for (Vehicle *vehicle : all) {
		const Rect2 &closed = vehicle->way;
		const bool in_lane = here.y > vehicle->lane_z - vehicle->half_width && here.y < vehicle->lane_z + vehicle->half_width;
		if (in_lane && here.x > vehicle->nose_x)
			vehicle->next_x = std::min(vehicle->next_x, here.x);
		if ((!in_lane || can_turn_back) && closed.has_point(next) && !closed.has_point(here))
			comes |= vehicle->body && vehicle->body->can_process(); // or it is frozen with its land
	}
	return comes;
}

Vector3 Vehicle::clear_of_traffic(const Vector3 &place) {
	for (const Vehicle *vehicle : all) {
		const float ahead = place.x - vehicle->nose_x, aside = place.z - vehicle->lane_z, room = vehicle->half_width + kKerb;
		const bool is_near = ahead > -kNearBehind && ahead < kNearAhead && std::abs(aside) < room;
		if (is_near && vehicle->body && vehicle->body->can_process())
			return { place.x, place.y, vehicle->lane_z + std::copysign(room, aside) };
	}
	return place;
}

} // namespace godot
