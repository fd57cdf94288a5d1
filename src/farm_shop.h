#pragma once

#include "core_util.h"
#include "farm_items.h"
#include "quorvel.h"

#include <vector>

namespace godot {

/// A customer's mind: waits, gets cross, walks out.
class CustomerBrain : public WalkerBrain {
	GDCLASS(CustomerBrain, WalkerBrain)

protected:
	static void _bind_methods();

public:
	void think(float dt) override;

	/// For the next customer; the order and the bubble are the caller's.
	void reset();
	void show_bubble(bool on);
	/// 1, 0.7 or 0.4, as 32-bit floats: compare them as such.
	static float mood_for(float wait_s);
	float mood_mult() const { return mood_for(wait); }

	void set_bubble(Object *b) { bubble = Object::cast_to<Node3D>(b); }
	static void set_patience(float v) { patience = v; }
	static float get_patience() { return patience; }
	void set_want(int32_t v) { want = v; }
	int32_t get_want() const { return want; }
	void set_got(int32_t v) { got = v; }
	int32_t get_got() const { return got; }
	void set_leaving(bool v) { leaving = v; }
	bool get_leaving() const { return leaving; }
	void set_vip(bool v) { vip = v; }
	bool get_vip() const { return vip; }
	void set_wait(float v) { wait = v; }
	float get_wait() const { return wait; }
	void set_kind(const String &v) { kind = v; }
	String get_kind() const { return kind; }

	inline static float patience = 1; // everybody's

	int32_t want = 2;
	int32_t got = 0;
	bool leaving = false;
	bool vip = false;
	float wait = 0; // seconds
	String kind = "egg";
	Node3D *bubble = nullptr;

private:
	// as last told to the walker
	float _last_mood = -1;
	bool _last_bubble = false;
};

/// A customer that nobody has seen yet.
struct CustomerGhost {
	String kind;
	int32_t n;
	bool vip;
	float wait; // seconds
	bool walk; // comes in from the road when it is shown

	int32_t units() const { return vip ? n + 2 : n; }
};

/// A sell counter's timing: who comes, what they order, when the next good is handed over, who gives up.
/// In view its customers are walkers made by the game class; out of view they stay ghosts and are served from the list.
class CounterCore : public Node3D {
	GDCLASS(CounterCore, Node3D)

protected:
	static void _bind_methods();

public:
	void slow_join();
	Vector3 slot(int32_t i) const; // in the queue, in the world
	int32_t stocked() const;
	int32_t waiting() const { return int32_t(queue.size()) + ghost_count(); }
	int32_t ghost_count() const { return int32_t(_ghosts.size()); }
	Dictionary peek_ghost() const;
	void pop_ghost();
	/// Turns ghosts into walkers at the end of `queue`.
	virtual void show_ghosts() {}
	/// Lays out the takings of the unseen sales and updates `settle_pending`.
	virtual void settle_cash() {}

	static void set_rush(bool v) { rush = v; }
	static void set_spawn_mult(float v) { spawn_mult = v; }
	static float get_spawn_mult() { return spawn_mult; }
	void set_product(const String &v) { product = v; }
	String get_product() const { return product; }
	void set_products(const Array &v) { products = v; }
	Array get_products() const { return products; }
	void set_queue(const Array &v) { queue = v; }
	Array get_queue() const { return queue; }
	void set_spawn_z(float v) { spawn_z = v; }
	float get_spawn_z() const { return spawn_z; }
	void set_settle_pending(bool v) { settle_pending = v; }
	bool get_settle_pending() const { return settle_pending; }
	void set_clock(float v) { clock = v; }
	float get_clock() const { return clock; }
	void set_stock(Object *v) { stock = Object::cast_to<PileCore>(v); }
	Object *get_stock() const { return stock; }
	void set_level_raw(int32_t v) { level = v; }
	int32_t get_level() const { return level; }

	inline static bool rush = false;
	inline static float spawn_mult = 1; // on the time between two customers

	String product = "egg"; // sold while `products` names fewer than two
	Array products;
	int32_t level = 1;
	PileCore *stock = nullptr;
	Array queue; // customer walkers, the first one at the counter
	float spawn_z = 22; // of the road they come from
	bool settle_pending = false;
	float clock = 0; // seconds of counter time

private:
	void _tick(float dt);
	void _arrivals(float step, bool shown);
	void _push_ghost(bool walk);
	void _serve_ghosts(float step);
	void _serve_front(WalkerCore *front, CustomerBrain *mind, float step);
	void _give_up(WalkerCore *front, CustomerBrain *mind);
	int32_t _in_stock(const String &k) const { return stock ? stock->count_kind(k) : 0; }
	String _stocked_kind() const;
	bool _order_stuck(const String &k, float step, bool &change);
	WalkerCore *_customer(int32_t i) const;
	static CustomerBrain *_mind_of(WalkerCore *customer);
	float _fill() const;
	float _unit_s() const;

	float _spawn_t = 0; // until the next customer
	float _give_t = 0; // towards the front customer's next good
	float _switch_t = 0; // since the front one's kind ran out while others are there
	float _serve_t = 0; // towards serving the front ghost
	FarThrottle _far;
	std::vector<CustomerGhost> _ghosts; // front first
};

} // namespace godot
