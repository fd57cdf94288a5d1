#include "support/fn_callable.h"
#include "platform/scene_recorder.h"

#include "scene/frame.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/method_tweener.hpp>
#include <godot_cpp/classes/performance.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/classes/scene_tree_timer.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/classes/timer.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

struct SceneFrame : SceneTest {
	std::string log;

	Callable says(const std::string &word) {
		return fn(nullptr, [this, word] { log += word + " "; });
	}
	std::string take() {
		std::string taken;
		std::swap(taken, log);
		return taken;
	}
};

TEST_F(SceneFrame, TheOrderOfOneFrame) {
	static std::string *hooks;
	hooks = &log;
	FrameHooks &all = frame_hooks();
	const FrameHooks kept = all;
	all = FrameHooks();
	all.input.push_back([](SceneTree *) { *hooks += "input "; });
	all.network.push_back([](SceneTree *) { *hooks += "network "; });
	all.draw.push_back([](SceneTree *) { *hooks += "draw "; });

	tree->connect("process_frame", fn(nullptr, [&] {
		log += "process_frame ";
		says("deferred1").call_deferred();
	}), Object::CONNECT_ONE_SHOT);
	TestRecorder *node = add(make("node"));
	node->on[".process"] = [&](TestRecorder *self) {
		log += "process ";
		says("deferred2").call_deferred();
		fn(nullptr, [&] { says("nested").call_deferred(); }).call_deferred(); // in the same flush
		tree->create_tween()->tween_callback(says("tween"));
		tree->create_timer(0)->connect("timeout", says("timer"));
		tree->connect("process_frame", says("next_frame"), Object::CONNECT_ONE_SHOT);
		self->on["!delete"] = [&](TestRecorder *) {
			log += "free ";
			says("deferred3").call_deferred();
		};
		self->queue_free();
	};
	frame();
	EXPECT_EQ(take(), "input network process_frame deferred1 process deferred2 nested timer tween free deferred3 draw ");
	frame();
	EXPECT_EQ(take(), "input network next_frame draw ");
	all = kept;
}

TEST_F(SceneFrame, DeferredCallsAndFreesFollowEachPhysicsStep) {
	add(make("old"))->on["!delete"] = [&](TestRecorder *) { log += "free "; };
	TestRecorder *node = add(make("node"));
	node->set_physics_process(true);
	node->on["!physics"] = [&](TestRecorder *) {
		log += "step ";
		says("deferred").call_deferred();
		if (Node *old = root->get_node_or_null("old"))
			old->queue_free();
	};
	tree->_frame(0.05);
	EXPECT_EQ(take(), "step deferred free step deferred step deferred ");
}

TEST_F(SceneFrame, QuitOnlySetsAFlag) {
	TestRecorder *node = add(make("node"));
	node->on[".process"] = [&](TestRecorder *) {
		tree->quit(3);
		says("deferred").call_deferred();
	};
	EXPECT_FALSE(tree->_frame(0.1));
	EXPECT_EQ(take(), "deferred ");
	EXPECT_EQ(tree->_get_exit_code(), 3);
	EXPECT_TRUE(node->is_inside_tree());
}

TEST_F(SceneFrame, ChangesDuringThePass) {
	// a runs first and does something to b or to its own surroundings; then who ran in this frame and in the next?
	const struct {
		const char *what;
		void (*act)(SceneFrame &test, Node *a, Node *b);
		std::string now, next;
	} cases[] = {
		{ "removed", [](SceneFrame &test, Node *, Node *b) { test.root->remove_child(b); }, "a c", "a c" },
		{ "removed and back", [](SceneFrame &test, Node *, Node *b) {
			 test.root->remove_child(b);
			 test.root->add_child(b);
		 }, "a c", "a c b" },
		{ "switched off", [](SceneFrame &, Node *, Node *b) { b->set_process(false); }, "a c", "a c" },
		{ "off and on", [](SceneFrame &, Node *, Node *b) {
			 b->set_process(false);
			 b->set_process(true);
		 }, "a b c", "a b c" },
		{ "disabled", [](SceneFrame &, Node *, Node *b) { b->set_process_mode(Node::PROCESS_MODE_DISABLED); }, "a c", "a c" },
		{ "paused", [](SceneFrame &test, Node *, Node *) { test.tree->set_pause(true); }, "a", "" },
		{ "queued", [](SceneFrame &, Node *, Node *b) { b->queue_free(); }, "a b c", "a c" },
		{ "itself removed", [](SceneFrame &test, Node *a, Node *) { test.root->remove_child(a); }, "a b c", "b c" },
		{ "added", [](SceneFrame &, Node *a, Node *) { a->add_child(make("new")); }, "a b c", "a new b c" },
		{ "moved", [](SceneFrame &test, Node *, Node *b) { test.root->move_child(b, 0); }, "a b c", "b a c" },
		{ "later priority", [](SceneFrame &, Node *, Node *b) { b->set_process_priority(5); }, "a b c", "a c b" },
	};
	for (const auto &test : cases) {
		TestRecorder *nodes[] = { make("a"), make("b"), make("c") };
		uint64_t ids[3];
		for (int i = 0; i < 3; i++) {
			root->add_child(nodes[i]);
			ids[i] = nodes[i]->get_instance_id();
		}
		frame();
		take_log();
		const auto ran = [&] {
			TestRecorder::logs_process = true;
			frame();
			TestRecorder::logs_process = false;
			std::string names;
			const std::string events = take_log();
			for (size_t at = 0, end; (end = events.find(".process", at)) != std::string::npos; at = end + 8) {
				const size_t start = events.rfind(' ', end) + 1;
				names += (names.empty() ? "" : " ") + events.substr(start, end - start);
			}
			return names;
		};
		nodes[0]->on[".process"] = [&](TestRecorder *self) {
			self->on.erase(".process");
			test.act(*this, self, nodes[1]);
		};
		EXPECT_EQ(ran(), test.now) << test.what;
		EXPECT_EQ(ran(), test.next) << test.what;
		tree->set_pause(false);
		for (uint64_t id : ids)
			memdelete(ObjectDB::get_instance(id));
	}
}

TEST_F(SceneFrame, WhoeverStoppedInAnEarlierFrameBeginsAgainWithTheNext) {
	TestRecorder *first = add(make("first")), *sleeper = add(make("sleeper"));
	frame();
	sleeper->set_process(false);
	frame();
	first->on[".process"] = [&](TestRecorder *self) {
		self->on.erase(".process");
		sleeper->set_process(true);
	};
	const int before = sleeper->steps;
	frame();
	EXPECT_EQ(sleeper->steps, before);
	frame();
	EXPECT_EQ(sleeper->steps, before + 1);
}

// The frame's list is kept sorted piece by piece: compare it with a walk over the whole tree.
TEST_F(SceneFrame, AnyMixOfChangesKeepsTheOrder) {
	std::vector<TestRecorder *> nodes;
	const auto pick = [&] { return nodes[size_t(UtilityFunctions::randi_range(0, int64_t(nodes.size()) - 1))]; };
	for (int i = 0; i < 20; i++)
		nodes.push_back(add(make(("n" + std::to_string(i)).c_str())));
	int made = 20;
	for (int round = 0; round < 400; round++) {
		for (int64_t change = UtilityFunctions::randi_range(0, 6); change > 0; change--) {
			TestRecorder *node = pick(), *other = pick();
			switch (UtilityFunctions::randi_range(0, 5)) {
				case 0:
					nodes.push_back(make(("n" + std::to_string(made++)).c_str()));
					node->add_child(nodes.back());
					break;
				case 1:
					if (nodes.size() > 10 && node->get_child_count() == 0) {
						std::erase(nodes, node);
						memdelete(node);
					}
					break;
				case 2:
					if (node != other && !node->is_ancestor_of(other))
						node->reparent(other);
					break;
				case 3:
					node->get_parent()->move_child(node, int32_t(UtilityFunctions::randi_range(0, node->get_parent()->get_child_count() - 1)));
					break;
				case 4:
					node->set_process_priority(int32_t(UtilityFunctions::randi_range(-1, 1)));
					break;
				case 5:
					node->set_process(!node->is_processing());
					break;
			}
		}
		std::vector<TestRecorder *> expected;
		const auto walk = [&](auto &self, Node *node) -> void {
			TestRecorder *recorder = Object::cast_to<TestRecorder>(node);
			if (recorder && recorder->is_processing())
				expected.push_back(recorder);
			for (Node *child : node->_get_children())
				self(self, child);
		};
		walk(walk, root);
		std::stable_sort(expected.begin(), expected.end(), [](Node *a, Node *b) { return a->get_process_priority() < b->get_process_priority(); });

		std::vector<TestRecorder *> ran;
		for (TestRecorder *node : nodes)
			node->on[".process"] = [&](TestRecorder *self) { ran.push_back(self); };
		frame();
		ASSERT_EQ(ran, expected) << "round " << round;
	}
}

TEST_F(SceneFrame, NodesRunAsTheirProcessModeSays) {
	using Mode = Node::ProcessMode;
	const struct {
		Mode parent, child;
		bool runs, runs_paused;
	} cases[] = {
		{ Mode::PROCESS_MODE_INHERIT, Mode::PROCESS_MODE_INHERIT, true, false },
		{ Mode::PROCESS_MODE_INHERIT, Mode::PROCESS_MODE_WHEN_PAUSED, false, true },
		{ Mode::PROCESS_MODE_ALWAYS, Mode::PROCESS_MODE_INHERIT, true, true },
		{ Mode::PROCESS_MODE_ALWAYS, Mode::PROCESS_MODE_PAUSABLE, true, false },
		{ Mode::PROCESS_MODE_DISABLED, Mode::PROCESS_MODE_INHERIT, false, false },
		{ Mode::PROCESS_MODE_DISABLED, Mode::PROCESS_MODE_ALWAYS, true, true },
		{ Mode::PROCESS_MODE_DISABLED, Mode::PROCESS_MODE_PAUSABLE, true, false },
	};
	TestRecorder *parent = add(make("parent", { make("child") }));
	TestRecorder *child = Object::cast_to<TestRecorder>(parent->get_child(0));
	for (const auto &test : cases) {
		parent->set_process_mode(test.parent);
		child->set_process_mode(test.child);
		for (bool paused : { false, true }) {
			tree->set_pause(paused);
			child->steps = 0;
			frame();
			EXPECT_EQ(child->steps, int(paused ? test.runs_paused : test.runs)) << test.parent << " " << test.child << " " << paused;
			EXPECT_EQ(child->can_process(), paused ? test.runs_paused : test.runs);
		}
		tree->set_pause(false);
	}
	parent->set_process_mode(Mode::PROCESS_MODE_INHERIT);
	child->set_process_mode(Mode::PROCESS_MODE_INHERIT);
	take_log();
	tree->set_pause(true);
	tree->set_pause(false);
	child->set_process_mode(Mode::PROCESS_MODE_DISABLED);
	EXPECT_EQ(take_log(), "parent!paused child!paused parent!unpaused child!unpaused child!paused");

	Node *outside = memnew(Node);
	expect_error("can_process()");
	EXPECT_FALSE(outside->can_process());
	memdelete(outside);
}

TEST_F(SceneFrame, TimersOfTheTree) {
	Engine::get_singleton()->set_time_scale(2);
	tree->create_timer(1)->connect("timeout", says("scaled"));
	tree->create_timer(1, true, false, true)->connect("timeout", says("real"));
	tree->create_timer(1, false)->connect("timeout", says("pausable"));
	step(0.4, 0.1);
	EXPECT_EQ(take(), "");
	tree->set_pause(true);
	step(0.2, 0.1);
	EXPECT_EQ(take(), "scaled ");
	tree->set_pause(false);
	step(0.2, 0.1);
	EXPECT_EQ(take(), "pausable ");
	step(0.3, 0.1);
	EXPECT_EQ(take(), "real ");

	// one made by a timeout begins with the next frame; each fires once
	tree->create_timer(0)->connect("timeout", fn(nullptr, [&] { tree->create_timer(0)->connect("timeout", says("second")); }));
	frame();
	EXPECT_EQ(take(), "");
	frame();
	frame();
	EXPECT_EQ(take(), "second ");
}

TEST_F(SceneFrame, TimerNodes) {
	Timer *timer = memnew(Timer);
	timer->set_wait_time(0.5);
	timer->set_autostart(true);
	timer->connect("timeout", says("tick"));
	root->add_child(timer);
	step(1.05, 0.05);
	EXPECT_EQ(take(), "tick tick ");
	timer->set_process_mode(Node::PROCESS_MODE_DISABLED);
	step(1, 0.05);
	EXPECT_EQ(take(), "");
	timer->set_process_mode(Node::PROCESS_MODE_INHERIT);
	timer->set_one_shot(true);
	step(2, 0.05);
	EXPECT_EQ(take(), "tick ");
	expect_error("greater than zero");
	timer->set_wait_time(0);
}

TEST_F(SceneFrame, TheClockFollowsTheSteps) {
	const uint64_t frames = Engine::get_singleton()->get_process_frames();
	Engine::get_singleton()->set_time_scale(3);
	TestRecorder *node = add(make("node"));
	double delta = 0;
	node->on[".process"] = [&](TestRecorder *self) { delta = self->get_process_delta_time(); };
	step(1.5, 0.25);
	EXPECT_EQ(Time::get_singleton()->get_ticks_msec(), 1500u); // neither scaled nor paused
	EXPECT_EQ(Engine::get_singleton()->get_process_frames(), frames + 6);
	EXPECT_DOUBLE_EQ(delta, 0.75);
	EXPECT_GT(Performance::get_singleton()->get_monitor(Performance::TIME_PROCESS), 0); // really passed
}

// ---- tweens ----

struct SceneTween : SceneFrame {
	TestRecorder *node = nullptr;

	void SetUp() override {
		SceneFrame::SetUp();
		node = add(make("node"));
	}
	float x() const { return node->get_position().x; }
};

TEST_F(SceneTween, Curves) {
	const struct {
		Tween::TransitionType trans;
		Tween::EaseType ease;
		double at_quarter, at_half, at_three_quarters;
	} cases[] = {
		{ Tween::TRANS_LINEAR, Tween::EASE_IN_OUT, 0.25, 0.5, 0.75 },
		{ Tween::TRANS_QUAD, Tween::EASE_IN, 0.0625, 0.25, 0.5625 },
		{ Tween::TRANS_QUAD, Tween::EASE_OUT, 0.4375, 0.75, 0.9375 },
		{ Tween::TRANS_QUAD, Tween::EASE_IN_OUT, 0.125, 0.5, 0.875 },
		{ Tween::TRANS_QUAD, Tween::EASE_OUT_IN, 0.375, 0.5, 0.625 },
		{ Tween::TRANS_CUBIC, Tween::EASE_IN_OUT, 0.0625, 0.5, 0.9375 },
		{ Tween::TRANS_SINE, Tween::EASE_IN, 0.0761204675, 0.2928932188, 0.6173165676 },
		{ Tween::TRANS_BACK, Tween::EASE_IN, -0.0641365625, -0.0876975, 0.1825903125 },
		{ Tween::TRANS_BACK, Tween::EASE_IN_OUT, -0.09968184375, 0.5, 1.09968184375 },
	};
	for (const auto &curve : cases) {
		EXPECT_NEAR(Tween::_curve(curve.trans, curve.ease, 0.25), curve.at_quarter, 1e-9) << curve.trans << " " << curve.ease;
		EXPECT_NEAR(Tween::_curve(curve.trans, curve.ease, 0.5), curve.at_half, 1e-9) << curve.trans << " " << curve.ease;
		EXPECT_NEAR(Tween::_curve(curve.trans, curve.ease, 0.75), curve.at_three_quarters, 1e-9) << curve.trans << " " << curve.ease;
		EXPECT_NEAR(Tween::_curve(curve.trans, curve.ease, 0), 0, 1e-9);
		EXPECT_NEAR(Tween::_curve(curve.trans, curve.ease, 1), 1, 1e-9);
	}
}

TEST_F(SceneTween, StepsRunOneAfterAnother) {
	Ref<Tween> tween = node->create_tween();
	tween->tween_property(node, "position:x", 10, 1.0); // an int for a float
	tween->parallel()->tween_property(node, "position:y", 4.0, 0.5);
	tween->tween_callback(says("there"));
	tween->tween_interval(0.25);
	tween->tween_property(node, "position", Vector3(0, 0, 1), 0.0);
	tween->connect("finished", says("finished"));
	step(0.5, 0.25);
	EXPECT_FLOAT_EQ(x(), 5);
	EXPECT_FLOAT_EQ(node->get_position().y, 4);
	expect_error("has started");
	EXPECT_TRUE(tween->tween_interval(1).is_null());
	step(0.6, 0.6); // what is left over of a step goes into the next
	EXPECT_FLOAT_EQ(x(), 10);
	EXPECT_EQ(take(), "there ");
	EXPECT_TRUE(tween->is_running());
	step(0.2, 0.2);
	EXPECT_EQ(node->get_position(), Vector3(0, 0, 1));
	EXPECT_EQ(take(), "finished ");
	EXPECT_FALSE(tween->is_valid());
	EXPECT_FALSE(tween->is_running());
	expect_error("Tween invalid");
	EXPECT_TRUE(tween->tween_interval(1).is_null());
	EXPECT_EQ(tree->get_processed_tweens().size(), 0);
}

TEST_F(SceneTween, TheStartIsReadWhenTheStepStarts) {
	Ref<Tween> tween = node->create_tween();
	tween->tween_property(node, "position:x", 10.0, 1.0)->set_delay(0.5);
	step(0.25, 0.25);
	node->set_position(Vector3(6, 0, 0));
	step(0.75, 0.25);
	EXPECT_FLOAT_EQ(x(), 8);
	tween->kill();

	// endless: to a fixed value once, with from() again and again, relative ones add up
	node->set_position(Vector3());
	const auto endless = [&](const char *path) {
		Ref<Tween> loop = node->create_tween()->set_loops();
		return loop->tween_property(node, path, 1.0, 0.5);
	};
	endless("position:x");
	endless("position:y")->as_relative();
	endless("position:z")->from(0);
	step(1.75, 0.25);
	EXPECT_EQ(node->get_position(), Vector3(1, 3.5f, 0.5f));
}

TEST_F(SceneTween, StandsStillWithItsNodeAndDiesWithIt) {
	Node *target = node;
	Node *owner = add(memnew(Node));
	Ref<Tween> tween = owner->create_tween();
	tween->tween_property(target, "position:x", 8.0, 8.0);
	step(1, 0.5);
	owner->set_process_mode(Node::PROCESS_MODE_DISABLED);
	step(1, 0.5);
	owner->set_process_mode(Node::PROCESS_MODE_INHERIT);
	tree->set_pause(true);
	step(1, 0.5);
	tree->set_pause(false);
	root->remove_child(owner);
	step(1, 0.5);
	root->add_child(owner);
	tween->pause();
	EXPECT_FALSE(tween->is_running());
	step(1, 0.5);
	tween->play();
	EXPECT_FLOAT_EQ(x(), 1);
	Engine::get_singleton()->set_time_scale(2);
	step(1, 0.5);
	EXPECT_FLOAT_EQ(x(), 3);
	memdelete(owner);
	step(1, 0.5);
	EXPECT_FLOAT_EQ(x(), 3);
	EXPECT_FALSE(tween->is_valid());

	// a target that died ends its step
	Node3D *leaf = add(memnew(Node3D));
	Ref<Tween> other = node->create_tween();
	other->tween_property(leaf, "position:x", 8.0, 8.0);
	other->tween_callback(says("next"));
	frame();
	memdelete(leaf);
	frame();
	EXPECT_EQ(take(), "next ");
}

TEST_F(SceneTween, WrongOnesAreRefused) {
	Ref<Tween> tween = node->create_tween();
	expect_error("does not exist");
	EXPECT_TRUE(tween->tween_property(node, "positoin", Vector3(), 1).is_null());
	EXPECT_TRUE(tween->tween_property(node, "position:w", 1.0, 1).is_null());
	expect_error("Type mismatch");
	EXPECT_TRUE(tween->tween_property(node, "position", 1.0, 1).is_null());
	expect_error("started with no Tweeners");
	frame();
	EXPECT_FALSE(tween->is_valid());

	Ref<Tween> idle = node->create_tween()->set_loops();
	idle->tween_callback(says("again"));
	expect_error("infinite loop");
	frame();
	EXPECT_FALSE(idle->is_valid());
}

TEST_F(SceneTween, CallbacksMayEndTheTweenOrItsNode) {
	Ref<Tween> tween = node->create_tween();
	tween->tween_callback(fn(nullptr, [&] { tween->kill(); }));
	tween->tween_callback(says("never"));
	Ref<Tween> killer = node->create_tween();
	killer->tween_callback(fn(nullptr, [&] { memdelete(node); }));
	killer->tween_property(node, "position:x", 1.0, 1.0);
	killer.unref();
	step(0.2);
	EXPECT_EQ(take(), "");
	EXPECT_EQ(root->get_child_count(), 0);
}

TEST_F(SceneTween, Methods) {
	Ref<Tween> tween = node->create_tween();
	std::string values;
	tween->tween_method(fn_call(nullptr, [&](const Variant **arguments, int) {
		values += text(String(*arguments[0])) + " ";
		return Variant();
	}), 0, 10, 1.0);
	step(1, 0.25);
	EXPECT_EQ(values, "2 5 7 10 ");
}

} // namespace godot
