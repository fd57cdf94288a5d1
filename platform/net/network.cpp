#include "net/network.h"

#include "core/runtime.h"
#include "core/text.h"
#include "scene/frame.h"

#include <godot_cpp/classes/e_net_connection.hpp>
#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/e_net_packet_peer.hpp>
#include <godot_cpp/classes/ip.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>
#include <godot_cpp/classes/offline_multiplayer_peer.hpp>
#include <godot_cpp/classes/packet_peer_udp.hpp>
#include <godot_cpp/classes/scene_tree.hpp>

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <netdb.h>

namespace godot {

ENGINE_CLASS_IMPL(IP)

Network &network() {
	static Network *one = new Network;
	return *one;
}

bool Network::loses_datagram() {
	lot = lot * 1664525u + 1013904223u; // not the game's generator: its numbers must not depend on the network
	return is_cut || lot < loss * 0x1p32;
}

std::optional<uint32_t> resolve_address(const String &name) {
	const std::string text = to_std(name);
	in_addr dotted;
	if (inet_pton(AF_INET, text.c_str(), &dotted) == 1)
		return dotted.s_addr;
	if (text.find_first_not_of("0123456789.") == std::string::npos) // half an address is no name to ask a server for
		return std::nullopt;
	addrinfo wanted = {}, *found = nullptr;
	wanted.ai_family = AF_INET;
	if (getaddrinfo(text.c_str(), nullptr, &wanted, &found) != 0)
		return std::nullopt;
	const uint32_t address = reinterpret_cast<const sockaddr_in *>(found->ai_addr)->sin_addr.s_addr;
	freeaddrinfo(found);
	return address;
}

String address_text(uint32_t address) {
	char text[INET_ADDRSTRLEN];
	return inet_ntop(AF_INET, &address, text, sizeof(text));
}

IP *IP::get_singleton() {
	static IP *one = memnew(IP);
	return one;
}

PackedStringArray IP::get_local_addresses() const {
	PackedStringArray addresses;
	ifaddrs *all = nullptr;
	if (getifaddrs(&all) != 0)
		return addresses;
	for (const ifaddrs *one = all; one; one = one->ifa_next) {
		const int family = one->ifa_addr ? one->ifa_addr->sa_family : AF_UNSPEC;
		char text[INET6_ADDRSTRLEN];
		if (family == AF_INET)
			addresses.append(address_text(reinterpret_cast<const sockaddr_in *>(one->ifa_addr)->sin_addr.s_addr));
		else if (family == AF_INET6)
			addresses.append(inet_ntop(AF_INET6, &reinterpret_cast<const sockaddr_in6 *>(one->ifa_addr)->sin6_addr, text, sizeof(text)));
	}
	freeifaddrs(all);
	return addresses;
}

void register_net_classes() {
	GDREGISTER_ABSTRACT_CLASS(MultiplayerPeer)
	GDREGISTER_CLASS(OfflineMultiplayerPeer)
	GDREGISTER_CLASS(ENetMultiplayerPeer)
	GDREGISTER_CLASS(ENetConnection)
	GDREGISTER_CLASS(ENetPacketPeer)
	GDREGISTER_CLASS(MultiplayerAPI)
	GDREGISTER_CLASS(PacketPeerUDP)
	GDREGISTER_CLASS(IP)
	frame_hooks().network.push_back([](SceneTree *tree) { tree->_poll_multiplayer(); });
}

} // namespace godot
