#include "game/people/machine_crew.h"

#include "game/models/models.h"
#include "game/sound/sfx.h"
#include "game/stations/machine.h"
#include "support/joints.h"

#include <algorithm>

namespace godot {

// --- Getting ready

void MachineCrew::dress(const Dictionary &look, float walking_speed, Node3D *p_tray) {
	build(look);
	model->set_scale({ 0.8f, 0.8f, 0.8f });
	speed = walking_speed;

	tray = p_tray;
	tray->set_position({ 0, 0.82f, -0.42f });
	tray->hide();
	model->add_child(tray);
	call_deferred("_setup");
}

void MachineCrew::start_at(const Vector3 &home) {
	set_position(home);
	started = true;
}

Node3D *MachineCrew::add_prop(const String &key, const Callable &build, const Vector3 &position) {
	Node3D *prop = Models::baked_mesh(key, build, true, false);
	prop->set_position(position);
	prop->hide();
	machine->add_child(prop);
	return prop;
}

// --- Tasks

float MachineCrew::tick(double delta) {
	const float dt = lod(delta);
	if (!started)
		return 0;
	task_s += dt;
	if (there_s >= 0)
		there_s += dt;
	return dt;
}

void MachineCrew::begin_task(std::initializer_list<Vector3> way) {
	task_s = 0;
	there_s = -1;
	walk_by(way);
}

bool MachineCrew::step_or_stand(float dt) {
	if (!arrived()) {
		step_path(dt);
		return false;
	}
	there_s = std::max(there_s, 0.0f);
	stand(dt);
	return true;
}

bool MachineCrew::hand_over(float dt) {
	face({ 1, 0, 0 }, dt);
	if (there_s > 0.35f && tray->is_visible()) {
		tray->hide();
		machine->deliver_meat(tray->get_global_position());
	}
	return there_s > 0.6f;
}

void MachineCrew::play(const String &sound) {
	Sfx::instance->play_at(sound, get_global_position(), get_instance_id());
}

// --- Poses

void MachineCrew::animate(float dt) {
	core_animate(dt, tray->is_visible());
}

void MachineCrew::stand(float dt) {
	const float settle = eased(10, dt);
	for (Part leg : { LEG_L, LEG_R })
		bend(parts[leg], Vector3::AXIS_X, 0, settle);
	lift(parts[BODY], 0, settle);
	bend(parts[BODY], Vector3::AXIS_Z, 0, settle);

	bend(model, Vector3::AXIS_X, lean, eased(6, dt));
	velocity = Vector3();
}

void MachineCrew::arms(float left, float right, float rate, float dt) {
	const float part = eased(rate, dt);
	bend(parts[ARM_L], Vector3::AXIS_X, left, part);
	bend(parts[ARM_R], Vector3::AXIS_X, right, part);
}

void MachineCrew::arms_by_time(float seconds, std::initializer_list<ArmPose> poses, float dt) {
	for (const ArmPose &pose : poses)
		if (seconds < pose.until_s)
			return arms(pose.left, pose.right, pose.rate, dt);
}

} // namespace godot
