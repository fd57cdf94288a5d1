#pragma once

#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/string.hpp>

struct _ENetPeer;

namespace godot {

// One connection of an ENetMultiplayerPeer. Once that has ended it does nothing.
class ENetPacketPeer : public RefCounted {
	ENGINE_CLASS(ENetPacketPeer, RefCounted)

protected:
	static void _bind_methods() {}

public:
	void set_timeout(int32_t limit, int32_t min_ms, int32_t max_ms);
	// How fast both ends send more or fewer unreliable packets, as round trips get shorter or longer
	void throttle_configure(int32_t interval_ms, int32_t acceleration, int32_t deceleration);
	String get_remote_address() const;

	_ENetPeer *_link = nullptr;
};

} // namespace godot
