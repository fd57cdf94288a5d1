#include "game/net/jitter_queue.h"
#include "support/fixture.h"

namespace godot {

namespace {

struct Arrival {
	int ms, seq;
};

// What is played, as "number@millisecond", by a player that has room from `room_at_ms` on. It looks every 10 ms.
std::string played(const std::vector<Arrival> &arrivals, int room_at_ms, int64_t &lost) {
	JitterQueue queue;
	std::string heard;
	for (int ms = 0; ms <= 1000; ms += 10) {
		const double now = 100 + ms / 1000.0;
		for (const Arrival &packet : arrivals) {
			if (packet.ms != ms)
				continue;
			PackedVector2Array frames;
			frames.append(Vector2(float(packet.seq), 0));
			queue.note_packet(now);
			if (queue.is_late(uint16_t(packet.seq)))
				heard += "late ";
			else if (!queue.has(uint16_t(packet.seq)))
				queue.add(uint16_t(packet.seq), frames, now);
		}
		queue.start_when_due(now + 0.001); // keeps clear of the limits themselves
		while (const auto frames = ms >= room_at_ms ? queue.take(now + 0.001, lost) : std::nullopt)
			heard += std::to_string(int((*frames)[0].x)) + "@" + std::to_string(ms) + " ";
		queue.stop_when_dry(now + 0.001);
	}
	return heard;
}

std::vector<Arrival> burst(int first, int count, int step_ms) {
	std::vector<Arrival> arrivals;
	for (int i = 0; i < count; i++)
		arrivals.push_back({ i * step_ms, (first + i) & 0xFFFF });
	return arrivals;
}

struct Jitter : KestovaTest {};

} // namespace

TEST_F(Jitter, PacketsArePlayedInTheirOrderAndNoneIsAwaitedForLong) {
	const struct {
		const char *what;
		std::vector<Arrival> arrivals;
		const char *heard;
		int lost = 0, room_at_ms = 0;
	} cases[] = {
		{ "one alone waits", { { 0, 7 } }, "7@120 " },
		{ "two start at once", { { 0, 7 }, { 40, 8 } }, "7@40 8@40 " },
		{ "swapped before the start", { { 0, 8 }, { 10, 7 } }, "7@10 8@10 " },
		{ "swapped while playing", { { 0, 1 }, { 0, 2 }, { 20, 4 }, { 40, 3 } }, "1@0 2@0 3@40 4@40 " },
		{ "round the circle", { { 0, 0 }, { 0, 65535 }, { 10, 1 } }, "65535@0 0@0 1@10 " },
		{ "a double", { { 0, 1 }, { 10, 1 }, { 20, 2 } }, "1@20 2@20 " },
		{ "three missing are one gap", { { 0, 1 }, { 0, 2 }, { 10, 6 }, { 60, 4 } }, "1@0 2@0 6@50 late ", 1 },
		{ "late round the circle", { { 0, 65534 }, { 0, 65535 }, { 10, 65535 } }, "65534@0 65535@0 late " },
		{ "a short pause needs no new start", { { 0, 1 }, { 0, 2 }, { 340, 3 } }, "1@0 2@0 3@340 " },
		{ "after a long one no number is late", { { 0, 8 }, { 0, 9 }, { 360, 3 } }, "8@0 9@0 3@480 " },
		{ "the ninth pushes the oldest out", burst(65532, 9, 0), "65533@0 65534@0 65535@0 0@0 1@0 2@0 3@0 4@0 " },
		{ "also while the player is full, and that is no gap", burst(1, 10, 10), "3@200 4@200 5@200 6@200 7@200 8@200 9@200 10@200 ", 0, 200 },
	};
	for (const auto &one : cases) {
		int64_t lost = 0;
		EXPECT_EQ(played(one.arrivals, one.room_at_ms, lost), one.heard) << one.what;
		EXPECT_EQ(lost, one.lost) << one.what;
	}
}

} // namespace godot
