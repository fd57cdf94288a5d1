#pragma once

#include <godot_cpp/core/defs.hpp>
#include <godot_cpp/core/gate.hpp>
#include <godot_cpp/core/object_id.hpp>
#include <godot_cpp/variant/aabb.hpp>
#include <godot_cpp/variant/array.hpp>
#include <godot_cpp/variant/basis.hpp>
#include <godot_cpp/variant/callable.hpp>
#include <godot_cpp/variant/color.hpp>
#include <godot_cpp/variant/dictionary.hpp>
#include <godot_cpp/variant/node_path.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>
#include <godot_cpp/variant/packed_color_array.hpp>
#include <godot_cpp/variant/packed_float32_array.hpp>
#include <godot_cpp/variant/packed_float64_array.hpp>
#include <godot_cpp/variant/packed_int32_array.hpp>
#include <godot_cpp/variant/packed_int64_array.hpp>
#include <godot_cpp/variant/packed_string_array.hpp>
#include <godot_cpp/variant/packed_vector2_array.hpp>
#include <godot_cpp/variant/packed_vector3_array.hpp>
#include <godot_cpp/variant/plane.hpp>
#include <godot_cpp/variant/quaternion.hpp>
#include <godot_cpp/variant/rect2.hpp>
#include <godot_cpp/variant/rid.hpp>
#include <godot_cpp/variant/string.hpp>
#include <godot_cpp/variant/string_name.hpp>
#include <godot_cpp/variant/transform2d.hpp>
#include <godot_cpp/variant/transform3d.hpp>
#include <godot_cpp/variant/vector2.hpp>
#include <godot_cpp/variant/vector3.hpp>

#include <concepts>
#include <type_traits>

namespace godot {

class Object;
struct Rect2i;
struct Vector2i;
struct Vector3i;

// Any value of the engine in 24 bytes: numbers, vectors, colours and objects are held inline, so copying one of those
// allocates nothing.
class Variant {
public:
	enum Type {
		NIL, BOOL, INT, FLOAT, STRING,
		VECTOR2, VECTOR2I, RECT2, RECT2I, VECTOR3, VECTOR3I, TRANSFORM2D, VECTOR4, VECTOR4I, PLANE, QUATERNION, AABB,
		BASIS, TRANSFORM3D, PROJECTION,
		COLOR, STRING_NAME, NODE_PATH, RID, OBJECT, CALLABLE, SIGNAL, DICTIONARY, ARRAY,
		PACKED_BYTE_ARRAY, PACKED_INT32_ARRAY, PACKED_INT64_ARRAY, PACKED_FLOAT32_ARRAY, PACKED_FLOAT64_ARRAY,
		PACKED_STRING_ARRAY, PACKED_VECTOR2_ARRAY, PACKED_VECTOR3_ARRAY, PACKED_COLOR_ARRAY, PACKED_VECTOR4_ARRAY,
		VARIANT_MAX
	};

	Variant() : type(NIL) { check_gate("Variant"); }
	Variant(std::nullptr_t) : Variant() {}
	Variant(const Variant &other) {
		if (is_plain(other))
			memcpy(static_cast<void *>(this), &other, sizeof(Variant));
		else
			copy_from(other);
	}
	Variant(Variant &&other) noexcept {
		memcpy(static_cast<void *>(this), &other, sizeof(Variant));
		other.type = NIL;
		other.is_counted = false;
	}
	~Variant() {
		if (!is_plain(*this))
			destroy();
	}
	Variant &operator=(const Variant &other) {
		if (this != &other) {
			Variant copy(other);
			*this = static_cast<Variant &&>(copy);
		}
		return *this;
	}
	Variant &operator=(Variant &&other) noexcept {
		if (this != &other) {
			// the old value is destroyed last: its destructor may still use this variant
			alignas(Variant) unsigned char old[sizeof(Variant)];
			memcpy(old, static_cast<void *>(this), sizeof(Variant));
			memcpy(static_cast<void *>(this), &other, sizeof(Variant));
			other.type = NIL;
			other.is_counted = false;
			reinterpret_cast<Variant *>(old)->~Variant();
		}
		return *this;
	}

	Variant(bool v) : type(BOOL) { check_gate("Variant"); store.b = v; }
	Variant(int64_t v) : type(INT) { check_gate("Variant"); store.i = v; }
	Variant(int32_t v) : Variant(int64_t(v)) {}
	Variant(uint32_t v) : Variant(int64_t(v)) {}
	Variant(uint64_t v) : Variant(int64_t(v)) {}
	Variant(const ObjectID &v) : Variant(uint64_t(v)) {}
	Variant(double v) : type(FLOAT) { check_gate("Variant"); store.d = v; }
	Variant(float v) : Variant(double(v)) {}
	Variant(const char *text) : Variant(String(text)) {}
	Variant(const char32_t *text) : Variant(String(text)) {}
	Variant(const String &v);
	Variant(const StringName &v);
	Variant(const NodePath &v);
	Variant(const Vector2 &v) : type(VECTOR2) { put(v); }
	Variant(const Vector2i &v);
	Variant(const Rect2 &v) : type(RECT2) { put(v); }
	Variant(const Rect2i &v);
	Variant(const Vector3 &v) : type(VECTOR3) { put(v); }
	Variant(const Vector3i &v);
	Variant(const Plane &v) : type(PLANE) { put(v); }
	Variant(const Quaternion &v) : type(QUATERNION) { put(v); }
	Variant(const Color &v) : type(COLOR) { put(v); }
	Variant(const ::godot::RID &v) : type(RID) { put(v); }
	Variant(const Transform2D &v);
	Variant(const ::godot::AABB &v);
	Variant(const Basis &v);
	Variant(const Transform3D &v);
	Variant(const Object *v);
	Variant(const Callable &v);
	Variant(const Dictionary &v);
	Variant(const Array &v);
	Variant(const PackedByteArray &v);
	Variant(const PackedInt32Array &v);
	Variant(const PackedInt64Array &v);
	Variant(const PackedFloat32Array &v);
	Variant(const PackedFloat64Array &v);
	Variant(const PackedStringArray &v);
	Variant(const PackedVector2Array &v);
	Variant(const PackedVector3Array &v);
	Variant(const PackedColorArray &v);

	// What can't be converted reads as the type's empty value: false, 0, "", null.
	operator bool() const { return type == BOOL ? store.b : booleanize(); }
	operator int64_t() const { return type == INT ? store.i : to_int(); }
	operator int32_t() const { return int32_t(operator int64_t()); }
	operator uint64_t() const { return uint64_t(operator int64_t()); }
	operator uint32_t() const { return uint32_t(operator int64_t()); }
	operator double() const { return type == FLOAT ? store.d : to_float(); }
	operator float() const { return float(operator double()); }
	operator ObjectID() const;
	operator String() const;
	operator StringName() const;
	operator NodePath() const;
	operator Vector2() const;
	operator Vector2i() const;
	operator Rect2() const;
	operator Rect2i() const;
	operator Vector3() const;
	operator Vector3i() const;
	operator Plane() const;
	operator Quaternion() const;
	operator Color() const;
	operator ::godot::RID() const;
	operator Transform2D() const;
	operator ::godot::AABB() const;
	operator Basis() const;
	operator Transform3D() const;
	operator Object *() const; // an error line and null when it was freed
	operator Callable() const;
	operator Dictionary() const;
	operator Array() const;
	operator PackedByteArray() const;
	operator PackedInt32Array() const;
	operator PackedInt64Array() const;
	operator PackedFloat32Array() const;
	operator PackedFloat64Array() const;
	operator PackedStringArray() const;
	operator PackedVector2Array() const;
	operator PackedVector3Array() const;
	operator PackedColorArray() const;

	Type get_type() const { return Type(type); }
	// Values of different types are never equal, not even 3 and 3.0: after a load every number is a float.
	bool operator==(const Variant &other) const;
	bool operator!=(const Variant &other) const { return !(*this == other); }
	bool operator<(const Variant &other) const; // different types by type
#ifdef STRICT_BINDINGS
	// In the official bindings a plain value on the other side is ambiguous: the game's code converts the Variant first.
	template <class T>
		requires(!std::same_as<T, Variant> && std::convertible_to<const T &, Variant>)
	bool operator==(const T &other) const = delete;
	template <class T>
		requires(!std::same_as<T, Variant> && std::convertible_to<const T &, Variant>)
	bool operator!=(const T &other) const = delete;
	template <class T>
		requires std::is_arithmetic_v<T>
	bool operator<(const T &other) const = delete;
#else
	// Plain values on the other side, for the runtime and the tests: numbers by value, texts of all kinds by text.
	template <class T>
		requires(!std::same_as<T, Variant> && std::convertible_to<const T &, Variant>)
	bool operator==(const T &other) const { return _reads_like(Variant(other)); }
#endif

	uint32_t hash() const;
	bool hash_compare(const Variant &other) const; // as Dictionary keys: 1 and 1.0 differ, NaN equals itself
	bool booleanize() const;
	String stringify() const;

	// parts by name: "x", "y", "z", "w", "r", "g", "b", "a", "position", "size"; keys of a Dictionary
	Variant get_named(const StringName &part, bool &valid) const;
	void set_named(const StringName &part, const Variant &value, bool &valid);

	static String get_type_name(Type type);
	static bool can_convert_strict(Type from, Type to);

	bool _reads_like(const Variant &other) const; // equal, or numbers of the same size, or the same text
	bool _goes_before(const Variant &other) const; // as Array.sort has it: numbers by size, texts by text
	uint64_t _object_id() const { return type == OBJECT ? store.o.id : 0; }
	// the value itself, for the runtime: only when get_type() matches
	template <class T>
	T &_as() { return *reinterpret_cast<T *>(&store); }
	template <class T>
	const T &_as() const { return *reinterpret_cast<const T *>(&store); }
	template <class T>
	const T &_boxed() const { return *static_cast<const T *>(store.p); }

private:
	union Store {
		bool b;
		int64_t i;
		double d;
		void *p;
		struct {
			Object *object;
			uint64_t id;
		} o;
		unsigned char bytes[16];
		Store() {}
	} store;
	uint8_t type;
	uint8_t is_counted = false; // holds something that has to be copied or released properly

	static bool is_plain(const Variant &v) { return !v.is_counted; }
	template <class T>
	void put(const T &v) {
		static_assert(sizeof(T) <= sizeof(Store));
		check_gate("Variant");
		memcpy(static_cast<void *>(&store), &v, sizeof(T));
	}
	template <class T>
	void hold(Type as, const T &v);
	template <class T>
	void box(Type as, const T &v);
	void copy_from(const Variant &other);
	void destroy();
	int64_t to_int() const;
	double to_float() const;
};

static_assert(sizeof(Variant) == 24);

} // namespace godot

#include <godot_cpp/core/collections.hpp>
