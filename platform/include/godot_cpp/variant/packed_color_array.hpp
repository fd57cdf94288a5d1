#pragma once

#include <godot_cpp/variant/packed_array.hpp>
#include <godot_cpp/variant/color.hpp>

namespace godot {

class PackedColorArray : public PackedArray<PackedColorArray, Color> {
public:
	static constexpr const char *kName = "PackedColorArray";
	using PackedArray::PackedArray;
};

} // namespace godot
