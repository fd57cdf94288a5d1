#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/object_id.hpp>
#include <godot_cpp/variant/callable.hpp>
#include <godot_cpp/variant/node_path.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <vector>

namespace godot {

class CallbackTweener;
class IntervalTweener;
class MethodTweener;
class Node;
class PropertyTweener;
class Tweener;

// Steps that run one after another, each made of tweeners that run together. Signals `finished`, `step_finished(index)`,
// `loop_finished(count)`.
class Tween : public RefCounted {
	ENGINE_CLASS(Tween, RefCounted)

protected:
	static void _bind_methods();

public:
	enum TransitionType {
		TRANS_LINEAR = 0,
		TRANS_SINE = 1,
		TRANS_QUINT = 2,
		TRANS_QUART = 3,
		TRANS_QUAD = 4,
		TRANS_CUBIC = 7,
		TRANS_BACK = 10,
	};
	enum EaseType {
		EASE_IN,
		EASE_OUT,
		EASE_IN_OUT,
		EASE_OUT_IN,
	};

	// A wrong target, path or final value gives an error line and null.
	Ref<PropertyTweener> tween_property(Object *object, const NodePath &property, const Variant &final_val, double duration);
	Ref<IntervalTweener> tween_interval(double time);
	Ref<CallbackTweener> tween_callback(const Callable &callback);
	Ref<MethodTweener> tween_method(const Callable &method, const Variant &from, const Variant &to, double duration);

	Ref<Tween> parallel(); // the next tweener joins the one before
	Ref<Tween> set_parallel(bool parallel = true); // all that follow do
	Ref<Tween> chain(); // the next one starts a step of its own
	Ref<Tween> set_loops(int32_t loops = 0); // 0: for ever
	Ref<Tween> set_trans(TransitionType trans);
	Ref<Tween> set_ease(EaseType ease);
	Ref<Tween> bind_node(Node *node);

	void pause();
	void play();
	void kill();
	bool is_running() { return running; }
	bool is_valid() { return valid; }

	static double _curve(TransitionType trans, EaseType ease, double x); // from 0 to 1, as `x` goes from 0 to 1

private:
	friend class SceneTree;

	std::vector<std::vector<Ref<Tweener>>> steps;
	ObjectID bound_node;
	double speed = 1;
	int32_t loops = 1;
	int32_t loops_done = 0;
	size_t current = 0;
	TransitionType default_trans = TRANS_LINEAR;
	EaseType default_ease = EASE_IN_OUT;
	bool is_bound = false;
	bool all_parallel = false;
	bool next_parallel = false;
	bool running = true;
	bool valid = false; // set by the tree, which runs it
	bool started = false;

	bool can_append() const;
	void append(const Ref<Tweener> &tweener);
	void begin_step();
	bool may_run(bool tree_paused, bool &is_dead) const;
	bool advance(double delta); // false when it has ended
	bool finish_step(); // false when that was the last of the last loop
	void end();
};

} // namespace godot
