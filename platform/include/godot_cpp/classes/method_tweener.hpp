#pragma once

#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/classes/tweener.hpp>
#include <godot_cpp/variant/callable.hpp>
#include <godot_cpp/variant/variant.hpp>

namespace godot {

class MethodTweener : public Tweener {
	ENGINE_CLASS(MethodTweener, Tweener)

protected:
	static void _bind_methods() {}

public:
	Ref<MethodTweener> set_delay(double delay);

	bool _step(double &left) override;

private:
	friend class Tween;
	Callable method;
	Variant from, to;
	Tween::TransitionType trans = Tween::TRANS_LINEAR;
	Tween::EaseType ease = Tween::EASE_IN_OUT;
};

} // namespace godot
