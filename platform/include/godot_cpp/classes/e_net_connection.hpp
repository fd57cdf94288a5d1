#pragma once

#include <godot_cpp/classes/ref.hpp>

struct _ENetHost;

namespace godot {

// The socket of an ENetMultiplayerPeer. Once that has closed it does nothing.
class ENetConnection : public RefCounted {
	ENGINE_CLASS(ENetConnection, RefCounted)

protected:
	static void _bind_methods() {}

public:
	void flush(); // queued packets leave now instead of in the next frame

	_ENetHost *_host = nullptr;
};

} // namespace godot
