#pragma once

#include <godot_cpp/variant/packed_array.hpp>

namespace godot {

class PackedFloat64Array : public PackedArray<PackedFloat64Array, double> {
public:
	static constexpr const char *kName = "PackedFloat64Array";
	using PackedArray::PackedArray;
};

} // namespace godot
