#pragma once

#include <godot_cpp/classes/ref_counted.hpp>

namespace godot {

// A counted pointer. The first Ref to a fresh object takes over its first reference.
template <class T>
class Ref {
	RefCounted *object = nullptr; // not a T *: so a Ref can be kept and copied where T is only declared

	void take(RefCounted *other) {
		RefCounted *old = object;
		object = other && other->init_ref() ? other : nullptr;
		if (old && old->unreference())
			memdelete(old);
	}

public:
	Ref() = default;
	Ref(const Ref &other) { take(other.object); }
	Ref(Ref &&other) noexcept : object(other.object) { other.object = nullptr; }
	template <class U, class = std::enable_if_t<std::is_convertible_v<U *, T *>>>
	Ref(const Ref<U> &other) { take(other.ptr()); }
	template <class U, class = std::enable_if_t<!std::is_convertible_v<U *, T *>>, class = void>
	Ref(const Ref<U> &other) { take(Object::cast_to<T>(static_cast<Object *>(other.ptr()))); }
	Ref(T *from) { take(from); }
	Ref(const Variant &from) { take(Object::cast_to<T>(from.operator Object *())); }
	~Ref() { unref(); }

	void operator=(const Ref &other) { take(other.object); }
	void operator=(Ref &&other) noexcept { std::swap(object, other.object); }
	template <class U>
	void operator=(const Ref<U> &other) { *this = Ref(other); }
	RUNTIME_ONLY void operator=(T *from) { take(from); }
	void operator=(const Variant &from) { *this = Ref(from); }

	void instantiate() { take(memnew(T)); }
	void unref() { take(nullptr); }
	bool is_valid() const { return object != nullptr; }
	bool is_null() const { return object == nullptr; }
	T *ptr() const { return static_cast<T *>(object); }
	T *operator*() const { return ptr(); }
	T *operator->() const { return ptr(); }
	bool operator==(const T *other) const { return object == other; }
	bool operator!=(const T *other) const { return object != other; }
	bool operator==(const Ref &other) const { return object == other.object; }
	bool operator!=(const Ref &other) const { return object != other.object; }
	bool operator<(const Ref &other) const { return object < other.object; }
	operator Variant() const { return Variant(static_cast<const Object *>(object)); }
};

} // namespace godot
