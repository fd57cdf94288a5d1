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
	String get_remote_address() const { return _address; }
	int32_t get_remote_port() const { return _port; }
	bool is_active() const { return _link != nullptr; }

	_ENetPeer *_link = nullptr;
	String _address;
	int32_t _port = 0;
};

} // namespace godot
