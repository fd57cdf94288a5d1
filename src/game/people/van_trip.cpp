#include "game/people/van_trip.h"

#include "cores/quorvel.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/classes/viewport.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kLaneZ = -0.55f; // between the road and the price tiles before the houses: people cross it, but nobody walks along
constexpr float kHalfWidth = 0.85f, kHalfLength = 1.8f;
constexpr float kApproach = 22; // metres
constexpr float kDrive_s = 1.6f, kStop_s = 1.4f;
constexpr float kSight = 5, kDistance = 0.6f; // metres ahead within which it slows down, and at which it stops
constexpr float kReaction_s = 0.25f;

// With some room before and behind it, for a camera that moves
bool is_seen_at(float x, const Node3D *van) {
	const Camera3D *camera = Quorvel::in_view({ x, 0, kLaneZ }, kHalfLength) ? van->get_viewport()->get_camera_3d() : nullptr;
	return camera && (camera->is_position_in_frustum({ x - 2 * kHalfLength, 0, kLaneZ }) || camera->is_position_in_frustum({ x + 2 * kHalfLength, 0, kLaneZ }));
}

// Where it can appear unseen: at the stop itself, if one sees the way to it but not the stop
float start_for(float stop_x, const Node3D *van) {
	float x = stop_x - kApproach;
	if (is_seen_at(x, van) && !is_seen_at(stop_x, van))
		return stop_x;
	while (is_seen_at(x, van))
		x -= kHalfLength;
	return x;
}

} // namespace

Vector3 VanTrip::stop_for(const Vector3 &place) {
	return Vector3(place.x, 0, kLaneZ);
}

VanTrip::VanTrip(Node3D *van, const Vector3 &stop, std::function<void()> unload) :
		_stop(stop), _unload(std::move(unload)), _approach(stop.x - start_for(stop.x, van)),
		_drive_s(kDrive_s * std::sqrt(std::max(_approach / kApproach, 1.0f))) {
	_vehicle.body.set(van);
	_vehicle.lane_z = kLaneZ;
	_vehicle.half_width = kHalfWidth;
	van->set_global_position(stop - Vector3(_approach, 0, 0));
	van->show();
}

VanTrip::~VanTrip() {
	std::erase(Vehicle::all, &_vehicle);
}

bool VanTrip::step(float dt) {
	Node3D *van = this->van();
	if (!van)
		return false;
	const float from_x = van->get_global_position().x;
	_look_ahead(from_x, dt);
	_t += _stage == STANDS ? dt : _pace * dt;
	float beside = 0; // metres from the stop
	switch (_stage) {
		case COMES: {
			const float left = 1 - _t / _drive_s;
			if (left > 0) {
				beside = -_approach * left * left;
				break;
			}
			_stage = STANDS;
			_t = 0;
			van->set_global_position(_stop);
			_unload();
			break;
		}
		case STANDS:
			if (_t >= kStop_s) {
				_stage = LEAVES;
				_t = 0;
			}
			break;
		case LEAVES: {
			const float part = _t / kDrive_s;
			beside = kApproach * part * part;
			if (part < 1 || is_seen_at(from_x, van))
				break;
			van->hide();
			return false;
		}
	}
	van->set_global_position(_stop + Vector3(beside, 0, 0));
	_speed = (_stop.x + beside - from_x) / std::max(dt, 0.001f);
	return true;
}

void VanTrip::_look_ahead(float x, float dt) {
	std::erase(Vehicle::all, &_vehicle);
	if (!is_seen_at(x, van())) {
		_pace = 1;
		_held_s = 0;
		return;
	}
	_vehicle.nose_x = x + kHalfLength;
	for (const Vehicle *other : Vehicle::all)
		if (other->nose_x > _vehicle.nose_x && other->body && other->body->can_process()) // or it is frozen with its land
			_vehicle.next_x = std::min(_vehicle.next_x, other->nose_x - 2 * kHalfLength);
	Vehicle::all.push_back(&_vehicle);
	const float room = (_vehicle.next_x - _vehicle.nose_x - kDistance) / kSight;
	_pace = std::clamp(room, 0.0f, std::min(_pace + dt / kDrive_s, 1.0f)); // after a wait it speeds up as after a stop
	_vehicle.next_x = INFINITY;
	_held_s = _pace < 0.1f && _stage != STANDS ? _held_s + dt : 0;
	_vehicle.way = is_held_up() ? Rect2() : Rect2(x - kHalfLength, kLaneZ - kHalfWidth, 2 * kHalfLength + kReaction_s * _speed, 2 * kHalfWidth);
}

} // namespace godot
