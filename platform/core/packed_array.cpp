#include "core/text.h"

#include <godot_cpp/core/error_macros.hpp>
#include <godot_cpp/variant/variant.hpp>

#include <cstdio>

namespace godot {

void packed_index_abort(const char *type, int64_t index, int64_t size) {
	fprintf(stderr, "Index %lld is outside a %s of %lld.\n", static_cast<long long>(index), type, static_cast<long long>(size));
	abort();
}

void packed_index_error(const char *type, int64_t index, int64_t size) {
	ERR_PRINT(vformat("Index %d is outside a %s of %d.", index, type, size));
}

template <class Self, class T>
PackedArray<Self, T>::PackedArray(const Array &from) {
	check_gate(Self::kName);
	resize(from.size());
	for (int64_t i = 0; i < from.size(); i++)
		items[i] = from[i].operator T();
}

template <>
PackedArray<PackedByteArray, uint8_t>::PackedArray(const Array &from) {
	check_gate(PackedByteArray::kName);
	resize(from.size());
	for (int64_t i = 0; i < from.size(); i++)
		items[i] = uint8_t(from[i].operator int64_t());
}

template PackedArray<PackedInt32Array, int32_t>::PackedArray(const Array &);
template PackedArray<PackedInt64Array, int64_t>::PackedArray(const Array &);
template PackedArray<PackedFloat32Array, float>::PackedArray(const Array &);
template PackedArray<PackedFloat64Array, double>::PackedArray(const Array &);
template PackedArray<PackedStringArray, String>::PackedArray(const Array &);
template PackedArray<PackedVector2Array, Vector2>::PackedArray(const Array &);
template PackedArray<PackedVector3Array, Vector3>::PackedArray(const Array &);
template PackedArray<PackedColorArray, Color>::PackedArray(const Array &);

// ---- bytes ----

String PackedByteArray::get_string_from_utf8() const {
	return is_empty() ? String() : String::utf8(reinterpret_cast<const char *>(ptr()), size());
}

String PackedByteArray::hex_encode() const {
	static constexpr char kDigits[] = "0123456789abcdef";
	std::string text;
	for (uint8_t byte : *this)
		text += { kDigits[byte >> 4], kDigits[byte & 15] };
	return text.c_str();
}


} // namespace godot
