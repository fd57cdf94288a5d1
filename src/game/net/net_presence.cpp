// Presence: where everybody stands, how long his packets take, and how his farm is doing.

#include "game/friends/avatars.h"
#include "game/friends/farm_coop.h"
#include "game/management/farm_advisor.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/countdown.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/classes/json.hpp>

#include <algorithm>
#include <cmath>
#include <utility>

namespace godot {

namespace {

constexpr float kPositionEvery_s = 0.05f;
constexpr int kKeepAliveTicks = 10;
constexpr int kStopsSent = 2; // the first of them may get lost
constexpr float kLeastMove_m = 0.02f;
constexpr size_t kMostSamples = 10;

constexpr double kAwayAfter_s = 4, kLongestSilence_s = 3600;
constexpr int64_t kLongestRoundTrip_ms = 9999;
constexpr float kNewRoundTripCounts = 0.3f;

constexpr float kStatusEvery_s = 0.5f, kSameStatusEvery_s = 3;

PositionRecord record_of(int peer, const Player *farmer) {
	const Vector3 at = farmer->get_position();
	return { peer, { 0, at.x, at.z, farmer->model->get_rotation().y, farmer->velocity.x, farmer->velocity.z }, World::visited_peer };
}

Array pets_about(const World *farm) {
	Array active;
	for (int i = 0; i < farm->pets.size(); i++)
		if (farm->pet_active(farm->pets[i]))
			active.append(farm->pets[i]);
	return active;
}

} // namespace

// --- Who is here

const Heard &Net::_heard_of(int peer) const {
	static const Heard &nothing = lasting<Heard>();
	const auto entry = heard.find(peer);
	return entry == heard.end() ? nothing : entry->second;
}

bool Net::is_away(int peer) const {
	if (peer == my_id())
		return false;
	if (!online() || !members.has(peer) || member(peer).away)
		return true;
	if (is_host() || peer == kHostPeer)
		return silence(peer) > kAwayAfter_s;
	const std::optional<Heard::Latency> &latency = _heard_of(peer).latency;
	return silence(kHostPeer) > kAwayAfter_s || (latency && latency->silence_ms / 1000.0 + now_s() - latency->at > kAwayAfter_s);
}

bool Net::is_ready(int peer) const {
	return peer == my_id() ? members.has(peer) : member(peer).has_status() && !is_away(peer);
}

int Net::ping_ms(int peer) const {
	const std::optional<float> mine = _heard_of(is_host() ? peer : kHostPeer).round_trip_ms;
	if (is_away(peer) || !mine)
		return -1;
	if (is_host() || peer == kHostPeer)
		return int(*mine);
	const std::optional<Heard::Latency> &latency = _heard_of(peer).latency;
	return latency && latency->round_trip_ms >= 0 ? latency->round_trip_ms + int(*mine) : -1;
}

std::vector<int> Net::room() const {
	std::vector<int> others = members.ids();
	std::erase(others, my_id());
	std::stable_sort(others.begin(), others.end(), [this](int a, int b) { return member(a).color < member(b).color; });
	return others;
}

// --- Positions

const std::vector<PositionSample> &Net::samples_of(int peer) const {
	return _heard_of(peer).samples;
}

double Net::last_seen(int peer) const {
	return samples_of(peer).empty() ? 0 : samples_of(peer).back().t;
}

void Net::_pos_tick(float dt) {
	if (!runs_out(told.position_s, dt, kPositionEvery_s))
		return;
	const World *shown = world.get();
	if (!shown || !shown->player)
		return;
	std::optional<PositionRecord> mine;
	const Vector3 at = shown->player->get_position(), way = at - told.position;
	told.still = way.length_squared() > kLeastMove_m * kLeastMove_m ? 0 : told.still + 1;
	if (--told.keep_alive <= 0 || told.still <= kStopsSent) {
		told.keep_alive = kKeepAliveTicks;
		told.position = at;
		mine = record_of(my_id(), shown->player);
		if (std::abs(way.x) < kLeastMove_m) // he may run against a wall, or along it, and would be seen inside
			mine->sample.vx = 0;
		if (std::abs(way.z) < kLeastMove_m)
			mine->sample.vz = 0;
	}
	if (is_host()) {
		_relay_pos(mine);
	} else if (mine) {
		PackedByteArray packet;
		mine->append_to(packet);
		rpc_id(kHostPeer, INTERNED("_pos"), packet);
	}
}

// One packet for each client, with everybody who has moved except himself
void Net::_relay_pos(const std::optional<PositionRecord> &mine) {
	std::vector<PositionRecord> records;
	if (NetMember *me = mine ? members.find(mine->peer) : nullptr) {
		me->viewed_farm = mine->viewed_farm;
		records.push_back(*mine);
	}
	for (auto &[peer, news] : heard)
		if (std::exchange(news.moved, false) && members.has(peer))
			records.push_back({ peer, news.samples.back(), member(peer).viewed_farm });
	if (records.empty())
		return;
	for (const int guest : _guests()) {
		PackedByteArray packet;
		for (const PositionRecord &record : records)
			if (record.peer != guest)
				record.append_to(packet);
		if (!packet.is_empty())
			rpc_id(guest, INTERNED("_pos"), packet);
	}
}

void Net::_pos(const PackedByteArray &pk) {
	const int sender = _hear_sender();
	if (!is_host()) {
		for (int64_t offset = 0; sender == kHostPeer && state == NetState::JOINED && offset + PositionRecord::kBytes <= pk.size(); offset += PositionRecord::kBytes)
			_unpack_pos(PositionRecord::read(pk, offset));
	} else if (door.accepted.contains(sender) && pk.size() >= PositionRecord::kBytes) {
		PositionRecord record = PositionRecord::read(pk, 0);
		record.peer = sender; // nobody moves another's farmer
		_unpack_pos(record);
	}
}

void Net::_unpack_pos(const PositionRecord &record) {
	NetMember *who = members.find(record.peer);
	if (!who || record.peer == my_id() || !record.is_sound())
		return;
	who->viewed_farm = record.viewed_farm;
	Heard &news = heard[record.peer];
	if (news.samples.size() == kMostSamples)
		news.samples.erase(news.samples.begin());
	news.samples.push_back(record.sample);
	news.samples.back().t = now_s();
	news.moved = is_host();
}

// --- Pings

void Net::_ping_tick() {
	if (!is_host()) {
		rpc_id(kHostPeer, INTERNED("_pi"), clock_ms());
		return;
	}
	const PackedInt32Array list = _latency_list();
	for (const int guest : _guests()) {
		rpc_id(guest, INTERNED("_pi"), clock_ms());
		rpc_id(guest, INTERNED("_lat"), list);
	}
}

// Three numbers for each member: his id, his round trip and his silence
PackedInt32Array Net::_latency_list() const {
	PackedInt32Array list;
	for (const NetMember &who : members) {
		const bool is_me = who.id == kHostPeer;
		const double silent_s = who.away ? kLongestSilence_s : std::clamp(silence(who.id), 0.0, kLongestSilence_s);
		list.append(who.id);
		list.append(is_me ? 0 : int(_heard_of(who.id).round_trip_ms.value_or(-1)));
		list.append(is_me ? 0 : int(silent_s * 1000));
	}
	return list;
}

void Net::_pi(int64_t t) {
	const int sender = _hear_sender();
	if (_is_connected(sender))
		rpc_id(sender, INTERNED("_po"), t);
}

void Net::_po(int64_t t) {
	const int sender = _hear_sender();
	const int64_t now = clock_ms();
	if (t > now || t < now - kLongestRoundTrip_ms || !members.has(sender))
		return;
	std::optional<float> &smoothed = heard[sender].round_trip_ms;
	const float measured = float(now - t);
	smoothed = smoothed ? Math::lerp(*smoothed, measured, kNewRoundTripCounts) : measured;
}

void Net::_lat(const PackedInt32Array &list) {
	_hear_sender(); // the host: the engine lets nobody else call this
	for (int64_t i = 0; i + 3 <= list.size(); i += 3)
		if (members.has(list[i]))
			heard[list[i]].latency = { std::min(list[i + 1], int(kLongestRoundTrip_ms)), list[i + 2], now_s() };
}

// --- Status

String Net::carry_text(const StackCore *stack) {
	std::map<String, int> counts;
	const Array goods = stack->get_items();
	for (int i = 0; i < goods.size(); i++)
		if (const ItemCore *good = live_in<ItemCore>(goods[i]))
			counts[good->kind]++;
	PackedStringArray pairs;
	for (const auto &[kind, count] : counts)
		pairs.append(vformat("%s:%d", kind, count));
	return String(",").join(pairs);
}

Dictionary Net::my_status() const {
	Dictionary status = dictionary_of({
		{ "n", Save::instance->name },
		{ "ip", local_ip() },
		{ "av", Avatars::my_key() },
		{ "ac", coop->is_active() },
		{ "bd", coop->has_badge() ? 1 : 0 },
	});
	if (!world)
		return status;
	const World *home = TradeHome::home_world();
	status.merge(dictionary_of({
		{ "m", TradeHome::home_money() },
		{ "p", home ? home->farm_percent() : told.progress },
		{ "v", !home },
		{ "vp", World::visited_peer },
		{ "o", home ? home->outfit : read_text(Save::instance->farm_state(), "outfit", "farmer") },
		{ "pets", home ? pets_about(home) : Array() },
		{ "c", home ? carry_text(home->player->stack) : String() },
	}));
	if (home) {
		status.merge(dictionary_of({
			{ "cap", home->player->stack->get_capacity() },
			{ "hl", home->horse_lv },
			{ "cl", home->cart_lv },
			{ "nd", home->advisor ? String(",").join(PackedStringArray(home->advisor->shared_needs())) : String() },
		}));
	}
	return status;
}

void Net::_status_tick(float dt) {
	told.resend_s -= dt;
	if (!runs_out(told.status_s, dt, kStatusEvery_s))
		return;
	const Dictionary status = my_status();
	told.progress = read_int(status, "p", told.progress);
	members.add(my_id(), Save::instance->net_token(), 0).take_status(status);

	const String text = JSON::stringify(status);
	if (text == told.status && told.resend_s > 0)
		return;
	told.status = text;
	told.resend_s = kSameStatusEvery_s;
	if (is_host())
		send_all("st", _status_for(kHostPeer));
	else
		_send(kHostPeer, "st", status);
}

// Emits no `changed`: statuses come twice a second from everybody, and each would rebuild an open trade page. A page that
// shows a status checks it now and then, or when its `rev` has changed.
void Net::_got_status(int from, const Dictionary &d) {
	const int subject = !is_host() && from == kHostPeer ? read_int(d, "id", kHostPeer) : from;
	NetMember *who = members.find(subject);
	if (!who || subject == my_id())
		return;
	who->take_status(d);
	who->rev++;
	if (!is_host())
		return;
	door.know(who->token); // he knows that he is in: from now on he needs one of the session's tickets
	_pass_on(subject, "st", _status_for(subject));
}

void Net::_pass_on(int writer, const String &type, const Dictionary &d) {
	for (const int peer : members.ids())
		if (peer != kHostPeer && peer != writer && !member(peer).away)
			_send(peer, type, d);
}

// --- As the session changes

void Net::_shift_talk(double gap_s) {
	for (auto &[peer, news] : heard)
		if (news.latency)
			news.latency->at += gap_s;
}

void Net::_forget_talk(int peer) {
	heard.erase(peer);
	chat.allowances.erase(peer);
	if (farm_asked == peer)
		farm_asked = 0;
}

void Net::_rekey_talk(const Dictionary &map) {
	rekey_table(heard, map);
	rekey_table(chat.allowances, map);
	farm_asked = farm_asked ? rekeyed(farm_asked, map) : 0;
}

void Net::_reset_talk() {
	heard.clear();
	digest.clear();
	farm_asked = 0;
	chat = ChatLog();
	photo_requests.clear();
}

} // namespace godot
