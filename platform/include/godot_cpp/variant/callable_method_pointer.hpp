#pragma once

#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/callable_custom.hpp>

namespace godot {

// A bound member function without a name: callable_mp(this, &Class::method). Two of the same object and method are equal.
template <class T, class M, class R, class... A>
class CallableMethodPointer : public CallableCustom {
	T *instance;
	uint64_t id;
	M method;

	static bool equal(const CallableCustom *a, const CallableCustom *b) {
		auto *left = static_cast<const CallableMethodPointer *>(a), *right = static_cast<const CallableMethodPointer *>(b);
		return left->id == right->id && left->method == right->method;
	}
	static bool less(const CallableCustom *a, const CallableCustom *b) { return a < b; }

public:
	CallableMethodPointer(T *p_instance, M p_method) : instance(p_instance), id(p_instance->get_instance_id()), method(p_method) {}
	ObjectID get_object() const override { return ObjectID(id); }
	int get_argument_count(bool &r_is_valid) const override {
		r_is_valid = true;
		return int(sizeof...(A));
	}
	uint32_t hash() const override { return uint32_t(id) * 31u; }
	String get_as_text() const override { return "<CallableMethodPointer>"; }
	CompareEqualFunc get_compare_equal_func() const override { return &equal; }
	CompareLessFunc get_compare_less_func() const override { return &less; }
	void call(const Variant **p_arguments, int p_argcount, Variant &r_return_value, GDExtensionCallError &r_call_error) const override {
		constexpr int kWanted = int(sizeof...(A));
		r_call_error.error = GDEXTENSION_CALL_OK;
		if (!is_valid())
			r_call_error.error = GDEXTENSION_CALL_ERROR_INSTANCE_IS_NULL;
		else if (p_argcount != kWanted)
			r_call_error.error = p_argcount < kWanted ? GDEXTENSION_CALL_ERROR_TOO_FEW_ARGUMENTS : GDEXTENSION_CALL_ERROR_TOO_MANY_ARGUMENTS;
		else
			call_with_variants<R, A...>([this](auto &&...arguments) -> R { return (instance->*method)(std::forward<decltype(arguments)>(arguments)...); },
					p_arguments, r_return_value, std::index_sequence_for<A...>());
	}
};

// The object has to be of the very class that the method is from, as in the official bindings: cast it for an inherited one.
template <class T, class R, class... A>
Callable create_custom_callable_function_pointer(T *instance, R (T::*method)(A...)) {
	return Callable(memnew((CallableMethodPointer<T, decltype(method), R, A...>)(instance, method)));
}
template <class T, class R, class... A>
Callable create_custom_callable_function_pointer(T *instance, R (T::*method)(A...) const) {
	return Callable(memnew((CallableMethodPointer<T, decltype(method), R, A...>)(instance, method)));
}

#define callable_mp(m_instance, m_method) ::godot::create_custom_callable_function_pointer(m_instance, m_method)

} // namespace godot
