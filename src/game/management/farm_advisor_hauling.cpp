// Getting a good to where it is short: haulers, helpers from the market, a shorter road, or a pack to bridge the gap.

#include "game/management/farm_advisor.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/trader_market.h"
#include "game/management/farm_schedule.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/stations/sell_counter.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/lasting.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int kEnoughHelpers = 3; // on one route; for feed, two per trough if that is more
constexpr double kWatchLapses_s = 60;
constexpr double kHelpersTried_s = 180;
constexpr float kLongRoad_m = 60;

constexpr char kCantKeepUp[] = "THE FEED IS THERE, THE HELPERS CAN'T KEEP UP";

bool serves(const Entry &entry, const String &kind, const String &dst) {
	return entry.kind() == WORD("hauler") && entry.kinds().has(kind) && entry.dst().split("|").has(dst);
}

// Hired or not, in the catalogue's order
std::vector<Dictionary> haulers_on(const String &kind, const String &dst) {
	std::vector<Dictionary> haulers;
	for (const Entry &entry : Entry::all())
		if (serves(entry, kind, dst))
			haulers.push_back(entry);
	return haulers;
}

std::vector<HelperOffer> helpers_on(const TraderMarket *market, const String &kind, const String &dst) {
	std::vector<HelperOffer> offers = market ? market->helper_offers() : std::vector<HelperOffer>();
	std::erase_if(offers, [&](const HelperOffer &offer) { return !serves(offer.entry, kind, dst); });
	return offers;
}

bool can_move_closer(const World &world, const String &id, const Vector3 &from, const Vector3 &to) {
	const Dictionary sites = world.home_region_of(id).is_empty() ? Dictionary() : world.move_targets(id);
	const Array regions = sites.keys();
	for (int i = 0; i < regions.size(); i++)
		if (on_ground(FarmData::slot_middle(regions[i], sites[regions[i]])).distance_to(to) < from.distance_to(to))
			return true;
	return false;
}

void put_first(std::vector<AlertFix> &fixes, const std::optional<AlertFix> &fix) {
	if (fix)
		fixes.insert(fixes.begin(), *fix);
}

} // namespace

// --- Routes

// What the helpers call the place: all stalls of one good have the same name, and so have a machine and its copies.
String FarmAdvisor::_helpers_name(const String &station) const {
	if (const auto *stall = world->station<SellCounter>(station))
		return Ref<Zone>(stall->get_meta("zone"))->group;
	const auto *machine = world->station<Machine>(station);
	return machine && !machine->alias.is_empty() ? machine->alias : station;
}

void FarmAdvisor::haul_fixes(const String &kind, const String &station, Fixes &fixes) {
	const String dst = _helpers_name(station);
	if (helpers_failed(kind, dst)) {
		fixes.push_back(long_road_fix(kind, station));
		return;
	}
	if (const auto hauler = hauler_fix(kind, dst))
		fixes.push_back(*hauler);
	put_first(fixes, hire_helper_fix(kind, dst));
}

std::optional<AlertFix> FarmAdvisor::hauler_fix(const String &kind, const String &dst) const {
	for (const Dictionary &hauler : haulers_on(kind, dst)) {
		const String id = hauler[KEY("id")];
		if (!world->is_for_sale(hauler))
			continue;
		if (world->level_of(id) == 0)
			return AlertFix{ vformat("HIRE THE %s", _title_of(id)), pad_pos(id) };
		if (take_stock(kind) >= kPlenty)
			return AlertFix{ .text = vformat("UPGRADE THE %s - THE GOODS ARE WAITING", _title_of(id)), .at = pad_pos(id), .in_short = vformat("UPGRADE THE %s", _title_of(id)) };
	}
	return {};
}

std::optional<AlertFix> FarmAdvisor::hire_helper_fix(const String &kind, const String &dst) const {
	const int beds = world->schedule ? world->schedule->bed_count() : 0;
	if (take_stock(kind) < kPlenty || (beds > 0 && world->schedule->staff_count() >= 2 * beds))
		return {};
	const std::vector<HelperOffer> offers = helpers_on(world->market, kind, dst);
	if (offers.empty())
		return {};
	const HelperOffer &offer = offers.front();
	const int enough = std::max(kEnoughHelpers, dst == kFeed ? 2 * int(_feed_zones(kind).size()) : 0);
	if (offer.hired > enough || world->fixed_recently(offer.id))
		return {};
	return AlertFix{ .text = vformat("HIRE ONE MORE %s - THE ROAD IS LONG", offer.title), .action = AlertFix::HIRE, .what = offer.id, .price = offer.price, .in_short = vformat("HIRE ONE MORE %s", offer.title) };
}

// Somebody was added to the route a good while ago, and its shortage has gone on ever since.
bool FarmAdvisor::helpers_failed(const String &kind, const String &dst) {
	const double now = clock_s();
	const auto [place, is_new] = helper_watch.try_emplace({ kind, dst });
	RouteWatch &route = place->second;
	const int haulers = hauler_count(kind, dst);
	if (is_new || now - route.asked_at > kWatchLapses_s)
		route.grew_at.reset();
	else if (haulers > route.haulers)
		route.grew_at = now;
	route.haulers = haulers;
	route.asked_at = now;
	return route.grew_at && now - *route.grew_at >= kHelpersTried_s;
}

int FarmAdvisor::hauler_count(const String &kind, const String &dst) const {
	int count = 0;
	for (const Dictionary &hauler : haulers_on(kind, dst)) // those from the market are entries too
		count += world->level_of(hauler[KEY("id")]);
	return count;
}

AlertFix FarmAdvisor::long_road_fix(const String &kind, const String &dst) const {
	const String id = supplier_of(kind);
	const Node3D *supplier = world->station<Node3D>(id);
	if (!supplier)
		return build_fix(kind);
	const Vector3 from = supplier->get_global_position();
	Vector3 to = from; // the furthest that the good goes
	if (const Node3D *station = world->station<Node3D>(dst))
		to = station->get_global_position();
	else if (dst == kFeed)
		for (const Zone *trough : _feed_zones(kind))
			if (from.distance_to(trough->pos) > from.distance_to(to))
				to = trough->pos;
	if (from.distance_to(to) <= kLongRoad_m || !can_move_closer(*world, id, from, to))
		return build_fix(kind);
	return { .text = vformat("MORE HELPERS DID NOT HELP - THE ROAD IS LONG: MOVE %s CLOSER", _title_of(id)), .at = from, .action = AlertFix::MOVE, .what = id, .in_short = vformat("MOVE %s CLOSER", _title_of(id)) };
}

std::optional<AlertFix> FarmAdvisor::market_fix(const String &kind, const String &place) const {
	if (!world->market || world->market->zones_for(kind).empty())
		return {};
	return AlertFix{ vformat("BUY %d %s AT THE MARKET NOW", TraderMarket::pack_size(kind), Good::name_of(kind)), nowhere(), AlertFix::BUY, kind, 0, place };
}

// --- Feed

AlertFix FarmAdvisor::feed_fix(Producer *house) {
	if (house->_bought_feed())
		return { "THE FEED SUPPLIER NEEDS MONEY - SELL GOODS FIRST" };
	const String feed = house->feed_kind();
	const bool plenty = take_stock(feed) >= kPlenty;
	for (const Dictionary &hauler : haulers_on(feed, kFeed)) {
		const String id = hauler[KEY("id")];
		if (!world->is_for_sale(hauler))
			continue;
		if (world->level_of(id) == 0)
			return { vformat("HIRE THE %s", _title_of(id)), pad_pos(id) };
		if (plenty)
			return { .text = vformat("UPGRADE THE %s - THE FEED IS WAITING", _title_of(id)), .at = pad_pos(id), .in_short = vformat("UPGRADE THE %s", _title_of(id)) };
	}
	return plenty ? AlertFix{ kCantKeepUp } : supply_fix(feed);
}

// For the house's own alert
FarmAdvisor::Fixes FarmAdvisor::_hunger_fixes(Producer *house) {
	const AlertFix own = feed_fix(house);
	const bool stuck = own.text == kCantKeepUp; // said only for want of something better
	if (house->_bought_feed())
		return { own };

	const String feed = house->feed_kind();
	const bool failed = helpers_failed(feed, kFeed);
	const std::optional<AlertFix> helper = failed ? std::nullopt : hire_helper_fix(feed, kFeed);
	if (stuck)
		return { failed ? long_road_fix(feed, kFeed) : helper.value_or(own) };
	Fixes fixes = { own };
	put_first(fixes, take_stock(feed) < kPlenty ? market_fix(feed, kFeed) : helper);
	return fixes;
}

// For the alert of something that waits for the house's good
void FarmAdvisor::_add_feed_fixes(Producer *house, Fixes &fixes) {
	const AlertFix own = feed_fix(house);
	if (const String feed = house->feed_kind(); !house->_bought_feed()) {
		if (helpers_failed(feed, kFeed))
			fixes.push_back(long_road_fix(feed, kFeed));
		else
			put_first(fixes, hire_helper_fix(feed, kFeed));
	}
	fixes.push_back(own);
}

std::vector<const Zone *> FarmAdvisor::_feed_zones(const String &kind) const {
	std::vector<const Zone *> troughs;
	for (int i = 0; i < world->zones.size(); i++)
		if (const Zone *zone = Object::cast_to<Zone>(world->zones[i]); zone->awaits_feed() && zone->accepts.has(kind))
			troughs.push_back(zone);
	return troughs;
}

} // namespace godot
