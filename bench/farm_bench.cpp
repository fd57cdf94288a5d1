// A big farm of bare simulation cores, for what no real farm can show: all of it in view at once, and twice its size.

#include "support/made_up_farm.h"
#include "ratio.h"

#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <ctime>

namespace godot {

namespace {

constexpr double kFrame_s = 1.0 / 60;
constexpr int kSecond = 60; // frames

// Walks here and there.
class BenchWanderer : public WalkerBrain {
	GDCLASS(BenchWanderer, WalkerBrain)

protected:
	static void _bind_methods() {}

public:
	void think(float dt) override {
		walker->lod(dt);
		if (walker->arrived())
			walker->walk_by({ walker->get_position() + Vector3(UtilityFunctions::randf_range(-6, 6), 0, UtilityFunctions::randf_range(-6, 6)) });
		if (walker->core_step(dt))
			walker->core_animate(dt, false);
	}
};

// 60 producers, 60 counters with full queues, 40 machines, 40 fields of 100 plants, 200 walkers, 5,000 goods; times `size`.
struct BigFarm {
	SceneTree *tree = memnew(SceneTree);
	TestFarm *farm = nullptr;
	std::vector<TestCounter *> counters;
	std::vector<TestProducer *> producers;
	std::vector<TestMachine *> machines;
	std::vector<PileCore *> pallets;

	BigFarm(int size, bool with_haulers) {
		register_made_up_classes();
		GDREGISTER_CLASS(BenchWanderer)
		UtilityFunctions::seed(1);
		see_everything();
		tree->_start();
		tree->get_root()->add_child(memnew(ItemBatchCore));
		farm = memnew(TestFarm);
		tree->get_root()->add_child(farm);
		for (int i = 0; i < 60 * size; i++) {
			producers.push_back(farm->producer(Vector3(i * 6, 0, 10), "egg", 1));
			counters.push_back(farm->counter(Vector3(i * 6, 0, 2), Array::make("egg", "flour")));
		}
		Dictionary wheat;
		wheat["wheat"] = 2;
		for (int i = 0; i < 40 * size; i++) {
			machines.push_back(farm->machine(Vector3(i * 9, 0, -10), "flour_mill", wheat, "flour"));
			pallets.push_back(farm->pile(Vector3(i * 9, 0, -14), 40));
			farm->source(pallets.back(), "wheat");
			farm->field_worker(farm->field(Rect2(i * 9, -20, 4.3f, 4.3f)), pallets.back(), "wheat");
		}
		const char *const groups[] = { "stall", "flour_mill" };
		for (int i = 0; i < 160 * size; i++) {
			const Vector3 at(i * 2, 0, 0);
			if (with_haulers)
				farm->hauler(at, groups[i % 2], i % 2 ? Array::make("wheat") : Array::make("egg", "flour"));
			else
				farm->walker(at, memnew(BenchWanderer));
		}
		for (int i = 0; i < 25 * size; i++)
			top_up(farm->pile(Vector3(i * 14, 0, 14)), "log", 100);
		run(20 * kSecond);
	}
	~BigFarm() {
		memdelete(tree);
		see_everything();
	}

	// Keeps the machines and houses at work, and the counters a little short of what their customers want.
	void supply() {
		for (TestCounter *counter : counters)
			top_up(counter->stock, "egg", counter->stock->count_kind("egg") + 1);
		for (TestMachine *machine : machines) {
			top_up(machine->input, "wheat", 15);
			sell(machine->output, 20);
		}
		for (TestProducer *producer : producers)
			sell(producer->tray, 20);
		for (PileCore *pallet : pallets)
			sell(pallet, 20);
	}
	void top_up(PileCore *pile, const char *kind, int most) {
		for (int n = pile->count_kind(kind); n < most; n++)
			pile->add(farm->make(kind, pile->get_global_position()));
	}
	void sell(PileCore *pile, int left) {
		while (pile->count() > left)
			farm->take_away(pile->take(), &TestFarm::Book::sold);
	}
	// Returns the seconds that a frame takes.
	double run(int frames) {
		double spent_s = 0;
		for (int i = 0; i < frames; i++) {
			if (i % kSecond == 0)
				supply();
			const std::clock_t start = std::clock(); // of this process alone: others may be busy
			tree->_frame(kFrame_s);
			spent_s += double(std::clock() - start) / CLOCKS_PER_SEC;
		}
		return spent_s / frames;
	}
};

// Five seconds after the view has left, against the same farm when all of it is in view.
void farm_out_of_view(benchmark::State &state) {
	BigFarm big(1, true);
	std::vector<double> ratios;
	for (auto _ : state) {
		see_everything();
		big.run(5 * kSecond);
		const double seen_s = big.run(3 * kSecond);
		see_nothing();
		big.run(5 * kSecond);
		const double unseen_s = big.run(3 * kSecond);
		state.SetIterationTime(unseen_s);
		ratios.push_back(unseen_s / seen_s);
		state.counters["seen_us"] = seen_s * 1e6;
	}
	report_ratio(state, ratios, 0.25);
}
BENCHMARK(farm_out_of_view)->UseManualTime()->Iterations(5);

// Twice the farm. Without haulers: they look at every source.
void farm_of_twice_the_size(benchmark::State &state) {
	std::vector<double> ratios;
	for (auto _ : state) {
		const double plain_s = BigFarm(1, false).run(3 * kSecond);
		const double twice_s = BigFarm(2, false).run(3 * kSecond);
		state.SetIterationTime(twice_s);
		ratios.push_back(twice_s / plain_s);
	}
	report_ratio(state, ratios, 3);
}
BENCHMARK(farm_of_twice_the_size)->UseManualTime()->Iterations(3);

} // namespace

} // namespace godot
