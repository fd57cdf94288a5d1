#pragma once

#include "cores/quorvel.h"

#include <godot_cpp/variant/dictionary.hpp>

namespace godot {

class Label3D;
class StackCarrier;

// Every person: a body made from a look, a carried stack and, for staff, a level that grows with the jobs done.
// `model` and `parts` are the core's.
class Walker : public WalkerCore {
	GDCLASS(Walker, WalkerCore)

public:
	enum Part { BODY, LEG_L, LEG_R, ARM_L, ARM_R }; // indices into `parts`

	// --- Body ---
	static Color any_staff_skin();
	void build(const Dictionary &cfg); // once
	void _grab_parts(Node3D *m);
	void step_path(float dt); // for those without a brain: walks, and animates while that is seen
	virtual void animate(float dt);
	bool has_joints() const { return !knees.is_empty(); }

	// --- Poses (walker_poses.cpp) ---
	void pitch_limb(Part limb, float radians); // forwards
	void sit_down(const Vector3 &seat, const Vector3 &facing, float arms); // stops there; `facing`: a direction
	void get_up();
	static void change_poses(float dt); // of all who are just doing either, after their own step

	// --- What the work schedule asks ---
	bool rest_tick(float dt) { return rest_step(dt); } // true: the schedule has control of the walker for this frame
	bool rest_due(float t) override;
	virtual bool can_break() { return true; }
	virtual bool urgent() { return false; } // the job can't be left at all
	virtual void release_claims() {}
	virtual bool quiet() { return false; } // nothing urgent to do
	void set_cover(bool on); // for a colleague who rests

	// --- Staff ---
	static int level_for_jobs(int64_t jobs);
	void make_staff(float spd, int cap); // after `build`
	void work_done(int n);
	void set_cap_bonus(int bonus);
	void _staff_apply(bool pop);

	StackCarrier *stack = nullptr;
	bool no_carry_pose = false; // the arms swing, whatever is carried
	Array limbs; // `parts`, as the model kit takes them
	Array knees, elbows; // left, right; only a detailed person has them

	String staff_id; // under which the farm counts its jobs; empty: it neither levels nor rests
	int staff_level = 1;
	Label3D *level_label = nullptr;
	bool covering = false;
	Label3D *cover_label = nullptr;

protected:
	static void _bind_methods();
	virtual bool limbs_cast_shadows() const { return false; }
	virtual bool carries_in_front() const { return false; } // else on the back, with swinging arms

private:
	void stand();
	void sink(float part); // of the way from his pose to that of somebody who sits

	int64_t jobs_done() const;
	void fit_capacity();
	Node3D *lines(); // holds "x2" and the level; made when first needed
	void celebrate_level();

	float base_speed = 0;
	int base_capacity = 0; // 0: not staff
	int cap_bonus = 0;
};

} // namespace godot
