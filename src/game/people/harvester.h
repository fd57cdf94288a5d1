#pragma once

#include "support/color.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

class FieldCore;
class PileCore;

// A tractor that drives up and down its field for ever, cuts what is ripe and throws the goods onto the pallet.
// Set field, pallet, crop, per, color and farmer before it enters the tree; without a field it stands still.
class Harvester : public Node3D {
	GDCLASS(Harvester, Node3D)

public:
	void _ready() override;
	void _process(double delta) override;
	void set_level(int p_level); // also lets the field grow faster and the pallet hold more
	void _ship();

	static constexpr float kHandsFront = 5.6f; // metres of a field that it leaves to the hands

	FieldCore *field = nullptr;
	PileCore *pallet = nullptr;
	String crop = "egg";
	int per = 3; // plants per good
	float speed = 2.8f;
	Color color = "e53935"_c;
	const Node3D *farmer = nullptr; // it stops for him
	int level = 1;
	Node3D *model = nullptr, *rollers = nullptr;
	std::vector<Vector3> waypoints; // the ends of the rows, in driving order
	int next = 0;
	int cut = 0; // plants towards the next good
	int loaded = 0; // goods on board
	Vector3 velocity;

protected:
	static void _bind_methods();

private:
	void _build_model();
	void _plan_rows();
	float _yaw() const;
	Vector3 _off_the_fence(const Vector3 &place, float yaw) const;
	void _go_on();
	void _drive(const Vector3 &way, float dt);
	bool _move(const Vector3 &place, float yaw);
	void _back_up();
	bool _may_stand(const Vector3 &at, float yaw) const;
	bool _touches_farmer(const Vector3 &at, float yaw, float room) const;
	void _mow();

	int _rounded_off = 0; // hundredths of a plant, -50 to 49
	float _sets_off_s = 0; // until it first does: the hands leave its part before
	float _waits_s = 0; // for the farmer
	bool _turned_back = false; // it takes the rows in reverse order
	struct Pose {
		Vector3 at;
		float yaw;
	};
	std::vector<Pose> _trail; // where it has just been, the latest last
};

} // namespace godot
