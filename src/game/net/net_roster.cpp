// Joining, and the roster that the host keeps and sends to all.

#include "game/net/net.h"
#include "game/net/voice_chat.h"
#include "game/profile/save.h"
#include "game/world/farm_now.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/ip.hpp>
#include <godot_cpp/classes/json.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr int kColors = 64; // and so the most members that a roster can name
constexpr int kLongestReason = 80;
constexpr int kLongestTickets = 512;
constexpr double kAutoAccept_s = 0.5;
constexpr size_t kMostAsking = 8, kMostPassersBy = 8; // few enough to leave members a free link
constexpr double kQuestionHolds_s = 60; // after that a newcomer's may take its place
constexpr double kRefusalHolds_s = 60; // in which a copy that comes back by itself is refused without asking again
constexpr double kSilentAtTheDoor_s = 10;
constexpr const char *kRemovedText = "THE HOST REMOVED YOU FROM THIS GAME";
constexpr const char *kDeclinedText = "DECLINED";

Dictionary roster_entry(const NetMember &member) {
	return dictionary_of({ { "n", member.name }, { "tok", member.token }, { "col", member.color }, { "ip", member.ip },
			{ "away", member.away }, { "slot", member.slot }, { "mu", member.muted } });
}

void take_roster_entry(NetMember &member, const Dictionary &entry) {
	member.name = Net::clean_chat(read_text(entry, "n", member.name, kLongestPeerName));
	member.token = read_text(entry, "tok", member.token, kLongestToken);
	member.color = read_int(entry, "col", member.color, 0, kColors - 1);
	member.ip = read_text(entry, "ip", member.ip, kLongestToken);
	member.away = read_flag(entry, "away", member.away);
	member.muted = read_flag(entry, "mu", member.muted);
	const int slot = read_int(entry, "slot", member.slot);
	member.slot = slot >= 0 && slot < kMapFarms ? slot : -1;
}

String token_in(const Dictionary &record) {
	return read_text(record, "tok", String(), kLongestToken);
}

String hosts_token(const Dictionary &info) {
	return token_in(read_dictionary(read_dictionary(info, "roster"), kHostPeer));
}

// The link's id is new each time, so that nobody can use an old proof of a removal again.
String removal(const String &token, int link) {
	return vformat("%s %d", token, link);
}

} // namespace

// ---- The host lets players in

void Net::_on_peer_connected(int peer) {
	if (!is_host())
		return;
	UtilityFunctions::print("NET peer connected ", peer);
	_set_patience(peer);
	door.passers_by.push_back(peer);
	if (door.passers_by.size() > kMostPassersBy)
		_turn_away(door.passers_by.front());
	after(this, kSilentAtTheDoor_s, [this, peer] { _turn_away(peer); }); // or a few who say nothing would keep all others out
}

void Net::_turn_away(int passer_by) {
	if (std::erase(door.passers_by, passer_by) > 0)
		_disconnect(passer_by);
}

void Net::_got_join_req(int from, const Dictionary &d) {
	// A member who sent another token would become somebody else; and so would a stranger who chose an absent member's id.
	if (members.has(from) || door.accepted.contains(from))
		return;
	const String name = clean_chat(read_text(d, "n", "PLAYER", kLongestPeerName)); // a stranger's, and soon on the screen
	const JoinRequest request = { from, name, token_in(d), read_text(d, "ip", String(), kLongestToken), read_flag(d, "seals"), read_text(d, "own", String(), kLongestToken), read_text(d, "tickets", String(), kLongestTickets), read_int(d, "slot", -1, -1, kMapFarms - 1) };
	if (const String why = _refusal(request, read_int(d, "proto")); !why.is_empty()) {
		_turn_down(from, why, why == kRemovedText ? ties.seal(removal(request.token, from)) : String());
		return;
	}
	// The session id alone proves nothing: the host broadcasts it. Nor does the list of those who belong to the session: a
	// host who never heard of a removal puts that player back on it.
	const bool belongs = door.known.contains(request.token) || (read_text(d, "sess") == session_id && door.has_seen(request.token));
	if (belongs && !ties.shuns(request.token) && _is_himself(request)) {
		_admit(request);
		return;
	}
	if (const auto no = door.declined.find(request.token); read_flag(d, "re") && no != door.declined.end() && now_s() < no->second) {
		_turn_down(from, kDeclinedText);
		return;
	}
	if (!_has_room_for(request)) {
		_turn_down(from, full_text());
		return;
	}
	const auto asked = std::ranges::find(pending, from, &JoinRequest::peer);
	const bool again = asked != pending.end();
	if (!again && pending.size() == kMostAsking) {
		const JoinRequest &oldest = pending.front();
		const bool holds = now_s() - oldest.asked_at < kQuestionHolds_s;
		_turn_down(holds ? from : oldest.peer, "COULD NOT GET IN. TOO MANY ARE ASKING");
		if (holds)
			return;
	}
	std::erase(door.passers_by, from);
	const double asked_at = again ? asked->asked_at : now_s();
	JoinRequest &question = again ? *asked : pending.emplace_back();
	question = request;
	question.asked_at = asked_at;
	emit_signal("join_requested", from, request.name);
	if (again)
		return;
	_changed();
	if (switches.auto_accept)
		after(this, kAutoAccept_s, [this, from] { accept_join(from); });
}

String Net::_refusal(const JoinRequest &request, int protocol) const {
	if (protocol != kProtocol)
		return "DIFFERENT GAME VERSION";
	if (door.banned.contains(request.token))
		return kRemovedText;
	return peer_by_token(request.token) == kHostPeer ? kDeclinedText : "";
}

// Whoever has ever met a member knows his token. And one who was removed can still make the session's tickets.
bool Net::_is_himself(const JoinRequest &request) const {
	const String address = _address_of(request.peer);
	if (ties.shuns(address) && address != host_address)
		return false;
	const auto silent = door.known.find(request.token);
	if (!ties.tickets || (silent != door.known.end() && !silent->second.is_empty() && silent->second == request.own_ticket))
		return true;
	for (const String &mine : IP::get_singleton()->get_local_addresses())
		if (request.tickets.contains(Ties::ticket(ties.key, request.token, mine)))
			return true;
	return false;
}

void Net::accept_join(int peer) {
	if (const auto request = std::ranges::find(pending, peer, &JoinRequest::peer); request != pending.end())
		_admit(JoinRequest(*request));
}

void Net::decline_join(int peer, const String &why) {
	if (const auto asked = std::ranges::find(pending, peer, &JoinRequest::peer); asked != pending.end())
		door.declined[asked->token] = now_s() + kRefusalHolds_s;
	_turn_down(peer, why);
}

void Net::_turn_down(int peer, const String &why, const String &proof) {
	_drop_request(peer);
	_send(peer, "join_no", dictionary_of({ { "why", why }, { "seal", proof } }));
	_disconnect_soon(peer);
	_changed();
}

void Net::_drop_request(int peer) {
	std::erase_if(pending, [peer](const JoinRequest &request) { return request.peer == peer; });
}

// A player who is still counted needs no extra room.
bool Net::_has_room_for(const JoinRequest &request) const {
	const NetMember &before = member(peer_by_token(request.token));
	const bool is_counted = before.id != 0 && (!before.away || mode == mode_map());
	return is_counted || !is_full();
}

void Net::_admit(const JoinRequest &request) {
	_drop_request(request.peer);
	if (_has_room_for(request))
		_accept(request);
	else
		_turn_down(request.peer, full_text());
}

void Net::_accept(const JoinRequest &request) {
	const int peer = request.peer, old_id = peer_by_token(request.token);
	const bool back = old_id != 0;
	if (back) {
		_rekey(one_move(old_id, peer));
		_disconnect(old_id);
	}
	NetMember &joiner = members.add(peer, request.token, _free_color());
	if (mode == mode_map() && joiner.slot < 0) // a host who was restarted has forgotten who lived where
		joiner.slot = request.slot >= 0 && !map_slots().has(request.slot) ? request.slot : free_slot();
	joiner.name = request.name;
	joiner.ip = request.ip;
	joiner.away = false;
	joiner.muted |= !request.token.is_empty() && door.muted.contains(request.token);
	door.grace.erase(peer);
	std::erase(door.passers_by, peer);
	door.byes.erase(peer);
	door.accepted.insert(peer);
	reconnect.alone_until = 0;
	const String address = _address_of(peer);
	ties.met_at(address);
	for (const String &who : { request.token, address })
		ties.forgive(who);
	std::erase_if(found, [&](const FoundHost &heard) { return heard.address == address; }); // or I could give way to the game that he has just left
	if (!request.seals)
		ties.key = "";
	ties.tickets &= request.seals && !request.tickets.is_empty();
	const bool first_seen = door.know(request.token, request.own_ticket);
	last_heard[peer] = now_s();

	_send(peer, "join_ok", _session_info());
	_send_chat_hist(peer);
	_send_roster();
	for (const NetMember &other : members)
		if (other.id != peer && other.has_status())
			_send(peer, "st", _status_for(other.id));
	if (first_seen)
		_write_last();

	_tell_arrival(request.name, back);
	_repeat_private(peer);
	test_log(vformat("accepted %s back=%s", request.name, back));
	_changed();
}

void Net::_tell_arrival(const String &name, bool back) {
	if (!back)
		_push_feed(vformat("%s JOINED", name));
	_note(vformat(back ? "%s IS BACK!" : "%s JOINED!", name));
}

int Net::_free_color() const {
	for (int color = 0; color < kColors; color++)
		if (std::ranges::find(members, color, &NetMember::color) == members.end())
			return color;
	return 0;
}

Dictionary Net::_session_info() const {
	Dictionary roster;
	for (const NetMember &row : members)
		roster[row.id] = roster_entry(row);
	Dictionary info = dictionary_of({ { "roster", roster }, { "sess", session_id }, { "succ", successor }, { "sip", successor_address },
			{ "host", Save::instance->name }, { "mode", mode }, { "th", theme } });
	info.merge(_ties_record());
	return info;
}

Dictionary Net::_status_for(int peer) const {
	Dictionary status = dictionary_of({ { "id", peer } });
	status.merge(member(peer).status_dict());
	return status;
}

void Net::_send_roster() {
	_pick_successor();
	_publish_slots();
	send_all("roster", _session_info());
}

// ---- And sees them go

void Net::_on_peer_disconnected(int peer) {
	UtilityFunctions::print("NET peer left ", peer);
	_drop_request(peer);
	std::erase(door.passers_by, peer);
	const bool was_in = door.accepted.erase(peer) > 0;
	NetMember *gone = members.find(peer);
	if (!gone) {
		_forget_peer(peer);
	} else if (is_host() && door.byes.contains(peer)) {
		_drop_member(peer);
		return;
	} else if (is_host() && was_in && !reconnect.planned) { // those who go over to the next host aren't lost
		_keep_place(*gone);
		_note(vformat("%s LOST CONNECTION", name_of(peer)));
		_send_roster();
	}
	_changed();
}

void Net::_keep_place(NetMember &absent) {
	absent.away = true;
	door.grace[absent.id] = now_s() + Door::kGrace_s;
}

void Net::_drop_overdue() {
	for (int peer : members.ids())
		if (const auto kept = door.grace.find(peer); kept != door.grace.end() && now_s() > kept->second)
			_drop_member(peer);
}

void Net::_drop_member(int peer) {
	const String name = name_of(peer);
	_remove_member(peer);
	door.grace.erase(peer);
	door.byes.erase(peer);
	_note(vformat("%s LEFT", name));
	if (is_host())
		_send_roster();
	_changed();
}

// ---- A client joins

void Net::_on_connected() {
	_set_patience(kHostPeer);
	const bool again = state == NetState::RECONNECTING;
	if (again)
		_reached_host();
	else
		state = NetState::ASKING;
	Save *save = Save::instance;
	_send(kHostPeer, "join_req", dictionary_of({ { "n", save->name }, { "proto", kProtocol }, { "tok", save->net_token() }, { "sess", session_id }, { "re", again }, { "ip", local_ip() }, { "seals", true }, { "own", _own_ticket() }, { "tickets", _tickets() }, { "slot", again ? read_int(save->net_last, "slot", -1) : -1 } }));
	if (!again)
		_changed();
}

// Lets me in again if I never heard that I was let in, and so have no ticket of this session.
String Net::_own_ticket() {
	Save *save = Save::instance;
	if (save->net_own_key.is_empty()) {
		save->net_own_key = Ties::new_key();
		save->write_file(); // the game may be killed before it hears the answer
	}
	return Ties::ticket(save->net_own_key, save->net_token(), _address_of(kHostPeer));
}

// One for each of the latest sessions: I don't know yet which of them this host has.
String Net::_tickets() const {
	Save *save = Save::instance;
	String tickets = "|";
	for (const String &key : save->net_keys.split(" ", false))
		tickets += Ties::ticket(key, save->net_token(), _address_of(kHostPeer)) + "|";
	return tickets;
}

void Net::_joined(int, const Dictionary &d) {
	const bool again = state == NetState::RECONNECTING;
	if (!again && state != NetState::ASKING)
		return;
	if (again && !_is_ours(d)) {
		if (!ties.key.is_empty() || ties.shuns(hosts_token(d))) // he repeats a member's seals, or was removed and has got another address
			ties.shun(reconnect.try_address);
		_retry_later();
		return;
	}
	state = NetState::JOINED;
	set_finding(false);
	const int old_id = own_id;
	own_id = get_multiplayer()->get_unique_id();
	if (!again)
		members.clear();
	else if (old_id != own_id && members.has(old_id))
		_rekey(one_move(old_id, own_id));
	if (!reconnect.try_address.is_empty())
		host_address = reconnect.try_address;
	reconnect = {};
	ties.met_at(host_address);
	ties.next_move_at = 0;
	ties.rest_s = Ties::kFirstRest_s;
	chat.had_break = old_id != 0; // else I am new here, or my game was restarted

	_apply_roster(d);
	last_heard[kHostPeer] = now_s(); // under a new host the roster has moved that entry
	chat.host_seen_s = last_seen(kHostPeer);
	for (int peer : room())
		if (!member(peer).away)
			_repeat_private(peer);
	_update_self();
	_resend_status();
	host_name = clean_chat(read_text(d, "host", name_of(kHostPeer), kLongestPeerName));
	if (!again)
		_push_feed(vformat("YOU JOINED %s", name_of(kHostPeer)));
	_note(again ? String("RECONNECTED!") : vformat("JOINED %s'S GAME!", name_of(kHostPeer)));
	_write_last();
	_resend_accepts();
	UtilityFunctions::print("NET joined, members ", members.size(), " first=", !again);
	test_log(vformat("joined first=%s members=%d mode=%s slots=%s", !again, members.size(), mode, JSON::stringify(map_slots())));
	_changed();
}

// Is it a member who lets me in? Anybody whom I ask learns my token, so knowing it proves nothing. Nor does the token of a
// member who went along with me to a stranger.
bool Net::_is_ours(const Dictionary &info) const {
	const String host = hosts_token(info);
	if (ties.shuns(host))
		return false;
	if (!ties.key.is_empty() && read_text(info, "key") == ties.key)
		return true;
	const NetMember &before = member(peer_by_token(host));
	const bool came_along = _follows_host() && before.id != 0 && !before.away && reconnect.try_address != host_address;
	return door.has_seen(host) && host != Save::instance->net_token() && !came_along;
}

void Net::_got_join_no(int, const Dictionary &d) {
	const String why = clean_chat(read_text(d, "why", "DECLINED", kLongestReason));
	UtilityFunctions::print("NET not let in: ", why);
	if (state == NetState::RECONNECTING) {
		// A stranger who claims to host my session would say so, too.
		const String proof = ties.seal(removal(Save::instance->net_token(), get_multiplayer()->get_unique_id()));
		const bool is_proved = ties.key.is_empty() ? ties.has_met_at(reconnect.try_address) : read_text(d, "seal") == proof;
		if (why == kRemovedText && is_proved)
			_sent_away(why, why);
		else
			_retry_later();
		return;
	}
	error_text = why;
	_note(error_text);
	state = NetState::OFF;
	leave();
}

void Net::_got_roster(int, const Dictionary &d) {
	const MemberTable before = members;
	if (_apply_roster(d))
		_write_last();
	_tell_changes(before);
	_changed();
}

// Guests are told who comes and goes, as the host is.
void Net::_tell_changes(const MemberTable &before) {
	const auto in = [](const MemberTable &table, const NetMember &who) { return std::ranges::find(table, who.token, &NetMember::token); };
	for (const NetMember &gone : before)
		if (in(members, gone) == members.end())
			_note(vformat("%s LEFT", gone.name));
	for (const NetMember &now : MemberTable(members)) {
		const auto then = in(before, now);
		const bool is_new = then == before.end();
		if (!is_new && now.away && !then->away)
			_note(vformat("%s LOST CONNECTION", now.name));
		if (now.away || (!is_new && !then->away && then->id == now.id))
			continue;
		_tell_arrival(now.name, !is_new);
		_repeat_private(now.id); // even if he seems new: a host who was restarted lists only those who are back
	}
}

// True when the list of those who belong to this session has changed.
bool Net::_apply_roster(const Dictionary &d) {
	session_id = read_text(d, "sess", session_id, kLongestToken);
	_set_game(read_text(d, "mode", mode), read_text(d, "th", theme));
	const std::vector<RosterRow> rows = _roster_rows(read_dictionary(d, "roster"));
	_follow_tokens(rows);
	successor = read_int(d, "succ", successor); // after the re-keying: this is a new id already
	successor_address = read_text(d, "sip", successor_address, kLongestToken);

	const bool was_muted = member(own_id).muted;
	bool any_new = false;
	for (const auto &[id, entry] : rows) {
		NetMember &listed = members.add(id, String(), 0);
		take_roster_entry(listed, entry);
		any_new |= door.see(listed.token);
		ties.met_at(listed.ip);
	}
	any_new |= _recall_ties(d);
	if (member(own_id).muted != was_muted)
		_muted_changed(!was_muted);
	for (int id : members.ids())
		if (id != own_id && std::ranges::find(rows, id, &RosterRow::first) == rows.end())
			_remove_member(id);
	for (const NetMember &row : members)
		if (!row.away) // somebody who was removed has been let in again
			for (const String &who : { row.token, row.ip })
				ties.forgive(who);
	_save_last();
	_publish_slots();
	return any_new;
}

// Leaves out rows that can't be members, or would be a second me.
std::vector<Net::RosterRow> Net::_roster_rows(const Dictionary &roster) const {
	std::vector<RosterRow> rows;
	const Array ids = roster.keys();
	for (int i = 0; i < ids.size() && rows.size() < kColors; i++) {
		const int id = as_int(ids[i]);
		const Dictionary entry = read_dictionary(roster, ids[i]);
		if (id != 0 && (id == own_id || token_in(entry) != Save::instance->net_token()))
			rows.emplace_back(id, entry);
	}
	return rows;
}

// Members who have come back under new ids keep their records.
void Net::_follow_tokens(const std::vector<RosterRow> &rows) {
	Dictionary moves;
	for (const auto &[id, entry] : rows)
		if (const int old_id = peer_by_token(token_in(entry)); old_id != 0 && old_id != id && old_id != own_id && id != own_id)
			moves[old_id] = id;
	// A lost host who was dropped meanwhile still has the id that the new one gets.
	for (int id : members.ids())
		if (!moves.has(id) && moves.values().has(id))
			_remove_member(id);
	_rekey(moves);
}

// ---- And is sent away

void Net::_got_bye(int from, const Dictionary &) {
	if (is_host())
		door.byes.insert(from);
	else if (from == kHostPeer && !(state == NetState::JOINED && reconnect.planned)) // a host who has handed over ends nothing
		_sent_away("THE HOST LEFT THE GAME", vformat("%s ENDED THE GAME", name_of(kHostPeer)));
}

void Net::_got_kicked(int, const Dictionary &) {
	_sent_away(kRemovedText, kRemovedText);
}

void Net::_sent_away(const String &why, const String &toast) {
	UtilityFunctions::print("NET sent away: ", why);
	state = NetState::OFF; // so nothing more is sent
	error_text = why;
	_reset();
	set_finding(false); // it could have been a search for the lost host
	_forget_last();
	Save::instance->write_file();
	_note(toast);
}

// ---- On both sides

void Net::_update_self() {
	const Dictionary status = my_status();
	NetMember &me = members.add(my_id(), String(), 0);
	me.take_status(status);
	me.token = Save::instance->net_token();
}

void Net::_remove_member(int peer) {
	const String name = name_of(peer);
	_forget_trades_with(peer);
	_land_ships_of(token_of(peer));
	members.erase(peer);
	_forget_peer(peer);
	if (room().empty())
		voice->set_live(false); // its button goes with the last friend, and the next one would hear the player at once
	_push_feed(vformat("%s LEFT", name));
}

void Net::_forget_peer(int peer) {
	last_heard.erase(peer);
	holds.erase(peer);
	_forget_plot(peer);
	_forget_talk(peer);
}

void Net::_rekey(const Dictionary &map) {
	if (map.is_empty())
		return;
	members.rekey(map);
	rekey_table(last_heard, map);
	rekey_table(holds, map);
	door.rekey(map);
	_rekey_talk(map);
	_rekey_trades(map);
	for (int *id : { &FarmNow::visited_peer, &successor, &own_id })
		*id = rekeyed(*id, map);
	emit_signal("rekeyed", map);
}

void Net::_publish_slots() {
	const Dictionary slots = map_slots();
	String signature;
	for (int slot = 0; is_shared_map() && slot < kMapFarms; slot++) {
		const int peer = read_int(slots, slot);
		signature += vformat("%d:%s@%d|", slot, token_of(peer), peer);
	}
	if (signature == slot_signature)
		return;
	slot_signature = signature;
	UtilityFunctions::print("NET map slots ", slots);
	_slots_moved();
	emit_signal("slots_changed", slots);
}

} // namespace godot
