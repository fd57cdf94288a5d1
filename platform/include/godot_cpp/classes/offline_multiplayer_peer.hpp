#pragma once

#include <godot_cpp/classes/multiplayer_peer.hpp>

namespace godot {

// What a tree has before any session: a host that nobody can reach.
class OfflineMultiplayerPeer : public MultiplayerPeer {
	ENGINE_CLASS(OfflineMultiplayerPeer, MultiplayerPeer)

protected:
	static void _bind_methods() {}

public:
	OfflineMultiplayerPeer() {
		status = CONNECTION_CONNECTED;
		unique_id = TARGET_PEER_SERVER;
	}
};

} // namespace godot
