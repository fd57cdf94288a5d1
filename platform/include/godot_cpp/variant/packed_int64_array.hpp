#pragma once

#include <godot_cpp/variant/packed_array.hpp>

namespace godot {

class PackedInt64Array : public PackedArray<PackedInt64Array, int64_t> {
public:
	static constexpr const char *kName = "PackedInt64Array";
	using PackedArray::PackedArray;
};

} // namespace godot
