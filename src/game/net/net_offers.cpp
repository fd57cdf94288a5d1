// A trade: "offer", "accept", "go". Each side pays when it commits itself. Until the end the sender's part is in its
// farm's escrow and the receiver's in the profile's `net_await`, so both come back after a restart. The sender decides:
// its mark in `net_done` answers every repeated "accept" with "go", and without mark or offer the answer is "gone".

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/friends/farm_coop.h"
#include "game/net/net.h"
#include "game/profile/farm_inbox.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "support/records.h"
#include "support/timer.h"
#include "support/unix_now.h"

#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <functional>

namespace godot {

namespace {

constexpr float kOfferLasts_s = 60;
constexpr int64_t kAcceptLasts_s = 1800, kMarkLasts_s = 3600;
constexpr int kMostOffersOfOne = 64;
constexpr size_t kAnnouncedKept = 64;

constexpr char kNotConnected[] = "THIS PLAYER IS NOT CONNECTED";
constexpr char kExpired[] = "THE OFFER EXPIRED";
constexpr char kTooPoor[] = "NOT ENOUGH MONEY";

// Takes my stake in a deal from the farm: money as the buyer, goods as the seller.
void take_stake(Deal &deal, bool buyer) {
	if (buyer)
		TradeHome::add_money(-deal.price);
	else
		deal.houses = TradeHome::take_goods(deal.kind, deal.n);
}

Cargo stake_of(const Deal &deal, bool buyer) {
	return buyer ? Cargo{ "", 0, deal.price } : Cargo{ deal.kind, deal.n, 0, deal.houses };
}

// Why I can't accept it, or nothing
String why_not(const Deal &offer) {
	if (offer.buys())
		return TradeHome::home_count(offer.kind) < offer.n ? "NOT ENOUGH " + Good::full_title(offer.kind) : String();
	if (TradeHome::home_money() < offer.price)
		return kTooPoor;
	return TradeHome::home_room(offer.kind) < offer.n ? "NO PLACE FOR IT ON THE FARM" : "";
}

// For a trade, a friend's gift or one from the web: always longer than the other side repeats it
int64_t lifetime_of(const String &mark) {
	if (mark.begins_with(FarmInbox::kTakenMark))
		return FarmInbox::kTakenMarkLasts_s;
	return mark.begins_with(kGiftMark) ? kGiftMarkLasts_s : kMarkLasts_s;
}

Dictionary about(const String &id) {
	return dictionary_of({ { "id", id } });
}

template <class Offers>
auto *find_offer(Offers &offers, const String &id) {
	const auto found = std::ranges::find(offers, id, &Deal::id);
	return found == offers.end() ? nullptr : &*found;
}

// A copy, for loops that close offers: a listener may change the list meanwhile.
template <class Offer, class Test>
std::vector<Offer> those(std::vector<Offer> offers, Test test) {
	std::erase_if(offers, std::not_fn(test));
	return offers;
}

} // namespace

String Net::reach_error(int peer) const {
	return online() && peer != my_id() && is_ready(peer) && world ? "" : kNotConnected;
}

// --- The sender

String Net::send_offer(int peer, const String &side, const String &kind, int n, int64_t price) {
	if (!can_reach(peer))
		return kNotConnected;
	if (n < 1 || n > max_count(kind) || price < 0 || price > FarmData::kMostMoney)
		return "WRONG AMOUNT";
	const bool buys = side == "buy";
	if (buys && TradeHome::home_money() < price)
		return kTooPoor;
	if (buys && TradeHome::home_room(kind) < n)
		return "NO PLACE FOR IT ON YOUR FARM";
	if (!buys && TradeHome::home_count(kind) < n)
		return "YOU DON'T HAVE ENOUGH";

	Deal deal = { _next_trade_id(), side, kind, n, price };
	take_stake(deal, buys);
	coop->stamp();
	trades.mine.push_back({ deal, peer, token_of(peer), Save::instance->farm_id(-1), kOfferLasts_s });
	TradeHome::add_escrow(deal.stored());
	_send(peer, "offer", deal.record());
	UtilityFunctions::print(vformat("NET offer %s %s %d %s $%d to %d", deal.id, side, n, kind, price, peer));
	return String();
}

// The ticks start over with every run, but the marks outlast it: an id that came twice would count as done.
String Net::_next_trade_id() {
	if (trades.counter == 0)
		trades.counter = int(unix_now() % 1'000'000);
	return vformat("%s_%d_%d", Save::instance->net_token().left(6), int64_t(Time::get_singleton()->get_ticks_msec()), ++trades.counter);
}

bool Net::has_offer(const String &id) const {
	return find_offer(trades.mine, id);
}

void Net::_got_accept(int from, const Dictionary &d) {
	const String id = read_text(d, "id");
	if (Save::instance->net_done.has(id))
		return _send(from, "go", dictionary_of({ { "id", id }, { "sh", ship_left(id) } }));
	const TradeOffer *open = find_offer(trades.mine, id);
	if (!open || open->tok != token_of(from))
		return _send(from, "gone", about(id));
	if (!TradeHome::is_played(open->farm_id)) {
		_cancel_offer(id);
		return _send(from, "gone", about(id));
	}

	const Deal deal = _take_offer(id);
	TradeHome::drop_escrow(id);
	Save::instance->net_done[id] = unix_now();
	const float truck_s = _deliver(id, from, !deal.buys(), stake_of(deal, !deal.buys()), kWholeTrip);
	TradeHome::save();
	_send(from, "go", dictionary_of({ { "id", id }, { "sh", truck_s } }));
	_trade_done(deal, deal.buys(), from, truck_s >= 0, "sender");
}

void Net::_got_refusal(int from, const Dictionary &d, const String &type) {
	const auto [id, why, truck_s] = TradeAnswer::from_record(d);
	const TradeOffer *open = find_offer(trades.mine, id);
	if (!open || open->tok != token_of(from))
		return;
	_cancel_offer(id);
	if (type == "decline")
		_note(vformat("%s SAID NO", name_of(from)));
	else if (type == "busy")
		_note(vformat("%s: %s", name_of(from), why));
	else
		_note(why.is_empty() ? String("TRADE FAILED") : why);
	test_log(vformat("trade refused %s %s %s", id, type, why));
}

TradeOffer Net::_take_offer(const String &id) {
	const TradeOffer offer = *find_offer(trades.mine, id);
	std::erase_if(trades.mine, [&](const TradeOffer &open) { return open.id == offer.id; });
	return offer;
}

void Net::_cancel_offer(const String &id) {
	const TradeOffer offer = _take_offer(id);
	if (!TradeHome::is_played(offer.farm_id))
		return; // its own farm takes the escrow back when it is loaded
	TradeHome::drop_escrow(offer.id);
	stake_of(offer, offer.buys()).bring_home();
	TradeHome::save();
}

void Net::_withdraw(const TradeOffer &offer) {
	_cancel_offer(offer.id);
	_send(offer.peer, "cancel", about(offer.id));
}

void Net::_offer_tick(float dt) {
	for (TradeOffer &offer : trades.mine)
		offer.t -= dt;
	while (!trades.mine.empty() && trades.mine.front().t <= 0) { // the oldest comes first
		_withdraw(TradeOffer(trades.mine.front()));
		_note("NO ANSWER, OFFER CANCELLED");
	}
}

void Net::cancel_offers() {
	while (!trades.mine.empty())
		_withdraw(TradeOffer(trades.mine.front()));
}

// --- The receiver

void Net::_got_offer(int from, const Dictionary &d) {
	const Deal deal = Deal::from_record(d);
	const bool is_valid = is_valid_id(deal.id) && (deal.buys() || deal.side == "sell") && Good::is_known(deal.kind) &&
			deal.n >= 1 && deal.n <= max_count(deal.kind) && deal.price == read_int64(d, "price");
	const Save *profile = Save::instance;
	if (!is_valid || find_offer(trades.received, deal.id) || profile->net_await.has(deal.id) || profile->net_ship.has(deal.id))
		return;
	if (std::ranges::count(trades.received, from, &IncomingOffer::from) >= kMostOffersOfOne)
		return;
	_tell_offer(trades.received.emplace_back(IncomingOffer{ deal, from }));

	if (switches.auto_trade)
		after(this, switches.test_role.is_empty() ? 1 : 2.5, [this, id = deal.id] {
			if (find_offer(trades.received, id))
				UtilityFunctions::print("NET auto answer ", id, " -> ", answer_offer(id, true));
		});
}

void Net::_tell_offer(const IncomingOffer &offer) {
	Dictionary record = offer.record();
	record["from"] = offer.from;
	record["who"] = name_of(offer.from);
	emit_signal("offer_received", record);
}

String Net::answer_offer(const String &id, bool accept) {
	const IncomingOffer *open = find_offer(trades.received, id);
	if (!open)
		return kExpired;
	IncomingOffer offer = *open;
	_close_received(offer.id);
	if (!accept) {
		_send(offer.from, "decline", about(offer.id));
		return String();
	}
	String why = why_not(offer);
	if (why.is_empty() && is_away(offer.from))
		why = kNotConnected;
	if (!why.is_empty()) {
		_send(offer.from, "fail", dictionary_of({ { "id", offer.id }, { "why", why } }));
		return why;
	}

	take_stake(offer, !offer.buys());
	Dictionary pending = offer.stored();
	pending.merge(_partner_record(offer.from));
	Save::instance->net_await[offer.id] = pending;
	TradeHome::save();
	_send(offer.from, "accept", about(offer.id));
	return String();
}

void Net::_close_received(const String &id) {
	std::erase_if(trades.received, [&](const IncomingOffer &offer) { return offer.id == id; });
	emit_signal("offer_closed", id);
}

void Net::_resend_accepts() {
	const Dictionary pending = Save::instance->net_await;
	const Array ids = pending.keys();
	for (int i = 0; i < ids.size(); i++)
		if (const int peer = _present_partner(pending, ids[i]))
			_send(peer, "accept", about(ids[i]));
}

void Net::_got_go(int from, const Dictionary &d) {
	const auto [id, why, trip_s] = TradeAnswer::from_record(d);
	Dictionary pending = Save::instance->net_await;
	if (!_is_partner(from, pending, id))
		return;
	const Dictionary record = read_dictionary(pending, id);
	Deal deal = Deal::from_record(record);
	deal.id = id;
	pending.erase(id);
	Cargo gain = stake_of(deal, deal.buys());
	gain.farm_id = read_text(record, "farm");
	const float truck_s = _deliver(id, from, deal.buys(), gain, trip_s > 0 ? trip_s : kNoTruck);
	TradeHome::save();
	_trade_done(deal, !deal.buys(), from, truck_s >= 0, "receiver");
}

// Handles "cancel" and "gone".
void Net::_got_withdrawal(int from, const Dictionary &d, bool expired) {
	const String id = read_text(d, "id");
	if (const IncomingOffer *open = find_offer(trades.received, id); open && open->from == from) {
		_close_received(id);
		if (expired)
			_note(kExpired);
	}
	if (_is_partner(from, Save::instance->net_await, id)) {
		_refund_await(id);
		_note(kExpired);
	}
}

void Net::_refund_await(const String &id) {
	const Dictionary record = read_dictionary(Save::instance->net_await, id);
	const Deal deal = Deal::from_record(record);
	Save::instance->net_await.erase(id);
	bring_back(stake_of(deal, !deal.buys()), record);
	TradeHome::save();
	test_log("await refunded " + id);
}

// --- Both

void Net::_trade_done(const Deal &deal, bool bought, int partner, bool by_truck, const String &role) {
	coop->trade_bonus(deal.kind, deal.n, deal.price);
	const String goods = gift_text(deal.kind, deal.n);
	_urgent_once(deal.id, vformat(bought ? "BOUGHT %s!" : "SOLD %s!", goods), by_truck);
	post_act(vformat(bought ? "BOUGHT %s FROM %s" : "SOLD %s TO %s", goods, name_of(partner)), 1, token_of(partner));
	test_log(vformat("trade done (%s) %s money=%d have=%d away=%s", role, deal.id, TradeHome::home_money(), TradeHome::home_count(deal.kind), visiting()));
}

void Net::_urgent_once(const String &id, const String &text, bool by_truck) {
	if (std::ranges::find(trades.announced, id) != trades.announced.end())
		return;
	trades.announced.push_back(id);
	if (trades.announced.size() > kAnnouncedKept)
		trades.announced.pop_front();
	emit_signal("urgent", by_truck ? text + String("\nA TRUCK IS ON THE WAY") : text);
}

// The profile's records know the other player by token, since peer ids don't last, and which of my farms they are about.
Dictionary Net::_partner_record(int peer) const {
	return dictionary_of({ { "tok", token_of(peer) }, { "who", name_of(peer) }, { "at", unix_now() }, { "farm", Save::instance->farm_id(-1) } });
}

bool Net::_is_partner(int peer, const Dictionary &records, const String &id) const {
	return records.has(id) && read_text(read_dictionary(records, id), "tok") == token_of(peer);
}

int Net::_present_partner(const Dictionary &records, const String &id) const {
	const int peer = peer_by_token(read_text(read_dictionary(records, id), "tok"));
	return online() && peer != 0 && peer != my_id() && !is_away(peer) ? peer : 0;
}

void Net::_expire_trades() {
	for (const String &id : older_than(Save::instance->net_await, kAcceptLasts_s)) {
		_refund_await(id);
		_note("OPEN TRADES CANCELLED, ITEMS RETURNED");
	}
	_expire_gifts();

	Dictionary marks = Save::instance->net_done;
	const Array ids = marks.keys();
	for (int i = 0; i < ids.size(); i++)
		if (read_int64(marks, ids[i]) < unix_now() - lifetime_of(ids[i]))
			marks.erase(ids[i]);
}

// --- When members go, or get other ids

void Net::_forget_trades_with(int peer) {
	for (const TradeOffer &offer : those(trades.mine, [&](const TradeOffer &open) { return open.peer == peer; }))
		_cancel_offer(offer.id);
	for (const IncomingOffer &offer : those(trades.received, [&](const IncomingOffer &open) { return open.from == peer; }))
		_close_received(offer.id);
}

void Net::_rekey_trades(const Dictionary &map) {
	for (TradeOffer &offer : trades.mine)
		offer.peer = rekeyed(offer.peer, map);
	for (IncomingOffer &offer : trades.received)
		offer.from = rekeyed(offer.from, map);
	_rekey_plots(map);
}

void Net::_reset_trades() {
	cancel_offers();
	const Array loads = Save::instance->net_ship.keys();
	for (int i = 0; i < loads.size(); i++)
		_ship_arrived(loads[i]);
	_reset_plots();
	while (!trades.received.empty())
		_close_received(String(trades.received.front().id));
}

} // namespace godot
