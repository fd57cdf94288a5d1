#include "game/people/walker.h"

#include "game/models/models.h"
#include "support/joints.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/weak_node.h"

#include <algorithm>
#include <functional>
#include <vector>

namespace godot {

namespace {

constexpr float kSeatedDrop = 0.3f; // of the body, metres
constexpr float kSeatedLegs = 1.35f; // radians
constexpr float kChangesPose_s = 0.3f;

// Somebody who is sitting down or getting up. Tweens run too late for this: after the steps, but also after the crowds have
// taken over everybody's pose.
struct PoseChange {
	WeakNode<Walker> walker;
	std::function<void(float)> pose; // by the progress from 0 to 1
	float progress = 0;
};

std::vector<PoseChange> &changes() {
	static auto &all = lasting<std::vector<PoseChange>>();
	return all;
}

void change_pose(Walker *walker, std::function<void(float)> pose) {
	std::erase_if(changes(), [walker](const PoseChange &change) { return change.walker.get() == walker; });
	if (walker->is_seen())
		changes().push_back({ walker, std::move(pose) });
	else
		pose(1);
}

} // namespace

void Walker::pitch_limb(Part limb, float radians) {
	Models::set_pitch(parts[limb], radians);
}

void Walker::sit_down(const Vector3 &seat, const Vector3 &facing, float arms) {
	set_position(seat);
	path.clear();
	velocity = Vector3();
	_idle = true; // or the next step would pose it standing
	_idle_count = carried_count();

	const float yaw = model->get_rotation().y, turn = angle_between(yaw, yaw_along(facing));
	change_pose(this, [=, this](float k) {
		Models::set_yaw(model, yaw + k * turn);
		sink(k);
		for (Part arm : { ARM_L, ARM_R })
			bend(parts[arm], Vector3::AXIS_X, arms, k);
	});
}

void Walker::get_up() {
	const bool sits = parts[BODY]->get_position().y < -kSeatedDrop / 2;
	_idle = false;
	stand();
	change_pose(this, [=, this](float k) {
		if (!sits)
			return;
		if (_idle) // else each of his steps poses him anew
			stand();
		sink(1 - k);
	});
}

void Walker::stand() {
	lift(parts[BODY], 0);
	for (Part limb : { LEG_L, LEG_R, ARM_L, ARM_R })
		pitch_limb(limb, 0);
}

void Walker::sink(float part) {
	lift(parts[BODY], -kSeatedDrop, part);
	for (Part leg : { LEG_L, LEG_R })
		bend(parts[leg], Vector3::AXIS_X, kSeatedLegs, part);
}

void Walker::change_poses(float dt) {
	std::erase_if(changes(), [dt](PoseChange &change) {
		if (!change.walker)
			return true;
		change.progress = std::min(1.0f, change.progress + dt / kChangesPose_s);
		change.pose(change.progress);
		return change.progress == 1;
	});
}

} // namespace godot
