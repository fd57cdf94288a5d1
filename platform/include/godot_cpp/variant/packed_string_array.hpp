#pragma once

#include <godot_cpp/variant/packed_array.hpp>
#include <godot_cpp/variant/string.hpp>

namespace godot {

class PackedStringArray : public PackedArray<PackedStringArray, String> {
public:
	static constexpr const char *kName = "PackedStringArray";
	using PackedArray::PackedArray;
};

} // namespace godot
