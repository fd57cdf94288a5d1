// A session outlives its host: the members look for him for a while, and the successor whom he named takes over.

#include "game/net/net.h"
#include "game/profile/save.h"
#include "support/fn_callable.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <iterator>

namespace godot {

namespace {

constexpr double kWindow_s = 120;
constexpr float kFirstTry_s = 0.3f, kFirstPlannedTry_s = 1.2f;
constexpr float kRetryDelays_s[] = { 0.5f, 1, 2, 4, 5 }; // by the tries made
constexpr float kNoTargetWait_s = 1;
constexpr double kSuccessorAfter_s = 10; // until then a lost host may come back
constexpr double kOldHostAfter_s = 20; // by then a hand-over has failed
constexpr double kHandOver_s = 0.6;
constexpr double kLongPause_s = 3;
constexpr int kPlaceholders = 100000;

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

void Net::_on_connect_failed() {
	if (state == NetState::RECONNECTING)
		_retry_later();
	else
		_fail("COULD NOT CONNECT");
}

void Net::_on_server_disconnected() {
	if (state == NetState::JOINED)
		_lost_host(reconnect.planned); // a slow frame brings the hand-over and the old host's leaving at once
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
	reconnect.started_at = now_s();
	reconnect.window_s = window_s;
	reconnect.retry_s = first_try_s;
	set_finding(true);
}

void Net::_reconnect_tick(float dt) {
	const double elapsed_s = now_s() - reconnect.started_at;
	if (elapsed_s > reconnect.window_s) {
		_give_up();
	} else if (elapsed_s > kSuccessorAfter_s && !reconnect.planned && successor != 0 && successor == my_id()) {
		_take_over();
	} else if (!reconnect.trying) {
		reconnect.retry_s -= dt;
		if (reconnect.retry_s <= 0)
			_try_next_target();
	} else if (now_s() > reconnect.try_deadline) {
		_retry_later();
	}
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
	if (reconnect.planned)
		add(successor_address);
	if (!reconnect.planned || elapsed_s > kOldHostAfter_s)
		add(host_address);
	for (const FoundHost &heard : found)
		if (!session_id.is_empty() && heard.session_id == session_id)
			add(heard.address);
	if (elapsed_s > kSuccessorAfter_s && successor != my_id())
		add(successor_address);
	return targets;
}

void Net::_retry_later() {
	reconnect.trying = false;
	_close_peer(false);
	reconnect.retry_s = kRetryDelays_s[std::min<size_t>(reconnect.tries, std::size(kRetryDelays_s) - 1)];
}

void Net::_give_up() {
	error_text = host_name.is_empty() ? String("LOST THE GAME") : vformat("LOST THE GAME WITH %s", host_name);
	_reset();
	_note(error_text);
	test_log("gave up reconnecting");
}

// ---- A new host

void Net::_take_over() {
	UtilityFunctions::print("NET taking over as host");
	test_log("became host");
	_close_peer(false);
	if (!_start_server()) {
		_reset();
		return;
	}
	_become_peer_one();
	door.known.clear();
	for (NetMember &row : members) {
		door.know(row.token);
		if (row.id == kHostPeer)
			row.away = false;
		else
			_keep_place(row);
	}
	_update_self();
	if (mode == mode_map())
		_take_first_slot();
	reconnect = {};
	set_finding(false);
	_note("YOU ARE THE HOST NOW");
	_write_last();
	_publish_slots();
	_changed();
}

// The old host's record waits for him under a negative id, which no peer can have.
void Net::_become_peer_one() {
	Dictionary moves;
	if (own_id != kHostPeer) {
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

	send_all("migrate", dictionary_of({ { "peer", peer }, { "ip", address }, { "n", name }, { "sess", session_id } }));
	_note(vformat("%s IS THE NEW HOST", name));
	test_log(vformat("hand over to %s at %s stay=%s", name, address, stay));
	_flush();
	after(this, kHandOver_s, [this, peer, address, stay] {
		if (is_host() && stay)
			_step_down(peer, address);
		else if (is_host())
			leave();
	});
	return "";
}

void Net::_step_down(int new_host, const String &address) {
	_close_peer(true);
	state = NetState::JOINED;
	pending.clear(); // their links are gone
	successor = new_host;
	successor_address = address;
	_lost_host(true);
}

void Net::_got_migrate(int, const Dictionary &d) {
	const String name = read_text(d, "n", "?", kLongestPeerName);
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
		else if (reconnect.planned) // unless the session has ended in this frame
			_take_over();
	}).call_deferred();
}

} // namespace godot
