#include <godot_cpp/classes/tween.hpp>

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/interval_tweener.hpp>
#include <godot_cpp/classes/method_tweener.hpp>
#include <godot_cpp/classes/node.hpp>
#include <godot_cpp/classes/property_tweener.hpp>
#include <godot_cpp/core/math.hpp>

#include "core/property_path.h"

namespace godot {

ENGINE_CLASS_IMPL(Tween)
ENGINE_CLASS_IMPL(Tweener)
ENGINE_CLASS_IMPL(PropertyTweener)
ENGINE_CLASS_IMPL(IntervalTweener)
ENGINE_CLASS_IMPL(CallbackTweener)
ENGINE_CLASS_IMPL(MethodTweener)

// ---- curves ----

namespace {

double ease_in(Tween::TransitionType trans, double x, double back) {
	switch (trans) {
		case Tween::TRANS_LINEAR: return x;
		case Tween::TRANS_SINE: return 1 - std::cos(x * Math_PI / 2);
		case Tween::TRANS_QUAD: return x * x;
		case Tween::TRANS_CUBIC: return x * x * x;
		case Tween::TRANS_QUART: return x * x * x * x;
		case Tween::TRANS_QUINT: return x * x * x * x * x;
		case Tween::TRANS_BACK: return x * x * ((back + 1) * x - back);
	}
	return x;
}

} // namespace

double Tween::_curve(TransitionType trans, EaseType ease, double x) {
	constexpr double kBack = 1.70158; // swings out by a tenth
	switch (ease) {
		case EASE_IN: return ease_in(trans, x, kBack);
		case EASE_OUT: return 1 - ease_in(trans, 1 - x, kBack);
		case EASE_IN_OUT: return x < 0.5 ? ease_in(trans, 2 * x, kBack * 1.525) / 2 : 1 - ease_in(trans, 2 - 2 * x, kBack * 1.525) / 2;
		case EASE_OUT_IN: return x < 0.5 ? (1 - ease_in(trans, 1 - 2 * x, kBack)) / 2 : 0.5 + ease_in(trans, 2 * x - 1, kBack) / 2;
	}
	return x;
}

// ---- values between two others ----

namespace {

// int and float convert into each other; any other difference of types is refused
bool fit(Variant &value, Variant::Type type) {
	if (value.get_type() == Variant::INT && type == Variant::FLOAT)
		value = double(value);
	else if (value.get_type() == Variant::FLOAT && type == Variant::INT)
		value = int64_t(value);
	return value.get_type() == type;
}

bool can_blend(Variant::Type type) {
	switch (type) {
		case Variant::INT:
		case Variant::FLOAT:
		case Variant::VECTOR2:
		case Variant::VECTOR3:
		case Variant::RECT2:
		case Variant::COLOR:
		case Variant::QUATERNION:
		case Variant::BASIS:
		case Variant::TRANSFORM3D:
			return true;
		default:
			return false;
	}
}

Variant blend(const Variant &a, const Variant &b, double x) {
	const real_t k = real_t(x);
	switch (a.get_type()) {
		case Variant::INT: return int64_t(Math::lerp(double(a), double(b), x));
		case Variant::FLOAT: return Math::lerp(double(a), double(b), x);
		case Variant::VECTOR2: return a._as<Vector2>() + (b._as<Vector2>() - a._as<Vector2>()) * k;
		case Variant::VECTOR3: return a._as<Vector3>() + (b._as<Vector3>() - a._as<Vector3>()) * k;
		case Variant::RECT2: {
			const Rect2 from = a._as<Rect2>(), to = b._as<Rect2>();
			return Rect2(from.position + (to.position - from.position) * k, from.size + (to.size - from.size) * k);
		}
		case Variant::COLOR: return a._as<Color>().lerp(b._as<Color>(), k);
		case Variant::QUATERNION: return a._as<Quaternion>().slerp(b._as<Quaternion>(), k);
		case Variant::BASIS: return Basis(a).slerp(Basis(b), k);
		case Variant::TRANSFORM3D: return Transform3D(a).interpolate_with(Transform3D(b), k);
		default: return a;
	}
}

Variant sum(const Variant &a, const Variant &b) {
	switch (a.get_type()) {
		case Variant::INT: return int64_t(a) + int64_t(b);
		case Variant::FLOAT: return double(a) + double(b);
		case Variant::VECTOR2: return a._as<Vector2>() + b._as<Vector2>();
		case Variant::VECTOR3: return a._as<Vector3>() + b._as<Vector3>();
		case Variant::RECT2: return Rect2(a._as<Rect2>().position + b._as<Rect2>().position, a._as<Rect2>().size + b._as<Rect2>().size);
		case Variant::COLOR: return a._as<Color>() + b._as<Color>();
		case Variant::QUATERNION: return a._as<Quaternion>() * b._as<Quaternion>();
		case Variant::BASIS: return Basis(a) * Basis(b);
		case Variant::TRANSFORM3D: return Transform3D(a) * Transform3D(b);
		default: return b;
	}
}

} // namespace

// ---- tweeners ----

bool Tweener::_is_waiting(double &left) {
	elapsed += left;
	if (elapsed >= delay)
		return false;
	left = 0;
	return true;
}

bool Tweener::_end(double &left) {
	is_done = true;
	left = elapsed - delay - duration;
	return false;
}

bool IntervalTweener::_step(double &left) {
	if (is_done)
		return false;
	elapsed += left;
	if (elapsed >= duration)
		return _end(left);
	left = 0;
	return true;
}

Ref<CallbackTweener> CallbackTweener::set_delay(double to) {
	delay = to;
	return this;
}

bool CallbackTweener::_step(double &left) {
	if (is_done)
		return false;
	if (_is_waiting(left))
		return true;
	if (callback._can_run())
		callback.call();
	return _end(left);
}

Ref<MethodTweener> MethodTweener::set_delay(double to) {
	delay = to;
	return this;
}

bool MethodTweener::_step(double &left) {
	if (is_done)
		return false;
	if (!method._can_run()) { // its owner is gone
		is_done = true;
		return false;
	}
	if (_is_waiting(left))
		return true;
	const double time = elapsed - delay;
	if (time >= duration) {
		method.call(to);
		return _end(left);
	}
	method.call(blend(from, to, Tween::_curve(trans, ease, time / duration)));
	left = 0;
	return true;
}

Ref<PropertyTweener> PropertyTweener::from(const Variant &value) {
	Variant first = value;
	ERR_FAIL_COND_V_MSG(!fit(first, given_to.get_type()), Ref<PropertyTweener>(),
			"Type mismatch between initial and final value: " + Variant::get_type_name(value.get_type()) + " and " + Variant::get_type_name(given_to.get_type()) + ".");
	given_from = first;
	has_from = true;
	return this;
}

Ref<PropertyTweener> PropertyTweener::as_relative() {
	is_relative = true;
	return this;
}

Ref<PropertyTweener> PropertyTweener::set_trans(Tween::TransitionType to) {
	trans = to;
	return this;
}

Ref<PropertyTweener> PropertyTweener::set_ease(Tween::EaseType to) {
	ease = to;
	return this;
}

Ref<PropertyTweener> PropertyTweener::set_delay(double to) {
	delay = to;
	return this;
}

void PropertyTweener::_begin() {
	Tweener::_begin();
	has_start = false;
	const Object *object = ObjectDB::get_instance(target);
	if (object && delay <= 0) // before the others of this step move anything
		read_start(object);
}

void PropertyTweener::read_start(const Object *object) {
	has_start = true;
	if (has_from)
		start = given_from;
	else
		read_path(object, path, start);
	end = is_relative ? sum(start, given_to) : given_to;
}

bool PropertyTweener::_step(double &left) {
	if (is_done)
		return false;
	Object *object = ObjectDB::get_instance(target);
	if (!object) {
		is_done = true;
		return false;
	}
	if (_is_waiting(left))
		return true;
	if (!has_start)
		read_start(object);
	const double time = elapsed - delay;
	if (time >= duration) {
		_end(left);
		write_path(object, path, end);
		return false;
	}
	write_path(object, path, blend(start, end, Tween::_curve(trans, ease, time / duration)));
	left = 0;
	return true;
}

// ---- the tween: building ----

bool Tween::can_append() const {
	ERR_FAIL_COND_V_MSG(!valid, false, "Tween invalid. Either finished or created outside scene tree.");
	ERR_FAIL_COND_V_MSG(started, false, "Can't append to a Tween that has started.");
	return true;
}

void Tween::append(const Ref<Tweener> &tweener) {
	if (!next_parallel || steps.empty())
		steps.emplace_back();
	steps.back().push_back(tweener);
	next_parallel = all_parallel;
}

Ref<PropertyTweener> Tween::tween_property(Object *object, const NodePath &property, const Variant &final_val, double duration) {
	ERR_FAIL_NULL_V(object, Ref<PropertyTweener>());
	if (!can_append())
		return Ref<PropertyTweener>();
	std::vector<StringName> path = property_path(property);
	Variant present, last = final_val;
	ERR_FAIL_COND_V_MSG(!read_path(object, path, present), Ref<PropertyTweener>(),
			"The tweened property \"" + String(property) + "\" does not exist in object \"" + object->to_string() + "\".");
	ERR_FAIL_COND_V_MSG(!fit(last, present.get_type()), Ref<PropertyTweener>(),
			"Type mismatch between initial and final value: " + Variant::get_type_name(present.get_type()) + " and " + Variant::get_type_name(final_val.get_type()) + ".");

	Ref<PropertyTweener> tweener;
	tweener.instantiate();
	tweener->target = object->get_instance_id();
	tweener->path = std::move(path);
	tweener->given_to = last;
	tweener->duration = duration;
	tweener->trans = default_trans;
	tweener->ease = default_ease;
	append(tweener);
	return tweener;
}

Ref<IntervalTweener> Tween::tween_interval(double time) {
	if (!can_append())
		return Ref<IntervalTweener>();
	Ref<IntervalTweener> tweener;
	tweener.instantiate();
	tweener->duration = time;
	append(tweener);
	return tweener;
}

Ref<CallbackTweener> Tween::tween_callback(const Callable &callback) {
	if (!can_append())
		return Ref<CallbackTweener>();
	Ref<CallbackTweener> tweener;
	tweener.instantiate();
	tweener->callback = callback;
	append(tweener);
	return tweener;
}

Ref<MethodTweener> Tween::tween_method(const Callable &method, const Variant &from, const Variant &to, double duration) {
	if (!can_append())
		return Ref<MethodTweener>();
	Variant last = to;
	ERR_FAIL_COND_V_MSG(!fit(last, from.get_type()) || !can_blend(from.get_type()), Ref<MethodTweener>(),
			"No motion from " + Variant::get_type_name(from.get_type()) + " to " + Variant::get_type_name(to.get_type()) + ".");
	Ref<MethodTweener> tweener;
	tweener.instantiate();
	tweener->method = method;
	tweener->from = from;
	tweener->to = last;
	tweener->duration = duration;
	tweener->trans = default_trans;
	tweener->ease = default_ease;
	append(tweener);
	return tweener;
}

Ref<Tween> Tween::parallel() {
	next_parallel = true;
	return this;
}

Ref<Tween> Tween::set_parallel(bool parallel) {
	all_parallel = parallel;
	next_parallel = parallel;
	return this;
}

Ref<Tween> Tween::chain() {
	next_parallel = false;
	return this;
}

Ref<Tween> Tween::set_loops(int32_t to) {
	loops = to;
	return this;
}

Ref<Tween> Tween::set_trans(TransitionType trans) {
	default_trans = trans;
	return this;
}

Ref<Tween> Tween::set_ease(EaseType ease) {
	default_ease = ease;
	return this;
}

Ref<Tween> Tween::bind_node(Node *node) {
	ERR_FAIL_NULL_V(node, this);
	bound_node = node->get_instance_id();
	is_bound = true;
	return this;
}

// ---- the tween: running ----

void Tween::pause() {
	running = false;
}

void Tween::play() {
	ERR_FAIL_COND_MSG(!valid, "Tween invalid. Either finished or created outside scene tree.");
	running = true;
}

// The tree frees its steps at the end of the pass: one of them may be running now.
void Tween::kill() {
	running = false;
	valid = false;
}

void Tween::end() {
	kill();
	steps.clear();
}

bool Tween::may_run(bool tree_paused, bool &is_dead) const {
	const Node *node = is_bound ? static_cast<const Node *>(ObjectDB::get_instance(bound_node)) : nullptr;
	is_dead = !valid || (is_bound && !node);
	if (is_dead || !running || (node && !node->is_inside_tree()))
		return false;
	return node ? node->_can_process_when(tree_paused) : !tree_paused;
}

void Tween::begin_step() {
	for (const Ref<Tweener> &tweener : steps[current])
		tweener->_begin();
}

bool Tween::advance(double delta) {
	if (!started) {
		ERR_FAIL_COND_V_MSG(steps.empty(), false, to_string() + ": started with no Tweeners.");
		started = true;
		current = 0;
		loops_done = 0;
		begin_step();
	}
	double left = delta * speed;
	double left_at_loop_start = -1; // of a loop that began in this very frame
	while (left > 0 && running && started) {
		double least = left; // what the longest tweener of the step leaves over
		bool is_going = false;
		for (size_t i = 0; i < steps[current].size() && running && started; i++) {
			const Ref<Tweener> tweener = steps[current][i];
			double rest = left;
			is_going |= tweener->_step(rest);
			least = MIN(least, rest);
		}
		left = least;
		if (is_going || !running || !started)
			continue;
		if (!finish_step())
			return false;
		if (current > 0 || !started)
			continue;
		ERR_FAIL_COND_V_MSG(loops <= 0 && left == left_at_loop_start, false, to_string() + ": infinite loop, its steps take no time.");
		left_at_loop_start = left;
	}
	return valid;
}

bool Tween::finish_step() {
	static const StringName step_finished("step_finished"), loop_finished("loop_finished"), finished("finished");
	emit_signal(step_finished, int64_t(current));
	if (!valid || !started)
		return valid;
	if (++current < steps.size()) {
		begin_step();
		return true;
	}
	if (++loops_done == loops) {
		kill();
		emit_signal(finished);
		return false;
	}
	emit_signal(loop_finished, loops_done);
	if (!valid || !started)
		return valid;
	current = 0;
	begin_step();
	return true;
}

void Tween::_bind_methods() {
	ClassDB::bind_method(D_METHOD("kill"), &Tween::kill);
	ADD_SIGNAL(MethodInfo("step_finished", PropertyInfo(Variant::INT, "idx")));
	ADD_SIGNAL(MethodInfo("loop_finished", PropertyInfo(Variant::INT, "loop_count")));
	ADD_SIGNAL(MethodInfo("finished"));
}

} // namespace godot
