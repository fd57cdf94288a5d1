#include <godot_cpp/classes/packet_peer_udp.hpp>

#include "net/network.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

namespace godot {

ENGINE_CLASS_IMPL(PacketPeerUDP)

namespace {

constexpr int64_t kBookkeeping = 24; // bytes of the buffer that each datagram takes beyond its own, so that empty ones fill it too

sockaddr_in endpoint(uint32_t address, int32_t port) {
	sockaddr_in place = {};
	place.sin_family = AF_INET;
	place.sin_addr.s_addr = address;
	place.sin_port = htons(uint16_t(port));
	return place;
}

} // namespace

PacketPeerUDP::~PacketPeerUDP() {
	close();
}

bool PacketPeerUDP::open() {
	socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
	set_broadcast_enabled(broadcasts);
	return socket >= 0;
}

void PacketPeerUDP::set_broadcast_enabled(bool enabled) {
	broadcasts = enabled;
	const int on = enabled;
	if (socket >= 0)
		setsockopt(socket, SOL_SOCKET, SO_BROADCAST, &on, sizeof(on));
}

Error PacketPeerUDP::bind(int32_t port, const String &bind_address, int32_t recv_buf_size) {
	if (socket >= 0)
		return ERR_ALREADY_IN_USE;
	const std::optional<uint32_t> address = bind_address == "*" ? INADDR_ANY : resolve_address(bind_address);
	if (!address || port < 0 || port > UINT16_MAX)
		return ERR_INVALID_PARAMETER;
	if (!open())
		return ERR_CANT_OPEN;
	const sockaddr_in place = endpoint(*address, port);
	if (::bind(socket, reinterpret_cast<const sockaddr *>(&place), sizeof(place)) != 0) {
		close();
		return ERR_UNAVAILABLE;
	}
	room = recv_buf_size;
	return OK;
}

void PacketPeerUDP::close() {
	if (socket >= 0)
		::close(socket);
	socket = -1;
	waiting.clear();
	waiting_bytes = 0;
}

Error PacketPeerUDP::set_dest_address(const String &host, int32_t port) {
	const std::optional<uint32_t> address = resolve_address(host);
	if (!address)
		return ERR_CANT_RESOLVE;
	to_address = *address;
	to_port = port;
	return OK;
}

Error PacketPeerUDP::put_packet(const PackedByteArray &buffer) {
	if (to_port <= 0 || to_port > UINT16_MAX)
		return ERR_UNCONFIGURED;
	if (socket < 0 && !open())
		return ERR_CANT_OPEN;
	if (network().is_cut)
		return OK;
	const sockaddr_in place = endpoint(to_address, to_port);
	return sendto(socket, buffer.ptr(), size_t(buffer.size()), 0, reinterpret_cast<const sockaddr *>(&place), sizeof(place)) < 0 ? FAILED : OK;
}

int32_t PacketPeerUDP::get_available_packet_count() const {
	while (socket >= 0 && waiting_bytes < room) {
		uint8_t bytes[UINT16_MAX];
		sockaddr_in from;
		socklen_t size = sizeof(from);
		const ssize_t count = recvfrom(socket, bytes, sizeof(bytes), 0, reinterpret_cast<sockaddr *>(&from), &size);
		if (count < 0)
			break;
		if (network().loses_datagram())
			continue;
		Datagram datagram{ {}, address_text(from.sin_addr.s_addr), ntohs(from.sin_port) };
		datagram.bytes.resize(count);
		if (count > 0)
			memcpy(datagram.bytes.ptrw(), bytes, size_t(count));
		waiting.push_back(datagram);
		waiting_bytes += count + kBookkeeping;
	}
	return int32_t(waiting.size());
}

PackedByteArray PacketPeerUDP::get_packet() {
	if (waiting.empty() && get_available_packet_count() == 0)
		return PackedByteArray();
	last = waiting.front();
	waiting.pop_front();
	waiting_bytes -= last.bytes.size() + kBookkeeping;
	return last.bytes;
}

} // namespace godot
