// The real game without drawing: how long a farm takes to build, and how many times faster than real time it lives.

#include "game/people/player.h"
#include "game/screens/main.h"
#include "game/world/world.h"
#include "ratio.h"
#include "support/start_game.h"

#include "core/clock.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <ctime>
#include <filesystem>

namespace godot {

namespace {

constexpr double kFrame_s = 1.0 / 60;
constexpr int kSecond = 60; // frames

double cpu_s() { // of this process alone: others may be busy
	return double(std::clock()) / CLOCKS_PER_SEC;
}

// One run of the game in a wide window, with a save of its own.
struct Run {
	std::string user_dir = (std::filesystem::temp_directory_path() / "kestova_bench_XXXXXX").string();
	SceneTree *tree = memnew(SceneTree);
	Main *main = nullptr;
	double build_s = 0;

	explicit Run(const char *farm_switch) {
		OS::get_singleton()->_set_user_data_dir(mkdtemp(user_dir.data()));
		log_quiet = true;
		engine_clock.follow_steps = true;
		UtilityFunctions::seed(1);
		reset_statics();
		const double began_s = cpu_s();
		load_game(tree, { "--play", farm_switch }, Vector2i(1920, 1080));
		tree->_start();
		main = Object::cast_to<Main>(tree->get_current_scene());
		while (!main->world() || main->world()->building)
			tree->_frame(kFrame_s);
		build_s = cpu_s() - began_s;
	}
	~Run() {
		memdelete(tree);
		reset_statics();
		engine_clock = Clock();
		log_quiet = false;
		OS::get_singleton()->_set_launch_words({}, {});
		OS::get_singleton()->_set_user_data_dir("");
		std::filesystem::remove_all(user_dir);
	}

	// The farmer walks up and down the road. Seconds that a frame takes.
	double walk(int frames) {
		const double began_s = cpu_s();
		for (int i = 0; i < frames; i++) {
			if (i % kSecond == 0)
				turn_at_the_end();
			World::forced_move = Vector2(way, 0);
			tree->_frame(kFrame_s);
		}
		return (cpu_s() - began_s) / frames;
	}
	void turn_at_the_end() {
		const float x = main->world()->player->get_position().x;
		if (std::abs(x - last_x) < 1)
			way = -way;
		last_x = x;
	}
	float way = 1, last_x = INFINITY;
};

void played_farm(benchmark::State &state, const char *farm_switch) {
	Run run(farm_switch);
	run.walk(60 * kSecond); // until its piles and queues have filled
	double spent_s = 0;
	const size_t allocated = allocations;
	for (auto _ : state) {
		const double frame_s = run.walk(10 * kSecond);
		state.SetIterationTime(frame_s);
		spent_s += frame_s;
	}
	state.counters["build_ms"] = run.build_s * 1000;
	state.counters["times_real_time"] = kFrame_s * double(state.iterations()) / spent_s;
	state.counters["allocations"] = double(allocations - allocated) / double(state.iterations() * 10 * kSecond);
}
BENCHMARK_CAPTURE(played_farm, new, "--fresh")->UseManualTime()->Iterations(12);
BENCHMARK_CAPTURE(played_farm, stage_300, "--stage=300")->UseManualTime()->Iterations(12);
BENCHMARK_CAPTURE(played_farm, finished, "--maxfarm")->UseManualTime()->Iterations(12);

} // namespace

} // namespace godot
