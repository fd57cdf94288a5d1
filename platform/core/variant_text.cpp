#include "core/text.h"

#include <godot_cpp/core/object.hpp>

namespace godot {

constexpr int kDeepestText = 100; // containers may hold themselves

// "(1.0, 2.5)"
template <class N>
static String numbers_text(const N *numbers, int count) {
	std::string text = "(";
	for (int i = 0; i < count; i++) {
		if constexpr (std::is_integral_v<N>)
			text += (i ? ", " : "") + std::to_string(numbers[i]);
		else
			text += (i ? ", " : "") + real_text(numbers[i]);
	}
	return (text + ")").c_str();
}

Vector2::operator String() const { return numbers_text(coord, 2); }
Vector2i::operator String() const { return numbers_text(coord, 2); }
Vector3::operator String() const { return numbers_text(coord, 3); }
Vector3i::operator String() const { return numbers_text(coord, 3); }
Quaternion::operator String() const { return numbers_text(components, 4); }
Rect2::operator String() const { return "[P: " + String(position) + ", S: " + size + "]"; }
Rect2i::operator String() const { return "[P: " + String(position) + ", S: " + size + "]"; }
AABB::operator String() const { return "[P: " + String(position) + ", S: " + size + "]"; }
Plane::operator String() const { return "[N: " + String(normal) + ", D: " + real_text(d).c_str() + "]"; }

Basis::operator String() const {
	return "[X: " + String(get_column(0)) + ", Y: " + get_column(1) + ", Z: " + get_column(2) + "]";
}

Transform3D::operator String() const {
	return "[X: " + String(basis.get_column(0)) + ", Y: " + basis.get_column(1) + ", Z: " + basis.get_column(2) + ", O: " + origin + "]";
}

Transform2D::operator String() const {
	return "[X: " + String(columns[0]) + ", Y: " + columns[1] + ", O: " + columns[2] + "]";
}

Color::operator String() const {
	return "(" + String::num(r, 4) + ", " + String::num(g, 4) + ", " + String::num(b, 4) + ", " + String::num(a, 4) + ")";
}

// Joins in a plain buffer: joining Strings would copy the beginning of a long list again and again.
template <class L>
static String list_text(const L &list, int depth) {
	std::u32string text = U"[";
	for (const auto &value : list) {
		if (text.size() > 1)
			text += U", ";
		text += text_in_container(value, depth + 1).view();
	}
	return String::_from(text + U"]");
}

static String dictionary_text(const Dictionary &dictionary, int depth) {
	if (dictionary.is_empty())
		return "{ }";
	std::u32string text = U"{ ";
	for (const DictionaryEntry *entry = dictionary._data()->first; entry; entry = entry->next) {
		text += text_in_container(entry->key, depth + 1).view();
		text += U": ";
		text += text_in_container(entry->value, depth + 1).view();
		text += entry->next ? U", " : U" }";
	}
	return String::_from(text);
}

static String object_text(const Variant &value) {
	if (!value._object_id())
		return "<Object#null>";
	const Object *object = ObjectDB::get_instance(value._object_id());
	return object ? object->_text() : String("<Freed Object>");
}

static String value_text(const Variant &value, int depth) {
	if (depth > kDeepestText)
		return "...";
	switch (value.get_type()) {
		case Variant::NIL: return "<null>";
		case Variant::BOOL: return value.operator bool() ? "true" : "false";
		case Variant::INT: return String::num_int64(value);
		case Variant::FLOAT: return real_text(value.operator double()).c_str();
		case Variant::STRING: return value._as<String>();
		case Variant::STRING_NAME: return value._as<StringName>();
		case Variant::NODE_PATH: return value._as<NodePath>();
		case Variant::VECTOR2: return value._as<Vector2>();
		case Variant::VECTOR2I: return value._as<Vector2i>();
		case Variant::RECT2: return value._as<Rect2>();
		case Variant::RECT2I: return value._as<Rect2i>();
		case Variant::VECTOR3: return value._as<Vector3>();
		case Variant::VECTOR3I: return value._as<Vector3i>();
		case Variant::PLANE: return value._as<Plane>();
		case Variant::QUATERNION: return value._as<Quaternion>();
		case Variant::COLOR: return value._as<Color>();
		case Variant::TRANSFORM2D: return value.operator Transform2D();
		case Variant::AABB: return value.operator ::godot::AABB();
		case Variant::BASIS: return value.operator Basis();
		case Variant::TRANSFORM3D: return value.operator Transform3D();
		case Variant::RID: return "RID(" + String::num_int64(value.operator ::godot::RID().get_id()) + ")";
		case Variant::OBJECT: return object_text(value);
		case Variant::CALLABLE: return value.operator Callable()._text();
		case Variant::DICTIONARY: return dictionary_text(value._as<Dictionary>(), depth);
		case Variant::ARRAY: return list_text(value._as<Array>(), depth);
		case Variant::PACKED_BYTE_ARRAY: return list_text(value._as<PackedByteArray>(), depth);
		case Variant::PACKED_INT32_ARRAY: return list_text(value._as<PackedInt32Array>(), depth);
		case Variant::PACKED_INT64_ARRAY: return list_text(value._as<PackedInt64Array>(), depth);
		case Variant::PACKED_FLOAT32_ARRAY: return list_text(value._as<PackedFloat32Array>(), depth);
		case Variant::PACKED_FLOAT64_ARRAY: return list_text(value._as<PackedFloat64Array>(), depth);
		case Variant::PACKED_STRING_ARRAY: return list_text(value._as<PackedStringArray>(), depth);
		case Variant::PACKED_VECTOR2_ARRAY: return list_text(value._as<PackedVector2Array>(), depth);
		case Variant::PACKED_VECTOR3_ARRAY: return list_text(value._as<PackedVector3Array>(), depth);
		case Variant::PACKED_COLOR_ARRAY: return list_text(value._as<PackedColorArray>(), depth);
		default: return String();
	}
}

String Variant::stringify() const { return value_text(*this, 0); }

String text_in_container(const Variant &value, int depth) {
	String text = value_text(value, depth);
	switch (value.get_type()) {
		case Variant::STRING: return "\"" + text.c_escape() + "\"";
		case Variant::STRING_NAME: return "&\"" + text.c_escape() + "\"";
		case Variant::NODE_PATH: return "^\"" + text.c_escape() + "\"";
		default: return text;
	}
}

} // namespace godot
