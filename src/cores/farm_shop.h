#pragma once

#include "cores/core_util.h"
#include "cores/farm_items.h"
#include "cores/quorvel.h"

#include <godot_cpp/classes/cpu_particles3d.hpp>

#include <vector>

namespace godot {

class FieldCore;

// Switches smoke or dust on and off, and only when that changes.
inline void emit_while(CPUParticles3D *emitter, bool on) {
	if (emitter && emitter->is_emitting() != on)
		emitter->set_emitting(on);
}

// A field worker's mind: harvests until it can't carry more, brings the goods to a pallet, comes back.
class WorkerBrain : public WalkerBrain {
	GDCLASS(WorkerBrain, WalkerBrain)

protected:
	static void _bind_methods();

public:
	enum State : int32_t { TO_CROP, HARVEST, TO_PALLET, UNLOAD };

	// `spot`: where it stands to unload; `cells`: how many harvested plants make one good.
	void setup(Object *p_field, Object *p_pallet, const Vector3 &p_spot, int32_t p_cells, Object *p_puff, Object *p_sfx);
	void think(float dt) override;
	void enter_field(); // by its open front
	bool can_break() const { return state < TO_PALLET; }

	void set_state(int32_t v) { state = v; }
	int32_t get_state() const { return state; }

	int32_t state = TO_CROP;
	FieldCore *field = nullptr;
	PileCore *pallet = nullptr;
	Vector3 spot;
	int32_t cells = 3;
	CPUParticles3D *puff = nullptr;
	Object *sfx = nullptr;

private:
	void _harvest();
	void _unload(float step);
	Vector3 _before_field() const;

	float _front = 0; // the field's, as last seen
	int32_t _picked = 0; // plants towards the next good
	float _drop_t = 0; // towards the next good on the pallet
};

// A customer's mind: waits, gets cross, walks out.
class CustomerBrain : public WalkerBrain {
	GDCLASS(CustomerBrain, WalkerBrain)

protected:
	static void _bind_methods();

public:
	void think(float dt) override;

	// Makes it ready for the next customer; the caller sets the order and the bubble.
	void reset();
	void show_bubble(bool on);
	// 1, 0.7 or 0.4, as 32-bit floats: compare them as such.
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

	inline static float patience = 1; // of all customers

	int32_t want = 2;
	int32_t got = 0;
	bool leaving = false;
	bool vip = false;
	float wait = 0; // seconds
	String kind = "egg";
	Node3D *bubble = nullptr;

private:
	void _shrink(float metres_left);

	// as last passed on to the walker
	float _last_mood = -1;
	bool _last_bubble = false;
};

// A customer that nobody has seen yet.
struct CustomerGhost {
	String kind;
	int32_t n;
	bool vip;
	float wait; // seconds
	bool walk; // comes in from the road when it is shown

	int32_t units() const { return vip ? n + 2 : n; }
};

// A sell counter's timing: who comes, what they order, when the next good is handed over, who gives up.
// In view its customers are walkers made by the game class; out of view they stay ghosts and are served from the list.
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
	// Turns ghosts into walkers at the end of `queue`.
	virtual void show_ghosts() {}
	// Lays out the takings of the unseen sales and updates `settle_pending`.
	virtual void settle_cash() {}
	// The first customer leaves, and the others move up.
	void send_off_front(WalkerCore *front, CustomerBrain *mind);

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

	static constexpr float kLeaversLane = 2.3f; // metres beside the queue: there customers walk off

	inline static bool rush = false;
	inline static float spawn_mult = 1; // factor on the time between two customers
	inline static float serving = 1; // factor on the speed of counters, and of their customers

	String product = "egg"; // sold while `products` names fewer than two
	Array products;
	int32_t level = 1;
	PileCore *stock = nullptr;
	Array queue; // customer walkers, the first one at the counter
	float spawn_z = 22; // of the road that customers come from
	bool settle_pending = false;
	float clock = 0; // seconds of counter time

private:
	void _take_turn(double elapsed_s);
	void _tick(float dt);
	void _arrivals(float step, bool shown);
	void _push_ghost(bool walk);
	void _serve_ghosts(float step);
	void _serve_front(WalkerCore *front, CustomerBrain *mind, float step);
	void _give_up(WalkerCore *front, CustomerBrain *mind);
	int32_t _in_stock(const String &k) const { return stock ? stock->count_kind(k) : 0; }
	String _stocked_kind() const;
	bool _count_stuck(const String &k, float step);
	WalkerCore *_customer(int32_t i) const;
	static CustomerBrain *_mind_of(WalkerCore *customer);
	float _fill() const;
	float _unit_s() const;

	double _behind_s = 0; // time that it hasn't worked off yet
	float _spawn_t = 0; // until the next customer
	float _give_t = 0; // towards the front customer's next good
	float _switch_t = 0; // how long the front customer's kind has been out of stock while others are there
	float _serve_t = 0; // towards serving the front ghost
	FarThrottle _far;
	std::vector<CustomerGhost> _ghosts; // front first
};

// A machine's timing: when it works, how fast, which flavour comes next. The game class makes the goods.
class MachineCore : public Node3D {
	GDCLASS(MachineCore, Node3D)

protected:
	static void _bind_methods();
	void _notification(int what);

public:
	// Call it when recipe, flavours, piles and smoke are set: later changes of the recipes don't count.
	void slow_join();
	float interval() const; // seconds per batch
	// The flavour that can be made and that the output holds fewest of; "" if there is none.
	// `capped`: only those that don't fill their share of the output.
	String flavor(bool capped = true) const;

	static void set_boost(float v) { boost = v; }
	static float get_boost() { return boost; }
	void set_smoke(Object *v) { smoke = Object::cast_to<CPUParticles3D>(v); }
	void set_recipe(const Dictionary &v) { recipe = v; }
	Dictionary get_recipe() const { return recipe; }
	void set_flavors(const Dictionary &v) { flavors = v; }
	Dictionary get_flavors() const { return flavors; }
	void set_meat_pending(int32_t v) { meat_pending = v; }
	int32_t get_meat_pending() const { return meat_pending; }
	void set_pend_wait(float v) { pend_wait = v; }
	float get_pend_wait() const { return pend_wait; }
	void set_input(Object *v) { input = Object::cast_to<PileCore>(v); }
	Object *get_input() const { return input; }
	void set_output(Object *v) { output = Object::cast_to<PileCore>(v); }
	Object *get_output() const { return output; }
	void set_level_raw(int32_t v) { level = v; }
	int32_t get_level() const { return level; }

	inline static float boost = 1; // factor on every machine's speed

	Dictionary recipe; // kind: goods per batch
	Dictionary flavors; // product: its own recipe
	int32_t level = 1;
	int32_t meat_pending = 0; // made, but held back for the crew to bring
	float pend_wait = 0; // seconds that the crew has let it lie
	PileCore *input = nullptr;
	PileCore *output = nullptr;
	CPUParticles3D *smoke = nullptr;

private:
	struct Need {
		String kind;
		int32_t n;
	};
	using Recipe = std::vector<Need>;
	struct Flavour {
		String product;
		Recipe needs;
	};
	static Recipe _compile(const Dictionary &goods);
	bool _holds(const Need &need) const { return input->count_kind(need.kind) >= need.n; }
	const Flavour *_next_flavour(bool capped) const;
	uint64_t _missing_mask() const;
	bool _can_make(uint64_t missing) const;
	void _tick(float dt);

	// `recipe` and `flavors`, as slow_join has read them
	Recipe _inputs;
	std::vector<Flavour> _flavours;

	float _make_t = 0; // towards the next batch
	FarThrottle _far;
	uint64_t _need_mask = ~uint64_t(0); // as last shown on the need sign
	float _short_s = 0; // since something ran out
};

} // namespace godot
