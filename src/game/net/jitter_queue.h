#pragma once

#include <godot_cpp/variant/packed_vector2_array.hpp>

#include <cstdint>
#include <optional>
#include <vector>

namespace godot {

// Holds one friend's speech, which the network delivers unevenly and in any order, until it is due.
// Packet numbers wrap round: 0 follows 65535. Times are `Net::now_s`.
class JitterQueue {
public:
	void note_packet(double now) { last_at = now; } // of each that comes, queued or not
	bool is_late(uint16_t seq) const { return on && int16_t(seq - next) < 0; }
	bool has(uint16_t seq) const;
	void add(uint16_t seq, const PackedVector2Array &frames, double now);
	void clear() { packets.clear(); }
	int count() const { return int(packets.size()); }

	// Call these every frame, in this order
	bool start_when_due(double now); // true in the frame in which it starts
	std::optional<PackedVector2Array> take(double now, int64_t &lost); // call it while the player has room
	void stop_when_dry(double now);

	bool on = false; // it is being played
	double last_at = 0;

private:
	struct Packet {
		uint16_t seq;
		PackedVector2Array frames;
	};
	uint16_t _next_seq(uint16_t from) const; // the nearest at or after it; the queue isn't empty
	PackedVector2Array _remove(uint16_t seq);

	std::vector<Packet> packets; // in the order in which they came
	uint16_t next = 0;
	double first_at = 0; // of the packet that found it idle and empty
	double fed_at = 0;
};

} // namespace godot
