#pragma once

#include <godot_cpp/variant/packed_array.hpp>

namespace godot {

class PackedInt32Array : public PackedArray<PackedInt32Array, int32_t> {
public:
	static constexpr const char *kName = "PackedInt32Array";
	using PackedArray::PackedArray;
};

} // namespace godot
