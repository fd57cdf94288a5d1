#include "game/people/walker.h"

#include "game/models/models.h"
#include "support/joints.h"
#include "support/maths.h"

namespace godot {

namespace {

constexpr float kSeatedDrop = 0.3f; // of the body, metres
constexpr float kSeatedLegs = 1.35f; // radians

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

	Models::set_yaw(model, yaw_along(facing));
	lift(parts[BODY], -kSeatedDrop);
	for (Part leg : { LEG_L, LEG_R })
		pitch_limb(leg, kSeatedLegs);
	for (Part arm : { ARM_L, ARM_R })
		pitch_limb(arm, arms);
}

void Walker::get_up() {
	_idle = false;
	lift(parts[BODY], 0);
	for (Part limb : { LEG_L, LEG_R, ARM_L, ARM_R })
		pitch_limb(limb, 0);
}

} // namespace godot
