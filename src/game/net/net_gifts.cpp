// A gift leaves the farm at once, and stays in the profile's `net_gift` until it is answered. Until then it is sent again
// and again. The receiver's mark in `net_done` makes sure that it is accepted only once.

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/friends/farm_coop.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "support/records.h"
#include "support/unix_now.h"

#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

constexpr double kResendAfter_s = 5;
constexpr int64_t kGiftLasts_s = 3 * kRealDay_s;
constexpr int64_t kMostCash = 100'000'000; // the most that is accepted

constexpr char kWrongAmount[] = "WRONG AMOUNT";
constexpr char kRefusalMark[] = "no:"; // in `net_done`, before the id of a gift that there was no room for

bool is_cash(const String &kind) {
	return kind == Net::kind_cash();
}

bool fits_a_gift(const String &kind, int64_t n, int64_t most_cash) {
	return n >= 1 && (is_cash(kind) ? n <= most_cash : Good::is_known(kind) && n <= Net::max_count(kind));
}

Cargo cargo_of(const String &kind, int64_t n) {
	return is_cash(kind) ? Cargo{ "", 0, n } : Cargo{ kind, int(n), 0 };
}

GiftRecord stored_gift(const String &id) {
	const Dictionary record = read_dictionary(Save::instance->net_gift, id);
	const String kind = read_text(record, "kind");
	return { id, kind, read_int64(record, "n", 0, 0, is_cash(kind) ? FarmData::kMostMoney : Deal::kMostStored), read_text(record, "tok") };
}

Dictionary message_of(const GiftRecord &gift) {
	return dictionary_of({ { "id", gift.id }, { "kind", gift.kind }, { "n", gift.n } });
}

} // namespace

String Net::gift_text(const String &kind, int64_t n) {
	return is_cash(kind) ? vformat("$%d", n) : Good::with_house(Good::counted(n, kind), kind);
}

std::vector<GiftRecord> Net::gifts_for(const String &tok) {
	std::vector<GiftRecord> gifts;
	const Array ids = Save::instance->net_gift.keys();
	for (int i = 0; i < ids.size(); i++)
		if (const GiftRecord gift = stored_gift(ids[i]); gift.tok == tok)
			gifts.push_back(gift);
	return gifts;
}

// --- The giver

String Net::send_gift(int peer, const String &kind, int64_t n) {
	if (const String why = can_reach(peer) ? coop->gift_limit_text() : reach_error(peer); !why.is_empty())
		return why;
	if (!fits_a_gift(kind, n, FarmCoop::gift_cap()))
		return kWrongAmount;
	Dictionary houses;
	if (is_cash(kind))
		TradeHome::add_money(-n);
	else if (TradeHome::home_count(kind) >= n)
		houses = TradeHome::take_goods(kind, int(n));
	else
		return "YOU DON'T HAVE ENOUGH";

	const GiftRecord gift = { "g" + _next_trade_id(), kind, n, token_of(peer) };
	Dictionary record = message_of(gift);
	record.merge(_partner_record(peer));
	record["houses"] = houses;
	Save::instance->net_gift[gift.id] = record;
	trades.gift_sent_at[gift.id] = now_s();
	coop->count_gift();
	TradeHome::save();
	_send(peer, "gift", message_of(gift));
	UtilityFunctions::print(vformat("NET gift %s %d %s to %d", gift.id, n, kind, peer));
	return String();
}

void Net::_resend_gifts() {
	const Dictionary open = Save::instance->net_gift;
	const Array ids = open.keys();
	for (int i = 0; i < ids.size(); i++) {
		const String id = ids[i];
		const int peer = _present_partner(open, id);
		const auto sent = trades.gift_sent_at.find(id);
		if (!peer || (sent != trades.gift_sent_at.end() && now_s() - sent->second <= kResendAfter_s))
			continue;
		trades.gift_sent_at[id] = now_s();
		_send(peer, "gift", message_of(stored_gift(id)));
	}
}

GiftRecord Net::_take_gift(const String &id) {
	const GiftRecord gift = stored_gift(id);
	Save::instance->net_gift.erase(id);
	trades.gift_sent_at.erase(id);
	return gift;
}

void Net::_got_gift_ok(int from, const Dictionary &d) {
	const auto [id, why, truck_s] = TradeAnswer::from_record(d);
	if (!_is_partner(from, Save::instance->net_gift, id))
		return;
	const GiftRecord gift = _take_gift(id);
	Save::instance->write_file();
	const bool by_truck = truck_s > 0 && _has_road_to(from);
	if (by_truck) { // the receiver's, here only for show
		_show_ship(id, slot_of(my_id()), slot_of(from), truck_s);
		_announce_ship(id);
	}
	const String text = gift_text(gift.kind, gift.n);
	_urgent_once(id, vformat(by_truck ? "A TRUCK TAKES YOUR GIFT TO %s" : "%s GOT YOUR GIFT!", name_of(from)), false);
	post_act(vformat("SENT %s A GIFT: %s", name_of(from), text), 1, token_of(from));
	test_log(vformat("gift delivered %s %s truck=%s", id, text, by_truck));
}

void Net::_got_gift_no(int from, const Dictionary &d) {
	const auto [id, why, truck_s] = TradeAnswer::from_record(d);
	if (!_is_partner(from, Save::instance->net_gift, id))
		return;
	_gift_back(id);
	_note(vformat("%s: %s", name_of(from), why.is_empty() ? String("TRADE FAILED") : why));
}

void Net::_expire_gifts() {
	for (const String &id : older_than(Save::instance->net_gift, kGiftLasts_s)) {
		_gift_back(id);
		_note("A GIFT COULD NOT BE DELIVERED AND CAME BACK");
	}
}

void Net::_gift_back(const String &id) {
	const Dictionary record = read_dictionary(Save::instance->net_gift, id);
	const GiftRecord gift = _take_gift(id);
	bring_back(cargo_of(gift.kind, gift.n), record);
	FarmCoop::uncount_gift();
	TradeHome::save();
	test_log("gift back " + id);
}

// --- The receiver

void Net::_got_gift(int from, const Dictionary &d) {
	const String id = read_text(d, "id"), kind = read_text(d, "kind"), mark = kGiftMark + id, refusal = kRefusalMark + id;
	const int64_t n = read_int64(d, "n");
	const auto answer = [&](const char *type, const char *key, const Variant &value) { _send(from, type, dictionary_of({ { "id", id }, { key, value } })); };
	if (!is_valid_id(id))
		return;
	if (Save::instance->net_done.has(mark))
		return answer("gift_ok", "sh", kNoTruck);
	if (Save::instance->net_ship.has(id))
		return;
	if (!fits_a_gift(kind, n, kMostCash))
		return answer("gift_no", "why", kWrongAmount);
	// A no stays a no, even if there is room by now: a repeat may have crossed it, and the giver takes the gift back.
	if (Save::instance->net_done.has(refusal) || (!is_cash(kind) && TradeHome::home_room(kind) < n)) {
		Save::instance->net_done[refusal] = unix_now();
		return answer("gift_no", "why", "NO PLACE FOR IT ON THE FARM");
	}

	Save::instance->net_done[mark] = unix_now();
	const float truck_s = _deliver(id, from, false, cargo_of(kind, n), kWholeTrip);
	TradeHome::save();
	answer("gift_ok", "sh", truck_s);
	_urgent_once(id, vformat("%s SENT YOU A GIFT: %s", name_of(from), gift_text(kind, n)), truck_s >= 0);
	post_act(vformat("GOT A GIFT FROM %s", name_of(from)), 1, token_of(from));
	test_log(vformat("gift got %s %d %s truck=%s", id, n, kind, truck_s));
}

} // namespace godot
