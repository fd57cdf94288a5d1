#pragma once

#include "cores/core_util.h"
#include "cores/farm_items.h"
#include "support/lanes.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/core/class_db.hpp>

namespace godot {

// The clocks of a place that makes a good: when one is due, when the animals get hungry, when feed is bought.
// The game class decides everything that needs knowledge of the game.
class ProducerCore : public Node3D {
	GDCLASS(ProducerCore, Node3D)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	// Starts it. `full`: the sign over a full tray; `carried`: a farm hand brings the goods;
	// `work`: seconds until the animals may be overworked.
	void core_join(Object *p_tray, Object *p_full, bool p_carried, float work);
	void _process(double delta) override;
	virtual void animate(float dt) {}
	virtual void regrow_tick(float dt) {}

	void set_regrows(bool v) { regrows = v; }
	void set_hungry_label(Object *v) { hungry_label = Object::cast_to<Node3D>(v); }
	void set_trough(Object *v) { trough = Object::cast_to<PileCore>(v); }
	Object *get_trough() const { return trough; }
	void set_tray(Object *v) { tray = Object::cast_to<PileCore>(v); }
	Object *get_tray() const { return tray; }
	void set_fed(int32_t v) { _fed = v; }
	int32_t get_fed() const { return _fed; }
	void set_catch_pending(int32_t v) { catch_pending = v; }
	int32_t get_catch_pending() const { return catch_pending; }
	void set_catch_wait(float v) { _catch_wait = v; }
	float get_catch_wait() const { return _catch_wait; }
	void set_hunger(float v) { hunger = v; }
	float get_hunger() const { return hunger; }
	void set_work_t(float v) { _work_t = v; }
	float get_work_t() const { return _work_t; }

	PileCore *tray = nullptr;
	PileCore *trough = nullptr; // none: the place needs no feed
	Node3D *full = nullptr;
	Node3D *hungry_label = nullptr;
	bool carried = false;
	bool regrows = false; // needs regrow_tick
	int32_t _fed = 0; // portions left of the feed last eaten, for the game class
	int32_t catch_pending = 0; // made, but not brought to the tray yet
	float _catch_wait = 0; // seconds that it has waited for that
	float hunger = 0; // seconds without feed
	float _work_t = 120; // seconds until the animals may be overworked

private:
	void _feed(float dt, bool has_room);
	void _hunger_step(float dt, bool starving);

	FarThrottle _far;
	float _anim_dt = 0; // since the animals last moved
	float _full_s = 0; // since the tray filled up
	float _feed_t = 1; // until feed is bought
	float _make_t = 0; // towards the next good
	float _interval = 1; // seconds per good, as last worked out
	float _interval_t = 0; // until it is worked out again
	int32_t _buys_feed = -1; // -1: not asked yet
	bool _services_ok = false;
};

// How a pet moves: it goes to a point or heels beside its lead, and its limbs move while it is seen.
// The game class decides where it goes. It has the same parent as its lead.
class PetCore : public Node3D {
	GDCLASS(PetCore, Node3D)

protected:
	static void _bind_methods();

public:
	// Starts it. `follows`: slows down as it arrives, and catches up with a lead that is far away;
	// `body`: what bobs when there is no rig.
	void core_join(bool p_horse, bool p_follows, Object *p_body);
	// `legs`: [upper, lower] of front left, front right, hind left, hind right.
	void core_rig(Object *p_rig, const Array &p_legs, Object *p_neck, Object *p_head, Object *p_jaw, Object *p_tail);
	// Sends it to a point. `top`: metres a second; `working`: it has a job there; `home`: it may stay far from its lead.
	void core_set(Object *p_lead, const Vector3 &p_goal, float p_top, bool p_working, bool p_home);
	// Lets it walk beside the lead. `heel`: how far aside and behind; `side`: 1 on its right, -1 on its left.
	void core_heel(Object *p_lead, const Vector2 &p_heel, float p_side, float p_top);
	void _process(double delta) override;

	void set_speed(float v) { _speed = v; }
	float get_speed() const { return _speed; }

	bool horse = false;
	bool follows = false;
	bool working = false;
	bool home = false;
	WeakNode<Node3D> lead;
	Vector3 goal;
	Vector2 heel;
	float side = 1;
	float top = 0;
	float _speed = 0; // smoothed, metres a second
	const std::vector<Rect2> *buildings = nullptr; // the farm's, which it goes round
	Route route;

private:
	static constexpr int kTrail = 8;
	struct Leg {
		Node3D *upper, *lower;
	};
	void _heel_goal(const Node3D *leader);
	void _follow_trail(const Vector3 &lead_at);
	float _walk(const Vector3 &leg, float pace, float dt);
	void _bob(bool moved, float pace, float dt);
	void _gait(float dt);
	void _look_around(float walk, float dt);

	bool _heeling = false;
	Vector3 _trail[kTrail]; // where the lead went, the oldest first: horses walk in its footsteps
	int _trail_n = 0;
	float _think_t = 0;

	Node3D *_body = nullptr;
	Node3D *_rig = nullptr, *_rig_body = nullptr, *_neck = nullptr, *_head = nullptr, *_jaw = nullptr, *_tail = nullptr;
	Leg _legs[4] = {};
	float _gait_phase = 0; // radians
	float _idle_t = 0; // seconds spent standing
	float _look = 0; // radians to the side
	float _look_t = 0; // until it looks elsewhere
};

} // namespace godot
