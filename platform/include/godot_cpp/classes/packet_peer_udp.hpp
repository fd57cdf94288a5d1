#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>

#include <deque>

namespace godot {

// Plain datagrams over IPv4. Failures give error codes, but no error lines.
class PacketPeerUDP : public RefCounted {
	ENGINE_CLASS(PacketPeerUDP, RefCounted)

protected:
	static void _bind_methods() {}

public:
	~PacketPeerUDP();

	void set_broadcast_enabled(bool enabled);
	Error bind(int32_t port, const String &bind_address = "*", int32_t recv_buf_size = 65536); // fails on a taken port
	void close();

	Error set_dest_address(const String &host, int32_t port);
	Error put_packet(const PackedByteArray &buffer); // also without bind(): the answers are heard

	int32_t get_available_packet_count() const;
	PackedByteArray get_packet();
	String get_packet_ip() const { return last.ip; } // of the packet that get_packet() gave last
	int32_t get_packet_port() const { return last.port; }

private:
	struct Datagram {
		PackedByteArray bytes;
		String ip;
		int32_t port = 0;
	};

	int socket = -1;
	bool broadcasts = false;
	uint32_t to_address = 0; // in the network's byte order
	int32_t to_port = 0;
	int64_t room = 65536; // bytes that may wait
	mutable std::deque<Datagram> waiting;
	mutable int64_t waiting_bytes = 0;
	Datagram last;

	bool open();
};

} // namespace godot
