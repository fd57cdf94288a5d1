#pragma once

#include "game/people/walker.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

class FarmSecurity;

// Keeps one post for one shift and sleeps in his booth through the other; for wolves he gets up at any hour.
// The staff's schedule doesn't apply to him. Set `security` before he enters the tree.
class Guard : public Walker {
	GDCLASS(Guard, Walker)

public:
	void _ready() override;
	void _process(double delta) override;
	bool on_duty() const;
	Vector3 home() const; // in front of his booth's door

	// --- Models (guard_models.cpp) ---
	static const Dictionary &look();
	static Node3D *stick_model(); // placed for the right arm

	FarmSecurity *security = nullptr;
	int post = 0; // index into the security's posts; while there is no such post he stands still
	bool night = false; // his shift
	bool asleep = false; // and hidden

protected:
	static void _bind_methods() {}

private:
	Vector3 _by_post(float dx, float z) const;
	void _walk_round(const Vector3 &to); // the buildings
	void _wake_up();
	bool _hunt_wolf(float dt); // false: there is none for him
	bool _hunt_thief(float dt);
	void _patrol(float dt);
	void _keep_watch(float dt);
	void _go_to_bed(float dt);
	void _head_for(const Vector3 &spot, float dt);
	void _chase(const Vector3 &intruder, float dt);

	float wander_t = 0; // until the next stroll
};

} // namespace godot
