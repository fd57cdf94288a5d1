#include "game/net/position_record.h"
#include "support/fixture.h"

namespace godot {

struct Positions : KestovaTest {};

TEST_F(Positions, TravelInTwentyTwoBytes) {
	const struct {
		PositionRecord record;
		const char *bytes;
	} cases[] = {
		{ { 2, { 0, 10.5f, -3.25f, 1, 1.5f, -0.25f }, 0 }, "02000000 00002841 000050c0 1027 9600 e7ff 00000000" },
		{ { 2, { 0, 0, 0, 4, 400, -400 }, 1 }, "02000000 00000000 00000000 d0a6 ff7f 0180 01000000" }, // the yaw wraps, speeds don't
		{ { INT32_MAX, { 0, 0, 0, NAN, -0.026f, 0.004f }, 258 }, "ffffff7f 00000000 00000000 0000 fdff 0000 02010000" },
	};
	PackedByteArray packet;
	for (const auto &one : cases) {
		one.record.append_to(packet);
		EXPECT_EQ(text(packet.slice(-PositionRecord::kBytes).hex_encode()), text(String(one.bytes).replace(" ", "")));
	}
	const PositionRecord first = PositionRecord::read(packet, 0), second = PositionRecord::read(packet, PositionRecord::kBytes);
	EXPECT_EQ(std::vector({ first.sample.x, first.sample.z, first.sample.yaw, first.sample.vx, first.sample.vz }), std::vector({ 10.5f, -3.25f, 1.0f, 1.5f, -0.25f }));
	EXPECT_FLOAT_EQ(second.sample.yaw, -2.2832f);
	EXPECT_EQ(second.viewed_farm, 1);
}

} // namespace godot
