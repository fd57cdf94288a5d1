#pragma once

#include <godot_cpp/classes/tween.hpp>
#include <godot_cpp/classes/tweener.hpp>
#include <godot_cpp/core/object_id.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <vector>

namespace godot {

// Moves a property to a value. Where it starts is read when its step starts, after the delay, and again in every loop.
class PropertyTweener : public Tweener {
	ENGINE_CLASS(PropertyTweener, Tweener)

protected:
	static void _bind_methods() {}

public:
	Ref<PropertyTweener> from(const Variant &value);
	Ref<PropertyTweener> as_relative();
	Ref<PropertyTweener> set_trans(Tween::TransitionType trans);
	Ref<PropertyTweener> set_ease(Tween::EaseType ease);
	Ref<PropertyTweener> set_delay(double delay);

	void _begin() override;
	bool _step(double &left) override;

private:
	friend class Tween;
	ObjectID target;
	std::vector<StringName> path; // the property, then parts of its value
	Variant given_from, given_to;
	Variant start, end; // of the present run
	Tween::TransitionType trans = Tween::TRANS_LINEAR;
	Tween::EaseType ease = Tween::EASE_IN_OUT;
	bool has_from = false;
	bool is_relative = false;
	bool has_start = false;

	void read_start(const Object *object);
};

} // namespace godot
