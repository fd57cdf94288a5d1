#pragma once

#include "game/people/walker.h"

#include <initializer_list>

namespace godot {

class Machine;

// What the butchers and the grill cook share. Each acts out a round of work beside his machine and ends it by carrying
// all that the machine has made meanwhile to its output; the round takes the same time at every level. He and his props are
// children of the machine, and his points are in its frame.
//
// The engine knows only its subclasses, as plain Walkers. So nothing is cast to this class or bound on it.
class MachineCrew : public Walker {
public:
	void animate(float dt) override;

	Machine *machine = nullptr; // set before he is added
	Node3D *tray = nullptr; // shown while he carries the goods

protected:
	struct ArmPose {
		float until_s, left, right, rate;
	};
	static constexpr float kLater = 1e9f; // the last pose's `until_s`

	static Vector3 input_point() { return Vector3(-1.35f, 0, 1.3f); }
	static Vector3 output_point() { return Vector3(1.35f, 0, 1.3f); }

	// Call it from `_ready`. It defers `_setup`, which makes the props and ends with `start_at`.
	void dress(const Dictionary &look, float walking_speed, Node3D *p_tray);
	void start_at(const Vector3 &home);
	// A hidden, baked model under the machine.
	Node3D *add_prop(const String &key, const Callable &build, const Vector3 &position = Vector3());

	float tick(double delta); // runs the clocks; returns the seconds to act out, which may be 0
	void begin_task(std::initializer_list<Vector3> way); // starts the clocks again, and walks there first
	bool step_or_stand(float dt); // true once he stands at the end of his way
	void stand(float dt);
	void arms(float left, float right, float rate, float dt);
	void arms_by_time(float seconds, std::initializer_list<ArmPose> poses, float dt); // takes the first that isn't over
	bool hand_over(float dt); // at the output point; true when that is done
	void play(const String &sound);
	bool is_watched() const { return Quorvel::in_view(get_global_position(), 10); } // else drops and feathers are wasted

	float task_s = 0; // in the present task, with the walk to it
	float there_s = -1; // since he came to its place; -1 on the way
	float lean = 0; // the pitch that he settles in while he stands

private:
	bool started = false;
};

} // namespace godot
