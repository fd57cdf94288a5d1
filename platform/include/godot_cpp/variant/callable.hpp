#pragma once

#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/string_name.hpp>

#include <gdextension_interface.h>

namespace godot {

class CallableCustom;
class CallableCustomBase;
class Object;

// A custom callable and the number of Callables that refer to it.
struct CustomHolder {
	uint32_t references = 1;
	uint64_t object_id = 0;
	CallableCustom *custom = nullptr;
	~CustomHolder();
};

class Callable {
	uint64_t object_id = 0;
	StringName method;
	CustomHolder *custom = nullptr;

public:
	Callable();
	Callable(const Callable &other);
	Callable(Callable &&other) noexcept;
	Callable(Object *object, const StringName &method);
	Callable(CallableCustom *custom);
#ifdef STRICT_BINDINGS
	Callable(std::nullptr_t) = delete;
#endif
	~Callable();
	Callable &operator=(const Callable &other);

	template <class... A>
	Variant call(const A &...arguments) const; // in core/collections.hpp, as all that needs the whole Variant
	Variant callv(const Array &arguments) const;
	template <class... A>
	void call_deferred(const A &...arguments) const { _call_deferred(Array::make(arguments...)); }
	template <class... A>
	Callable bind(const A &...arguments) const { return bindv(Array::make(arguments...)); }
	Callable bindv(const Array &arguments) const;

	bool is_null() const { return !custom && object_id == 0; }
	bool is_valid() const;
	Object *get_object() const;
	int64_t get_object_id() const { return int64_t(object_id); }
	int64_t hash() const;
	bool operator==(const Callable &other) const;
#ifdef STRICT_BINDINGS
	bool operator==(const Variant &other) const = delete;
#endif
	bool operator!=(const Callable &other) const { return !(*this == other); }

	bool _can_run() const; // its object lives; an unknown method is a fault that the call reports
	// false (and an error code) when nothing was called
	bool _call(const Variant **arguments, int count, Variant &result, GDExtensionCallError &error) const;
	void _call_deferred(const Array &arguments) const;
	String _text() const;
};

} // namespace godot
