// The typed messages: how they leave, who may send which, and where they go. A client is linked only to the host. What
// it has for another client goes to the host in a "fwd" envelope, and on from there in a "via".

#include "game/net/net.h"
#include "support/lasting.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/e_net_connection.hpp>
#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/e_net_packet_peer.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr const char *kRelayTypes[] = { "act", "farm_req", "farm", "offer", "accept", "go", "decline", "fail", "busy", "cancel", "gone",
	"hold", "plot", "plot_req", "gift", "gift_ok", "gift_no", "ship_seen", "fol_ask", "fol_ok", "fol_no" };
// These leave at once, not with the next frame.
constexpr const char *kUrgentTypes[] = { "offer", "accept", "go", "decline", "fail", "busy", "cancel", "chat", "fwd", "via", "gift",
	"gift_ok", "gift_no", "fol_ask", "fol_ok", "fol_no" };
// All that a host has to say to one whom it hasn't let in
constexpr const char *kDoorTypes[] = { "join_ok", "join_no", "bye", "kicked" };

constexpr double kLastWords_s = 0.5;
constexpr int kTimeoutLimit = 32, kTimeoutLeast_ms = 12000, kTimeoutMost_ms = 30000;

template <size_t N>
bool is_among(const String &type, const char *const (&types)[N]) {
	return std::ranges::any_of(types, [&](const char *listed) { return type == listed; });
}

bool is_sound_envelope(const Dictionary &envelope) {
	return is_among(read_text(envelope, "t"), kRelayTypes) && envelope.get("d", Variant()).get_type() == Variant::DICTIONARY;
}

} // namespace

// ---- Sending

void Net::_send(int to, const String &type, const Dictionary &d) {
	// An old host who looks for the new one still has the host's id.
	if (to == my_id() && (to != kHostPeer || is_host())) {
		_handle(to, type, d);
		return;
	}
	if (_enet().is_null() || (!online() && type != "join_req" && type != "bye"))
		return;
	if (is_host() && (!_is_connected(to) || member(to).away)) // a peer chooses its id: that link would be a stranger's
		return;
	if (is_host() || to == kHostPeer)
		rpc_id(to, INTERNED("_m"), type, d);
	else
		rpc_id(kHostPeer, INTERNED("_m"), WORD("fwd"), dictionary_of({ { "to", to }, { "t", type }, { "d", d } }));
	if (is_among(type, kUrgentTypes))
		_flush();
}

void Net::send_all(const String &type, const Dictionary &d) {
	for (const NetMember &row : members)
		if (row.id != my_id() && !row.away)
			_send(row.id, type, d);
}

// ---- Receiving

void Net::_m(const String &type, const Dictionary &d) {
	// The engine lets clients call each other, and one of them may have taken the id that I had before a reconnect.
	if (const int sender = _hear_sender(); is_host() || sender == kHostPeer)
		_handle(sender, type, d);
}

int Net::_hear_sender() {
	const int sender = get_multiplayer()->get_remote_sender_id();
	last_heard[sender] = now_s();
	return sender;
}

bool Net::_listens_to(int from, const String &type) const {
	if (is_host())
		return from == kHostPeer || door.accepted.contains(from) || type == "join_req";
	if (from == kHostPeer)
		return state == NetState::JOINED || is_among(type, kDoorTypes);
	return from == my_id();
}

void Net::_handle(int from, const String &type, const Dictionary &d) {
	enum class For { HOST, CLIENT, BOTH }; // a client's come from the host
	static constexpr struct {
		const char *type;
		For role;
		void (Net::*handler)(int, const Dictionary &);
	} kHandlers[] = {
		// clang-format off
		{ "fwd",       For::HOST,   &Net::_got_fwd },
		{ "via",       For::CLIENT, &Net::_got_via },
		{ "join_req",  For::HOST,   &Net::_got_join_req },
		{ "join_ok",   For::CLIENT, &Net::_joined },
		{ "join_no",   For::CLIENT, &Net::_got_join_no },
		{ "roster",    For::CLIENT, &Net::_got_roster },
		{ "kicked",    For::CLIENT, &Net::_got_kicked },
		{ "st",        For::BOTH,   &Net::_got_status },
		{ "bye",       For::BOTH,   &Net::_got_bye },
		{ "chat",      For::BOTH,   &Net::_got_chat },
		{ "chat_hist", For::CLIENT, &Net::_got_chat_hist },
		{ "av_req",    For::BOTH,   &Net::_got_av_req },
		{ "av_data",   For::BOTH,   &Net::_got_av_data },
		{ "migrate",   For::CLIENT, &Net::_got_migrate },
		// clang-format on
	};
	if (!_listens_to(from, type))
		return;
	for (const auto &row : kHandlers) {
		if (type != row.type)
			continue;
		if (row.role == For::BOTH || (is_host() ? row.role == For::HOST : row.role == For::CLIENT && from == kHostPeer))
			(this->*row.handler)(from, d);
		return;
	}
	_act(from, type, d);
}

void Net::_got_fwd(int from, const Dictionary &d) {
	if (!is_sound_envelope(d))
		return;
	const int to = read_int(d, "to");
	if (to == kHostPeer)
		_handle(from, d["t"], d["d"]);
	else if (members.has(to))
		_send(to, "via", dictionary_of({ { "f", from }, { "t", d["t"] }, { "d", d["d"] } }));
}

void Net::_got_via(int, const Dictionary &d) {
	if (const int sender = read_int(d, "f"); sender != my_id() && is_sound_envelope(d))
		_act(sender, d["t"], d["d"]);
}

// ---- The transport

Ref<ENetMultiplayerPeer> Net::_enet() const {
	if (!is_inside_tree())
		return Ref<ENetMultiplayerPeer>();
	return get_multiplayer()->get_multiplayer_peer();
}

bool Net::_is_connected(int peer) const {
	return _enet().is_valid() && get_multiplayer()->get_peers().has(peer);
}

std::vector<int> Net::_guests() const {
	std::vector<int> guests;
	if (_enet().is_valid())
		for (int peer : get_multiplayer()->get_peers())
			if (door.accepted.contains(peer))
				guests.push_back(peer);
	return guests;
}

void Net::_flush() {
	const Ref<ENetMultiplayerPeer> enet = _enet();
	if (const Ref<ENetConnection> link = enet.is_valid() ? enet->get_host() : Ref<ENetConnection>(); link.is_valid())
		link->flush();
}

// A phone that loads a farm is silent for longer than the transport would wait by itself.
void Net::_set_patience(int peer) {
	const Ref<ENetMultiplayerPeer> enet = _enet();
	if (const Ref<ENetPacketPeer> link = enet.is_valid() ? enet->get_peer(peer) : Ref<ENetPacketPeer>(); link.is_valid())
		link->set_timeout(kTimeoutLimit, kTimeoutLeast_ms, kTimeoutMost_ms);
}

void Net::_disconnect(int peer) {
	if (is_host() && _is_connected(peer))
		_enet()->disconnect_peer(peer, false);
}

void Net::_disconnect_soon(int peer) {
	after(this, kLastWords_s, [this, peer] { _disconnect(peer); });
}

} // namespace godot
