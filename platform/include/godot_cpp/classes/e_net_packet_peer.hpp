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
	String get_remote_address() const;

	_ENetPeer *_link = nullptr;
};

} // namespace godot
