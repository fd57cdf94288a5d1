#pragma once

#include <godot_cpp/classes/global_constants.hpp>
#include <godot_cpp/classes/ref.hpp>
#include <godot_cpp/variant/packed_int32_array.hpp>

#include <set>

namespace godot {

class MultiplayerPeer;
class Node;
struct PeerEvent;

// The remote calls of a tree, read once a frame before any _process, also while it is paused. Signals
// `peer_connected(id)`, `peer_disconnected(id)`, `connected_to_server`, `connection_failed`, `server_disconnected`.
class MultiplayerAPI : public RefCounted {
	ENGINE_CLASS(MultiplayerAPI, RefCounted)

protected:
	static void _bind_methods();

public:
	enum RPCMode {
		RPC_MODE_DISABLED = 0,
		RPC_MODE_ANY_PEER = 1,
		RPC_MODE_AUTHORITY = 2,
	};

	MultiplayerAPI();

	void set_multiplayer_peer(const Ref<MultiplayerPeer> &peer); // null: none. The signals report that like a lost link.
	Ref<MultiplayerPeer> get_multiplayer_peer() { return peer; }
	bool has_multiplayer_peer() { return peer.is_valid(); }
	int32_t get_unique_id(); // 0 without a peer
	bool is_server();
	PackedInt32Array get_peers(); // on a client the other clients too
	int32_t get_remote_sender_id() { return sender; } // 0 outside a remote call
	Error poll();

	Error _call_remote(int32_t to, Node *node, const StringName &method, const Array &arguments);

private:
	Ref<MultiplayerPeer> peer;
	std::set<int32_t> known;
	int32_t sender = 0;
	int32_t told_status = 2; // the MultiplayerPeer::ConnectionStatus that the signals have reported: an offline peer is connected

	void _tell_status();
	void _came(int32_t id);
	void _went(int32_t id);
	void _take(const PeerEvent &event);
	void _run(int32_t from, const PackedByteArray &packet);
};

} // namespace godot
