#pragma once

#include "cores/vehicle.h"

#include <functional>

namespace godot {

// A van comes along beside the road, stops to unload, and drives on until nobody sees it. It waits for those who cross its lane.
class VanTrip {
public:
	static Vector3 stop_for(const Vector3 &place);

	VanTrip(Node3D *van, const Vector3 &stop, std::function<void()> unload);
	VanTrip(const VanTrip &) = delete;
	~VanTrip();

	bool step(float dt); // false once the van has gone
	Node3D *van() const { return _vehicle.body.get(); }
	bool is_held_up() const { return _held_s > 1; }
	bool is_coming_to(const Vector3 &stop) const { return _stage == COMES && _stop == stop; }

private:
	enum Stage { COMES, STANDS, LEAVES };
	void _look_ahead(float x, float dt);

	Vehicle _vehicle;
	const Vector3 _stop;
	const std::function<void()> _unload;
	Stage _stage = COMES;
	float _t = 0; // seconds into the stage, without those for which it had to wait
	const float _approach, _drive_s; // metres and seconds from where it appears to its stop
	float _pace = 1; // 0 while it waits for somebody
	float _speed = 0; // metres a second
	float _held_s = 0;
};

} // namespace godot
