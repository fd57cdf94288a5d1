// The real game, HUD and all: how long a farm takes to build, what its frames cost, and what it keeps in memory.

#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "game/screens/main.h"
#include "game/world/launch.h"
#include "game/world/world.h"
#include "ratio.h"
#include "render/gl_tables.h"
#include "render/server.h"
#include "support/records.h"
#include "support/start_game.h"

#include "core/clock.h"

#include <godot_cpp/classes/canvas_layer.hpp>
#include <godot_cpp/classes/directional_light3d.hpp>
#include <godot_cpp/classes/display_server.hpp>
#include <godot_cpp/classes/geometry_instance3d.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/standard_material3d.hpp>
#include <godot_cpp/classes/viewport_texture.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <string>
#include <utility>

#include <fcntl.h>
#include <spawn.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace godot {

namespace {

constexpr double kFrame_s = 1.0 / 60;
constexpr int kSecond = 60, kMinute = 60 * kSecond; // frames

double cpu_s() { // of this thread alone: others may be busy
	timespec now;
	clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
	return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

// One run of the game with a save of its own.
struct Run {
	std::string user_dir = (std::filesystem::temp_directory_path() / "kestova_bench_XXXXXX").string();
	SceneTree *tree = memnew(SceneTree);
	Main *main = nullptr;
	double build_s = 0;

	explicit Run(std::vector<std::string> switches, const Vector2i &window = Vector2i(1920, 1080)) {
		OS::get_singleton()->_set_user_data_dir(mkdtemp(user_dir.data()));
		log_quiet = true;
		DisplayServer::get_singleton()->_draws = false;
		engine_clock.follow_steps = true;
		UtilityFunctions::seed(1);
		reset_statics();
		const double began_s = cpu_s();
		switches.push_back("--play");
		load_game(tree, switches, window);
		tree->_start();
		main = Object::cast_to<Main>(tree->get_current_scene());
		wait_for_farm();
		build_s = cpu_s() - began_s;
	}
	~Run() {
		memdelete(tree);
		reset_statics();
		engine_clock = Clock();
		log_quiet = false;
		OS::get_singleton()->_set_launch_words({});
		OS::get_singleton()->_set_user_data_dir("");
		std::filesystem::remove_all(user_dir);
	}

	void wait_for_farm() {
		while (!main->world() || main->world()->building)
			tree->_frame(kFrame_s);
	}

	// Reloads the farm with only what stands in the half of its regions that is nearest to the first one.
	void halve() {
		World *world = main->world();
		const Array &regions = FarmData::regions();
		std::vector<float> far;
		for (int i = 0; i < regions.size(); i++)
			far.push_back(std::abs(float(read_number(regions[i], "x"))));
		std::ranges::sort(far);
		const Array catalog = FarmData::catalog();
		for (int i = 0; i < regions.size(); i++)
			for (int e = 0; e < catalog.size() && std::abs(read_number(regions[i], "x")) >= far[far.size() / 2]; e++)
				if (FarmData::entry_in_region(catalog[e], read_text(regions[i], "id")))
					world->levels.erase(read_text(catalog[e], "id"));
		launch.max_farm = false;
		world->_save();
		const uint64_t old = world->get_instance_id();
		world->emit_signal("go_reload");
		while (ObjectDB::get_instance(old))
			tree->_frame(kFrame_s);
		wait_for_farm();
	}

	// The farmer walks up and down the road, unless he has been put somewhere. Returns the seconds that a frame takes.
	double walk(int frames) {
		const double began_s = cpu_s();
		for (int i = 0; i < frames; i++)
			walk_one_frame();
		return (cpu_s() - began_s) / frames;
	}
	void walk_one_frame() {
		if (walked++ % kSecond == 0)
			turn_at_the_end();
		World::forced_move = Vector2(way, 0);
		tree->_frame(kFrame_s);
	}
	void turn_at_the_end() {
		const float x = main->world()->player->get_position().x;
		if (std::abs(x - last_x) < 1)
			way = -way;
		last_x = x;
	}
	void stand_at(float x, float z) {
		way = 0;
		main->world()->player->set_position(Vector3(x, 0, z));
		main->world()->snap_camera();
	}
	float way = 1, last_x = INFINITY;
	int walked = 0;

	double draw_calls() {
		tree->get_root()->get_texture()->get_image();
		return Performance::get_singleton()->get_monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME);
	}
	static double triangles_drawn() { // with the same picture
		return Performance::get_singleton()->get_monitor(Performance::RENDER_TOTAL_PRIMITIVES_IN_FRAME);
	}
};

void played_farm(benchmark::State &state, const char *farm_switch) {
	Run run({ farm_switch });
	run.walk(kMinute); // until its piles and queues have filled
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
BENCHMARK_CAPTURE(played_farm, finished, "--maxfarm")->UseManualTime()->Iterations(24);

double frame_at_the_first_region(benchmark::State &state, bool halved) {
	Run run({ "--maxfarm" });
	if (halved)
		run.halve();
	state.counters[halved ? "half_regions" : "regions"] = double(run.main->world()->open_regions.size());
	run.stand_at(0, 1.2f);
	run.walk(kMinute);
	return run.walk(kMinute);
}

void finished_farm_against_half(benchmark::State &state) {
	std::vector<double> ratios;
	for (auto _ : state) {
		const double half_s = frame_at_the_first_region(state, true), whole_s = frame_at_the_first_region(state, false);
		state.SetIterationTime(whole_s);
		ratios.push_back(whole_s / half_s);
	}
	report_ratio(state, ratios, 1.6);
}
BENCHMARK(finished_farm_against_half)->UseManualTime()->Iterations(3);

// Includes saving and the advisor. The clock is the real one: work that stops after some milliseconds reads it.
void slowest_frame_in_ten_minutes(benchmark::State &state) {
	Run run({ "--maxfarm" });
	run.walk(5 * kSecond); // until the loading screen has gone
	engine_clock.follow_steps = false;
	double slowest_s = 0;
	for (auto _ : state) {
		for (int i = 0; i < 10 * kMinute; i++) {
			const double began_s = cpu_s();
			run.walk_one_frame();
			slowest_s = std::max(slowest_s, cpu_s() - began_s);
		}
		state.SetIterationTime(slowest_s);
	}
	state.counters["ratio"] = slowest_s / kFrame_s;
	state.counters["at_most"] = 0.5;
}
BENCHMARK(slowest_frame_in_ten_minutes)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

// On a finished farm some good moves in nearly every frame. What is allocated by code that runs in every frame shows in the
// frame that allocates least.
void quiet_frame(benchmark::State &state, const char *farm_switch) {
	Run run({ farm_switch });
	run.walk(kMinute);
	size_t fewest = SIZE_MAX;
	int without = 0;
	for (auto _ : state) {
		const size_t before = allocations;
		run.walk_one_frame();
		fewest = std::min(fewest, allocations - before);
		without += allocations == before;
	}
	state.counters["fewest_allocations"] = double(fewest);
	state.counters["frames_without_%"] = 100.0 * without / double(state.iterations());
}
BENCHMARK_CAPTURE(quiet_frame, new, "--fresh")->Iterations(kMinute);
BENCHMARK_CAPTURE(quiet_frame, finished, "--maxfarm")->Iterations(kMinute);

// As the engine would make them on a phone, shadows and the HUD included, along the whole road and along the back rows.
void busiest_view(benchmark::State &state, const char *method, const char *sky_switch) {
	render::choose_method(method);
	Run run({ "--maxfarm", sky_switch }, Vector2i(720, 1560));
	Save::instance->moved = true; // or the hint on how to move covers it
	DisplayServer::get_singleton()->_draws = true;
	run.walk(kMinute);
	run.main->world()->hud->close_panel(); // the daily rewards
	run.draw_calls(); // this also draws the icons that were still due
	const bool in_software = std::exchange(gl::in_software, false); // where software draws, shadows reach less far
	double most = 0, most_triangles = 0;
	std::string place;
	for (auto _ : state) {
		const Array &regions = FarmData::regions();
		for (int i = 0; i < regions.size(); i++)
			for (const bool at_the_back : { false, true }) {
				run.stand_at(float(read_number(regions[i], "x")), at_the_back ? -12.0f : 1.2f);
				run.walk(kSecond);
				const double calls = run.draw_calls();
				most_triangles = std::max(most_triangles, run.triangles_drawn());
				if (calls <= most)
					continue;
				most = calls;
				place = to_std(read_text(regions[i], "id")) + (at_the_back ? ", at the back" : "");
			}
	}
	gl::in_software = in_software;
	render::choose_method("");
	state.SetLabel(place);
	state.counters["draw_calls"] = most;
	state.counters["triangles"] = most_triangles;
	state.counters["at_most"] = 300;
}
BENCHMARK_CAPTURE(busiest_view, day, "forward_plus", "--weather=clear")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(busiest_view, night, "forward_plus", "--night")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(busiest_view, day_compatibility, "gl_compatibility", "--weather=clear")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(busiest_view, night_compatibility, "gl_compatibility", "--night")->Iterations(1)->Unit(benchmark::kSecond);

double all_threads_cpu_s() { // software drawing uses many threads
	timespec now;
	clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &now);
	return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

// Everything in one plain colour, without light, shadows and HUD: what the triangles alone cost.
class PlainLook {
public:
	explicit PlainLook(Node *root) {
		paint.instantiate();
		paint->set_shading_mode(BaseMaterial3D::SHADING_MODE_UNSHADED);
		strip(root);
	}
	~PlainLook() {
		for (const auto &[node, material] : painted)
			node->set_material_override(material);
		for (CanvasLayer *layer : hidden)
			layer->show();
		for (DirectionalLight3D *sun : suns)
			sun->set_shadow(true);
	}

private:
	Ref<StandardMaterial3D> paint;
	std::vector<std::pair<GeometryInstance3D *, Ref<Material>>> painted;
	std::vector<CanvasLayer *> hidden;
	std::vector<DirectionalLight3D *> suns;

	void strip(Node *node) {
		if (GeometryInstance3D *thing = Object::cast_to<GeometryInstance3D>(node)) {
			painted.emplace_back(thing, thing->get_material_override());
			thing->set_material_override(paint);
		} else if (CanvasLayer *layer = Object::cast_to<CanvasLayer>(node); layer && layer->is_visible()) {
			hidden.push_back(layer);
			layer->hide();
		} else if (DirectionalLight3D *sun = Object::cast_to<DirectionalLight3D>(node); sun && sun->has_shadow()) {
			suns.push_back(sun);
			sun->set_shadow(false);
		}
		for (int i = 0; i < node->get_child_count(); i++)
			strip(node->get_child(i));
	}
};

// An upright window at the quality level that a machine without a graphics card starts with.
void drawn_frame(benchmark::State &state) {
	Run run({ "--maxfarm", "--quality=1" });
	run.tree->get_root()->set_size(Vector2i(720, 1560));
	DisplayServer::get_singleton()->_draws = true;
	run.walk(kMinute);
	const auto draw_s = [&run] {
		constexpr int kFrames = 8;
		double spent_s = 0;
		for (int i = 0; i < 2 + kFrames; i++) { // the first two set things up
			run.walk_one_frame();
			const double began_s = all_threads_cpu_s();
			run.tree->get_root()->get_texture()->get_image();
			spent_s += i < 2 ? 0 : all_threads_cpu_s() - began_s;
		}
		return spent_s / kFrames;
	};
	std::vector<double> ratios;
	for (auto _ : state) {
		const double whole_s = draw_s();
		const PlainLook plain(run.tree->get_root());
		state.SetIterationTime(whole_s);
		ratios.push_back(whole_s / draw_s());
	}
	report_ratio(state, ratios, 8);
}
BENCHMARK(drawn_frame)->UseManualTime()->Iterations(7)->Unit(benchmark::kMillisecond);

// The most memory that a running program has taken so far. What it reports at its end begins at our own peak.
double peak_mb(pid_t program) {
	std::ifstream status("/proc/" + std::to_string(program) + "/status");
	double kilobytes = 0;
	for (std::string line; std::getline(status, line);)
		sscanf(line.c_str(), "VmHWM: %lf", &kilobytes);
	return kilobytes / 1000;
}

struct Used {
	double cpu_s = 0;
	double memory_mb = 0; // at most
};

// The program itself, headless, on a finished farm.
Used run_program(int frames) {
	std::string home = (std::filesystem::temp_directory_path() / "kestova_bench_XXXXXX").string();
	setenv("XDG_DATA_HOME", mkdtemp(home.data()), 1);
	const std::string last = std::to_string(frames);
	const char *words[] = { KESTOVA_HOST, "--path", KESTOVA_PROJECT_DIR, "--headless", "--seed", "1", "--resolution", "1920x1080", "--fixed-fps", "60",
		"--quit-after", last.c_str(), "--", "--play", "--maxfarm", nullptr };
	posix_spawn_file_actions_t silent;
	posix_spawn_file_actions_init(&silent);
	posix_spawn_file_actions_addopen(&silent, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
	pid_t program = 0;
	int status = -1;
	rusage ended = {};
	Used used;
	if (posix_spawn(&program, words[0], &silent, nullptr, const_cast<char **>(words), environ) == 0) {
		for (; wait4(program, &status, WNOHANG, &ended) == 0; usleep(50'000))
			used.memory_mb = std::max(used.memory_mb, peak_mb(program));
	}
	posix_spawn_file_actions_destroy(&silent);
	std::filesystem::remove_all(home);
	ERR_FAIL_COND_V_MSG(status != 0, Used(), "The program failed.");
	used.cpu_s = double(ended.ru_utime.tv_sec + ended.ru_stime.tv_sec) + double(ended.ru_utime.tv_usec + ended.ru_stime.tv_usec) / 1e6;
	return used;
}

// Includes ten seconds of play and the exit.
void start_of_the_program(benchmark::State &state) {
	for (auto _ : state)
		state.SetIterationTime(run_program(10 * kSecond).cpu_s);
	state.counters["at_most"] = 3;
}
BENCHMARK(start_of_the_program)->UseManualTime()->Iterations(3)->Unit(benchmark::kSecond);

// The farmer stands in the first region, the busiest.
void memory_after_an_hour(benchmark::State &state) {
	for (auto _ : state) {
		state.counters["MB_minute_10"] = run_program(10 * kMinute).memory_mb;
		const Used hour = run_program(60 * kMinute);
		state.counters["MB_minute_60"] = hour.memory_mb;
		state.counters["times_real_time"] = 3600 / hour.cpu_s;
	}
	state.counters["at_most"] = 300;
}
BENCHMARK(memory_after_an_hour)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace

} // namespace godot
