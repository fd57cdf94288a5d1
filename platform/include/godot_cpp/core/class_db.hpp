#pragma once

#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/core/object.hpp>
#include <godot_cpp/variant/rect2i.hpp>
#include <godot_cpp/variant/vector2i.hpp>
#include <godot_cpp/variant/vector3i.hpp>

#include <functional>
#include <string>
#include <unordered_map>

namespace godot {

class BaseButton;
class CanvasItem;
class Control;
class Node;
template <class T>
class Ref;

// ---- arguments and results of bound methods ----

template <class T>
struct is_ref : std::false_type {};
template <class T>
struct is_ref<Ref<T>> : std::true_type {};

template <class T, class = void>
struct BoundType {
	static constexpr Variant::Type type = Variant::NIL; // takes anything
};
#define BOUND_TYPE(m_type, m_variant)                             \
	template <>                                                   \
	struct BoundType<m_type> {                                    \
		static constexpr Variant::Type type = Variant::m_variant; \
	};
BOUND_TYPE(bool, BOOL)
BOUND_TYPE(String, STRING)
BOUND_TYPE(StringName, STRING_NAME)
BOUND_TYPE(NodePath, NODE_PATH)
BOUND_TYPE(Vector2, VECTOR2)
BOUND_TYPE(Vector2i, VECTOR2I)
BOUND_TYPE(Vector3, VECTOR3)
BOUND_TYPE(Vector3i, VECTOR3I)
BOUND_TYPE(Rect2, RECT2)
BOUND_TYPE(Plane, PLANE)
BOUND_TYPE(Quaternion, QUATERNION)
BOUND_TYPE(Color, COLOR)
BOUND_TYPE(Basis, BASIS)
BOUND_TYPE(Transform2D, TRANSFORM2D)
BOUND_TYPE(Transform3D, TRANSFORM3D)
BOUND_TYPE(AABB, AABB)
BOUND_TYPE(Callable, CALLABLE)
BOUND_TYPE(Dictionary, DICTIONARY)
BOUND_TYPE(Array, ARRAY)
BOUND_TYPE(PackedByteArray, PACKED_BYTE_ARRAY)
BOUND_TYPE(PackedInt32Array, PACKED_INT32_ARRAY)
BOUND_TYPE(PackedFloat32Array, PACKED_FLOAT32_ARRAY)
BOUND_TYPE(PackedStringArray, PACKED_STRING_ARRAY)
BOUND_TYPE(PackedVector2Array, PACKED_VECTOR2_ARRAY)
BOUND_TYPE(PackedVector3Array, PACKED_VECTOR3_ARRAY)
BOUND_TYPE(PackedColorArray, PACKED_COLOR_ARRAY)
#undef BOUND_TYPE
template <class T>
struct BoundType<T, std::enable_if_t<(std::is_integral_v<T> && !std::is_same_v<T, bool>) || std::is_enum_v<T>>> {
	static constexpr Variant::Type type = Variant::INT;
};
template <class T>
struct BoundType<T, std::enable_if_t<std::is_floating_point_v<T>>> {
	static constexpr Variant::Type type = Variant::FLOAT;
};
template <class T>
struct BoundType<T, std::enable_if_t<std::is_pointer_v<T> || is_ref<T>::value>> {
	static constexpr Variant::Type type = Variant::OBJECT;
};
template <class T>
struct BoundType<TypedArray<T>> {
	static constexpr Variant::Type type = Variant::ARRAY;
};

template <class T>
struct VariantCaster {
	static T cast(const Variant &v) {
		if constexpr (std::is_pointer_v<T>)
			return Object::cast_to<std::remove_const_t<std::remove_pointer_t<T>>>(v.operator Object *());
		else if constexpr (std::is_enum_v<T>)
			return T(v.operator int64_t());
		else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
			return T(v.operator int64_t());
		else if constexpr (std::is_same_v<T, Variant>)
			return v;
		else if constexpr (std::is_arithmetic_v<T> || BoundType<T>::type != Variant::OBJECT)
			return v.operator T();
		else
			return T(v);
	}
};
template <class T>
struct VariantCaster<TypedArray<T>> {
	static TypedArray<T> cast(const Variant &v) { return TypedArray<T>(v); }
};

template <class T>
using Bare = std::remove_cv_t<std::remove_reference_t<T>>;

template <class T>
Variant to_variant(const T &value) {
	if constexpr (std::is_enum_v<T>)
		return Variant(int64_t(value));
	else if constexpr (std::is_pointer_v<T>)
		return Variant(static_cast<const Object *>(value));
	else
		return Variant(value);
}

// Calls a function with the arguments in a list of values, and stores its result.
template <class R, class... A, class F, size_t... I>
void call_with_variants(const F &function, const Variant **arguments, Variant &result, std::index_sequence<I...>) {
	if constexpr (std::is_void_v<R>)
		function(VariantCaster<Bare<A>>::cast(*arguments[I])...);
	else
		result = to_variant<Bare<R>>(function(VariantCaster<Bare<A>>::cast(*arguments[I])...));
}

class MethodBind {
public:
	StringName name;
	bool is_static = false;
	std::vector<Variant::Type> argument_types;
	std::vector<StringName> argument_names;
	std::vector<Variant> defaults; // of the last arguments

	virtual ~MethodBind() {}
	virtual void call(Object *object, const Variant **arguments, Variant &result) const = 0;
	int get_argument_count() const { return int(argument_types.size()); }
};

// long long, char, char32_t and ObjectID are unknown to the official bindings.
template <class T>
constexpr bool can_bind = !std::is_same_v<T, long long> && !std::is_same_v<T, unsigned long long> && !std::is_same_v<T, char> &&
		!std::is_same_v<T, char32_t> && !std::is_same_v<T, ObjectID>;

template <class F, class R, class... A>
class FunctionBind : public MethodBind {
	F function;

public:
#ifdef STRICT_BINDINGS
	static_assert(!std::is_enum_v<Bare<R>> && (!std::is_enum_v<Bare<A>> && ...), "the bindings take an enum as a whole number");
	static_assert(can_bind<Bare<R>> && !std::is_same_v<R, const std::remove_pointer_t<R> *> && (can_bind<Bare<A>> && ...), "the bindings don't know such an argument or result");
#endif
	explicit FunctionBind(F p_function) : function(p_function) { argument_types = { BoundType<Bare<A>>::type... }; }
	void call(Object *object, const Variant **arguments, Variant &result) const override {
		call_with_variants<R, A...>([&](auto &&...values) -> R { return function(object, std::forward<decltype(values)>(values)...); },
				arguments, result, std::index_sequence_for<A...>());
	}
};

template <class T, class R, class... A>
MethodBind *create_method_bind(R (T::*method)(A...)) {
	auto function = [method](Object *object, auto &&...arguments) -> R {
		return (static_cast<T *>(object)->*method)(std::forward<decltype(arguments)>(arguments)...);
	};
	return new FunctionBind<decltype(function), R, A...>(function);
}
template <class T, class R, class... A>
MethodBind *create_method_bind(R (T::*method)(A...) const) {
	auto function = [method](Object *object, auto &&...arguments) -> R {
		return (static_cast<const T *>(object)->*method)(std::forward<decltype(arguments)>(arguments)...);
	};
	return new FunctionBind<decltype(function), R, A...>(function);
}
template <class R, class... A>
MethodBind *create_static_bind(R (*method)(A...)) {
	auto function = [method](Object *, auto &&...arguments) -> R {
		return method(std::forward<decltype(arguments)>(arguments)...);
	};
	return new FunctionBind<decltype(function), R, A...>(function);
}

struct MethodDefinition {
	StringName name;
	std::vector<StringName> args;
	MethodDefinition(const char *p_name) : name(p_name) {}
	MethodDefinition(const StringName &p_name) : name(p_name) {}
};

template <class... A>
MethodDefinition D_METHOD(const StringName &p_name, const A &...p_args) {
	MethodDefinition definition(p_name);
	definition.args = { StringName(p_args)... };
	return definition;
}

#define DEFVAL(m_defval) (m_defval)

// ---- classes ----

// What a class has under a name, of its own or inherited, and names that were asked for and don't exist.
template <class T>
class NameTable {
	using Slots = std::vector<std::pair<StringName, const T *>>;
	Slots slots;
	size_t used = 0;

public:
	const T *const *find(const StringName &name) const {
		if (slots.empty())
			return nullptr;
		for (size_t i = name.hash();; i++) {
			const auto &slot = slots[i & (slots.size() - 1)];
			if (slot.first == name)
				return &slot.second;
			if (slot.first.is_empty())
				return nullptr;
		}
	}
	void add(const StringName &name, const T *found);
	void clear() { slots.clear(), used = 0; }
};

struct ClassProperty {
	PropertyInfo info;
	const MethodBind *setter = nullptr, *getter = nullptr;
	int64_t index = -1;
};

struct ClassInfo {
	StringName name;
	ClassInfo *parent = nullptr;
	const ClassSlot *slot = nullptr;
	Object *(*create)() = nullptr; // null: abstract
	uint32_t overrides = 0; // which engine callbacks the class or a class above it overrides
	bool has_notification = false; // it or a class above it has a _notification of its own
	bool is_extension = false;
	std::unordered_map<StringName, MethodBind *> own_methods;
	std::unordered_map<StringName, ClassProperty> properties;
	std::vector<StringName> property_order;
	std::unordered_map<StringName, MethodInfo> signals;
	std::unordered_map<StringName, int64_t> constants;
	mutable NameTable<MethodBind> found_methods;
	mutable NameTable<ClassProperty> found_properties;
	mutable NameTable<MethodInfo> found_signals;

	const MethodBind *find_method(const StringName &method) const;
	const ClassProperty *find_property(const StringName &property) const;
	bool has_signal(const StringName &signal) const;
	bool inherits(const ClassInfo *other) const;
};

class ClassDB {
public:
	template <class T>
	static void register_class() {
#ifdef STRICT_BINDINGS
		static_assert(std::is_default_constructible_v<T>, "the engine makes it without arguments");
		static_assert(_shows_callbacks<T>(), "what the engine calls is public and has no namesake");
		static_assert(T::_binds_itself(), "each class declares its own _bind_methods");
#endif
		_register<T>(true);
	}
	template <class T>
	static void register_runtime_class() { register_class<T>(); } // its code doesn't run in the engine's editor, which the stand-in doesn't have
	template <class T>
	static void register_abstract_class() { _register<T>(false); }

	template <class N, class M, class... D>
	static MethodBind *bind_method(N p_name, M p_method, D... p_defaults) {
		return _add_method(MethodDefinition(p_name), create_method_bind(p_method), { Variant(p_defaults)... }, false);
	}
	template <class N, class M, class... D>
	static MethodBind *bind_static_method(const StringName &p_class, N p_name, M p_method, D... p_defaults) {
		return _add_method(MethodDefinition(p_name), create_static_bind(p_method), { Variant(p_defaults)... }, true);
	}
	static void add_property(const StringName &p_class, const PropertyInfo &p_info, const StringName &p_setter, const StringName &p_getter, int p_index = -1);
	static void add_signal(const StringName &p_class, const MethodInfo &p_signal);
	static void bind_integer_constant(const StringName &p_class, const StringName &p_enum, const StringName &p_name, int64_t p_value, bool p_is_bitfield = false);

	// the runtime's side
	static ClassInfo *_find(const StringName &name);
	static Object *_instantiate(const StringName &name); // null and an error line for unknown and abstract classes
	static const std::vector<ClassInfo *> &_all(); // in the order of registration
	static bool _registering_extension; // classes registered now belong to the library
	static void _register_root(); // Object itself

private:
	static ClassInfo *current;

	template <class T>
	static void _register(bool can_create) {
		using P = typename T::parent_type;
		if constexpr (!std::is_same_v<P, Object>)
			if (!P::_class_slot_.info && !_registering_extension)
				_register<P>(true); // so the engine's own areas can register in any order
		ClassInfo *info = _begin(&T::_class_slot_, T::template _overrides<T>(), _notifies<T>());
		if (!info)
			return;
		if constexpr (std::is_default_constructible_v<T>)
			if (can_create)
				info->create = []() -> Object * { return memnew(T); };
		if (T::_get_bind_methods() != P::_get_bind_methods())
			T::_get_bind_methods()();
		current = nullptr;
	}
	// Whether the engine's callbacks can be found from outside.
	template <class T>
	static constexpr bool _shows_callbacks() {
		if constexpr (std::is_base_of_v<BaseButton, T>)
			if (!requires { &T::_pressed; &T::_toggled; })
				return false;
		if constexpr (std::is_base_of_v<Control, T>)
			if (!requires { &T::_gui_input; &T::_get_minimum_size; &T::_has_point; })
				return false;
		if constexpr (std::is_base_of_v<CanvasItem, T>)
			if (!requires { &T::_draw; })
				return false;
		if constexpr (std::is_base_of_v<Node, T>)
			return requires { &T::_enter_tree; &T::_ready; &T::_exit_tree; };
		return true;
	}
	template <class T>
	static bool _notifies() {
		return T::_get_notification() != T::parent_type::_get_notification();
	}
	static ClassInfo *_begin(const ClassSlot *slot, uint32_t overrides, bool notifies);
	static MethodBind *_add_method(const MethodDefinition &definition, MethodBind *bind, const std::vector<Variant> &defaults, bool is_static);
};

// A type instead of the function's address: with the sanitizers the compiler can't compare addresses of functions.
template <void (*bind_methods)()>
struct BoundBy {};

} // namespace godot

#define _CLASS_BODY(m_class, m_inherits)                                                                                 \
public:                                                                                                                  \
	using self_type = m_class;                                                                                           \
	using parent_type = m_inherits;                                                                                      \
	static const ::godot::StringName &get_class_static() {                                                               \
		static const ::godot::StringName name(#m_class);                                                                 \
		return name;                                                                                                     \
	}                                                                                                                    \
	const ::godot::ClassSlot *_get_class_slot() const override { return &_class_slot_; }                                 \
	static _NotificationMethod _get_notification() { return static_cast<_NotificationMethod>(&m_class::_notification); } \
	static void (*_get_bind_methods())() { return &m_class::_bind_methods; }                                             \
	void _notify(int what, bool reversed) override {                                                                     \
		if (!reversed)                                                                                                   \
			m_inherits::_notify(what, reversed);                                                                         \
		if (m_class::_get_notification() != m_inherits::_get_notification())                                             \
			m_class::_notification(what);                                                                                \
		if (reversed)                                                                                                    \
			m_inherits::_notify(what, reversed);                                                                         \
	}                                                                                                                    \
                                                                                                                         \
private:

// A class of the extension library.
#define GDCLASS(m_class, m_inherits)                                                                                     \
public:                                                                                                                  \
	static inline constinit ::godot::ClassSlot _class_slot_{ #m_class, &m_inherits::_class_slot_, nullptr };             \
	static constexpr bool _binds_itself() {                                                                              \
		return !std::is_same_v<::godot::BoundBy<&m_class::_bind_methods>, ::godot::BoundBy<&m_inherits::_bind_methods>>; \
	}                                                                                                                    \
	_CLASS_BODY(m_class, m_inherits)

// A class of the engine. Its slot lives in the engine alone: ENGINE_CLASS_IMPL in one source file.
#define ENGINE_CLASS(m_class, m_inherits)                                                                                \
public:                                                                                                                  \
	static ::godot::ClassSlot _class_slot_;                                                                              \
	_CLASS_BODY(m_class, m_inherits)
#define ENGINE_CLASS_IMPL(m_class) \
	constinit ::godot::ClassSlot m_class::_class_slot_{ #m_class, &m_class::parent_type::_class_slot_, nullptr };

#define GDREGISTER_CLASS(m_class) ::godot::ClassDB::register_class<m_class>();
#define GDREGISTER_RUNTIME_CLASS(m_class) ::godot::ClassDB::register_runtime_class<m_class>();
#define GDREGISTER_ABSTRACT_CLASS(m_class) ::godot::ClassDB::register_abstract_class<m_class>();

#define ADD_PROPERTY(m_property, m_setter, m_getter) \
	::godot::ClassDB::add_property(get_class_static(), m_property, m_setter, m_getter)
#define ADD_PROPERTYI(m_property, m_setter, m_getter, m_index) \
	::godot::ClassDB::add_property(get_class_static(), m_property, m_setter, m_getter, m_index)
#define ADD_SIGNAL(m_signal) ::godot::ClassDB::add_signal(get_class_static(), m_signal)
#define BIND_CONSTANT(m_constant) \
	::godot::ClassDB::bind_integer_constant(get_class_static(), "", #m_constant, m_constant);
