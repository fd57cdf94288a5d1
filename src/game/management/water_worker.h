#pragma once

#include "game/management/farm_water.h"
#include "game/people/walker.h"

namespace godot {

// Carries water from the lake to the tank that needs it most. `farm` and `index` are set before it enters the tree.
class WaterWorker : public Walker {
	GDCLASS(WaterWorker, Walker)

public:
	enum class State { IDLE, TO_LAKE, FILLING, TO_TANK, POURING };

	void _ready() override;
	void _process(double delta) override;
	void _exit_tree() override { _release(); }
	bool can_break() override { return state == State::IDLE; }
	bool quiet() override { return state == State::IDLE; }
	void release_claims() override;

	FarmWater *farm = nullptr;
	int index = 0; // among the water workers: each has a waiting spot of its own
	State state = State::IDLE;
	FarmWater::Tank target; // null while idle
	int reserved = 0; // its own part of the target's

protected:
	static void _bind_methods() {}

private:
	void _next_job();
	void _wait_by_the_lake();
	void _fill(float dt);
	void _carry(float dt);
	void _pour();
	void _enter(State next);
	void _release();
	void _walk(const Vector3 &dest);
	void _keep_footing();
	void _bend_over(float radians, float part);
	int _carried() const;

	float _step_s = 0; // until the next thought, or the next good
	float _check_s = 0; // until it checks that the target's station still stands
	float _footing = 0; // metres above the ground
};

} // namespace godot
