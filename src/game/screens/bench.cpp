#include "game/screens/bench.h"

#include "game/screens/tally.h"
#include "support/fn_callable.h"
#include "support/lasting.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/rendering_server.hpp>
#include <godot_cpp/classes/scene_tree.hpp>
#include <godot_cpp/classes/scene_tree_timer.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/classes/window.hpp>
#include <godot_cpp/variant/callable_method_pointer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

constexpr double kReportEvery_s = 5;
constexpr int64_t kSlowFrame_us = 8000, kSlowSection_us = 2000;
constexpr int kFarthestPriority = 1000000;

// All times are microseconds of the engine's clock; 0 is never.
struct Stamps {
	int64_t step_start = 0, process_end = 0, pre_stamp = 0, post_stamp = 0;
} stamps;

// Since the last report
struct Sums {
	int64_t process = 0, frame = 0, worst = 0;
	int64_t to_deferred = 0, to_deferred2 = 0, timers = 0, tweens = 0, late = 0, after_proc = 0; // from the end of processing
	int64_t draw = 0, between = 0;
	int frames = 0, slow = 0;
} sums;

bool active = false;

struct Added { // nodes, by class
	Tally frame, window;
};
Added &added() {
	static Added &tallies = lasting<Added>();
	return tallies;
}

int64_t now_us() {
	return int64_t(Time::get_singleton()->get_ticks_usec());
}

int64_t since_processing() {
	return now_us() - stamps.process_end;
}

double ms_a_frame(int64_t sum) {
	return sum / 1000.0 / sums.frames;
}

double monitor(Performance::Monitor which) {
	return Performance::get_singleton()->get_monitor(which);
}

Array texts_of_largest(const Tally &tally, size_t most) {
	Array texts;
	for (const Tally::Row &row : tally.largest(most))
		texts.append(vformat("%s=%d", row.key, row.count));
	return texts;
}

void count_added(Node *node) {
	const String key = node->get_class(); // no node of ours has a script to be named after
	added().frame.add(key);
	added().window.add(key);
}

} // namespace

void Bench::_bind_methods() {
	ClassDB::bind_method(D_METHOD("_deferred_stamp"), &Bench::_deferred_stamp);
	ClassDB::bind_method(D_METHOD("_deferred_stamp2"), &Bench::_deferred_stamp2);
	ClassDB::bind_method(D_METHOD("_timer_stamp"), &Bench::_timer_stamp);
	ClassDB::bind_method(D_METHOD("_tween_stamp"), &Bench::_tween_stamp);
	ClassDB::bind_method(D_METHOD("_late_stamp"), &Bench::_late_stamp);
	ClassDB::bind_method(D_METHOD("_pre"), &Bench::_pre);
	ClassDB::bind_method(D_METHOD("_post"), &Bench::_post);
}

void Bench::reset_statics() {
	stamps = {};
	sums = {};
	active = false;
	added() = {};
}

void Bench::section(const String &label, uint64_t since_us) {
	const int64_t took = now_us() - int64_t(since_us);
	if (active && took > kSlowSection_us)
		UtilityFunctions::print(vformat("SLOW %s %.1f ms", label, took / 1000.0));
}

void Bench::_ready() {
	active = true;
	set_process_mode(PROCESS_MODE_ALWAYS);
	set_process_priority(first ? -kFarthestPriority : kFarthestPriority);
	if (!first)
		return;
	RenderingServer *renderer = RenderingServer::get_singleton();
	renderer->viewport_set_measure_render_time(get_viewport()->get_viewport_rid(), true);
	renderer->connect("frame_pre_draw", callable_mp(this, &Bench::_pre));
	renderer->connect("frame_post_draw", callable_mp(this, &Bench::_post));
	get_tree()->connect("node_added", fn_call(this, [](const Variant **arguments, int) {
		count_added(Object::cast_to<Node>(*arguments[0]));
		return Variant();
	}));
	fn(this, [this] {
		Bench *partner = memnew(Bench);
		partner->first = false;
		get_parent()->add_child(partner);
	}).call_deferred();
}

void Bench::_process(double delta) {
	if (first)
		_begin_frame();
	else
		_end_processing(delta);
}

void Bench::_begin_frame() {
	const int64_t now = now_us(), last_start = stamps.step_start;
	stamps.step_start = now;
	added().frame.clear();
	if (!last_start)
		return;
	sums.frame += now - last_start;
	if (stamps.post_stamp)
		sums.between += now - stamps.post_stamp;
}

void Bench::_end_processing(double delta) {
	stamps.process_end = now_us();
	const int64_t took = stamps.process_end - stamps.step_start;
	call_deferred(INTERNED("_deferred_stamp"));
	get_tree()->create_timer(0)->connect(INTERNED("timeout"), callable_mp(this, &Bench::_timer_stamp));
	create_tween()->tween_callback(callable_mp(this, &Bench::_tween_stamp));

	sums.process += took;
	sums.frames++;
	sums.worst = std::max(sums.worst, took);
	if (took > kSlowFrame_us) {
		sums.slow++;
		UtilityFunctions::print(vformat("SLOWFRAME %.1f ms added=%d %s", took / 1000.0, added().frame.total, added().frame.counts));
	}
	window_t += delta / std::max(Engine::get_singleton()->get_time_scale(), 0.01);
	if (window_t < kReportEvery_s)
		return;
	window_t = 0;
	_report();
	sums = {};
	added().window.clear();
}

void Bench::_deferred_stamp() {
	sums.to_deferred += since_processing();
	call_deferred(INTERNED("_deferred_stamp2"));
}

void Bench::_deferred_stamp2() {
	sums.to_deferred2 += since_processing();
}

void Bench::_timer_stamp() {
	sums.timers += since_processing();
}

void Bench::_tween_stamp() {
	sums.tweens += since_processing();
	call_deferred(INTERNED("_late_stamp"));
}

void Bench::_late_stamp() {
	sums.late += since_processing();
}

void Bench::_pre() {
	stamps.pre_stamp = now_us();
	if (stamps.process_end)
		sums.after_proc += stamps.pre_stamp - stamps.process_end;
}

void Bench::_post() {
	stamps.post_stamp = now_us();
	sums.draw += stamps.post_stamp - stamps.pre_stamp;
}

void Bench::_report() {
	UtilityFunctions::print(vformat("BENCH process_ms=%.2f worst=%.1f frame_ms=%.2f n=%d slow=%d tweens=%d proc_ms=%.2f phys_ms=%.2f",
			ms_a_frame(sums.process), sums.worst / 1000.0, ms_a_frame(sums.frame), sums.frames, sums.slow, get_tree()->get_processed_tweens().size(),
			monitor(Performance::TIME_PROCESS) * 1000, monitor(Performance::TIME_PHYSICS_PROCESS) * 1000));

	RenderingServer *renderer = RenderingServer::get_singleton();
	const RID viewport = get_viewport()->get_viewport_rid();
	UtilityFunctions::print(vformat("BENCH draws=%d objects=%d prims=%dk render_cpu=%.2f render_gpu=%.2f setup_cpu=%.2f",
			int64_t(monitor(Performance::RENDER_TOTAL_DRAW_CALLS_IN_FRAME)), int64_t(monitor(Performance::RENDER_TOTAL_OBJECTS_IN_FRAME)), int64_t(monitor(Performance::RENDER_TOTAL_PRIMITIVES_IN_FRAME) / 1000),
			renderer->viewport_get_measured_render_time_cpu(viewport), renderer->viewport_get_measured_render_time_gpu(viewport), renderer->get_frame_setup_time_cpu()));

	UtilityFunctions::print(vformat("BENCH after_proc=%.2f (to_deferred=%.2f to_deferred2=%.2f timers=%.2f tweens=%.2f late=%.2f) draw=%.2f between=%.2f",
			ms_a_frame(sums.after_proc), ms_a_frame(sums.to_deferred), ms_a_frame(sums.to_deferred2), ms_a_frame(sums.timers), ms_a_frame(sums.tweens), ms_a_frame(sums.late),
			ms_a_frame(sums.draw), ms_a_frame(sums.between)));

	UtilityFunctions::print("BENCH added/5s ", texts_of_largest(added().window, 12));
	Tally processing;
	for (const Node *node : all_nodes(get_tree()->get_root()))
		if (node->is_processing())
			processing.add(node->get_class());
	UtilityFunctions::print("BENCH processing ", texts_of_largest(processing, 14));
}

} // namespace godot
