#include <godot_cpp/classes/e_net_connection.hpp>
#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/e_net_packet_peer.hpp>

#include "core/clock.h"
#include "net/network.h"
#include "net/wire.h"

#include <enet/enet.h>

#include <deque>
#include <map>
#include <random>
#include <utility>

#include <fcntl.h>

namespace godot {

ENGINE_CLASS_IMPL(MultiplayerPeer)
ENGINE_CLASS_IMPL(ENetMultiplayerPeer)
ENGINE_CLASS_IMPL(ENetConnection)
ENGINE_CLASS_IMPL(ENetPacketPeer)

namespace {

constexpr int kMostEvents = 10000; // in one frame: a flood must not hold it for ever
constexpr uint16_t kDiscardPort = 9;

// Goes around every call that makes ENet send: sets ENet's time, and sends the datagrams of a cut link nowhere.
class Turn {
public:
	explicit Turn(ENetHost *p_host) : host(p_host) {
		enet_time_set(enet_uint32(clock_ticks_usec() / 1000 + 1)); // to ENet the time 0 means "never"
		for (size_t i = 0; network().is_cut && i < host->peerCount; i++)
			addresses.push_back(std::exchange(host->peers[i].address, { ENET_HOST_TO_NET_32(INADDR_LOOPBACK), kDiscardPort }));
	}
	~Turn() {
		for (size_t i = 0; i < addresses.size(); i++)
			host->peers[i].address = addresses[i];
	}

private:
	ENetHost *host;
	std::vector<ENetAddress> addresses;
};

enet_uint32 flags_of(MultiplayerPeer::TransferMode mode) {
	switch (mode) {
		case MultiplayerPeer::TRANSFER_MODE_UNRELIABLE: return ENET_PACKET_FLAG_UNSEQUENCED | ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
		case MultiplayerPeer::TRANSFER_MODE_UNRELIABLE_ORDERED: return ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
		default: return ENET_PACKET_FLAG_RELIABLE;
	}
}

MultiplayerPeer::TransferMode mode_of(enet_uint32 flags) {
	if (flags & ENET_PACKET_FLAG_RELIABLE)
		return MultiplayerPeer::TRANSFER_MODE_RELIABLE;
	return flags & ENET_PACKET_FLAG_UNSEQUENCED ? MultiplayerPeer::TRANSFER_MODE_UNRELIABLE : MultiplayerPeer::TRANSFER_MODE_UNRELIABLE_ORDERED;
}

int32_t draw_id() {
	std::random_device chance; // copies that were started with one seed must still differ
	return std::uniform_int_distribution<int32_t>(2, INT32_MAX)(chance);
}

} // namespace

// An open socket with its connections. A connection is listed from the moment when its CAME is handed out until its WENT is.
struct ENetMultiplayerPeer::Session {
	struct Arrival {
		Event event;
		Ref<ENetPacketPeer> connection;
	};

	Ref<ENetConnection> socket;
	bool is_server = false;
	std::map<int32_t, Ref<ENetPacketPeer>> listed;
	std::map<ENetPeer *, std::pair<int32_t, Ref<ENetPacketPeer>>> live; // as ENet has them, which may be ahead of the list
	std::deque<Arrival> arrived;

	static std::unique_ptr<Session> open(const ENetAddress *place, int32_t peers, int32_t channels, int32_t in_bandwidth, int32_t out_bandwidth) {
		ENetHost *host = enet_host_create(place, size_t(peers), size_t(channels), enet_uint32(in_bandwidth), enet_uint32(out_bandwidth));
		if (!host)
			return nullptr;
		fcntl(host->socket, F_SETFD, FD_CLOEXEC); // a browser that the game opens must not keep the port
		host->maximumPacketSize = wire::kLargestPacket;
		host->intercept = [](ENetHost *, ENetEvent *) { return int(network().loses_datagram()); };
		auto session = std::make_unique<Session>();
		session->socket.instantiate();
		session->socket->_host = host;
		return session;
	}

	~Session() {
		ENetHost *host = std::exchange(socket->_host, nullptr);
		for (auto &[link, known] : live)
			known.second->_link = nullptr;
		{
			const Turn turn(host);
			for (size_t i = 0; i < host->peerCount; i++)
				enet_peer_disconnect_now(&host->peers[i], 0);
		}
		enet_host_destroy(host);
	}

	// False when it can't send. When a peer disconnects, ENet drops all that it hasn't handed out yet, even the last messages.
	bool exchange() {
		const Turn turn(socket->_host);
		while (arrived.size() < kMostEvents) {
			ENetEvent event;
			const int result = enet_host_service(socket->_host, &event, 0);
			if (result <= 0)
				return result == 0;
			note(event);
		}
		return true;
	}

	void note(const ENetEvent &event) {
		if (event.type == ENET_EVENT_TYPE_CONNECT)
			return greet(event.peer, is_server ? int32_t(event.data) : TARGET_PEER_SERVER);
		const auto found = live.find(event.peer);
		if (event.type == ENET_EVENT_TYPE_RECEIVE) {
			Event packet{ Event::PACKET, 0, mode_of(event.packet->flags), event.channelID, {} };
			packet.bytes.resize(int64_t(event.packet->dataLength));
			if (!packet.bytes.is_empty())
				memcpy(packet.bytes.ptrw(), event.packet->data, event.packet->dataLength);
			enet_packet_destroy(event.packet);
			if (found != live.end())
				add(packet, found->second.first, found->second.second);
		} else if (found != live.end()) {
			found->second.second->_link = nullptr;
			add({ Event::WENT, 0, TRANSFER_MODE_RELIABLE, 0, {} }, found->second.first, found->second.second);
			live.erase(found);
		} else if (!is_server) { // nobody answered
			add({ Event::WENT, 0, TRANSFER_MODE_RELIABLE, 0, {} }, TARGET_PEER_SERVER, nullptr);
		}
	}

	void greet(ENetPeer *link, int32_t id) {
		bool is_taken = is_server && id <= TARGET_PEER_SERVER;
		for (const auto &[other, known] : live)
			is_taken = is_taken || known.first == id;
		if (is_taken)
			return enet_peer_disconnect_now(link, 0);
		Ref<ENetPacketPeer> connection;
		connection.instantiate();
		connection->_link = link;
		live[link] = { id, connection };
		add({ Event::CAME, 0, TRANSFER_MODE_RELIABLE, 0, {} }, id, connection);
	}

	void add(Event event, int32_t id, const Ref<ENetPacketPeer> &connection) {
		event.peer = id;
		arrived.push_back({ std::move(event), connection });
	}
};

ENetMultiplayerPeer::ENetMultiplayerPeer() {}
ENetMultiplayerPeer::~ENetMultiplayerPeer() {}

Error ENetMultiplayerPeer::create_server(int32_t port, int32_t max_clients, int32_t max_channels, int32_t in_bandwidth, int32_t out_bandwidth) {
	ERR_FAIL_COND_V_MSG(session, ERR_ALREADY_IN_USE, "The multiplayer instance is already active.");
	ERR_FAIL_COND_V_MSG(port < 0 || port > UINT16_MAX || max_clients < 1, ERR_INVALID_PARAMETER, "No such port, or no room for a client.");
	const ENetAddress place = { ENET_HOST_ANY, uint16_t(port) };
	session = Session::open(&place, max_clients, max_channels, in_bandwidth, out_bandwidth);
	if (!session)
		return ERR_CANT_CREATE;
	session->is_server = true;
	unique_id = TARGET_PEER_SERVER;
	status = CONNECTION_CONNECTED;
	return OK;
}

Error ENetMultiplayerPeer::create_client(const String &address, int32_t port, int32_t channel_count, int32_t in_bandwidth, int32_t out_bandwidth, int32_t local_port) {
	ERR_FAIL_COND_V_MSG(session, ERR_ALREADY_IN_USE, "The multiplayer instance is already active.");
	ERR_FAIL_COND_V_MSG(port < 1 || port > UINT16_MAX, ERR_INVALID_PARAMETER, "No such port.");
	const std::optional<uint32_t> resolved = resolve_address(address);
	if (!resolved)
		return ERR_CANT_RESOLVE;
	const ENetAddress here = { ENET_HOST_ANY, uint16_t(local_port) }, there = { *resolved, uint16_t(port) };
	session = Session::open(&here, 1, channel_count, in_bandwidth, out_bandwidth);
	if (!session)
		return ERR_CANT_CREATE;
	unique_id = _wanted_id ? _wanted_id : draw_id();
	enet_host_connect(session->socket->_host, &there, channel_count > 0 ? size_t(channel_count) : size_t(ENET_PROTOCOL_MAXIMUM_CHANNEL_COUNT), enet_uint32(unique_id));
	status = CONNECTION_CONNECTING;
	return OK;
}

Ref<ENetConnection> ENetMultiplayerPeer::get_host() const {
	ERR_FAIL_COND_V_MSG(!session, nullptr, "The multiplayer instance isn't currently active.");
	return session->socket;
}

Ref<ENetPacketPeer> ENetMultiplayerPeer::get_peer(int32_t id) const {
	ERR_FAIL_COND_V_MSG(!_has(id), nullptr, vformat("There is no connection to peer %d.", id));
	return session->listed[id];
}

void ENetMultiplayerPeer::disconnect_peer(int32_t peer, bool force) {
	const Ref<ENetPacketPeer> connection = get_peer(peer);
	if (connection.is_null())
		return;
	if (force && !session->is_server)
		return close();
	const Turn turn(session->socket->_host);
	if (ENetPeer *link = connection->_link; link && force) {
		enet_peer_disconnect_now(link, 0);
		connection->_link = nullptr;
		session->live.erase(link);
	} else if (link) {
		enet_peer_disconnect_later(link, 0);
	}
	if (!force)
		return;
	session->listed.erase(peer);
	std::erase_if(session->arrived, [&](const Session::Arrival &arrival) { return arrival.connection == connection; });
}

void ENetMultiplayerPeer::close() {
	session.reset();
	unique_id = 0;
	status = CONNECTION_DISCONNECTED;
}

void ENetMultiplayerPeer::_exchange() {
	if (session && !session->exchange())
		close();
}

void ENetMultiplayerPeer::poll() {
	ERR_FAIL_COND_MSG(!session, "The multiplayer instance isn't currently active.");
	_exchange();
	for (Event unread; _next(unread);) {
	}
}

bool ENetMultiplayerPeer::_next(Event &event) {
	if (!session || session->arrived.empty())
		return false;
	Session::Arrival arrival = std::move(session->arrived.front());
	session->arrived.pop_front();
	event = std::move(arrival.event);
	if (event.kind == Event::CAME) {
		session->listed[event.peer] = arrival.connection;
		status = CONNECTION_CONNECTED;
	} else if (event.kind == Event::WENT) {
		session->listed.erase(event.peer);
		if (!session->is_server)
			close();
	}
	return true;
}

bool ENetMultiplayerPeer::_has(int32_t peer) const {
	return session && session->listed.contains(peer);
}

Error ENetMultiplayerPeer::_send(int32_t peer, TransferMode mode, int32_t channel, const PackedByteArray &bytes) {
	ERR_FAIL_COND_V_MSG(bytes.size() > wire::kLargestPacket, ERR_OUT_OF_MEMORY, "The packet is too large to be sent.");
	if (!_has(peer))
		return ERR_INVALID_PARAMETER;
	ENetPeer *link = session->listed[peer]->_link;
	if (!link)
		return OK; // it has gone, but the game hasn't heard of it yet
	ENetPacket *packet = enet_packet_create(bytes.ptr(), size_t(bytes.size()), flags_of(mode));
	if (enet_peer_send(link, enet_uint8(channel), packet) != 0) // it is disconnecting, or connected with fewer channels
		enet_packet_destroy(packet);
	return OK;
}

void ENetConnection::flush() {
	if (!_host)
		return;
	const Turn turn(_host);
	enet_host_flush(_host);
}

void ENetPacketPeer::set_timeout(int32_t limit, int32_t min_ms, int32_t max_ms) {
	if (_link)
		enet_peer_timeout(_link, enet_uint32(limit), enet_uint32(min_ms), enet_uint32(max_ms));
}

void ENetPacketPeer::throttle_configure(int32_t interval_ms, int32_t acceleration, int32_t deceleration) {
	if (_link)
		enet_peer_throttle_configure(_link, enet_uint32(interval_ms), enet_uint32(acceleration), enet_uint32(deceleration));
}

String ENetPacketPeer::get_remote_address() const {
	return _link ? address_text(_link->address.host) : String();
}

} // namespace godot
