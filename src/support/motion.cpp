#include "support/motion.h"

#include "support/fn_callable.h"

#include <godot_cpp/classes/callback_tweener.hpp>
#include <godot_cpp/classes/method_tweener.hpp>
#include <godot_cpp/classes/property_tweener.hpp>

#include <cmath>

namespace godot {

Ref<Tween> play_over(Node *node, double seconds, std::function<void(float)> at) {
	const Callable step = fn_call(node, [at = std::move(at)](const Variant **progress, int) {
		at(float(*progress[0]));
		return Variant();
	});
	const Ref<Tween> tween = node->create_tween();
	tween->tween_method(step, 0.0, 1.0, seconds);
	return tween;
}

Vector3 on_arc(const Vector3 &from, const Vector3 &to, float height, float k) {
	return from.lerp(to, k) + Vector3(0, height * std::sin(float(Math_PI) * k), 0);
}

Ref<Tween> toss(Node3D *node, const Vector3 &to, float height, double seconds) {
	return play_over(node, seconds, [=, from = node->get_position()](float k) { node->set_position(on_arc(from, to, height, k)); });
}

Ref<Tween> rescale(Node3D *node, const Vector3 &from, const Vector3 &to, double seconds, Tween::TransitionType curve, Tween::EaseType ease) {
	node->set_scale(from);
	const Ref<Tween> tween = node->create_tween();
	tween->tween_property(node, "scale", to, seconds)->set_trans(curve)->set_ease(ease);
	return tween;
}

Ref<Tween> float_away(Node3D *node, float to_y, double rise_s, double wait_s, double shrink_s) {
	const Ref<Tween> tween = node->create_tween();
	tween->tween_property(node, "position:y", to_y, rise_s);
	tween->parallel()->tween_property(node, "scale", Vector3(0.01f, 0.01f, 0.01f), shrink_s)->set_delay(wait_s);
	return tween;
}

void free_after(const Ref<Tween> &tween, Node *node) {
	tween->tween_callback(Callable(node, "queue_free"));
}

} // namespace godot
