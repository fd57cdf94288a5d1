#pragma once

// The packets of remote calls: one byte for the kind, then
//   CALL            the engine's binary form of [path of the node, method, arguments]
//   CAME, WENT      the id of another client, sent by the host
//   RELAYED         an id, then a CALL: to the host it names the receiver, from the host the caller

#include <godot_cpp/variant/variant.hpp>

#include <optional>

namespace godot::wire {

enum Kind : uint8_t { CALL, CAME, WENT, RELAYED };

constexpr int64_t kLargestPacket = 8 << 20;
constexpr int64_t kHeadWithId = 5; // bytes

struct Call {
	String path;
	String method;
	Array arguments;
};

PackedByteArray write_call(const Call &call);
std::optional<Call> read_call(const PackedByteArray &packet); // any bytes
PackedByteArray write_about(Kind kind, int32_t id, const PackedByteArray &rest = PackedByteArray());

} // namespace godot::wire
