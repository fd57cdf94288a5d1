#pragma once

#include <godot_cpp/classes/packet_peer_udp.hpp>

namespace godot {

// How games are found on the local network
struct LanSockets {
	Ref<PacketPeerUDP> beacon; // the host's: it answers probes and announces the game
	Ref<PacketPeerUDP> finder; // while looking for games
	float announce_s = 0, probe_s = 0;
};

} // namespace godot
