#pragma once

#include <godot_cpp/variant/packed_array.hpp>
#include <godot_cpp/variant/vector2.hpp>

namespace godot {

class PackedVector2Array : public PackedArray<PackedVector2Array, Vector2> {
public:
	static constexpr const char *kName = "PackedVector2Array";
	using PackedArray::PackedArray;
};

} // namespace godot
