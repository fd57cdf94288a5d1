// Goods that the trader's van brings, and goods that he takes off the farm for less than a stall would get.

#include "game/economy/trader_market.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/farm_bank.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/management/farm_advisor.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/people/supply_van.h"
#include "game/sound/sfx.h"
#include "game/stations/item.h"
#include "game/stations/sell_counter.h"
#include "game/world/world.h"
#include "game/world/zone.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/motion.h"
#include "support/random.h"
#include "support/records.h"

#include <godot_cpp/classes/mesh_instance3d.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kOwnPads = 8; // metres from a station, at most

int base_price(const String &good) {
	return read_int(FarmData::prices(), good, 1, 1);
}

Array goods_where(const std::function<bool(const String &)> &holds) {
	Array goods;
	for (int i = 0; i < TraderMarket::trade_goods().size(); i++)
		if (const String good = TraderMarket::trade_goods()[i]; holds(good))
			goods.append(good);
	return goods;
}

// From a stack or a pile; returns how many flew.
template <class Holder>
int fly_off(Holder *holder, const String &good, int most, const Vector3 &to) {
	const int n = std::clamp(most, 0, holder->count_kind(good));
	for (int i = 0; i < n; i++)
		Object::cast_to<Item>(holder->take(good))->vanish_at(to, 0.35f);
	return n;
}

} // namespace

// --- Buying

std::vector<Zone *> TraderMarket::zones_for(const String &good) const {
	std::vector<Zone *> found;
	for (int i = 0; i < world->zones.size(); i++)
		if (Zone *zone = Object::cast_to<Zone>(world->zones[i]); zone->active && zone->makes == good && zone->mode == WORD("take"))
			found.push_back(zone);
	return found;
}

Array TraderMarket::buyable_goods() const {
	return goods_where([this](const String &good) { return !zones_for(good).empty(); });
}

String TraderMarket::gate_text(const String &good, const World &world) {
	for (const Entry &entry : Entry::all())
		if (entry.product() == good || entry.crop() == good)
			return world.is_mortgaged(entry.region()) ? world.bank->call_to_pay() : vformat("OPENS WITH %s", region_title(entry.region()));
	return "GROW YOUR FARM TO OPEN IT";
}

float TraderMarket::qty_mult() const {
	return float(std::min(200, world->level_sum())) / 100 + 1;
}

int TraderMarket::pack_size(const String &good) {
	return std::clamp(250 / base_price(good), 4, 20);
}

Barred TraderMarket::barred(const String &good, int n) const {
	const Zone *zone = _emptiest_zone(good);
	if (!zone)
		return Barred::LOCKED;
	return zone->pile->count() + n > kMostInAPile ? Barred::MAX : Barred::NO;
}

int64_t TraderMarket::rush_price(const String &good) {
	return to_tens(pack_size(good) * base_price(good) * 1.5);
}

bool TraderMarket::rush_buy(const String &good, const String &place) {
	if (barred(good, pack_size(good)) != Barred::NO || !pay(rush_price(good)))
		return false;
	_send(good, pack_size(good), place);
	emit_signal("changed");
	return true;
}

Zone *TraderMarket::_emptiest_zone(const String &good) const {
	const std::vector<Zone *> zones = zones_for(good);
	return zones.empty() ? nullptr : *std::ranges::min_element(zones, {}, [](const Zone *zone) { return zone->pile->count(); });
}

// Where that station takes it in, or the emptiest trough
Zone *TraderMarket::_place_in_need(const String &good, const String &place) const {
	const Node3D *station = world->station<Node3D>(place);
	if (!station && place != FarmAdvisor::kFeed)
		return nullptr;
	Zone *best = nullptr;
	float best_score = station ? -kOwnPads : 0;
	for (int i = 0; i < world->zones.size(); i++) {
		Zone *zone = Object::cast_to<Zone>(world->zones[i]);
		const int room = zone->active && zone->holds_stock() ? zone->room(good) : 0;
		const float score = station ? -ground_distance(zone->pos, station->get_global_position()) : zone->awaits_feed() ? room : 0;
		if (room > 0 && score > best_score) {
			best = zone;
			best_score = score;
		}
	}
	return best;
}

// As much as fits goes to the place that lacks it, if one does, and the rest to a station that makes it.
void TraderMarket::_send(const String &good, int n, const String &place) {
	Zone *usual = _emptiest_zone(good);
	if (!usual)
		return;
	world->hud->toast(vformat("%d %s ON THE WAY!", n, Good::name_of(good)));
	if (Zone *in_need = _place_in_need(good, place)) {
		const int wanted = std::min(n, int(in_need->room(good)));
		_deliver(good, wanted, in_need);
		n -= wanted;
	}
	if (n > 0)
		_deliver(good, n, usual);
}

// The goods belong to the pile at once, and so are in the next save. The van is only for show.
void TraderMarket::_deliver(const String &good, int n, Zone *zone) {
	const Vector3 stop = VanTrip::stop_for(zone->pos);
	for (int i = 0; i < n; i++)
		zone->pile->add(Item::spawn(good, stop + Vector3(random_between(-0.4f, 0.4f), 1.2f, 0)), 2.2f + 0.03f * float(i));

	if (std::ranges::any_of(_vans, [&](const std::unique_ptr<VanTrip> &trip) { return trip->is_coming_to(stop); }))
		return; // it brings these, too
	Node3D *van = SupplyVan::model();
	world->add_child(van);
	_vans.push_back(std::make_unique<VanTrip>(van, stop, [stop] { Sfx::instance->play_at("toot", stop, 0); }));
}

void TraderMarket::_drive_vans(float dt) {
	std::erase_if(_vans, [dt](const std::unique_ptr<VanTrip> &trip) {
		const bool drives = trip->step(dt);
		if (!drives && trip->van())
			trip->van()->queue_free();
		return !drives;
	});
}

// --- Selling

int64_t TraderMarket::sell_price(const String &good) const {
	int64_t best = base_price(good);
	for (const SellCounter *counter : world->counters)
		if (counter->products.has(good))
			best = std::max(best, counter->unit_price());
	return std::clamp<int64_t>(std::llround(0.75 * double(best)), 1, std::max<int64_t>(1, _asked_for_one(good)));
}

// The price for one in his cheapest current pack: he never pays more than that.
int64_t TraderMarket::_asked_for_one(const String &good) const {
	int64_t least = rush_price(good) / pack_size(good);
	for (const MarketOffer &offer : offers)
		if (offer.type == MarketOffer::GOODS && offer.kind == good)
			least = std::min(least, offer.price / offer.qty);
	return least;
}

int TraderMarket::held_count(const String &good) const {
	int count = world->player->stack->count_kind(good);
	for (const Zone *zone : zones_for(good))
		count += zone->pile->count_kind(good);
	return count;
}

Array TraderMarket::held_goods() const {
	return goods_where([this](const String &good) { return held_count(good) > 0; });
}

int64_t TraderMarket::sell(const String &good, int n) {
	const Vector3 away = world->player->get_position() + Vector3(0, 6, 4);
	int sold = fly_off(world->player->stack, good, n, away);
	for (const Zone *zone : zones_for(good))
		sold += fly_off(zone->pile, good, n - sold, away);
	if (sold == 0)
		return 0;

	const int64_t total = sold * sell_price(good);
	_cash_in(total);
	for (int grumbles = std::clamp(sold / 10, 1, 3); grumbles > 0; grumbles--)
		world->note_mood(0.3f, "market");
	world->hud->toast(vformat("SOLD %s +$%d", Good::counted(sold, good), total), Hud::GOOD);
	emit_signal("changed");
	return total;
}

void TraderMarket::sell_gold_eggs() {
	const int eggs = world->gold_eggs;
	if (eggs == 0)
		return;
	_cash_in(world->gold_egg_value(eggs));
	world->add_gold(-eggs); // it saves, so the money comes first
	emit_signal("changed");
}

void TraderMarket::_cash_in(int64_t amount) {
	world->gain(amount, above_farmer(world, 2.5f));
	Sfx::instance->play("money_in");
}

} // namespace godot
