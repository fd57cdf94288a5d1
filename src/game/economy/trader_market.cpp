#include "game/economy/trader_market.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/data/regions.h"
#include "game/economy/boosts.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/world/world.h"
#include "support/lasting.h"
#include "support/random.h"
#include "support/records.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr double kRenewal_s = 75;
constexpr int kPacks = 4;
constexpr float kDeal = 0.7f;

// Every set of deals has a dish and an animal, if the farm can take them.
Array pick_goods(Array candidates) {
	candidates.shuffle();
	Array picks;
	for (bool (*wanted)(const String &) : { Good::is_dish, Item::is_live })
		for (int i = 0; i < candidates.size(); i++)
			if (wanted(candidates[i])) {
				picks.append(candidates.pop_at(i));
				break;
			}
	while (picks.size() < kPacks && !candidates.is_empty())
		picks.append(candidates.pop_front());
	picks.shuffle();
	return picks;
}

// In floats: as a double this 0.7 is a little less, and 1500 would come to 1000 instead of 1100.
int64_t deal_price(int64_t usual, int step) {
	return std::max<int64_t>(1, std::llround(float(usual) * kDeal / float(step))) * step;
}

} // namespace

void TraderMarket::_bind_methods() {
	ADD_SIGNAL(MethodInfo("changed"));
}

// --- Tables

const Array &TraderMarket::farm_goods() {
	return Good::of_farm();
}

const Array &TraderMarket::trade_goods() {
	static const Array &goods = lasting([] {
		Array list = farm_goods().duplicate();
		list.append(Good::kBreakfast);
		return list;
	}());
	return goods;
}

const Dictionary &TraderMarket::good_names() {
	return Good::names();
}

String TraderMarket::good_name(const String &good) {
	return Good::name_of(good);
}

String TraderMarket::region_title(const String &region) {
	return Region::title_of(region);
}

// --- Deals

void TraderMarket::_process(double delta) {
	if ((_refresh_t -= delta) <= 0)
		make_offers();
	_drive_vans(float(delta));
}

int TraderMarket::refresh_in() const {
	return int(std::ceil(_refresh_t));
}

void TraderMarket::make_offers() {
	_refresh_t = kRenewal_s;
	offers.clear();
	_offer_goods();
	_offer_boost();
	_offer_hire();
	emit_signal("changed");
}

void TraderMarket::_offer_goods() {
	const Array picks = pick_goods(buyable_goods());
	for (int i = 0; i < picks.size(); i++) {
		const String good = picks[i];
		const int qty = int(qty_mult() * float(pack_size(good)));
		const float mult = random_between(0.65f, 1.3f);
		const int64_t price = to_tens(read_number(FarmData::prices(), good) * qty * 1.6 * mult);
		offers.push_back({ MarketOffer::GOODS, good, Good::name_of(good), qty, std::max<int64_t>(10, price), mult });
	}
}

void TraderMarket::_offer_boost() {
	const String kind = Boosts::random_kind();
	const int qty = int(UtilityFunctions::randi_range(2, 3));
	offers.push_back({ MarketOffer::BOOST, kind, Boosts::name_of(kind), qty, deal_price(qty * world->boosts->price(kind), 10), kDeal });
}

void TraderMarket::_offer_hire() {
	std::vector<MarketOffer> hires;
	for (const HelperOffer &helper : helper_offers())
		hires.push_back({ MarketOffer::HELPER, helper.id, helper.title, 1, deal_price(helper.price, 100), kDeal });
	for (const MarketTool &tool : tools())
		if (!tool_maxed(tool.kind))
			hires.push_back({ MarketOffer::TOOL, tool.kind, tool.title, 1, deal_price(tool_price(tool.kind), 100), kDeal });
	if (!hires.empty())
		offers.push_back(hires[random_index(hires.size())]);
}

String TraderMarket::offer_text(const MarketOffer &offer) {
	if (offer.type == MarketOffer::TOOL)
		return offer.title;
	return offer.type == MarketOffer::HELPER ? "+1 " + offer.title : vformat("%d %s", offer.qty, offer.title);
}

String TraderMarket::deal_text(const MarketOffer &offer) {
	if (offer.type != MarketOffer::GOODS)
		return vformat("%d%% OFF", int(std::lround((1 - offer.mult) * 100)));
	return offer.mult < 0.85f ? "GREAT DEAL!" : offer.mult > 1.15f ? "PRICEY" : "";
}

Barred TraderMarket::barred(const MarketOffer &offer) const {
	if (offer.sold)
		return Barred::SOLD;
	if (offer.type == MarketOffer::GOODS)
		return barred(offer.kind, offer.qty);
	if (offer.type == MarketOffer::HELPER && world->is_mortgaged(Entry::of(offer.kind).region()))
		return Barred::LOCKED;
	return offer.type == MarketOffer::TOOL && tool_maxed(offer.kind) ? Barred::MAX : Barred::NO;
}

bool TraderMarket::buy(int i) {
	if (i < 0 || i >= int(offers.size()) || barred(offers[i]) != Barred::NO || !pay(offers[i].price))
		return false;
	offers[i].sold = true;
	_hand_over(offers[i]);
	emit_signal("changed");
	return true;
}

void TraderMarket::_hand_over(const MarketOffer &offer) {
	switch (offer.type) {
		case MarketOffer::GOODS:
			_send(offer.kind, offer.qty);
			break;
		case MarketOffer::BOOST:
			world->boosts->add(offer.kind, offer.qty);
			world->hud->toast(vformat("%s +%d", offer.title, offer.qty), Hud::GOOD);
			break;
		case MarketOffer::HELPER:
			world->add_helper(offer.kind);
			break;
		case MarketOffer::TOOL:
			_add_tool(offer.kind);
			break;
	}
}

bool TraderMarket::pay(int64_t amount) {
	if (world->money < amount)
		return false;
	world->pay(amount, above_farmer(world, 2));
	Sfx::instance->play("money_out");
	return true;
}

} // namespace godot
