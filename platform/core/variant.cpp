#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/core/class_db.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <cmath>
#include <new>

namespace godot {

namespace {

// Types whose value is one pointer to shared data, kept inline.
#define HANDLE_TYPES(X)                                \
	X(STRING, String)                                  \
	X(NODE_PATH, NodePath)                             \
	X(DICTIONARY, Dictionary)                          \
	X(ARRAY, Array)                                    \
	X(PACKED_BYTE_ARRAY, PackedByteArray)              \
	X(PACKED_INT32_ARRAY, PackedInt32Array)            \
	X(PACKED_INT64_ARRAY, PackedInt64Array)            \
	X(PACKED_FLOAT32_ARRAY, PackedFloat32Array)        \
	X(PACKED_FLOAT64_ARRAY, PackedFloat64Array)        \
	X(PACKED_STRING_ARRAY, PackedStringArray)          \
	X(PACKED_VECTOR2_ARRAY, PackedVector2Array)        \
	X(PACKED_VECTOR3_ARRAY, PackedVector3Array)        \
	X(PACKED_COLOR_ARRAY, PackedColorArray)

// Types too large for the inline room.
#define BOXED_TYPES(X)           \
	X(TRANSFORM2D, Transform2D)  \
	X(AABB, ::godot::AABB)       \
	X(BASIS, Basis)              \
	X(TRANSFORM3D, Transform3D)  \
	X(CALLABLE, Callable)

constexpr const char *kTypeNames[Variant::VARIANT_MAX] = {
	"Nil", "bool", "int", "float", "String", "Vector2", "Vector2i", "Rect2", "Rect2i", "Vector3", "Vector3i",
	"Transform2D", "Vector4", "Vector4i", "Plane", "Quaternion", "AABB", "Basis", "Transform3D", "Projection", "Color",
	"StringName", "NodePath", "RID", "Object", "Callable", "Signal", "Dictionary", "Array", "PackedByteArray",
	"PackedInt32Array", "PackedInt64Array", "PackedFloat32Array", "PackedFloat64Array", "PackedStringArray",
	"PackedVector2Array", "PackedVector3Array", "PackedColorArray", "PackedVector4Array"
};

bool is_number(Variant::Type type) {
	return type == Variant::BOOL || type == Variant::INT || type == Variant::FLOAT;
}

bool is_text(Variant::Type type) {
	return type == Variant::STRING || type == Variant::STRING_NAME || type == Variant::NODE_PATH;
}

bool is_list(Variant::Type type) {
	return type >= Variant::ARRAY && type < Variant::VARIANT_MAX;
}

uint32_t mix(uint32_t h, uint32_t v) {
	h = (h ^ v) * 0x9E3779B1u;
	return h ^ h >> 15;
}

uint32_t hash_bytes(const void *data, size_t size) {
	const unsigned char *bytes = static_cast<const unsigned char *>(data);
	uint32_t h = 2166136261u;
	for (size_t i = 0; i < size; i++)
		h = (h ^ bytes[i]) * 16777619u;
	return h;
}

uint32_t hash_floats(const float *values, size_t count) {
	uint32_t h = 7;
	for (size_t i = 0; i < count; i++) {
		const float value = values[i] == 0 ? 0.0f : values[i]; // -0 is 0
		uint32_t bits;
		memcpy(&bits, &value, sizeof(bits));
		h = mix(h, bits);
	}
	return h;
}

// How many floats the inline types are made of; 0 for the others.
size_t count_floats(Variant::Type type) {
	switch (type) {
		case Variant::VECTOR2: return 2;
		case Variant::VECTOR3: return 3;
		case Variant::RECT2:
		case Variant::PLANE:
		case Variant::QUATERNION:
		case Variant::COLOR: return 4;
		default: return 0;
	}
}

size_t count_bytes(Variant::Type type) {
	switch (type) {
		case Variant::VECTOR2I:
		case Variant::RID: return 8;
		case Variant::VECTOR3I: return 12;
		case Variant::RECT2I: return 16;
		default: return 0;
	}
}

} // namespace

// ---- making, copying, releasing ----

template <class T>
void Variant::hold(Type as, const T &v) {
	static_assert(sizeof(T) == sizeof(void *));
	check_gate("Variant");
	new (&store) T(v);
	type = as;
	is_counted = true;
}

template <class T>
void Variant::box(Type as, const T &v) {
	check_gate("Variant");
	store.p = new T(v);
	type = as;
	is_counted = true;
}

#define MAKE_HELD(m_type, m_class) \
	Variant::Variant(const m_class &v) { hold(m_type, v); }
#define MAKE_BOXED(m_type, m_class) \
	Variant::Variant(const m_class &v) { box(m_type, v); }
HANDLE_TYPES(MAKE_HELD)
BOXED_TYPES(MAKE_BOXED)

Variant::Variant(const Vector2i &v) : type(VECTOR2I) { put(v); }
Variant::Variant(const Vector3i &v) : type(VECTOR3I) { put(v); }
Variant::Variant(const Rect2i &v) : type(RECT2I) { put(v); }
Variant::Variant(const StringName &v) : type(STRING_NAME) {
	put(v); // interned for good: no counting
}

Variant::Variant(const Object *v) : type(OBJECT) {
	check_gate("Variant");
	store.o = { const_cast<Object *>(v), v ? v->get_instance_id() : 0 };
	if (!ObjectID(store.o.id).is_ref_counted())
		return;
	if (static_cast<RefCounted *>(store.o.object)->init_ref())
		is_counted = true;
	else
		store.o = { nullptr, 0 };
}

void Variant::copy_from(const Variant &other) {
	type = other.type;
	is_counted = true;
	switch (type) {
#define COPY_HELD(m_type, m_class)                    \
	case m_type:                                      \
		new (&store) m_class(other._as<m_class>()); \
		return;
#define COPY_BOXED(m_type, m_class)                          \
	case m_type:                                             \
		store.p = new m_class(other._boxed<m_class>());      \
		return;
		HANDLE_TYPES(COPY_HELD)
		BOXED_TYPES(COPY_BOXED)
		case OBJECT:
			store.o = other.store.o;
			static_cast<RefCounted *>(store.o.object)->reference();
			return;
		default:
			return;
	}
}

void Variant::destroy() {
	is_counted = false;
	switch (type) {
#define DESTROY_HELD(m_type, m_class)     \
	case m_type:                          \
		_as<m_class>().~m_class();        \
		return;
#define DESTROY_BOXED(m_type, m_class)          \
	case m_type:                                \
		delete static_cast<m_class *>(store.p); \
		return;
		HANDLE_TYPES(DESTROY_HELD)
		BOXED_TYPES(DESTROY_BOXED)
		case OBJECT: {
			RefCounted *object = static_cast<RefCounted *>(store.o.object);
			if (object->unreference())
				memdelete(object);
			return;
		}
		default:
			return;
	}
}

// ---- reading ----

bool Variant::booleanize() const {
	switch (type) {
		case NIL: return false;
		case BOOL: return store.b;
		case INT: return store.i != 0;
		case FLOAT: return store.d != 0;
		case STRING: return !_as<String>().is_empty();
		case STRING_NAME: return !_as<StringName>().is_empty();
		case NODE_PATH: return !String(_as<NodePath>()).is_empty();
		case OBJECT: return ObjectDB::get_instance(store.o.id) != nullptr;
		case RID: return _as<::godot::RID>().is_valid();
		case CALLABLE: return !_boxed<Callable>().is_null();
		case ARRAY: return !_as<Array>().is_empty();
		case DICTIONARY: return !_as<Dictionary>().is_empty();
		default: break;
	}
	if (is_list(Type(type)))
		return !Array(*this).is_empty();
	for (size_t i = 0; i < count_floats(Type(type)); i++)
		if (_as<float[4]>()[i] != 0)
			return true;
	for (size_t i = 0; i < count_bytes(Type(type)); i++)
		if (store.bytes[i])
			return true;
	return !count_floats(Type(type)) && !count_bytes(Type(type));
}

int64_t Variant::to_int() const {
	switch (type) {
		case BOOL: return store.b;
		case INT: return store.i;
		case FLOAT:
			// toward zero; what doesn't fit is clamped, not undefined
			return std::isnan(store.d) ? 0 : store.d >= 9.2233720368547758e18 ? INT64_MAX : store.d <= -9.2233720368547758e18 ? INT64_MIN : int64_t(store.d);
		case STRING:
		case STRING_NAME: return operator String().to_int();
		default: return 0;
	}
}

double Variant::to_float() const {
	switch (type) {
		case BOOL: return store.b;
		case INT: return double(store.i);
		case FLOAT: return store.d;
		case STRING:
		case STRING_NAME: return operator String().to_float();
		default: return 0;
	}
}

Variant::operator String() const {
	return type == STRING ? _as<String>() : stringify();
}

Variant::operator StringName() const {
	if (type == STRING_NAME)
		return _as<StringName>();
	return type == STRING || type == NODE_PATH ? StringName(operator String()) : StringName();
}

Variant::operator NodePath() const {
	if (type == NODE_PATH)
		return _as<NodePath>();
	return type == STRING || type == STRING_NAME ? NodePath(operator String()) : NodePath();
}

#define READ_INLINE(m_type, m_class) \
	Variant::operator m_class() const { return type == m_type ? _as<m_class>() : m_class(); }
READ_INLINE(RECT2I, Rect2i)
READ_INLINE(PLANE, Plane)
Variant::operator ::godot::RID() const {
	return type == RID ? _as<::godot::RID>() : ::godot::RID();
}

Variant::operator Vector2() const {
	if (type == VECTOR2I)
		return Vector2(_as<Vector2i>().x, _as<Vector2i>().y);
	return type == VECTOR2 ? _as<Vector2>() : Vector2();
}

Variant::operator Vector2i() const {
	if (type == VECTOR2)
		return Vector2i(int32_t(_as<Vector2>().x), int32_t(_as<Vector2>().y));
	return type == VECTOR2I ? _as<Vector2i>() : Vector2i();
}

Variant::operator Vector3() const {
	if (type == VECTOR3I)
		return Vector3(_as<Vector3i>().x, _as<Vector3i>().y, _as<Vector3i>().z);
	return type == VECTOR3 ? _as<Vector3>() : Vector3();
}

Variant::operator Vector3i() const {
	if (type == VECTOR3)
		return Vector3i(int32_t(_as<Vector3>().x), int32_t(_as<Vector3>().y), int32_t(_as<Vector3>().z));
	return type == VECTOR3I ? _as<Vector3i>() : Vector3i();
}

Variant::operator Rect2() const {
	if (type == RECT2I)
		return Rect2(Vector2(_as<Rect2i>().position.x, _as<Rect2i>().position.y), Vector2(_as<Rect2i>().size.x, _as<Rect2i>().size.y));
	return type == RECT2 ? _as<Rect2>() : Rect2();
}

Variant::operator Quaternion() const {
	if (type == BASIS)
		return _boxed<Basis>().get_rotation_quaternion();
	return type == QUATERNION ? _as<Quaternion>() : Quaternion();
}

Variant::operator Color() const {
	if (type == STRING)
		return Color(_as<String>());
	if (type == INT)
		return Color::hex(uint32_t(store.i));
	return type == COLOR ? _as<Color>() : Color();
}

Variant::operator Transform2D() const {
	return type == TRANSFORM2D ? _boxed<Transform2D>() : Transform2D();
}

Variant::operator ::godot::AABB() const {
	return type == AABB ? _boxed<::godot::AABB>() : ::godot::AABB();
}

Variant::operator Basis() const {
	if (type == QUATERNION)
		return Basis(_as<Quaternion>());
	if (type == TRANSFORM3D)
		return _boxed<Transform3D>().basis;
	return type == BASIS ? _boxed<Basis>() : Basis();
}

Variant::operator Transform3D() const {
	if (type == BASIS)
		return Transform3D(_boxed<Basis>(), Vector3());
	return type == TRANSFORM3D ? _boxed<Transform3D>() : Transform3D();
}

Variant::operator Callable() const {
	return type == CALLABLE ? _boxed<Callable>() : Callable();
}

Variant::operator ObjectID() const {
	return type == OBJECT ? ObjectID(store.o.id) : ObjectID(uint64_t(operator int64_t()));
}

Variant::operator Object *() const {
	if (type != OBJECT || !store.o.id)
		return nullptr;
	Object *object = ObjectDB::get_instance(store.o.id);
	if (!object)
		ERR_PRINT("A freed object was taken out of a Variant: ask is_instance_valid first, the real engine would return a dangling pointer.");
	return object;
}

Variant::operator Dictionary() const {
	return type == DICTIONARY ? _as<Dictionary>() : Dictionary();
}

Variant::operator Array() const {
	switch (type) {
		case ARRAY: return _as<Array>();
		case PACKED_BYTE_ARRAY: return Array(_as<PackedByteArray>());
		case PACKED_INT32_ARRAY: return Array(_as<PackedInt32Array>());
		case PACKED_INT64_ARRAY: return Array(_as<PackedInt64Array>());
		case PACKED_FLOAT32_ARRAY: return Array(_as<PackedFloat32Array>());
		case PACKED_FLOAT64_ARRAY: return Array(_as<PackedFloat64Array>());
		case PACKED_STRING_ARRAY: return Array(_as<PackedStringArray>());
		case PACKED_VECTOR2_ARRAY: return Array(_as<PackedVector2Array>());
		case PACKED_VECTOR3_ARRAY: return Array(_as<PackedVector3Array>());
		case PACKED_COLOR_ARRAY: return Array(_as<PackedColorArray>());
		default: return Array();
	}
}

// A packed array reads from its own kind, or element by element from any other list.
#define READ_PACKED(m_type, m_class)                                         \
	Variant::operator m_class() const {                                      \
		if (type == m_type)                                                  \
			return _as<m_class>();                                           \
		return is_list(Type(type)) ? m_class(operator Array()) : m_class();  \
	}
READ_PACKED(PACKED_BYTE_ARRAY, PackedByteArray)
READ_PACKED(PACKED_INT32_ARRAY, PackedInt32Array)
READ_PACKED(PACKED_INT64_ARRAY, PackedInt64Array)
READ_PACKED(PACKED_FLOAT32_ARRAY, PackedFloat32Array)
READ_PACKED(PACKED_FLOAT64_ARRAY, PackedFloat64Array)
READ_PACKED(PACKED_STRING_ARRAY, PackedStringArray)
READ_PACKED(PACKED_VECTOR2_ARRAY, PackedVector2Array)
READ_PACKED(PACKED_VECTOR3_ARRAY, PackedVector3Array)
READ_PACKED(PACKED_COLOR_ARRAY, PackedColorArray)

// ---- comparing ----

bool Variant::operator==(const Variant &other) const {
	const Type a = get_type();
	if (type != other.type)
		return false;
	if (const size_t floats = count_floats(a)) {
		for (size_t i = 0; i < floats; i++)
			if (_as<float[4]>()[i] != other._as<float[4]>()[i])
				return false;
		return true;
	}
	if (const size_t bytes = count_bytes(a))
		return memcmp(&store, &other.store, bytes) == 0;
	switch (a) {
		case NIL: return true;
		case BOOL: return store.b == other.store.b;
		case INT: return store.i == other.store.i;
		case FLOAT: return store.d == other.store.d;
		case OBJECT: return store.o.id == other.store.o.id;
		case STRING_NAME: return _as<StringName>() == other._as<StringName>();
#define EQUAL_HELD(m_type, m_class) \
	case m_type: return _as<m_class>() == other._as<m_class>();
#define EQUAL_BOXED(m_type, m_class) \
	case m_type: return _boxed<m_class>() == other._boxed<m_class>();
			HANDLE_TYPES(EQUAL_HELD)
			BOXED_TYPES(EQUAL_BOXED)
		default: return false;
	}
}

bool Variant::_reads_like(const Variant &other) const {
	const Type a = get_type(), b = other.get_type();
	if (a != b && is_number(a) && is_number(b))
		return operator double() == other.operator double();
	if (a != b && is_text(a) && is_text(b))
		return operator String() == other.operator String();
	return *this == other;
}

bool Variant::operator<(const Variant &other) const {
	return type == other.type ? _goes_before(other) : type < other.type;
}

bool Variant::_goes_before(const Variant &other) const {
	const Type a = get_type(), b = other.get_type();
	if (a == INT && b == INT)
		return store.i < other.store.i;
	if (is_number(a) && is_number(b))
		return operator double() < other.operator double();
	if (is_text(a) && is_text(b))
		return operator String() < other.operator String();
	if (a != b)
		return a < b;
	if (const size_t floats = count_floats(a)) {
		for (size_t i = 0; i < floats; i++)
			if (_as<float[4]>()[i] != other._as<float[4]>()[i])
				return _as<float[4]>()[i] < other._as<float[4]>()[i];
		return false;
	}
	if (a == VECTOR2I)
		return _as<Vector2i>() < other._as<Vector2i>();
	if (a == ARRAY) {
		const Array &left = _as<Array>(), &right = other._as<Array>();
		for (int64_t i = 0; i < MIN(left.size(), right.size()); i++)
			if (left[i] != right[i])
				return left[i]._goes_before(right[i]);
		return left.size() < right.size();
	}
	return a == OBJECT && store.o.id < other.store.o.id;
}

uint32_t Variant::hash() const {
	if (const size_t floats = count_floats(get_type()))
		return hash_floats(_as<float[4]>(), floats);
	if (const size_t bytes = count_bytes(get_type()))
		return hash_bytes(&store, bytes);
	switch (type) {
		case BOOL: return store.b;
		case INT: return mix(uint32_t(store.i), uint32_t(uint64_t(store.i) >> 32));
		case FLOAT: {
			const double value = store.d == 0 ? 0 : store.d;
			return hash_bytes(&value, sizeof(value));
		}
		case STRING: return uint32_t(_as<String>().hash());
		case STRING_NAME: return uint32_t(_as<StringName>().hash()); // the same hash as its String's
		case OBJECT: return hash_bytes(&store.o.id, sizeof(store.o.id));
		case ARRAY: return uint32_t(_as<Array>().hash());
		case DICTIONARY: return uint32_t(_as<Dictionary>().hash());
		case CALLABLE: return uint32_t(_boxed<Callable>().hash());
		default: return uint32_t(stringify().hash());
	}
}

bool Variant::hash_compare(const Variant &other) const {
	if (type != other.type)
		return is_text(get_type()) && is_text(other.get_type()) && type != NODE_PATH && other.type != NODE_PATH && operator String() == other.operator String();
	if (type == FLOAT && std::isnan(store.d))
		return std::isnan(other.store.d);
	if (type == STRING)
		return _as<String>() == other._as<String>();
	return *this == other;
}

// ---- types ----

String Variant::get_type_name(Type type) {
	return type >= 0 && type < VARIANT_MAX ? kTypeNames[type] : "";
}

bool Variant::can_convert_strict(Type from, Type to) {
	if (from == to || to == NIL)
		return true;
	if (is_number(from) && is_number(to))
		return true;
	if (is_text(from) && is_text(to))
		return true;
	switch (to) {
		case OBJECT: return from == NIL;
		case VECTOR2: return from == VECTOR2I;
		case VECTOR2I: return from == VECTOR2;
		case VECTOR3: return from == VECTOR3I;
		case VECTOR3I: return from == VECTOR3;
		case RECT2: return from == RECT2I;
		case RECT2I: return from == RECT2;
		case QUATERNION: return from == BASIS;
		case BASIS: return from == QUATERNION;
		case COLOR: return from == STRING || from == INT;
		default: return to >= ARRAY && (from == ARRAY || (to == ARRAY && is_list(from)));
	}
}

// ---- parts ----

namespace {

int find_part(Variant::Type type, const String &part) {
	static constexpr char kAxes[] = "xyzw", kChannels[] = "rgba";
	if (part.length() != 1)
		return -1;
	const char *names = type == Variant::COLOR ? kChannels : kAxes;
	const size_t count = type == Variant::RECT2 || type == Variant::PLANE ? 0 : count_floats(type);
	for (size_t i = 0; i < count; i++)
		if (part[0] == char32_t(names[i]))
			return int(i);
	return -1;
}

} // namespace

Variant Variant::get_named(const StringName &part, bool &valid) const {
	valid = true;
	if (type == DICTIONARY) {
		valid = _as<Dictionary>().has(part);
		return _as<Dictionary>().get(part);
	}
	if (type == RECT2) {
		valid = part == "size" || part == "position";
		return part == "size" ? Variant(_as<Rect2>().size) : valid ? Variant(_as<Rect2>().position) : Variant();
	}
	if (type == VECTOR2I) {
		valid = part == "x" || part == "y";
		return part == "x" ? Variant(_as<Vector2i>().x) : valid ? Variant(_as<Vector2i>().y) : Variant();
	}
	const int index = find_part(get_type(), part);
	valid = index >= 0;
	return valid ? Variant(_as<float[4]>()[index]) : Variant();
}

void Variant::set_named(const StringName &part, const Variant &value, bool &valid) {
	valid = true;
	if (type == DICTIONARY) {
		_as<Dictionary>()[part] = value;
		return;
	}
	if (type == RECT2) {
		valid = (part == "size" || part == "position") && value.get_type() == VECTOR2;
		if (valid)
			(part == "size" ? _as<Rect2>().size : _as<Rect2>().position) = value;
		return;
	}
	const int index = find_part(get_type(), part);
	valid = index >= 0 && is_number(value.get_type());
	if (valid)
		_as<float[4]>()[index] = value;
}

} // namespace godot
