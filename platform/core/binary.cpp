// The engine's binary form of values: a 32-bit type with flags, then the value, all in pieces of four bytes.

#include "core/binary.h"

#include "core/text.h"

#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <string>

namespace godot {

namespace {

constexpr uint32_t kTypeMask = 0xFF;
constexpr uint32_t kIs64 = 1 << 16; // a 64-bit number
constexpr uint32_t kElementKindShift = 16; // of an Array: 0 any, 1 built-in type, 2 class by name, 3 script
constexpr int kDeepest = 256;

struct Writer {
	std::string bytes;

	template <class N>
	void put(N number) { bytes.append(reinterpret_cast<const char *>(&number), sizeof(N)); }
	template <class N>
	void put_all(const N *numbers, int64_t count) { bytes.append(reinterpret_cast<const char *>(numbers), size_t(count) * sizeof(N)); }
	template <class P>
	void put_list(const P &list) {
		put(uint32_t(list.size()));
		if (!list.is_empty())
			put_all(list.ptr(), list.size());
	}
	void align() { bytes.resize((bytes.size() + 3) / 4 * 4); }
	void put_text(const String &text, bool with_zero = false) {
		std::string utf8 = to_std(text);
		if (with_zero)
			utf8 += '\0';
		put(uint32_t(utf8.size()));
		bytes += utf8;
		align();
	}

	void put_number(Variant::Type type, const Variant &value) {
		if (type == Variant::INT) {
			int64_t number = value;
			bool is_short = number == int32_t(number);
			put(uint32_t(type) | (is_short ? 0 : kIs64));
			is_short ? put(int32_t(number)) : put(number);
		} else {
			double number = value;
			bool is_short = double(float(number)) == number;
			put(uint32_t(type) | (is_short ? 0 : kIs64));
			is_short ? put(float(number)) : put(number);
		}
	}

	void put_path(const NodePath &path) {
		put(uint32_t(path.get_name_count()) | 0x80000000u); // the form with parts
		put(uint32_t(path.get_subname_count()));
		put(uint32_t(path.is_absolute()));
		for (int64_t i = 0; i < path.get_name_count(); i++)
			put_text(path.get_name(i));
		for (int64_t i = 0; i < path.get_subname_count(); i++)
			put_text(path.get_subname(i));
	}

	bool put_value(const Variant &value, int depth) {
		ERR_FAIL_COND_V_MSG(depth > kDeepest, false, "The value is nested too deeply, or holds itself.");
		Variant::Type type = value.get_type();
		if (type == Variant::INT || type == Variant::FLOAT) {
			put_number(type, value);
			return true;
		}
		if (type == Variant::OBJECT || type == Variant::CALLABLE || type == Variant::RID)
			type = Variant::NIL; // they mean nothing outside this run
		put(uint32_t(type));
		switch (type) {
			case Variant::BOOL: put(uint32_t(value.operator bool())); break;
			case Variant::STRING:
			case Variant::STRING_NAME: put_text(String(value)); break;
			case Variant::NODE_PATH: put_path(value); break;
			case Variant::VECTOR2: put(value._as<Vector2>()); break;
			case Variant::VECTOR2I: put(value._as<Vector2i>()); break;
			case Variant::RECT2: put(value._as<Rect2>()); break;
			case Variant::RECT2I: put(value._as<Rect2i>()); break;
			case Variant::VECTOR3: put(value._as<Vector3>()); break;
			case Variant::VECTOR3I: put(value._as<Vector3i>()); break;
			case Variant::PLANE: put(value._as<Plane>()); break;
			case Variant::QUATERNION: put(value._as<Quaternion>()); break;
			case Variant::COLOR: put(value._as<Color>()); break;
			case Variant::TRANSFORM2D: put(value.operator Transform2D()); break;
			case Variant::AABB: put(value.operator ::godot::AABB()); break;
			case Variant::BASIS: put(value.operator Basis()); break;
			case Variant::TRANSFORM3D: put(value.operator Transform3D()); break;
			case Variant::PACKED_BYTE_ARRAY:
				put_list(value._as<PackedByteArray>());
				align();
				break;
			case Variant::PACKED_INT32_ARRAY: put_list(value._as<PackedInt32Array>()); break;
			case Variant::PACKED_INT64_ARRAY: put_list(value._as<PackedInt64Array>()); break;
			case Variant::PACKED_FLOAT32_ARRAY: put_list(value._as<PackedFloat32Array>()); break;
			case Variant::PACKED_FLOAT64_ARRAY: put_list(value._as<PackedFloat64Array>()); break;
			case Variant::PACKED_VECTOR2_ARRAY: put_list(value._as<PackedVector2Array>()); break;
			case Variant::PACKED_VECTOR3_ARRAY: put_list(value._as<PackedVector3Array>()); break;
			case Variant::PACKED_COLOR_ARRAY: put_list(value._as<PackedColorArray>()); break;
			case Variant::PACKED_STRING_ARRAY:
				put(uint32_t(value._as<PackedStringArray>().size()));
				for (const String &text : value._as<PackedStringArray>())
					put_text(text, true);
				break;
			case Variant::ARRAY:
				put(uint32_t(value._as<Array>().size()));
				for (const Variant &element : value._as<Array>())
					if (!put_value(element, depth + 1))
						return false;
				break;
			case Variant::DICTIONARY:
				put(uint32_t(value._as<Dictionary>().size()));
				for (const DictionaryEntry *entry = value._as<Dictionary>()._data()->first; entry; entry = entry->next)
					if (!put_value(entry->key, depth + 1) || !put_value(entry->value, depth + 1))
						return false;
				break;
			default: break;
		}
		return true;
	}
};

// Reads untrusted bytes: every length is checked against what is left, and the first fault ends the reading.
struct Reader {
	const uint8_t *at;
	const uint8_t *end;
	bool keeps_names = true; // else names and paths become plain text
	bool failed = false;

	size_t left() const { return size_t(end - at); }
	const uint8_t *take(size_t count) {
		if (failed || count > left()) {
			failed = true;
			return nullptr;
		}
		at += count;
		return at - count;
	}
	template <class N>
	N get() {
		N number{};
		if (const uint8_t *from = take(sizeof(N)))
			memcpy(static_cast<void *>(&number), from, sizeof(N));
		return number;
	}
	// a count of elements, refused when the bytes left can't hold that many
	uint32_t get_count(size_t least_bytes) {
		uint32_t count = get<uint32_t>() & 0x7FFFFFFF;
		failed = failed || count > left() / least_bytes;
		return failed ? 0 : count;
	}
	template <class P>
	Variant get_list() {
		using T = typename P::value_type;
		P list;
		int64_t count = get_count(sizeof(T));
		list.resize(count);
		if (count > 0)
			memcpy(static_cast<void *>(list.ptrw()), take(size_t(count) * sizeof(T)), size_t(count) * sizeof(T));
		return list;
	}
	void align(size_t length) { take((4 - length % 4) % 4); }
	String get_text() {
		uint32_t length = get_count(1);
		String text = String::utf8(reinterpret_cast<const char *>(take(length)), length);
		align(length);
		return text;
	}

	Variant get_path() {
		uint32_t names = get<uint32_t>();
		failed = failed || !(names & 0x80000000u);
		uint32_t subnames = get<uint32_t>();
		String path = get<uint32_t>() & 1 ? "/" : "";
		names &= 0x7FFFFFFF;
		for (uint32_t i = 0; i < names && !failed; i++)
			path += (i ? "/" : "") + get_text();
		for (uint32_t i = 0; i < subnames && !failed; i++)
			path += ":" + get_text();
		return keeps_names ? Variant(NodePath(path)) : Variant(path);
	}

	Variant get_array(uint32_t header, int depth) {
		uint32_t element_kind = header >> kElementKindShift & 3;
		if (element_kind == 1)
			get<uint32_t>();
		else if (element_kind > 1)
			get_text();
		Array array;
		uint32_t count = get_count(4);
		array.reserve(MIN(count, 1024u)); // nested arrays may each claim all the bytes that are left
		for (uint32_t i = 0; i < count && !failed; i++)
			array.append(get_value(depth + 1));
		return array;
	}

	Variant get_dictionary(int depth) {
		Dictionary dictionary;
		uint32_t count = get_count(8);
		for (uint32_t i = 0; i < count && !failed; i++) {
			Variant key = get_value(depth + 1);
			dictionary[key] = get_value(depth + 1);
		}
		return dictionary;
	}

	Variant get_value(int depth) {
		uint32_t header = get<uint32_t>();
		bool is_64 = header & kIs64;
		if (failed || depth > kDeepest) {
			failed = true;
			return Variant();
		}
		switch (header & kTypeMask) {
			case Variant::NIL: return Variant();
			case Variant::BOOL: return get<uint32_t>() != 0;
			case Variant::INT: return is_64 ? get<int64_t>() : int64_t(get<int32_t>());
			case Variant::FLOAT: return is_64 ? get<double>() : double(get<float>());
			case Variant::STRING: return get_text();
			case Variant::STRING_NAME: return keeps_names ? Variant(StringName(get_text())) : Variant(get_text());
			case Variant::NODE_PATH: return get_path();
			case Variant::VECTOR2: return get<Vector2>();
			case Variant::VECTOR2I: return get<Vector2i>();
			case Variant::RECT2: return get<Rect2>();
			case Variant::RECT2I: return get<Rect2i>();
			case Variant::VECTOR3: return get<Vector3>();
			case Variant::VECTOR3I: return get<Vector3i>();
			case Variant::PLANE: return get<Plane>();
			case Variant::QUATERNION: return get<Quaternion>();
			case Variant::COLOR: return get<Color>();
			case Variant::TRANSFORM2D: return get<Transform2D>();
			case Variant::AABB: return get<AABB>();
			case Variant::BASIS: return get<Basis>();
			case Variant::TRANSFORM3D: return get<Transform3D>();
			case Variant::PACKED_BYTE_ARRAY: {
				Variant bytes = get_list<PackedByteArray>();
				align(size_t(bytes._as<PackedByteArray>().size()));
				return bytes;
			}
			case Variant::PACKED_INT32_ARRAY: return get_list<PackedInt32Array>();
			case Variant::PACKED_INT64_ARRAY: return get_list<PackedInt64Array>();
			case Variant::PACKED_FLOAT32_ARRAY: return get_list<PackedFloat32Array>();
			case Variant::PACKED_FLOAT64_ARRAY: return get_list<PackedFloat64Array>();
			case Variant::PACKED_VECTOR2_ARRAY: return get_list<PackedVector2Array>();
			case Variant::PACKED_VECTOR3_ARRAY: return get_list<PackedVector3Array>();
			case Variant::PACKED_COLOR_ARRAY: return get_list<PackedColorArray>();
			case Variant::PACKED_STRING_ARRAY: {
				PackedStringArray texts;
				uint32_t count = get_count(4);
				for (uint32_t i = 0; i < count && !failed; i++)
					texts.push_back(get_text());
				return texts;
			}
			case Variant::ARRAY: return get_array(header, depth);
			case Variant::DICTIONARY: return get_dictionary(depth);
			default: failed = true; return Variant();
		}
	}
};

} // namespace

PackedByteArray UtilityFunctions::var_to_bytes(const Variant &value) {
	Writer writer;
	PackedByteArray bytes;
	if (!writer.put_value(value, 0))
		return bytes;
	bytes.resize(int64_t(writer.bytes.size()));
	memcpy(bytes.ptrw(), writer.bytes.data(), writer.bytes.size());
	return bytes;
}

bool read_peers_binary(const uint8_t *bytes, size_t count, Variant &value) {
	Reader reader{ bytes, bytes + count, false };
	value = reader.get_value(0);
	return !reader.failed;
}

Variant UtilityFunctions::bytes_to_var(const PackedByteArray &bytes) {
	Reader reader{ bytes.ptr(), bytes.ptr() + bytes.size() };
	Variant value = reader.get_value(0);
	ERR_FAIL_COND_V_MSG(reader.failed, Variant(), "The bytes hold no whole value.");
	return value;
}

} // namespace godot
