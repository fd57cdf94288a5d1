#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/packed_byte_array.hpp>

namespace godot {

struct PeerEvent;

// One end of a session: what carries the packets of a MultiplayerAPI.
class MultiplayerPeer : public RefCounted {
	ENGINE_CLASS(MultiplayerPeer, RefCounted)

protected:
	static void _bind_methods() {}

public:
	enum ConnectionStatus {
		CONNECTION_DISCONNECTED = 0,
		CONNECTION_CONNECTING = 1,
		CONNECTION_CONNECTED = 2,
	};
	enum TransferMode {
		TRANSFER_MODE_UNRELIABLE = 0,
		TRANSFER_MODE_UNRELIABLE_ORDERED = 1,
		TRANSFER_MODE_RELIABLE = 2,
	};
	static constexpr int TARGET_PEER_BROADCAST = 0;
	static constexpr int TARGET_PEER_SERVER = 1;

	ConnectionStatus get_connection_status() const { return status; }
	int32_t get_unique_id() const { return unique_id; }
	virtual void disconnect_peer(int32_t peer, bool force = false) {} // forced: at once, and no signal follows
	virtual void close() {}
	virtual void poll() {} // keeps a link going that no MultiplayerAPI reads

	// ---- the runtime's side
	using Event = PeerEvent;
	virtual void _exchange() {} // sends what waits and takes in what has arrived
	virtual bool _next(Event &event) { return false; }
	virtual bool _has(int32_t peer) const { return false; } // a connection of its own to that one
	virtual Error _send(int32_t peer, TransferMode mode, int32_t channel, const PackedByteArray &bytes) { return ERR_UNCONFIGURED; }

protected:
	ConnectionStatus status = CONNECTION_DISCONNECTED;
	int32_t unique_id = 0;
};

struct PeerEvent {
	enum Kind { CAME, WENT, PACKET } kind = PACKET;
	int32_t peer = 0;
	MultiplayerPeer::TransferMode mode = MultiplayerPeer::TRANSFER_MODE_RELIABLE;
	int32_t channel = 0;
	PackedByteArray bytes;
};

} // namespace godot
