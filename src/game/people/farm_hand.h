#pragma once

#include "game/people/walker.h"

#include <godot_cpp/core/class_db.hpp>

namespace godot {

class MeshInstance3D;
class Producer;

// The one worker who belongs to a producer: collects, milks, shears, picks or fishes, and carries the yield to the tray.
// He is its child, and all his points are in its frame. Set producer, product and the position before he enters the tree.
class FarmHand : public Walker {
	GDCLASS(FarmHand, Walker)

public:
	enum State { IDLE, TO_WORK, WORK, TO_TRAY, DROP, CAST, AWAIT_BITE, REEL_IN }; // only the fisher has the last three

	void _ready() override;
	void _process(double delta) override;
	void animate(float dt) override;

	State state() const { return _state; }

	Producer *producer = nullptr;
	String product = "milk";

	struct Stance {
		float height, pitch, left_leg, right_leg; // of the body, metres; radians
	};
	struct Craft; // how the work for one product goes

protected:
	static void _bind_methods() {}

private:
	static constexpr float kTraySide = 1.75f; // the x at which he stands beside it

	void _dress();
	void _enter(State state, float seconds);
	void _go_to_work(const Vector3 &spot);
	void _face_point(const Vector3 &point);
	void _face_animal();
	Node3D *_held_animal() const;

	void _plan();
	void _fetch_animal();
	Vector3 _next_spot() const;
	void _begin_work();
	void _work_pose(float dt);
	void _settle_into(const Stance &stance, float part);
	void _finish_work();
	void _straighten_up();
	void _carry(const Vector3 &via, float side);
	void _drop(float dt);

	// The fisher (farm_hand_fishing.cpp)
	void _gear();
	void _follow_jetty(float dt);
	void _walk_out();
	void _cast();
	void _fish_step(float dt);
	Vector3 _rod_tip() const;
	void _swing_rod(float part); // `part`: of the way to a pose
	void _await_bite(float part);
	void _reel_in(float part);
	void _after_catch();
	void _line_step();

	const Craft *_craft = nullptr;
	State _state = IDLE;
	float _t = 1.5f; // seconds left of the state
	Vector3 _facing; // the direction in which he works; none: as he came
	float _bent_s = 0; // until he has straightened up after his work
	Dictionary _held; // the animal that stands still for him
	int _stops = 0; // made in this round
	Node3D *_hand = nullptr; // what he carries to the tray
	Node3D *_stool = nullptr;

	struct Tackle {
		Node3D *rod = nullptr, *tip = nullptr, *bobber = nullptr;
		MeshInstance3D *fish = nullptr, *line = nullptr;
		Vector3 cast_at;
		bool bitten = false;
		int catches = 0; // since he last went to the tray
	} _tackle; // only the fisher has a rod
};

} // namespace godot
