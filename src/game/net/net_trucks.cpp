// On a shared map traded goods come by truck. Everybody draws it from `ships`; the receiver also has its load in the
// profile's `net_ship`, and the load is what counts.

#include "game/data/farm_data.h"
#include "game/map/shared_map.h"
#include "game/net/net.h"
#include "game/profile/save.h"
#include "game/world/trade_home.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr int kMostShipsSeen = 64;

bool is_slot(int slot) {
	return slot >= 0 && slot < SharedMap::kSlots;
}

double arrival_of(const Dictionary &ship) {
	return read_number(ship, KEY("t0")) + read_number(ship, KEY("dur"));
}

} // namespace

bool Net::_has_road_to(int peer) const {
	const int mine = slot_of(my_id()), theirs = slot_of(peer);
	return is_slot(mine) && is_slot(theirs) && mine != theirs;
}

// By truck where one can run, else at once. Returns what _start_ship() does.
float Net::_deliver(const String &id, int peer, bool outgoing, const Cargo &cargo, float duration) {
	const float truck_s = duration == kNoTruck ? kNoTruck : _start_ship(id, peer, outgoing, cargo, duration);
	if (truck_s == kNoTruck)
		cargo.bring_home();
	return truck_s;
}

// The caller saves: a load that is saved without the rest of its step would be doubled by a crash.
float Net::_start_ship(const String &id, int peer, bool outgoing, const Cargo &cargo, float duration) {
	if (!_has_road_to(peer) || is_away(peer) || Save::instance->net_ship.has(id))
		return kNoTruck;
	const int from = slot_of(outgoing ? my_id() : peer), to = slot_of(outgoing ? peer : my_id());
	Dictionary load = dictionary_of({ { "id", id }, { "kind", cargo.kind }, { "n", cargo.n }, { "money", cargo.money } });
	if (!cargo.farm_id.is_empty())
		load["farm"] = cargo.farm_id;
	load.merge(_partner_record(peer));
	Save::instance->net_ship[id] = load;

	const float trip_s = _show_ship(id, from, to, duration > 0 ? duration : SharedMap::ship_duration(from, to));
	_announce_ship(id);
	UtilityFunctions::print(vformat("NET ship %s %d->%d %.1fs %s x%d $%d", id, from, to, trip_s, cargo.kind, cargo.n, cargo.money));
	return trip_s;
}

float Net::_show_ship(const String &id, int from, int to, float duration) {
	const float trip_s = std::clamp(duration, kShortestTrip_s, kLongestTrip_s);
	const Dictionary ship = dictionary_of({ { "id", id }, { "from", from }, { "to", to }, { "t0", now_s() }, { "dur", trip_s } });
	ships[id] = ship;
	trades.next_arrival = std::min(trades.next_arrival, arrival_of(ship));
	emit_signal("ship_started", ship);
	return trip_s;
}

float Net::ship_left(const String &id) const {
	return ships.has(id) ? std::max(kShortestTrip_s, float(arrival_of(ships[id]) - now_s())) : kNoTruck;
}

// Tells those whose plot is at neither end
void Net::_announce_ship(const String &id) {
	if (!is_shared_map())
		return;
	const int from = read_int(ships[id], "from"), to = read_int(ships[id], "to");
	const Dictionary seen = dictionary_of({ { "id", id }, { "from", from }, { "to", to }, { "left", ship_left(id) } });
	for (int peer : members.ids())
		if (peer != my_id() && !member(peer).away && slot_of(peer) != from && slot_of(peer) != to)
			_send(peer, "ship_seen", seen);
}

void Net::_got_ship_seen(int, const Dictionary &d) {
	const String id = read_text(d, "id", String(), kLongestTradeId);
	const int from = read_int(d, "from", -1), to = read_int(d, "to", -1);
	if (!id.is_empty() && !ships.has(id) && is_shared_map() && is_slot(from) && is_slot(to) && from != to && ships.size() < kMostShipsSeen)
		_show_ship(id, from, to, float(read_number(d, "left", kShortestTrip_s, kShortestTrip_s, kLongestTrip_s)));
}

void Net::_slots_moved() {
	_send_whole_plot_within(0.5f);
	const Array ids = ships.keys();
	for (int i = 0; i < ids.size(); i++)
		_announce_ship(ids[i]);
}

// --- Arrivals

void Net::_ship_tick() {
	if (ships.is_empty() || now_s() < trades.next_arrival)
		return;
	trades.next_arrival = INFINITY;
	const Array ids = ships.keys();
	for (int i = 0; i < ids.size(); i++)
		if (const double arrival = arrival_of(read_dictionary(ships, ids[i])); arrival <= now_s())
			_ship_arrived(ids[i]);
		else
			trades.next_arrival = std::min(trades.next_arrival, arrival);
}

void Net::_ship_arrived(const String &id) {
	ships.erase(id);
	Dictionary loads = Save::instance->net_ship;
	if (!loads.has(id)) {
		emit_signal("ship_ended", id);
		return;
	}
	const Dictionary load = read_dictionary(loads, id);
	const Cargo cargo = { read_text(load, "kind"), read_int(load, "n", 0, 0, Deal::kMostStored), read_int64(load, "money", 0, 0, FarmData::kMostMoney), {}, read_text(load, "farm") };
	loads.erase(id);
	cargo.bring_home();
	TradeHome::save();
	emit_signal("ship_ended", id);
	const String brought = cargo.kind.is_empty() ? gift_text(kind_cash(), cargo.money) : gift_text(cargo.kind, cargo.n);
	emit_signal("urgent", vformat("THE TRUCK BROUGHT %s", brought));
	test_log(vformat("ship delivered %s %s money=%d", id, brought, TradeHome::home_money()));
}

void Net::_land_ships_of(const String &tok) {
	const Dictionary loads = Save::instance->net_ship;
	const Array ids = loads.keys();
	for (int i = 0; i < ids.size(); i++)
		if (read_text(read_dictionary(loads, ids[i]), "tok") == tok)
			_ship_arrived(ids[i]);
}

void Net::_land_lost_ships() {
	const Array ids = Save::instance->net_ship.keys();
	for (int i = 0; i < ids.size(); i++)
		if (!ships.has(ids[i]))
			_ship_arrived(ids[i]);
}

} // namespace godot
