#pragma once

// A farm of simulation cores alone: bare boxes, and made-up game classes with the methods that the cores call by name.
// It keeps books of every good. The tests and the benchmarks use it.

#include "cores/farm_animals.h"
#include "cores/farm_belts.h"
#include "cores/farm_fields.h"
#include "cores/farm_items.h"
#include "cores/farm_shop.h"
#include "cores/hauler_brain.h"
#include "cores/quorvel.h"

#include <godot_cpp/classes/box_mesh.hpp>

#include <vector>

namespace godot {

class TestFarm;

// A good with a mesh, and a rig that only takes notes.
class TestGood : public ItemCore {
	GDCLASS(TestGood, ItemCore)

protected:
	static void _bind_methods() { ClassDB::bind_method(D_METHOD("_show_rig", "on"), &TestGood::_show_rig); }

public:
	void _process(double delta) override {
		steps++;
		ItemCore::_process(delta);
	}
	void _show_rig(bool on) {
		rig_shown(on);
		rigs += on;
	}
	void _transform_changed() override { moves++; }
	int rigs = 0; // times that the rig was asked for
	int steps = 0, moves = 0;
};

// All goods of a kind share a mesh, as the model kit's do.
struct GoodMaker {
	TestGood *make(const String &kind);

private:
	std::vector<std::pair<String, Ref<Mesh>>> meshes;
};

// Counts the calls that it gets.
class TestStack : public StackCore {
	GDCLASS(TestStack, StackCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("_rope", "i", "b", "a"), &TestStack::_rope);
		ClassDB::bind_method(D_METHOD("_ropes", "n"), &TestStack::_ropes);
	}

public:
	void _rope(int32_t, const Vector3 &, const Vector3 &) {}
	void _ropes(int32_t n) { ropes = n; }
	void cart_changed(int32_t n) override { animals = n; }
	int ropes = 0, animals = 0;
};

// A person of five boxes with a stack.
class TestWalker : public WalkerCore {
	GDCLASS(TestWalker, WalkerCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("new_item"), &TestWalker::new_item);
		ClassDB::bind_method(D_METHOD("work_done", "n"), &TestWalker::work_done, DEFVAL(1));
	}

public:
	void build();
	Object *new_item();
	void work_done(int32_t n) { done += n; }
	bool rest_due(float) override { return rests; }
	TestFarm *farm = nullptr;
	bool rests = false; // the schedule has control of it
	String product; // of a field worker
	int done = 0;
};

class TestCustomer : public TestWalker {
	GDCLASS(TestCustomer, TestWalker)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("mood_changed", "m"), &TestCustomer::mood_changed);
		ClassDB::bind_method(D_METHOD("lift_face", "up"), &TestCustomer::lift_face);
		ClassDB::bind_method(D_METHOD("gone"), &TestCustomer::gone);
		ClassDB::bind_method(D_METHOD("change_order", "k"), &TestCustomer::change_order);
	}

public:
	void mood_changed(float m) { moods.push_back(m); }
	void lift_face(bool up) { face_up = up; }
	void gone();
	void change_order(const String &k) {
		mind->kind = k;
		mind->wait += 6;
	}
	Ref<CustomerBrain> mind;
	std::vector<float> moods;
	bool face_up = false, is_gone = false;
};

// Sells for real, and keeps the books.
class TestCounter : public CounterCore {
	GDCLASS(TestCounter, CounterCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("give", "front"), &TestCounter::give);
		ClassDB::bind_method(D_METHOD("serve", "front"), &TestCounter::serve);
		ClassDB::bind_method(D_METHOD("_pay", "k", "n", "vip", "m", "quiet"), &TestCounter::_pay, DEFVAL(false));
	}

public:
	struct Sale {
		String kind;
		int n;
		float mood;
		bool quiet;
	};
	void give(Object *front);
	void serve(Object *front);
	void _pay(const String &k, int32_t n, bool vip, float m, bool quiet);
	void show_ghosts() override;
	void settle_cash() override { settle_pending = false; }
	std::vector<Sale> sales;
	TestFarm *farm = nullptr;
};

// Lays goods on its tray, and eats one from the trough for each if it has one.
class TestProducer : public ProducerCore {
	GDCLASS(TestProducer, ProducerCore)

protected:
	static void _bind_methods();

public:
	float interval() {
		asked++;
		return interval_s;
	}
	bool _eat();
	void made();
	void deliver_catch(const Vector3 &from);
	bool _bought_feed() { return buys_feed; }
	void _buy_feed() { bought++; }
	bool _feed_late() { return feeder_late; }
	bool services_ready() { return services; }
	bool sicken_hunger() {
		sick++;
		return falls_ill;
	}
	float overwork() {
		overworked++;
		return 300;
	}
	void animate(float dt) override { animated_s += dt; }
	void regrow_tick(float dt) override { regrown_s += dt; }

	TestFarm *farm = nullptr;
	String kind = "egg";
	float interval_s = 1;
	bool buys_feed = false, feeder_late = false, services = true, falls_ill = false;
	int asked = 0, eaten = 0, bought = 0, sick = 0, overworked = 0;
	float animated_s = 0, regrown_s = 0;
	Vector3 caught_at;
};

class TestMachine : public MachineCore {
	GDCLASS(TestMachine, MachineCore)

protected:
	static void _bind_methods() {
		ClassDB::bind_method(D_METHOD("make"), &TestMachine::make);
		ClassDB::bind_method(D_METHOD("show_need"), &TestMachine::show_need);
		ClassDB::bind_method(D_METHOD("deliver_meat", "from"), &TestMachine::deliver_meat);
	}

public:
	void make();
	void show_need() { needs_shown++; }
	void deliver_meat(const Vector3 &from) {
		delivered_at = from;
		meat_pending = 0;
		pend_wait = 0;
	}
	TestFarm *farm = nullptr;
	String product;
	int batches = 0, needs_shown = 0;
	Vector3 delivered_at;
};

class TestTruck : public TruckCore {
	GDCLASS(TestTruck, TruckCore)

protected:
	static void _bind_methods();

public:
	void arrive();
	void _update_board() { boards++; }
	void hurry() { hurries++; }
	void on_full() { leave(full); }
	void on_late() { leave(late); }
	void leave(int &how);

	TestFarm *farm = nullptr;
	Ref<ZoneCore> zone;
	Dictionary wants; // each time
	int boards = 0, hurries = 0, full = 0, late = 0;
};

// Drives the cores as the game's world does, and makes stations.
class TestFarm : public Node3D {
	GDCLASS(TestFarm, Node3D)

protected:
	static void _bind_methods() { ClassDB::bind_method(D_METHOD("play_at", "n", "pos", "src"), &TestFarm::play_at); }

public:
	struct Book {
		String kind;
		int made = 0, used = 0, eaten = 0, sold = 0, shipped = 0;
		int left() const { return made - used - eaten - sold - shipped; }
	};

	void _process(double delta) override {
		WalkerCore::tick_far(delta);
		Quorvel::slow_tick(delta);
		Quorvel::sync_poses(1.0 / 60);
	}
	void play_at(const String &n, const Vector3 &pos, int64_t src) { sounds++; }

	TestGood *make(const String &kind, const Vector3 &at);
	void take_away(ItemCore *it, int Book::*how);
	Book &book(const String &kind);

	template <class T>
	T *station(const Vector3 &at) {
		T *node = memnew(T);
		if constexpr (requires { node->farm; })
			node->farm = this;
		node->set_position(at);
		add_child(node);
		return node;
	}
	PileCore *pile(const Vector3 &at, int32_t most = 999);
	// Where goods are fetched from a pile, or brought to it.
	Ref<ZoneCore> source(PileCore *pile, const String &makes);
	Ref<ZoneCore> target(PileCore *pile, const String &group, const Dictionary &accepts);

	TestProducer *producer(const Vector3 &at, const String &kind, float interval_s, const String &feed = String());
	TestMachine *machine(const Vector3 &at, const String &group, const Dictionary &recipe, const String &product);
	TestCounter *counter(const Vector3 &at, const Array &kinds);
	FieldCore *field(const Rect2 &rect);
	ConveyorCore *belt(const Array &points, PileCore *from, const Ref<ZoneCore> &to, const Array &kinds);
	TestTruck *truck(const Vector3 &at, const Dictionary &wants);
	TestWalker *walker(const Vector3 &at, const Ref<WalkerBrain> &brain);
	TestWalker *field_worker(FieldCore *field, PileCore *pallet, const String &product);
	TestWalker *hauler(const Vector3 &at, const String &group, const Array &kinds);

	std::vector<TestGood *> living() const; // all goods that are somewhere

	std::vector<Book> books;
	std::vector<PileCore *> piles;
	Array zones;
	int sounds = 0;

private:
	GoodMaker maker;
	Node3D *goods = nullptr;
};

void register_made_up_classes();
void see_everything();
void see_nothing();

} // namespace godot
