// A session outlives its host: the members look for him for a while, and then one takes over, first the successor whom he
// named. Players who lost each other may all host it meanwhile; as soon as they hear each other, one host remains.

#include "game/net/net.h"
#include "game/profile/save.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/e_net_packet_peer.hpp>
#include <godot_cpp/classes/ip.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <iterator>

namespace godot {

namespace {

constexpr double kWindow_s = 120;
constexpr float kFirstTry_s = 0.3f, kFirstPlannedTry_s = 1.2f;
constexpr float kRetryDelays_s[] = { 0.5f, 1, 2, 4, 5 }; // by the number of tries
constexpr float kNoTargetWait_s = 1;
constexpr double kSuccessorAfter_s = 10; // until then a lost host may come back
constexpr double kNextAfter_s = 5; // each of the others takes his turn this much later
constexpr double kMoveFailsAfter_s = 20; // by then a hand-over has failed
constexpr double kJoiningFailsAfter_s = 6; // and so has a host's attempt to join one who may be a stranger
constexpr double kLongestHesitation_s = 6;
constexpr double kListen_s = 2.5;
constexpr double kLastTurn_s = 45; // of a guest whose game was restarted, and who knows none of the others
constexpr double kLetInWithin_s = 20;
constexpr double kGuestsRest_s = 600; // before I take my guests again to a host who let nobody in
constexpr double kHandOver_s = 0.6, kOverlap_s = 2 * kHandOver_s; // for a moment there are two hosts
constexpr double kLongPause_s = 3;
constexpr int kPlaceholders = 100000;

uint32_t number_of(const String &address) {
	uint32_t number = 0;
	for (const String &part : address.split("."))
		number = number << 8 | uint8_t(part.to_int());
	return number;
}

// Compared with my own address on the same network, which is the one that shares the longest prefix with it
bool is_below_me(const String &address) {
	const uint32_t other = number_of(address);
	uint32_t mine = ~other;
	for (const String &local : IP::get_singleton()->get_local_addresses())
		if (local.count(".") == 3 && (number_of(local) ^ other) < (mine ^ other))
			mine = number_of(local);
	return other < mine;
}

} // namespace

void Net::_pick_successor() {
	const NetMember *best = nullptr;
	for (const NetMember &row : members)
		if (row.id != kHostPeer && !row.away && !row.ip.is_empty() && (!best || row.color < best->color))
			best = &row;
	successor = best ? best->id : 0;
	successor_address = best ? best->ip : String();
}

// ---- Losing the host

// This signal and the next may also come when I close the link myself. Then no peer is left.
void Net::_on_connect_failed() {
	if (!get_multiplayer()->has_multiplayer_peer())
		return;
	if (state == NetState::RECONNECTING)
		_retry_later();
	else
		_fail("COULD NOT CONNECT");
}

// The host gets this, too, when his network is gone for a moment: the engine has closed his server.
void Net::_on_server_disconnected() {
	if (!get_multiplayer()->has_multiplayer_peer())
		return;
	UtilityFunctions::print("NET the link was closed");
	if (is_host())
		_step_down(false, 0, String());
	else if (state == NetState::JOINED)
		_lost_host(reconnect.planned); // in a slow frame, the hand-over and the old host's leaving arrive together
	else if (state == NetState::RECONNECTING)
		_retry_later();
	else
		leave();
}

// A phone that slept has lost its link, whatever the transport believes.
void Net::_notification(int what) {
	if (what == NOTIFICATION_APPLICATION_PAUSED) {
		clock.paused_at = now_s();
	} else if (what == NOTIFICATION_APPLICATION_RESUMED) {
		if (clock.paused_at > 0 && now_s() - clock.paused_at > kLongPause_s)
			_lost_host(false);
		clock.paused_at = 0;
	} else if (what == NOTIFICATION_EXIT_TREE) {
		_end_run();
	}
}

void Net::_lost_host(bool planned) {
	if (state != NetState::JOINED)
		return;
	_close_peer(false);
	_start_reconnecting(planned, kWindow_s, planned ? kFirstPlannedTry_s : kFirstTry_s);
	UtilityFunctions::print("NET lost the host, reconnecting (planned=", planned, ")");
	test_log(vformat("lost host planned=%s", planned));
	if (!planned)
		_note("RECONNECTING...");
	_changed();
}

// ---- Looking for him

void Net::_start_reconnecting(bool planned, double window_s, float first_try_s) {
	state = NetState::RECONNECTING;
	reconnect = {};
	reconnect.planned = planned;
	reconnect.hosted = own_id == 0 ? read_flag(Save::instance->net_last, "host") : own_id == kHostPeer;
	reconnect.host_after_s = _my_turn_s();
	// Two hosts may have left to join each other. Chance brings one back first, and the other finds him.
	if (reconnect.hosted && _follows_host())
		reconnect.host_after_s += UtilityFunctions::randf_range(0, kLongestHesitation_s);
	reconnect.started_at = now_s();
	reconnect.window_s = window_s;
	reconnect.retry_s = first_try_s;
	set_finding(true);
}

// The successor comes first, then the others by their colours. A host who slept or was restarted only listens for somebody
// who has replaced him, and one who has announced a hand-over is the first to host again if it fails.
double Net::_my_turn_s() const {
	if (reconnect.hosted)
		return _follows_host() ? kJoiningFailsAfter_s : reconnect.planned ? kMoveFailsAfter_s : kListen_s;
	if (own_id == 0)
		return kLastTurn_s;
	const int color = member(own_id).color;
	const auto comes_first = [&](const NetMember &other) {
		if (other.id == kHostPeer)
			return reconnect.planned;
		return other.id != own_id && !other.away && own_id != successor && (other.id == successor || other.color < color);
	};
	return (reconnect.planned ? kMoveFailsAfter_s : kSuccessorAfter_s) + kNextAfter_s * double(std::ranges::count_if(members, comes_first));
}

void Net::_reconnect_tick(float dt) {
	const double elapsed_s = now_s() - reconnect.started_at;
	const bool may_get_in = _may_get_in();
	if (may_get_in) // a game that was restarted now knows that its session goes on
		reconnect.window_s = kWindow_s;
	if (elapsed_s > reconnect.window_s) {
		_give_up();
	} else if (elapsed_s > reconnect.host_after_s && !may_get_in) {
		_take_over();
	} else if (!reconnect.trying) {
		reconnect.retry_s -= dt;
		if (reconnect.retry_s <= 0)
			_try_next_target();
	} else if (now_s() > reconnect.try_deadline) {
		_retry_later();
	}
}

// Every host broadcasts his session's id, so that proves nothing. An older copy's only proof is a member's address.
Net::Kin Net::_kin(const FoundHost &heard) const {
	if (session_id.is_empty() || heard.session_id != session_id || ties.shuns(heard.address))
		return Kin::NONE;
	if (!ties.key.is_empty())
		return heard.sealed ? Kin::SURE : Kin::NONE;
	return ties.has_met_at(heard.address) ? Kin::SURE : Kin::MAYBE;
}

// True if somebody hosts the session, and hasn't had time to let me in yet.
bool Net::_may_get_in() const {
	return std::ranges::any_of(found, [this](const FoundHost &heard) { return _kin(heard) == Kin::SURE && now_s() - heard.since < kLetInWithin_s; });
}

// A member who answers a call is there, and decides whom he lets in: I go on asking. But a former host has his own game to
// go back to, and asks once.
void Net::_reached_host() {
	const bool is_kin = !ties.key.is_empty() || ties.has_met_at(reconnect.try_address);
	reconnect.try_deadline = now_s() + (is_kin ? kLetInWithin_s : Reconnect::kTry_s); // he may have to ask his player
	const int questions = !reconnect.hosted ? 2 : reconnect.tries == 1 ? 1 : 0; // there must be time for this many
	if (is_kin)
		reconnect.host_after_s = std::max(reconnect.host_after_s, now_s() - reconnect.started_at + questions * kLetInWithin_s);
}

void Net::_try_next_target() {
	const PackedStringArray targets = _reconnect_targets();
	if (targets.is_empty()) {
		reconnect.retry_s = kNoTargetWait_s;
		return;
	}
	reconnect.try_address = targets[reconnect.tries++ % targets.size()];
	if (!_connect(reconnect.try_address)) {
		_retry_later();
		return;
	}
	reconnect.trying = true;
	reconnect.try_deadline = now_s() + Reconnect::kTry_s;
	UtilityFunctions::print("NET reconnect try ", reconnect.tries, " -> ", reconnect.try_address);
}

PackedStringArray Net::_reconnect_targets() const {
	const double elapsed_s = now_s() - reconnect.started_at;
	PackedStringArray targets;
	const auto add = [&targets](const String &address) {
		if (!address.is_empty() && !targets.has(address))
			targets.push_back(address);
	};
	if (reconnect.planned && (!_follows_host() || reconnect.tries == 0))
		add(successor_address);
	if (!reconnect.planned || elapsed_s > kMoveFailsAfter_s)
		add(host_address);
	for (const FoundHost &heard : found)
		if (_kin(heard) == Kin::SURE)
			add(heard.address);
	if (elapsed_s > kSuccessorAfter_s && successor != my_id() && !_follows_host())
		add(successor_address);
	return targets;
}

void Net::_retry_later() {
	reconnect.trying = false;
	_close_peer(false);
	reconnect.retry_s = kRetryDelays_s[std::min<size_t>(reconnect.tries, std::size(kRetryDelays_s) - 1)];
}

void Net::_give_up() {
	UtilityFunctions::print("NET gave up on the session");
	error_text = host_name.is_empty() ? String("LOST THE GAME") : vformat("LOST THE GAME WITH %s", host_name);
	_reset();
	set_finding(false);
	_note(error_text);
	test_log("gave up reconnecting");
}

// ---- A new host

void Net::_take_over() {
	UtilityFunctions::print("NET taking over as host");
	test_log("became host");
	_close_peer(false);
	_mark_unheard();
	const String whose = host_name;
	const bool is_last_turn = own_id == 0 && !reconnect.hosted;
	if (!_start_server()) {
		error_text = "";
		_lost_host(false); // when the game was handed to me
		_retry_later();
		reconnect.host_after_s = INFINITY;
		_note("YOU CAN'T HOST THIS GAME, LOOKING FOR ANOTHER HOST...");
		return;
	}
	_become_peer_one();
	_update_self();
	door.known.clear();
	for (NetMember &row : members) {
		door.know(row.token);
		if (row.id == kHostPeer) {
			row.away = row.muted = false; // nobody is left who could let me talk again
			door.muted.erase(row.token);
		} else {
			_keep_place(row);
		}
	}
	if (mode == mode_map())
		_take_first_slot();
	_note(reconnect.hosted ? "HOSTING YOUR GAME AGAIN" : "YOU ARE THE HOST NOW");
	reconnect = {};
	if (is_last_turn) {
		reconnect.alone_until = now_s() + Reconnect::kAloneFor_s;
		reconnect.whose = whose;
	}
	set_finding(false);
	_write_last();
	_publish_slots();
	_changed();
}

// The old host's record waits for him under a negative id, which no peer can have.
void Net::_become_peer_one() {
	Dictionary moves;
	if (own_id != 0 && own_id != kHostPeer) {
		int placeholder = 0;
		while (placeholder == 0 || members.has(placeholder))
			placeholder = -int(UtilityFunctions::randi() % kPlaceholders) - 1;
		if (members.has(kHostPeer))
			moves[kHostPeer] = placeholder;
		moves[own_id] = kHostPeer;
	}
	_rekey(moves);
	own_id = kHostPeer;
}

void Net::_take_first_slot() {
	NetMember &me = *members.find(kHostPeer);
	for (NetMember &row : members)
		if (row.slot == 0 && row.id != kHostPeer)
			row.slot = me.slot > 0 ? me.slot : free_slot();
	me.slot = 0;
}

// ---- Handing over

String Net::hand_over(int peer, bool stay) {
	constexpr const char *kNotConnected = "THIS PLAYER IS NOT CONNECTED";
	if (!is_host() || peer == kHostPeer || !members.has(peer))
		return kNotConnected;
	if (!Save::instance->net_await.is_empty())
		return "FINISH YOUR TRADE FIRST";
	const String name = name_of(peer), address = member(peer).ip;
	if (address.is_empty() || is_away(peer))
		return kNotConnected;

	_announce_move(peer, address, name, stay);
	return "";
}

void Net::_announce_move(int new_host, const String &address, const String &name, bool stay) {
	send_all("migrate", dictionary_of({ { "peer", new_host }, { "ip", address }, { "n", name }, { "sess", session_id } }));
	_note(vformat("%s IS THE NEW HOST", name));
	reconnect.planned = true;
	test_log(vformat("hand over to %s at %s stay=%s", name, address, stay));
	_flush();
	after(this, kHandOver_s, [this, new_host, address, stay] {
		if (is_host() && stay)
			_step_down(true, new_host, address);
		else if (is_host())
			leave();
	});
}

void Net::_step_down(bool planned, int new_host, const String &address) {
	_close_peer(true);
	state = NetState::JOINED;
	pending.clear(); // their links are gone
	host_address = host_name = "";
	successor = new_host;
	successor_address = address;
	_lost_host(planned);
}

void Net::_got_migrate(int, const Dictionary &d) {
	const String name = clean_chat(read_text(d, "n", "?", kLongestPeerName));
	successor = read_int(d, "peer");
	successor_address = read_text(d, "ip", String(), kLongestToken);
	session_id = read_text(d, "sess", session_id, kLongestToken);
	reconnect.planned = true;
	test_log(vformat("migrate to %s at %s", name, successor_address));
	const bool to_me = successor == my_id();
	_note(to_me ? String("YOU ARE THE NEW HOST") : vformat("%s IS THE NEW HOST", name));
	fn(this, [this, to_me] {
		if (!to_me)
			_lost_host(true);
		else if (reconnect.planned) { // unless the session has ended in this frame
			found.clear(); // or I would give way to the old host's game, which is still listed
			_take_over();
		}
	}).call_deferred();
}

// ---- Two hosts of one session

// The host with the higher address joins the other. Older versions never do, so after a while the lower one joins them.
// Only then does he try one who may be a stranger. Each try takes the guests out of their game: the next one waits twice
// as long.
void Net::_give_way() {
	if (now_s() < ties.next_move_at)
		return;
	const auto rank = [this](const FoundHost &other) { return _kin(other) == Kin::SURE ? std::pair(0, double(number_of(other.address))) : std::pair(1, other.since); };
	FoundHost *best = nullptr;
	for (FoundHost &other : found) {
		const Kin kin = _kin(other);
		if (kin == Kin::NONE || (members.size() > 1 && now_s() < other.rests_until))
			continue;
		const bool at_once = kin == Kin::SURE && is_below_me(other.address) && other.heard_at - other.since > kOverlap_s;
		if ((at_once || now_s() - other.since > kLetInWithin_s) && (!best || rank(other) < rank(*best)))
			best = &other;
	}
	if (!best)
		return;
	ties.next_move_at = now_s() + ties.rest_s;
	ties.rest_s *= 2;
	best->since = now_s(); // so that another stranger is next
	if (best->sealed) // a member also comes over by himself, and a stranger may only repeat a member's seals
		best->rests_until = now_s() + kGuestsRest_s;
	_announce_move(0, best->address, best->name, true);
}

} // namespace godot
