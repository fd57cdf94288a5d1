#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/callable_custom.hpp>

#include "core/message_queue.h"

namespace godot {

int CallableCustomBase::get_argument_count(bool &r_is_valid) const {
	r_is_valid = false;
	return 0;
}

bool CallableCustom::is_valid() const {
	return ObjectDB::get_instance(get_object()); // a callable without an owner overrides this
}

CustomHolder::~CustomHolder() {
	memdelete(custom);
}

Callable::Callable() {
	check_gate("Callable");
}

Callable::Callable(const Callable &other) : object_id(other.object_id), method(other.method), custom(other.custom) {
	if (custom)
		custom->references++;
}

Callable::Callable(Callable &&other) noexcept : object_id(other.object_id), method(other.method), custom(other.custom) {
	other.object_id = 0;
	other.custom = nullptr;
}

Callable::Callable(Object *object, const StringName &p_method) :
		object_id(object ? object->get_instance_id() : 0), method(p_method) {
	check_gate("Callable");
}

Callable::Callable(CallableCustom *p_custom) {
	check_gate("Callable");
	if (!p_custom)
		return;
	custom = new CustomHolder;
	custom->custom = p_custom;
	custom->object_id = object_id = p_custom->get_object();
}

Callable::~Callable() {
	if (custom && --custom->references == 0)
		delete custom;
}

Callable &Callable::operator=(const Callable &other) {
	if (this != &other) {
		CustomHolder *old = custom;
		object_id = other.object_id;
		method = other.method;
		custom = other.custom;
		if (custom)
			custom->references++;
		if (old && --old->references == 0)
			delete old;
	}
	return *this;
}

bool Callable::_call(const Variant **arguments, int count, Variant &result, GDExtensionCallError &error) const {
	error.error = GDEXTENSION_CALL_OK;
	if (custom) {
		const Callable alive(*this); // the call may drop the last other copy
		bool has_count = false;
		const int wanted = custom->custom->get_argument_count(has_count);
		if (has_count && count > wanted) {
			error.error = GDEXTENSION_CALL_ERROR_TOO_MANY_ARGUMENTS;
			return false;
		}
		alive.custom->custom->call(arguments, count, result, error);
		return error.error == GDEXTENSION_CALL_OK;
	}
	Object *object = get_object();
	if (!object) {
		error.error = GDEXTENSION_CALL_ERROR_INSTANCE_IS_NULL;
		return false;
	}
	return object->_call(method, arguments, count, result, error);
}

Variant Callable::callv(const Array &arguments) const {
	const Variant *few[8];
	std::vector<const Variant *> many;
	const Variant **pointers = few;
	if (arguments.size() > 8) {
		many.resize(size_t(arguments.size()));
		pointers = many.data();
	}
	for (int64_t i = 0; i < arguments.size(); i++)
		pointers[i] = &arguments[i];
	Variant result;
	GDExtensionCallError error = {};
	_call(pointers, int(arguments.size()), result, error);
	return result;
}

void Callable::_call_deferred(const Array &arguments) const {
	push_deferred(*this, arguments);
}

bool Callable::is_valid() const {
	if (custom)
		return custom->custom->is_valid();
	const Object *object = get_object();
	return object && object->has_method(method);
}

bool Callable::_can_run() const {
	return custom ? custom->custom->is_valid() : get_object() != nullptr;
}

Object *Callable::get_object() const {
	return ObjectDB::get_instance(object_id);
}

int64_t Callable::hash() const {
	return custom ? custom->custom->hash() : int64_t(uint32_t(object_id * 31 + method.hash()));
}

bool Callable::operator==(const Callable &other) const {
	if (!custom || !other.custom)
		return custom == other.custom && object_id == other.object_id && method == other.method;
	if (custom == other.custom)
		return true;
	const auto equal = custom->custom->get_compare_equal_func();
	return equal == other.custom->custom->get_compare_equal_func() && equal(custom->custom, other.custom->custom);
}

String Callable::_text() const {
	if (custom)
		return custom->custom->get_as_text();
	const Object *object = get_object();
	return object ? object->get_class() + "::" + String(method) : String("null::") + String(method);
}

namespace {

// A callable with arguments appended to those of the call
class BoundCallable : public CallableCustom {
	const Callable inner;
	const Array bound;

	static bool equal(const CallableCustom *a, const CallableCustom *b) {
		auto *left = static_cast<const BoundCallable *>(a), *right = static_cast<const BoundCallable *>(b);
		return left->inner == right->inner && left->bound == right->bound;
	}
	static bool less(const CallableCustom *a, const CallableCustom *b) { return a < b; }

public:
	BoundCallable(const Callable &p_inner, const Array &p_bound) :
			inner(p_inner), bound(p_bound.duplicate()) {}
	ObjectID get_object() const override { return uint64_t(inner.get_object_id()); }
	uint32_t hash() const override { return uint32_t(inner.hash() * 31 + bound.size()); }
	String get_as_text() const override { return inner._text(); }
	CompareEqualFunc get_compare_equal_func() const override { return &equal; }
	CompareLessFunc get_compare_less_func() const override { return &less; }
	bool is_valid() const override { return inner.is_valid(); }
	void call(const Variant **arguments, int count, Variant &result, GDExtensionCallError &error) const override {
		const int all = count + int(bound.size());
		const Variant *few[8];
		std::vector<const Variant *> many(all > 8 ? size_t(all) : 0);
		const Variant **pointers = all > 8 ? many.data() : few;
		std::copy(arguments, arguments + count, pointers);
		for (int i = count; i < all; i++)
			pointers[i] = &bound[i - count];
		inner._call(pointers, all, result, error);
	}
};

} // namespace

Callable Callable::bindv(const Array &arguments) const {
	return Callable(memnew(BoundCallable(*this, arguments)));
}

} // namespace godot
