#include "game/net/jitter_queue.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int kMostPackets = 8, kPacketsToStart = 2;
constexpr int kLongAgo = 16384; // packets, a quarter of all numbers: the first one after that far back is the oldest
constexpr double kLonePacketWaits_s = 0.12, kMissingIsAwaited_s = 0.045, kDryStaysOn_s = 0.35;

} // namespace

bool JitterQueue::has(uint16_t seq) const {
	return std::find_if(packets.begin(), packets.end(), [seq](const Packet &one) { return one.seq == seq; }) != packets.end();
}

uint16_t JitterQueue::_next_seq(uint16_t from) const {
	const auto nearer = [from](const Packet &a, const Packet &b) { return uint16_t(a.seq - from) < uint16_t(b.seq - from); };
	return std::min_element(packets.begin(), packets.end(), nearer)->seq;
}

PackedVector2Array JitterQueue::_remove(uint16_t seq) {
	const auto packet = std::find_if(packets.begin(), packets.end(), [seq](const Packet &one) { return one.seq == seq; });
	const PackedVector2Array frames = packet->frames;
	packets.erase(packet);
	return frames;
}

void JitterQueue::add(uint16_t seq, const PackedVector2Array &frames, double now) {
	if (packets.empty() && !on)
		first_at = now;
	packets.push_back({ seq, frames });
	if (count() <= kMostPackets)
		return;
	const uint16_t oldest = _next_seq(on ? next : uint16_t(seq - kLongAgo));
	_remove(oldest);
	if (on)
		next = _next_seq(oldest);
}

bool JitterQueue::start_when_due(double now) {
	if (on || packets.empty() || (count() < kPacketsToStart && now - first_at <= kLonePacketWaits_s))
		return false;
	on = true;
	next = _next_seq(uint16_t(packets.front().seq - kLongAgo));
	fed_at = now;
	return true;
}

std::optional<PackedVector2Array> JitterQueue::take(double now, int64_t &lost) {
	if (!on || packets.empty())
		return std::nullopt;
	if (!has(next)) {
		if (now - fed_at <= kMissingIsAwaited_s)
			return std::nullopt;
		next = _next_seq(next);
		lost++;
	}
	fed_at = now;
	return _remove(next++);
}

void JitterQueue::stop_when_dry(double now) {
	if (packets.empty() && now - last_at > kDryStaysOn_s)
		on = false;
}

} // namespace godot
