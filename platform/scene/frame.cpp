#include "scene/frame.h"

#include "core/clock.h"
#include "core/message_queue.h"
#include "scene/lists.h"

#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/core/math.hpp>

#include <bit>
#include <chrono>

namespace godot {

FrameHooks &frame_hooks() {
	static FrameHooks *hooks = new FrameHooks;
	return *hooks;
}

namespace {

using SteadyClock = std::chrono::steady_clock;

constexpr int kMostPhysicsSteps = 8;

void tell_time(Performance::Monitor monitor, SteadyClock::time_point since) {
	Performance::get_singleton()->_set_monitor(monitor, std::chrono::duration<double>(SteadyClock::now() - since).count());
}

void run(const std::vector<FrameHooks::Step> &hooks, SceneTree *tree) {
	for (FrameHooks::Step hook : hooks)
		hook(tree);
}

// The nodes of a large scene are scattered in memory, and waiting for one takes as long as its whole turn.
constexpr size_t kAhead = 3;
void fetch_early(const Node *node) {
	constexpr uintptr_t kLine = 64, kMostNodes = 8 * kLine; // bytes
	for (uintptr_t at = 0; at < kMostNodes; at += kLine)
		__builtin_prefetch(reinterpret_cast<const void *>(reinterpret_cast<uintptr_t>(node) + at));
}

void flush(SceneTree *tree) {
	flush_deferred();
	if (frame_hooks().layout.empty())
		return;
	run(frame_hooks().layout, tree);
	flush_deferred();
}

} // namespace

bool SceneTree::_frame(double seconds) {
	static const StringName process_frame("process_frame");
	const double delta = seconds * engine_clock.time_scale;
	engine_clock.stepped_s += seconds;

	run(frame_hooks().input, this);
	SteadyClock::time_point start = SteadyClock::now();
	_run_physics(delta);
	tell_time(Performance::TIME_PHYSICS_PROCESS, start);
	start = SteadyClock::now();
	run(frame_hooks().network, this);
	emit_signal(process_frame);
	flush(this);
	_run_process(delta);
	flush(this);
	_run_timers(delta, seconds);
	_run_tweens(delta);
	_run_frees();
	flush(this);
	run(frame_hooks().draw, this);
	for (auto hook : frame_hooks().sound)
		hook(this, seconds);
	tell_time(Performance::TIME_PROCESS, start);

	clock_frame_done(seconds);
	return !quitting;
}

void SceneTree::_run_physics(double delta) {
	physics_left += delta;
	const int steps = MIN(int(physics_left / kPhysicsStep_s + 1e-6), kMostPhysicsSteps);
	physics_left = MAX(0.0, physics_left - steps * kPhysicsStep_s);
	if (steps == kMostPhysicsSteps)
		physics_left = 0; // lost time isn't made up after a stall
	for (int step = 0; step < steps; step++) {
		FrameList &list = lists->physics;
		list.prepare();
		for (size_t i = 0; i < list.nodes.size(); i++) {
			Node *node = list.nodes[i];
			if (!node || !node->physics_processing || !node->_can_process_when(paused))
				continue;
			node->_physics_process(kPhysicsStep_s);
			if (list.nodes[i] == node)
				node->_notice(Node::NOTIFICATION_PHYSICS_PROCESS);
		}
		flush_deferred();
		_run_frees();
	}
}

void SceneTree::_run_process(double delta) {
	process_time = delta;
	FrameList &list = lists->process;
	list.prepare();
	// The list stays as it is until the next pass: nodes that leave the tree are struck out, new ones wait elsewhere.
	Node *const *nodes = list.nodes.data();
	const size_t count = list.nodes.size();
	constexpr uint32_t kPlain = std::bit_cast<uint32_t>(Node::Turn{ true, false, false, Node::PROCESS_MODE_PAUSABLE });
	for (size_t i = 0; i < count; i++) {
		if (i + kAhead < count)
			fetch_early(nodes[i + kAhead]);
		Node *node = nodes[i];
		if (!node)
			continue;
		if (std::bit_cast<uint32_t>(node->turn) == kPlain && !paused) { // nearly all of them
			node->_process(delta);
			continue;
		}
		if (!node->_can_process_when(paused))
			continue;
		if (node->turn.engine_processing)
			node->_engine_process(delta);
		if (nodes[i] != node || !node->turn.processing)
			continue;
		node->_process(delta);
		if (nodes[i] == node)
			node->_notice(Node::NOTIFICATION_PROCESS);
	}
}

void SceneTree::_run_timers(double delta, double seconds) {
	static const StringName timeout("timeout");
	std::vector<Ref<SceneTreeTimer>> &timers = lists->timers;
	const size_t count = timers.size(); // those made by a timeout start with the next frame
	for (size_t i = 0; i < count; i++) {
		const Ref<SceneTreeTimer> timer = timers[i];
		if (paused && !timer->process_always)
			continue;
		timer->time_left -= timer->ignore_time_scale ? seconds : delta;
		if (timer->time_left > 0)
			continue;
		timers[i].unref();
		timer->emit_signal(timeout);
	}
	std::erase_if(timers, [](const Ref<SceneTreeTimer> &timer) { return timer.is_null(); });
}

void SceneTree::_run_tweens(double delta) {
	std::vector<Ref<Tween>> &tweens = lists->tweens;
	const size_t count = tweens.size();
	for (size_t i = 0; i < count; i++) {
		const Ref<Tween> tween = tweens[i];
		bool is_dead = false;
		const bool may_run = tween->may_run(paused, is_dead);
		if (!is_dead && (!may_run || tween->advance(delta)))
			continue;
		tween->end();
		tweens[i].unref();
	}
	std::erase_if(tweens, [](const Ref<Tween> &tween) { return tween.is_null(); });
}

void SceneTree::_run_frees() {
	std::vector<ObjectID> &dying = lists->dying;
	for (size_t i = 0; i < dying.size(); i++) { // freeing one may queue others
		Object *object = ObjectDB::get_instance(dying[i]);
		if (object && object->is_queued_for_deletion())
			memdelete(object);
	}
	dying.clear();
}

} // namespace godot
