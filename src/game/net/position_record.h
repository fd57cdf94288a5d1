#pragma once

#include <godot_cpp/variant/packed_byte_array.hpp>

namespace godot {

// Where a farmer stood and how he moved, on the ground
struct PositionSample {
	double t = 0; // when it arrived: `Net::now_s`
	float x = 0, z = 0;
	float yaw = 0;
	float vx = 0, vz = 0; // metres a second
};

// The same as it is sent, twenty times a second. One packet may hold several.
struct PositionRecord {
	static constexpr int kBytes = 22;

	static PositionRecord read(const PackedByteArray &packet, int64_t offset); // the packet must hold a whole one there
	void append_to(PackedByteArray &packet) const;
	bool is_sound() const; // the place is a number, and within the world

	int peer = 0;
	PositionSample sample; // its time isn't sent
	int viewed_farm = 0; // its owner's id; 0 for his own
};

} // namespace godot
