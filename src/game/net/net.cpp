#include "game/net/net.h"

#include "game/map/shared_map.h"
#include "game/net/lan_sockets.h"
#include "game/net/net_harness.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/lasting.h"

#include <godot_cpp/classes/e_net_multiplayer_peer.hpp>
#include <godot_cpp/classes/multiplayer_api.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr size_t kFeedLines = 8;
constexpr double kShakyAfter_s = 4;
constexpr double kNeverHeard = -100;

} // namespace

void Net::_bind_methods() {
	const auto number = [](const char *name) { return PropertyInfo(Variant::INT, name); };
	const auto text = [](const char *name) { return PropertyInfo(Variant::STRING, name); };
	const auto record = [](const char *name) { return PropertyInfo(Variant::DICTIONARY, name); };
	ADD_SIGNAL(MethodInfo("changed"));
	ADD_SIGNAL(MethodInfo("join_requested", number("peer"), text("who")));
	ADD_SIGNAL(MethodInfo("offer_received", record("offer")));
	ADD_SIGNAL(MethodInfo("offer_closed", text("id")));
	ADD_SIGNAL(MethodInfo("visit_ready", number("peer"), record("farm")));
	ADD_SIGNAL(MethodInfo("note", text("msg")));
	ADD_SIGNAL(MethodInfo("friend_event", number("peer"), text("text"), number("level")));
	ADD_SIGNAL(MethodInfo("rekeyed", record("map")));
	ADD_SIGNAL(MethodInfo("urgent", text("msg")));
	ADD_SIGNAL(MethodInfo("chat_changed"));
	ADD_SIGNAL(MethodInfo("chat_received", record("msg")));
	ADD_SIGNAL(MethodInfo("avatar_ready", text("h")));
	ADD_SIGNAL(MethodInfo("slots_changed", record("slots")));
	ADD_SIGNAL(MethodInfo("plot_changed", number("peer")));
	ADD_SIGNAL(MethodInfo("ship_started", record("ship")));
	ADD_SIGNAL(MethodInfo("ship_ended", text("id")));
	ADD_SIGNAL(MethodInfo("follow_asked", number("peer")));
	ADD_SIGNAL(MethodInfo("follow_answer", number("peer"), PropertyInfo(Variant::BOOL, "ok"), text("why")));

	ClassDB::bind_method(D_METHOD("_m", "type", "d"), &Net::_m);
	ClassDB::bind_method(D_METHOD("_pos", "pk"), &Net::_pos);
	ClassDB::bind_method(D_METHOD("_pi", "t"), &Net::_pi);
	ClassDB::bind_method(D_METHOD("_po", "t"), &Net::_po);
	ClassDB::bind_method(D_METHOD("_lat", "list"), &Net::_lat);
	ClassDB::bind_method(D_METHOD("_vo", "pk"), &Net::_vo);
}

Net::Net() : mode(mode_sep()), theme(SharedMap::themes()[0]), lan(std::make_unique<LanSockets>()) {
	instance = instance ? instance : this;
}

Net::~Net() {
	instance = instance == this ? nullptr : instance;
}

// ---- Who is here

double Net::now_s() {
	return clock_s();
}

const String &Net::mode_sep() {
	return WORD("sep");
}

const String &Net::mode_map() {
	return WORD("map");
}

bool Net::is_shaky() const {
	return state == NetState::RECONNECTING || (state == NetState::JOINED && silence(kHostPeer) > kShakyAfter_s);
}

double Net::silence(int peer) const {
	const double now = now_s();
	if (const auto hold = holds.find(peer); hold != holds.end() && hold->second > now)
		return 0;
	const auto heard = last_heard.find(peer);
	return now - (heard == last_heard.end() ? kNeverHeard : heard->second);
}

bool Net::visiting() const {
	const World *shown = world.get();
	return !shown || shown->visiting || shown->closed || World::visited_peer != 0;
}

int Net::my_id() const {
	if (own_id != 0)
		return own_id;
	return state == NetState::OFF || _enet().is_null() ? kHostPeer : get_multiplayer()->get_unique_id();
}

const NetMember &Net::member(int peer) const {
	static const NetMember &stranger = lasting<NetMember>();
	const NetMember *row = members.find(peer);
	return row ? *row : stranger;
}

int Net::peer_by_token(const String &tok) const {
	const auto holder = std::ranges::find(members, tok, &NetMember::token);
	return tok.is_empty() || holder == members.end() ? 0 : holder->id;
}

int Net::present_count() const {
	return int(std::ranges::count(members, false, &NetMember::away));
}

bool Net::is_full() const {
	return mode == mode_map() ? members.size() >= kMapFarms : present_count() >= kMostPlayers;
}

String Net::full_text() const {
	return mode == mode_map() ? "THIS SHARED MAP IS FULL (4 FARMS)" : "GAME IS FULL";
}

bool Net::is_shared_map() const {
	return in_session() && mode == mode_map();
}

int Net::slot_of(int peer) const {
	return is_shared_map() ? member(peer).slot : -1;
}

Dictionary Net::map_slots() const {
	Dictionary slots;
	if (is_shared_map())
		for (const NetMember &row : members)
			if (row.slot >= 0)
				slots[row.slot] = row.id;
	return slots;
}

int Net::free_slot() const {
	for (int slot = 0; slot < kMapFarms; slot++)
		if (std::ranges::find(members, slot, &NetMember::slot) == members.end())
			return slot;
	return -1;
}

// ---- For every topic

void Net::_set_game(const String &p_mode, const String &p_theme) {
	mode = p_mode == mode_map() ? mode_map() : mode_sep();
	theme = SharedMap::themes().has(p_theme) ? p_theme : String(SharedMap::themes()[0]);
}

void Net::_changed() {
	emit_signal(INTERNED("changed"));
}

void Net::_note(const String &text) {
	emit_signal(INTERNED("note"), text);
}

void Net::_push_feed(const String &line) {
	feed.insert(feed.begin(), line);
	if (feed.size() > kFeedLines)
		feed.pop_back();
}

} // namespace godot
