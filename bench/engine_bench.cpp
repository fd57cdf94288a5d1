// What the game uses of the engine in every frame, against plain C++ that does the same.

#include "ratio.h"

#include <godot_cpp/classes/node3d.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/window.hpp>

#include <memory>

namespace godot {

namespace {

constexpr int kMany = 10000;

class BenchIdler : public Node3D {
	GDCLASS(BenchIdler, Node3D)

protected:
	static void _bind_methods() { ClassDB::bind_method(D_METHOD("tick"), &BenchIdler::tick); }

public:
	int ticks = 0;

	void _process(double) override {}
	virtual void tick() { ticks++; }
};

// Never created: it only keeps the compiler from calling BenchIdler's methods directly.
class BenchOtherIdler : public BenchIdler {
	GDCLASS(BenchOtherIdler, BenchIdler)

protected:
	static void _bind_methods() {}

public:
	void tick() override { ticks += 2; }
};

struct Farm {
	SceneTree *tree;
	std::vector<BenchIdler *> idlers;

	explicit Farm(int count = kMany) {
		GDREGISTER_CLASS(BenchIdler)
		GDREGISTER_CLASS(BenchOtherIdler)
		tree = memnew(SceneTree);
		tree->_start();
		for (int i = 0; i < count; i++) {
			idlers.push_back(memnew(BenchIdler));
			tree->get_root()->add_child(idlers.back());
		}
	}
	~Farm() { memdelete(tree); }
};

void frame_of_idle_nodes(benchmark::State &state) {
	Farm farm;
	compare(state, 5,
			[&] {
				for (Node *idler : farm.idlers)
					idler->_process(0.016);
			},
			[&] { farm.tree->_frame(0.016); });
}
BENCHMARK(frame_of_idle_nodes)->UseManualTime();

void call_by_name(benchmark::State &state) {
	Farm farm(1);
	BenchIdler *idler = farm.idlers[0];
	const StringName tick("tick");
	compare(state, 10,
			[&] {
				for (int i = 0; i < kMany; i++) {
					benchmark::DoNotOptimize(idler);
					idler->tick();
				}
			},
			[&] {
				for (int i = 0; i < kMany; i++) {
					benchmark::DoNotOptimize(idler);
					idler->call(tick);
				}
			});
}
BENCHMARK(call_by_name)->UseManualTime();

void objects_by_id(benchmark::State &state) {
	Farm farm;
	std::vector<uint64_t> ids;
	for (BenchIdler *idler : farm.idlers)
		ids.push_back(idler->get_instance_id());
	uint64_t sum = 0;
	compare(state, 5,
			[&] {
				for (BenchIdler *idler : farm.idlers)
					benchmark::DoNotOptimize(sum += uint64_t(idler->ticks));
			},
			[&] {
				for (uint64_t id : ids)
					benchmark::DoNotOptimize(sum += uint64_t(static_cast<BenchIdler *>(ObjectDB::get_instance(id))->ticks));
			});
}
BENCHMARK(objects_by_id)->UseManualTime();

void copies_of_variants(benchmark::State &state) {
	Farm farm(1);
	const Variant values[] = { 7, 0.5, Vector3(1, 2, 3), Color(1, 0, 0), farm.idlers[0] };
	std::vector<Variant> copies(5);
	struct Plain {
		uint64_t words[3];
	};
	const Plain plain[5] = {};
	std::vector<Plain> plain_copies(5);
	compare(state, 10,
			[&] {
				for (int i = 0; i < kMany; i++) {
					plain_copies[size_t(i) % 5] = plain[i % 5];
					benchmark::ClobberMemory();
				}
			},
			[&] {
				for (int i = 0; i < kMany; i++) {
					copies[size_t(i) % 5] = values[i % 5];
					benchmark::ClobberMemory();
				}
			});
}
BENCHMARK(copies_of_variants)->UseManualTime();

// A farm at work: 50,000 nodes, 3,000 of them processed, and 50 goods that come and go in every frame; against the same
// farm when nothing comes or goes.
void frame_of_a_busy_farm(benchmark::State &state) {
	Farm farm(3000);
	for (int i = 0; i < 47000; i++)
		farm.idlers[size_t(i % 3000)]->add_child(memnew(Node3D));
	Farm calm(3000);
	std::vector<BenchIdler *> goods;
	size_t stall = 0;
	compare(state, 10,
			[&] { calm.tree->_frame(0.016); },
			[&] {
				for (BenchIdler *good : goods)
					good->queue_free();
				goods.clear();
				for (int i = 0; i < 50; i++) {
					goods.push_back(memnew(BenchIdler));
					farm.idlers[stall++ % 3000]->add_child(goods.back());
				}
				farm.tree->_frame(0.016);
			});
}
BENCHMARK(frame_of_a_busy_farm)->UseManualTime();

// 5,000 goods with two parts each move, and drawing asks for all places.
void moving_goods(benchmark::State &state) {
	Farm farm(5000);
	std::vector<Node3D *> parts;
	for (BenchIdler *good : farm.idlers)
		for (int i = 0; i < 2; i++) {
			parts.push_back(memnew(Node3D));
			good->add_child(parts.back());
		}
	std::vector<Transform3D> places(parts.size()), locals(parts.size());
	float x = 0;
	compare(state, 5,
			[&] {
				for (size_t i = 0; i < parts.size(); i++) {
					places[i] = locals[i / 2] * locals[i];
					benchmark::DoNotOptimize(places[i]);
				}
			},
			[&] {
				x += 0.01f;
				for (BenchIdler *good : farm.idlers)
					good->set_position(Vector3(x, 0, 0));
				for (Node3D *part : parts)
					benchmark::DoNotOptimize(part->_global());
			});
}
BENCHMARK(moving_goods)->UseManualTime();

} // namespace

} // namespace godot
