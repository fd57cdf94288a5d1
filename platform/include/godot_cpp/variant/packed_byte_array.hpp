#pragma once

#include <godot_cpp/variant/packed_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

class PackedByteArray : public PackedArray<PackedByteArray, uint8_t> {
	// The bytes must exist already: a wrong place is an error line and changes nothing, or reads 0.
	template <class N>
	N load(int64_t at) const {
		N number = 0;
		if (at >= 0 && at + int64_t(sizeof(N)) <= size())
			memcpy(&number, ptr() + at, sizeof(N));
		else
			packed_index_error(kName, at, size());
		return number;
	}
	template <class N>
	void store(int64_t at, N number) {
		if (at >= 0 && at + int64_t(sizeof(N)) <= size())
			memcpy(ptrw() + at, &number, sizeof(N));
		else
			packed_index_error(kName, at, size());
	}

public:
	static constexpr const char *kName = "PackedByteArray";
	using PackedArray::PackedArray;

	String get_string_from_utf8() const;
	String hex_encode() const;

	int64_t decode_u16(int64_t at) const { return load<uint16_t>(at); }
	int64_t decode_s16(int64_t at) const { return load<int16_t>(at); }
	int64_t decode_u32(int64_t at) const { return load<uint32_t>(at); }
	int64_t decode_s32(int64_t at) const { return load<int32_t>(at); }
	double decode_float(int64_t at) const { return load<float>(at); }
	void encode_u8(int64_t at, int64_t value) { store(at, uint8_t(value)); }
	void encode_u16(int64_t at, int64_t value) { store(at, uint16_t(value)); }
	void encode_s16(int64_t at, int64_t value) { store(at, int16_t(value)); }
	void encode_u32(int64_t at, int64_t value) { store(at, uint32_t(value)); }
	void encode_s32(int64_t at, int64_t value) { store(at, int32_t(value)); }
	void encode_float(int64_t at, double value) { store(at, float(value)); }
};

} // namespace godot
