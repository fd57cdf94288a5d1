#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/core/memory.hpp>
#include <godot_cpp/core/object_id.hpp>
#include <godot_cpp/core/property_info.hpp>
#include <godot_cpp/variant/typed_array.hpp>
#include <godot_cpp/variant/variant.hpp>

namespace godot {

struct ClassInfo;
struct ObjectExtra;

// One static record for each class in C++, there before anything is registered.
struct ClassSlot {
	const char *name;
	const ClassSlot *parent;
	mutable ClassInfo *info;
};

struct ObjectSlot {
	uint64_t id;
	Object *object;
};

// All live objects by their ids. An id holds the slot's number, a count that is never used twice and, in its top bit,
// whether the object is counted by reference.
class ObjectDB {
public:
	static Object *get_instance(uint64_t id) {
		const uint64_t slot = id & kSlotMask;
		return slot < slot_count && slots[slot].id == id ? slots[slot].object : nullptr;
	}

	static constexpr uint64_t kSlotMask = 0xFFFFFF;
	static ObjectSlot *slots;
	static uint64_t slot_count;
	static uint64_t _add(Object *object, bool is_counted);
	static void _remove(uint64_t id);
	static int64_t _live(); // how many there are
};

class Object {
public:
	using self_type = Object;
	static ClassSlot _class_slot_;
	enum ConnectFlags { CONNECT_DEFERRED = 1, CONNECT_PERSIST = 2, CONNECT_ONE_SHOT = 4, CONNECT_REFERENCE_COUNTED = 8 };
	enum { NOTIFICATION_POSTINITIALIZE = 0, NOTIFICATION_PREDELETE = 1 };

	Object();
	virtual ~Object();
	Object(const Object &) = delete;
	Object &operator=(const Object &) = delete;

	uint64_t get_instance_id() const { return id; }
	String get_class() const;
	bool is_class(const String &p_class) const;
	Variant get_script() const { return Variant(); }
	String to_string();

	TypedArray<Dictionary> get_property_list() const;
	void set(const StringName &p_property, const Variant &p_value);
	Variant get(const StringName &p_property) const;
	void set_indexed(const NodePath &p_property_path, const Variant &p_value);
	Variant get_indexed(const NodePath &p_property_path) const;
	bool has_method(const StringName &p_method) const;
	template <class... A>
	Variant call(const StringName &p_method, const A &...p_args) {
		Variant result;
		GDExtensionCallError error = {};
		if constexpr (sizeof...(A) == 0) {
			_call(p_method, nullptr, 0, result, error);
		} else {
			const Variant values[] = { Variant(p_args)... };
			const Variant *pointers[sizeof...(A)];
			for (size_t i = 0; i < sizeof...(A); i++)
				pointers[i] = &values[i];
			_call(p_method, pointers, int(sizeof...(A)), result, error);
		}
		return result;
	}
	Variant callv(const StringName &p_method, const Array &p_arguments);
	template <class... A>
	Variant call_deferred(const StringName &p_method, const A &...p_args) {
		Callable(this, p_method).call_deferred(p_args...);
		return Variant();
	}
	void notification(int32_t p_what, bool p_reversed = false) { _notify(p_what, p_reversed); }

	void set_meta(const StringName &p_name, const Variant &p_value);
	void remove_meta(const StringName &p_name);
	Variant get_meta(const StringName &p_name, const Variant &p_default = Variant()) const;
	bool has_meta(const StringName &p_name) const;
	TypedArray<StringName> get_meta_list() const;

	bool has_signal(const StringName &p_signal) const;
	Error connect(const StringName &p_signal, const Callable &p_callable, uint32_t p_flags = 0);
	void disconnect(const StringName &p_signal, const Callable &p_callable);
	bool is_connected(const StringName &p_signal, const Callable &p_callable) const;
	bool has_connections(const StringName &p_signal) const;
	template <class... A>
	Error emit_signal(const StringName &p_signal, const A &...p_args) {
		if (!extra && _knows_signal(p_signal))
			return OK; // nobody listens to this object
		const Variant values[sizeof...(A) + 1] = { Variant(p_args)... };
		const Variant *pointers[sizeof...(A) + 1];
		for (size_t i = 0; i < sizeof...(A); i++)
			pointers[i] = &values[i];
		return _emit(p_signal, pointers, int(sizeof...(A)));
	}
	bool is_queued_for_deletion() const { return queued_for_deletion; }

	template <class T>
	static T *cast_to(Object *p_object) {
		return const_cast<T *>(cast_to<T>(static_cast<const Object *>(p_object)));
	}
	template <class T>
	static const T *cast_to(const Object *p_object) {
		static_assert(std::is_same_v<typename T::self_type, T>, "The class lacks its GDCLASS line.");
		if (!p_object)
			return nullptr;
		for (const ClassSlot *slot = p_object->_get_class_slot(); slot; slot = slot->parent)
			if (slot == &T::_class_slot_)
				return static_cast<const T *>(p_object);
		return nullptr;
	}

	// ---- the runtime's side ----
	virtual const ClassSlot *_get_class_slot() const { return &_class_slot_; }
	const ClassInfo *_get_class_info() const; // of the nearest registered class
	virtual void _notify(int what, bool reversed) {}
	// after the PREDELETE notice, before any destructor: nodes leave the tree and free their children here
	virtual void _predelete() {}
	virtual String _text() const; // how it reads in a print: "<Class#id>"
	bool _call(const StringName &method, const Variant **arguments, int count, Variant &result, GDExtensionCallError &error);
	Error _emit(const StringName &signal, const Variant **arguments, int count);
	bool _knows_signal(const StringName &signal) const;
	bool _set(const StringName &property, const Variant &value); // false when it has no such property
	bool _get(const StringName &property, Variant &value) const;
	void _forget_links(); // all connections from and to this object

	using _NotificationMethod = void (Object::*)(int);
	static _NotificationMethod _get_notification() { return &Object::_notification; }
	static void (*_get_bind_methods())() { return &Object::_bind_methods; }
	template <class T>
	static constexpr uint32_t _overrides() { return 0; }

protected:
	explicit Object(bool is_counted);
	void _notification(int p_what) {}
	static void _bind_methods();

private:
	friend class RefCounted;
	friend void object_made(Object *object);
	friend void object_deleted(Object *object);
	friend class Callable;

	uint64_t id;
	ObjectExtra *extra = nullptr; // signals and metas, for the few objects that have some
	bool dying = false;

	ObjectExtra &_extra();

protected:
	bool queued_for_deletion = false; // set by Node::queue_free
};

} // namespace godot
