#pragma once

#include <godot_cpp/classes/tweener.hpp>
#include <godot_cpp/variant/callable.hpp>

namespace godot {

class CallbackTweener : public Tweener {
	ENGINE_CLASS(CallbackTweener, Tweener)

protected:
	static void _bind_methods() {}

public:
	Ref<CallbackTweener> set_delay(double delay);

	bool _step(double &left) override;

private:
	friend class Tween;
	Callable callback;
};

} // namespace godot
