#pragma once

#include <godot_cpp/classes/tweener.hpp>

namespace godot {

class IntervalTweener : public Tweener {
	ENGINE_CLASS(IntervalTweener, Tweener)

protected:
	static void _bind_methods() {}

public:
	bool _step(double &left) override;

private:
	friend class Tween;
};

} // namespace godot
