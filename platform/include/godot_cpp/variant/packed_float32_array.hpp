#pragma once

#include <godot_cpp/variant/packed_array.hpp>

namespace godot {

class PackedFloat32Array : public PackedArray<PackedFloat32Array, float> {
public:
	static constexpr const char *kName = "PackedFloat32Array";
	using PackedArray::PackedArray;
};

} // namespace godot
