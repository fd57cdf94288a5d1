#pragma once

#include <godot_cpp/variant/packed_array.hpp>
#include <godot_cpp/variant/vector3.hpp>

namespace godot {

class PackedVector3Array : public PackedArray<PackedVector3Array, Vector3> {
public:
	static constexpr const char *kName = "PackedVector3Array";
	using PackedArray::PackedArray;
};

} // namespace godot
