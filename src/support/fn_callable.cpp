#include "support/fn_callable.h"

#include <godot_cpp/core/object.hpp>

namespace godot {

namespace {

bool is_same(const CallableCustom *a, const CallableCustom *b) {
	return a == b;
}

bool is_before(const CallableCustom *a, const CallableCustom *b) {
	return std::less<const CallableCustom *>()(a, b);
}

} // namespace

void FnCallable::call(const Variant **p_arguments, int p_argcount, Variant &r_return_value, GDExtensionCallError &r_call_error) const {
	r_call_error.error = GDEXTENSION_CALL_OK;
	r_return_value = function(p_arguments, p_argcount);
}

uint32_t FnCallable::hash() const {
	return uint32_t(reinterpret_cast<uintptr_t>(this));
}

String FnCallable::get_as_text() const {
	return "FnCallable";
}

CallableCustom::CompareEqualFunc FnCallable::get_compare_equal_func() const {
	return &is_same;
}

CallableCustom::CompareLessFunc FnCallable::get_compare_less_func() const {
	return &is_before;
}

bool FnCallable::is_valid() const {
	return owner == 0 || ObjectDB::get_instance(owner) != nullptr;
}

Callable fn(const Object *owner, std::function<void()> function) {
	return fn_call(owner, [function = std::move(function)](const Variant **, int) {
		function();
		return Variant();
	});
}

Callable fn_call(const Object *owner, FnCallable::Function function) {
	return Callable(memnew(FnCallable(std::move(function), owner ? owner->get_instance_id() : 0)));
}

} // namespace godot
