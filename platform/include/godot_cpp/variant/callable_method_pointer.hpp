#pragma once

#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/callable_custom.hpp>

namespace godot {

// A bound member function without a name: callable_mp(this, &Class::method). Two of the same object and method are equal.
template <class T, class M>
class CallableMethodPointer : public CallableCustom {
	T *instance;
	uint64_t id;
	M method;
	std::unique_ptr<MethodBind> bind;

	static bool equal(const CallableCustom *a, const CallableCustom *b) {
		auto *left = static_cast<const CallableMethodPointer *>(a), *right = static_cast<const CallableMethodPointer *>(b);
		return left->id == right->id && left->method == right->method;
	}
	static bool less(const CallableCustom *a, const CallableCustom *b) { return a < b; }

public:
	CallableMethodPointer(T *p_instance, M p_method) :
			instance(p_instance), id(p_instance->get_instance_id()), method(p_method), bind(create_method_bind(p_method)) {}
	ObjectID get_object() const override { return id; }
	int get_argument_count(bool &r_is_valid) const override {
		r_is_valid = true;
		return bind->get_argument_count();
	}
	uint32_t hash() const override { return uint32_t(id) * 31u; }
	String get_as_text() const override { return "<CallableMethodPointer>"; }
	CompareEqualFunc get_compare_equal_func() const override { return &equal; }
	CompareLessFunc get_compare_less_func() const override { return &less; }
	bool is_valid() const override { return ObjectDB::get_instance(id) != nullptr; }
	void call(const Variant **p_arguments, int p_argcount, Variant &r_return_value, GDExtensionCallError &r_call_error) const override {
		r_call_error.error = GDEXTENSION_CALL_OK;
		if (!ObjectDB::get_instance(id))
			r_call_error.error = GDEXTENSION_CALL_ERROR_INSTANCE_IS_NULL;
		else if (p_argcount != bind->get_argument_count())
			r_call_error.error = p_argcount < bind->get_argument_count() ? GDEXTENSION_CALL_ERROR_TOO_FEW_ARGUMENTS : GDEXTENSION_CALL_ERROR_TOO_MANY_ARGUMENTS;
		else
			bind->call(instance, p_arguments, r_return_value);
	}
};

template <class T, class M>
Callable create_custom_callable_function_pointer(T *instance, M method) {
	return Callable(memnew((CallableMethodPointer<T, M>)(instance, method)));
}

#define callable_mp(m_instance, m_method) ::godot::create_custom_callable_function_pointer(m_instance, m_method)

} // namespace godot
