#pragma once

#include <godot_cpp/variant/callable_custom.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <functional>

namespace godot {

class Object;

// A function object as a Callable of the engine. It lives as long as its owner; without one, for ever.
// Two of them are never equal: to disconnect one, keep the Callable.
class FnCallable : public CallableCustom {
public:
	using Function = std::function<Variant(const Variant **arguments, int count)>;

	FnCallable(Function p_function, uint64_t p_owner) : function(std::move(p_function)), owner(p_owner) {}

	ObjectID get_object() const override { return ObjectID(owner); }
	void call(const Variant **p_arguments, int p_argcount, Variant &r_return_value, GDExtensionCallError &r_call_error) const override;
	uint32_t hash() const override;
	String get_as_text() const override;
	CompareEqualFunc get_compare_equal_func() const override;
	CompareLessFunc get_compare_less_func() const override;
	bool is_valid() const override;

private:
	const Function function;
	const uint64_t owner; // an instance id, 0 for none
};

// For signals, buttons, timers and tweens: runs the function whatever the arguments are.
Callable fn(const Object *owner, std::function<void()> function);
// The same for a function that reads the arguments and returns a value.
Callable fn_call(const Object *owner, FnCallable::Function function);

} // namespace godot
