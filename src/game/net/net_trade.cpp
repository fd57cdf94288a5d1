#include "game/net/net_trade.h"

#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "support/records.h"
#include "support/unix_now.h"

namespace godot {

std::vector<String> older_than(const Dictionary &records, int64_t seconds) {
	const int64_t now = unix_now();
	std::vector<String> old;
	const Array ids = records.keys();
	for (int i = 0; i < ids.size(); i++)
		if (read_int64(read_dictionary(records, ids[i]), "at", now) < now - seconds)
			old.push_back(ids[i]);
	return old;
}

void Cargo::bring_home() const {
	if (n <= 0 && money == 0)
		return;
	const Save *profile = Save::instance;
	if (const int farm = profile->farm_index(farm_id); farm >= 0 && farm != profile->active) {
		Dictionary stored = read_dictionary(profile->farms[farm], "farm");
		Array escrow = read_array(stored, "escrow"); // that farm takes this back when it is next loaded
		escrow.push_back(Deal{ String(), money != 0 ? "buy" : "sell", kind, n, money, houses }.stored());
		stored["escrow"] = escrow;
		return;
	}
	if (n > 0 && Good::is_known(kind))
		TradeHome::add_goods(kind, n, houses);
	if (money != 0)
		TradeHome::add_money(money);
}

void bring_back(Cargo stake, const Dictionary &record) {
	stake.houses = read_dictionary(record, "houses");
	stake.farm_id = read_text(record, "farm");
	stake.n -= read_int(record, "replaced", 0, 0, stake.n);
	stake.bring_home();
	Cargo{ "", 0, read_int64(record, "replaced_for", 0, 0, FarmData::kMostMoney), {}, stake.farm_id }.bring_home();
}

void note_bought_place(const String &house, int64_t price) {
	for (const Dictionary &waiting : { Save::instance->net_gift, Save::instance->net_await }) {
		const Array records = waiting.values();
		for (int i = 0; i < records.size(); i++) {
			Dictionary record = as_dictionary(records[i]), houses = read_dictionary(record, "houses");
			const int away = read_int(houses, house);
			if (away <= 0 || !TradeHome::is_played(read_text(record, "farm")))
				continue;
			houses[house] = away - 1;
			record["replaced"] = read_int(record, "replaced") + 1;
			record["replaced_for"] = read_int64(record, "replaced_for") + price;
			return;
		}
	}
}

Deal Deal::from_record(const Dictionary &record) {
	return { read_text(record, "id"), read_text(record, "side"), read_text(record, "kind"), read_int(record, "n", 0, 0, kMostStored), read_int64(record, "price", 0, 0, FarmData::kMostMoney) };
}

Dictionary Deal::record() const {
	return dictionary_of({ { "id", id }, { "side", side }, { "kind", kind }, { "n", n }, { "price", price } });
}

Deal Deal::from_stored(const Dictionary &record) {
	Deal deal = from_record(record);
	deal.houses = read_dictionary(record, "houses");
	return deal;
}

Dictionary Deal::stored() const {
	Dictionary all = record();
	if (!houses.is_empty())
		all["houses"] = houses;
	return all;
}

TradeAnswer TradeAnswer::from_record(const Dictionary &record) {
	constexpr int kLongestReason = 80;
	const String why = Net::clean_chat(read_text(record, "why", String(), kLongestReason));
	return { read_text(record, "id"), why, float(read_number(record, "sh", kNoTruck, kNoTruck, kLongestTrip_s)) };
}

} // namespace godot
