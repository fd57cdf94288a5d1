#pragma once

#include <godot_cpp/classes/multiplayer_peer.hpp>

#include <memory>

namespace godot {

class ENetConnection;
class ENetPacketPeer;

// A session over ENet. The host is peer 1; a client gets a new random id, above 1, for each connection.
class ENetMultiplayerPeer : public MultiplayerPeer {
	ENGINE_CLASS(ENetMultiplayerPeer, MultiplayerPeer)

protected:
	static void _bind_methods() {}

public:
	ENetMultiplayerPeer();
	~ENetMultiplayerPeer();

	// A taken port or an unknown address gives an error code, but no error line. Bandwidths are bytes a second, 0 for any.
	Error create_server(int32_t port, int32_t max_clients = 32, int32_t max_channels = 0, int32_t in_bandwidth = 0, int32_t out_bandwidth = 0);
	Error create_client(const String &address, int32_t port, int32_t channel_count = 0, int32_t in_bandwidth = 0, int32_t out_bandwidth = 0, int32_t local_port = 0);
	Ref<ENetConnection> get_host() const; // an error line and null while closed
	Ref<ENetPacketPeer> get_peer(int32_t id) const; // an error line and null without a connection to it; a client has only 1
	void disconnect_peer(int32_t peer, bool force = false) override;
	void close() override; // the others are told at once; what wasn't flushed is lost, and what they haven't read
	void poll() override;

	// ---- the runtime's side
	void _exchange() override; // closes when it can't send
	bool _next(Event &event) override;
	bool _has(int32_t peer) const override;
	Error _send(int32_t peer, TransferMode mode, int32_t channel, const PackedByteArray &bytes) override;
	int32_t _wanted_id = 0; // tests: the id with which the next create_client introduces itself

private:
	struct Session;
	std::unique_ptr<Session> session;
};

} // namespace godot
