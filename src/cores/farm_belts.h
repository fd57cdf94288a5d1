#pragma once

#include "cores/core_util.h"
#include "cores/farm_items.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>

#include <vector>

namespace godot {

// An order truck's clocks: it comes, waits for its goods, and leaves full or angry. The game class drives it.
class TruckCore : public Node3D {
	GDCLASS(TruckCore, Node3D)

protected:
	static void _bind_methods();

public:
	enum State : int32_t { AWAY, ARRIVE, WAIT, LEAVE };

	void core_join(Object *p_bed); // starts it
	void _process(double delta) override;
	// Call it after changing `order`.
	void order_changed();
	// The factor on the reward after the time that has passed.
	float speed_mult() const;

	void set_state(int32_t v) { state = v; }
	int32_t get_state() const { return state; }
	void set_order(const Dictionary &v) { order = v; }
	Dictionary get_order() const { return order; }
	void set_t(float v) { _t = v; }
	float get_t() const { return _t; }
	void set_elapsed(float v) { _elapsed = v; }
	float get_elapsed() const { return _elapsed; }
	void set_good_time(float v) { _good_time = v; }
	float get_good_time() const { return _good_time; }
	void set_hurried(bool v) { _hurried = v; }
	bool get_hurried() const { return _hurried; }

	int32_t state = AWAY;
	Dictionary order; // kind: count
	float _t = 4; // seconds until the next truck
	float _elapsed = 0; // seconds that this one has waited
	float _good_time = 30; // seconds up to which loading counts as fast
	bool _hurried = false; // it has honked
	PileCore *bed = nullptr;

private:
	struct Line {
		String kind;
		int32_t n;
	};
	void _wait(float dt, bool near_view);

	std::vector<Line> _lines; // the order
	FarThrottle _far;
	float _board_t = 0; // since the board was last drawn
};

// A belt: takes the goods that its destination lacks most from a pile and brings them there one by one.
// Its points are in world space, wherever its node stands.
class ConveyorCore : public Node3D {
	GDCLASS(ConveyorCore, Node3D)

protected:
	static void _bind_methods();

public:
	// Starts it, or lays it along other points: goods on it stay on it.
	void core_join(const Array &p_points, Object *p_sfx);
	void _process(double delta) override;
	Array goods() const; // on it now

	void set_src(Object *v) { src = Object::cast_to<PileCore>(v); }
	Object *get_src() const { return src; }
	void set_dst(const Ref<ZoneCore> &v) { dst = v; }
	Ref<ZoneCore> get_dst() const { return dst; }
	void set_kinds(const Array &v) { kinds = v; }
	Array get_kinds() const { return kinds; }
	void set_speed(float v) { speed = v; }
	float get_speed() const { return speed; }
	void set_spacing(float v) { spacing = v; }
	float get_spacing() const { return spacing; }
	void set_height(float v) { height = v; }
	float get_height() const { return height; }
	void set_force_after(float v) { force_after = v; }
	float get_force_after() const { return force_after; }

	PileCore *src = nullptr;
	Ref<ZoneCore> dst;
	Array kinds; // of two that are equally short, the first one here goes first
	float speed = 2; // metres a second
	float spacing = 0.75f; // least metres between two goods
	float height = 0.12f;
	float force_after = -1; // seconds after which a good is put down though there's no room; below 0: never
	Object *sfx = nullptr;

private:
	struct Load {
		ItemCore *it;
		float distance; // metres from the start
	};
	bool _seen(float margin) const;
	Vector3 point_at(float distance) const; // on the belt's surface
	void _advance(float dt);
	void _deliver(float dt);
	bool _may_deliver(const String &kind, float dt);
	void _take_in();

	std::vector<Vector3> _points;
	std::vector<float> _segments; // their lengths
	float _length = 0;
	std::vector<Load> _loads; // the one nearest the end first
	float _force_t = 0; // seconds that it has waited at the end
	FarThrottle _far;
};

} // namespace godot
