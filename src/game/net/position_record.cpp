#include "game/net/position_record.h"

#include <godot_cpp/core/math.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr int kPeer = 0, kX = 4, kZ = 8, kYaw = 12, kVx = 14, kVz = 16, kViewedFarm = 18; // offsets in bytes
constexpr double kYawSteps = 10000, kSpeedSteps = 100; // per radian, per metre a second
constexpr double kMostSteps = 32767;
constexpr float kFarthest_m = 100000;

int64_t in_steps(double value, double steps) {
	return std::isnan(value) ? 0 : int64_t(std::clamp(std::round(value * steps), -kMostSteps, kMostSteps));
}

double wrapped(double yaw) {
	return yaw - std::floor((yaw + Math_PI) / Math_TAU) * Math_TAU;
}

} // namespace

PositionRecord PositionRecord::read(const PackedByteArray &packet, int64_t offset) {
	const auto stepped = [&](int place, double steps) { return float(double(packet.decode_s16(offset + place)) / steps); };
	return {
		.peer = int(packet.decode_s32(offset + kPeer)),
		.sample = {
				.x = float(packet.decode_float(offset + kX)),
				.z = float(packet.decode_float(offset + kZ)),
				.yaw = stepped(kYaw, kYawSteps),
				.vx = stepped(kVx, kSpeedSteps),
				.vz = stepped(kVz, kSpeedSteps),
		},
		.viewed_farm = int(packet.decode_s32(offset + kViewedFarm)),
	};
}

void PositionRecord::append_to(PackedByteArray &packet) const {
	const int64_t offset = packet.size();
	packet.resize(offset + kBytes);
	packet.encode_s32(offset + kPeer, peer);
	packet.encode_float(offset + kX, sample.x);
	packet.encode_float(offset + kZ, sample.z);
	packet.encode_s16(offset + kYaw, in_steps(wrapped(sample.yaw), kYawSteps));
	packet.encode_s16(offset + kVx, in_steps(sample.vx, kSpeedSteps));
	packet.encode_s16(offset + kVz, in_steps(sample.vz, kSpeedSteps));
	packet.encode_s32(offset + kViewedFarm, viewed_farm);
}

bool PositionRecord::is_sound() const {
	return std::abs(sample.x) <= kFarthest_m && std::abs(sample.z) <= kFarthest_m;
}

} // namespace godot
