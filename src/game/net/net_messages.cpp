// The typed messages: how they are sent, who may send which, and where they go. A client is linked only to the host. What
// it has for another client goes to the host in a "fwd" envelope, and on from there in a "via".

#include "game/net/net.h"
#include "support/lasting.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/e_net_connection.hpp>
#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/e_net_packet_peer.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr double kLastWords_s = 0.5;
constexpr int kTimeoutLimit = 32, kTimeoutLeast_ms = 12000, kTimeoutMost_ms = 30000;
constexpr int kThrottleInterval_ms = 5000, kThrottleAcceleration = 2, kThrottleDeceleration = 0;

} // namespace

enum class Net::Speaker {
	HOST, // to a guest
	GUEST, // to the host
	EITHER,
	MEMBER, // to any other: the host passes it on between guests
};

struct Net::MessageType {
	const char *name;
	Speaker speaker;
	enum Leaves { SOON, NOW } leaves; // with the next frame, or at once
	void (Net::*handler)(int from, const Dictionary &d);
	enum Place { INSIDE, AT_THE_DOOR } heard = INSIDE; // AT_THE_DOOR: even before the guest is let in
};

// Everything that one copy of the game can say to another
const Net::MessageType *Net::_message_type(const String &name) {
	using enum Speaker;
	using enum MessageType::Leaves;
	using enum MessageType::Place;
	static constexpr MessageType kTypes[] = {
		// clang-format off
		{ "join_req",  GUEST,  SOON, &Net::_got_join_req,AT_THE_DOOR },
		{ "join_ok",   HOST,   SOON, &Net::_joined,      AT_THE_DOOR },
		{ "join_no",   HOST,   SOON, &Net::_got_join_no, AT_THE_DOOR },
		{ "kicked",    HOST,   SOON, &Net::_got_kicked },
		{ "bye",       EITHER, SOON, &Net::_got_bye },
		{ "roster",    HOST,   SOON, &Net::_got_roster },
		{ "migrate",   HOST,   SOON, &Net::_got_migrate },
		{ "st",        EITHER, SOON, &Net::_got_status },
		{ "chat",      EITHER, NOW,  &Net::_got_chat },
		{ "chat_hist", HOST,   SOON, &Net::_got_chat_hist },
		{ "av_req",    EITHER, SOON, &Net::_got_av_req },
		{ "av_data",   EITHER, SOON, &Net::_got_av_data },
		{ "pres",      GUEST,  SOON, &Net::_got_presence },
		{ "co",        GUEST,  SOON, &Net::_got_week },
		{ "cw",        HOST,   SOON, &Net::_got_team_week },
		{ "fwd",       GUEST,  NOW,  &Net::_got_fwd },
		{ "via",       HOST,   NOW,  &Net::_got_via },

		{ "chat_ok",   MEMBER, SOON, &Net::_got_chat_ok },
		{ "act",       MEMBER, SOON, &Net::_got_act },
		{ "hold",      MEMBER, SOON, &Net::_got_hold },
		{ "farm_req",  MEMBER, SOON, &Net::_got_farm_req },
		{ "farm",      MEMBER, SOON, &Net::_got_farm },
		{ "fol_ask",   MEMBER, NOW,  &Net::_got_follow_ask },
		{ "fol_ok",    MEMBER, NOW,  &Net::_got_follow_yes },
		{ "fol_no",    MEMBER, NOW,  &Net::_got_follow_no },
		{ "offer",     MEMBER, NOW,  &Net::_got_offer },
		{ "accept",    MEMBER, NOW,  &Net::_got_accept },
		{ "go",        MEMBER, NOW,  &Net::_got_go },
		{ "decline",   MEMBER, NOW,  &Net::_got_decline },
		{ "fail",      MEMBER, NOW,  &Net::_got_fail },
		{ "busy",      MEMBER, NOW,  &Net::_got_busy },
		{ "cancel",    MEMBER, NOW,  &Net::_got_cancel },
		{ "gone",      MEMBER, SOON, &Net::_got_gone },
		{ "gift",      MEMBER, NOW,  &Net::_got_gift },
		{ "gift_ok",   MEMBER, NOW,  &Net::_got_gift_ok },
		{ "gift_no",   MEMBER, NOW,  &Net::_got_gift_no },
		{ "ship_seen", MEMBER, SOON, &Net::_got_ship_seen },
		{ "plot",      MEMBER, SOON, &Net::_got_plot },
		{ "plot_req",  MEMBER, SOON, &Net::_got_plot_req },
		// clang-format on
	};
	const auto *found = std::ranges::find_if(kTypes, [&](const MessageType &type) { return name == type.name; });
	return found == std::end(kTypes) ? nullptr : found;
}

// ---- Sending

void Net::_send(int to, const String &type, const Dictionary &d) {
	const MessageType *known = _message_type(type);
	if (!known) {
		UtilityFunctions::push_error("KESTOVA message \"", type, "\" isn't sent: the table of messages lacks it");
		return;
	}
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
	if (known->leaves == MessageType::NOW)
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

bool Net::_listens_to(int from, const MessageType &type) const {
	using enum Speaker;
	const bool at_door = type.heard == MessageType::AT_THE_DOOR;
	if (is_host())
		return type.speaker != HOST && (from == kHostPeer || door.accepted.contains(from) || (at_door && type.speaker == GUEST));
	if (from == kHostPeer)
		return type.speaker != GUEST && (state == NetState::JOINED || at_door);
	return from == my_id() && (type.speaker == EITHER || type.speaker == MEMBER);
}

void Net::_handle(int from, const String &type, const Dictionary &d) {
	const MessageType *known = _message_type(type);
	if (!known || !_listens_to(from, *known))
		return;
	if (known->speaker == Speaker::MEMBER)
		_act(from, type, d);
	else
		(this->*known->handler)(from, d);
}

void Net::_act(int from, const String &type, const Dictionary &d) {
	if (const MessageType *known = _message_type(type); known && known->speaker == Speaker::MEMBER && members.has(from))
		(this->*known->handler)(from, d);
}

void Net::_got_fwd(int from, const Dictionary &d) {
	const String type = read_text(d, "t");
	const MessageType *known = _message_type(type);
	if (!known || known->speaker != Speaker::MEMBER || d.get("d", Variant()).get_type() != Variant::DICTIONARY)
		return;
	const int to = read_int(d, "to");
	if (to == kHostPeer)
		_act(from, type, d["d"]);
	else if (members.has(to))
		_send(to, "via", dictionary_of({ { "f", from }, { "t", type }, { "d", d["d"] } }));
}

void Net::_got_via(int, const Dictionary &d) {
	if (const int sender = read_int(d, "f"); sender != my_id() && d.get("d", Variant()).get_type() == Variant::DICTIONARY)
		_act(sender, read_text(d, "t"), d["d"]);
}

// ---- The transport

// Null, too, when the link has closed: asking a closed one for anything prints an error.
Ref<ENetMultiplayerPeer> Net::_enet() const {
	const Ref<ENetMultiplayerPeer> enet = is_inside_tree() ? get_multiplayer()->get_multiplayer_peer() : Ref<MultiplayerPeer>();
	return enet.is_valid() && enet->get_connection_status() != MultiplayerPeer::CONNECTION_DISCONNECTED ? enet : Ref<ENetMultiplayerPeer>();
}

bool Net::_is_connected(int peer) const {
	return _enet().is_valid() && get_multiplayer()->get_peers().has(peer);
}

String Net::_address_of(int peer) const {
	return _is_connected(peer) ? _enet()->get_peer(peer)->get_remote_address() : member(peer).ip;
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
	if (const Ref<ENetMultiplayerPeer> enet = _enet(); enet.is_valid())
		enet->get_host()->flush();
}

// A phone that loads a farm is silent for longer than the transport would wait by default. And round trips are only
// measured once per frame, so they vary with the frame rate: the transport would take that for a congested line, and drop
// speech and positions.
void Net::_set_patience(int peer) {
	const Ref<ENetMultiplayerPeer> enet = _enet();
	const Ref<ENetPacketPeer> link = enet.is_valid() ? enet->get_peer(peer) : Ref<ENetPacketPeer>();
	if (link.is_null())
		return;
	link->set_timeout(kTimeoutLimit, kTimeoutLeast_ms, kTimeoutMost_ms);
	link->throttle_configure(kThrottleInterval_ms, kThrottleAcceleration, kThrottleDeceleration);
}

void Net::_disconnect(int peer) {
	if (is_host() && _is_connected(peer))
		_enet()->disconnect_peer(peer, false);
}

void Net::_disconnect_soon(int peer) {
	after(this, kLastWords_s, [this, peer] { _disconnect(peer); });
}

} // namespace godot
