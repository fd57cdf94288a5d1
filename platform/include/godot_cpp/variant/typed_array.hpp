#pragma once

#include <godot_cpp/variant/variant.hpp>

namespace godot {

template <class T>
class Ref;

// What a TypedArray takes.
template <class T, class = void>
struct ElementType {
	static constexpr Variant::Type type = Variant::OBJECT;
	static StringName class_name() { return T::get_class_static(); }
};

template <class T>
struct ElementType<Ref<T>> : ElementType<T> {};

#define VALUE_ELEMENT(m_type, m_variant)                              \
	template <>                                                       \
	struct ElementType<m_type> {                                      \
		static constexpr Variant::Type type = Variant::m_variant;     \
		static StringName class_name() { return StringName(); }       \
	};

VALUE_ELEMENT(bool, BOOL)
VALUE_ELEMENT(int32_t, INT)
VALUE_ELEMENT(int64_t, INT)
VALUE_ELEMENT(float, FLOAT)
VALUE_ELEMENT(double, FLOAT)
VALUE_ELEMENT(String, STRING)
VALUE_ELEMENT(StringName, STRING_NAME)
VALUE_ELEMENT(NodePath, NODE_PATH)
VALUE_ELEMENT(Vector2, VECTOR2)
VALUE_ELEMENT(Vector2i, VECTOR2I)
VALUE_ELEMENT(Vector3, VECTOR3)
VALUE_ELEMENT(Vector3i, VECTOR3I)
VALUE_ELEMENT(Rect2, RECT2)
VALUE_ELEMENT(Plane, PLANE)
VALUE_ELEMENT(Color, COLOR)
VALUE_ELEMENT(Transform3D, TRANSFORM3D)
VALUE_ELEMENT(RID, RID)
VALUE_ELEMENT(Dictionary, DICTIONARY)
VALUE_ELEMENT(Array, ARRAY)
VALUE_ELEMENT(PackedByteArray, PACKED_BYTE_ARRAY)
VALUE_ELEMENT(PackedInt32Array, PACKED_INT32_ARRAY)
VALUE_ELEMENT(PackedStringArray, PACKED_STRING_ARRAY)
VALUE_ELEMENT(PackedVector2Array, PACKED_VECTOR2_ARRAY)
VALUE_ELEMENT(PackedVector3Array, PACKED_VECTOR3_ARRAY)

#undef VALUE_ELEMENT

// An array of one type. Made from an untyped one it is a copy; a wrong element is an error and is left out.
template <class T>
class TypedArray : public Array {
	void declare() { set_typed(ElementType<T>::type, ElementType<T>::class_name(), Variant()); }

public:
	TypedArray() { declare(); }
	TypedArray(const Variant &from) : TypedArray(Array(from)) {}
	TypedArray(const Array &from) {
		declare();
		assign(from);
	}
	RUNTIME_ONLY TypedArray(std::initializer_list<Variant> values) {
		declare();
		for (const Variant &value : values)
			append(value);
	}
	TypedArray(const TypedArray &) = default;
	TypedArray &operator=(const TypedArray &) = default;
	void operator=(const Array &from) { *this = TypedArray(from); }
};

} // namespace godot
