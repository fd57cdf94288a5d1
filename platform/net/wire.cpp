#include "net/wire.h"

#include "core/binary.h"

#include <godot_cpp/variant/utility_functions.hpp>

namespace godot::wire {

PackedByteArray write_call(const Call &call) {
	PackedByteArray packet;
	packet.append(CALL);
	packet.append_array(UtilityFunctions::var_to_bytes(Array::make(call.path, call.method, call.arguments)));
	return packet;
}

std::optional<Call> read_call(const PackedByteArray &packet) {
	Variant value;
	if (packet.is_empty() || packet[0] != CALL || !read_peers_binary(packet.ptr() + 1, size_t(packet.size() - 1), value) || value.get_type() != Variant::ARRAY)
		return std::nullopt;
	const Array parts = value;
	if (parts.size() != 3 || parts[0].get_type() != Variant::STRING || parts[1].get_type() != Variant::STRING || parts[2].get_type() != Variant::ARRAY)
		return std::nullopt;
	return Call{ parts[0], parts[1], parts[2] };
}

PackedByteArray write_about(Kind kind, int32_t id, const PackedByteArray &rest) {
	PackedByteArray packet;
	packet.resize(kHeadWithId);
	packet.encode_u8(0, kind);
	packet.encode_s32(1, id);
	packet.append_array(rest);
	return packet;
}

} // namespace godot::wire
