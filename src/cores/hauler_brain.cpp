#include "cores/hauler_brain.h"

#include "support/lanes.h"
#include "support/maths.h"

#include <godot_cpp/classes/time.hpp>

#include <algorithm>
#include <functional>

namespace godot {

namespace {

constexpr float kGood_s = 0.1f; // to pick or drop one
constexpr int32_t kFeedReserve = 20; // goods left for the troughs while they are low
constexpr uint64_t kStallIsWaiting_ms = 90000; // since a trip with hens to it was last planned
constexpr float kNextDoor = 3; // metres along the road; farther on, a neighbour's trays are in the way
constexpr float kOneBody = 0.3f; // metres; two who stand nearer look like one
constexpr float kAside = 1.2f; // metres that somebody who waits for goods stands beside them at most
constexpr float kShoulder = 0.25f; // metres from a wall to the middle of somebody beside it

// Where a hauler waits, or is on his way to
struct Spot {
	const HaulerBrain *owner;
	Vector3 at;
};
std::vector<Spot> spots;

// Machines come before everybody else who wants their raw goods.
struct RawGood {
	const char *kind, *machine;
	bool by_station; // its zones may have the station's name instead
	int32_t plenty; // from this many on, everybody may take some
};
constexpr RawGood kRawGoods[] = {
	{ "bean", "coffee_grinder", true, 20 },
	{ "coffee", "ahwa", false, 20 },
	{ "wheat", "flour_mill", true, 20 },
	{ "sunflower", "oil_press", true, 20 },
	{ "calf", "butcher", true, 6 },
	{ "hen", "poultry_plant", true, 6 },
};

bool belongs_to(const ZoneCore &zone, const RawGood &raw) {
	return zone.group == raw.machine || (raw.by_station && zone.station == raw.machine);
}

} // namespace

void HaulerBrain::reset_statics() {
	road_z = 0;
	hens_to_stall = hens_to_plant = 0;
	stall_planned_ms = 0;
	spots.clear();
}

void HaulerBrain::_bind_methods() {
	ClassDB::bind_method(D_METHOD("can_break"), &HaulerBrain::can_break);
	ClassDB::bind_method(D_METHOD("quiet"), &HaulerBrain::quiet);
	ClassDB::bind_static_method("HaulerBrain", D_METHOD("set_road_z", "z"), &HaulerBrain::set_road_z);
	ClassDB::bind_method(D_METHOD("set_trough_half", "v"), &HaulerBrain::set_trough_half);
	ClassDB::bind_method(D_METHOD("get_trough_half"), &HaulerBrain::get_trough_half);
	ClassDB::bind_method(D_METHOD("set_sfx", "v"), &HaulerBrain::set_sfx);
	ClassDB::bind_method(D_METHOD("get_sfx"), &HaulerBrain::get_sfx);

	BIND_PROPERTY(ARRAY, zones);
	BIND_PROPERTY(ARRAY, kinds);
	BIND_PROPERTY(STRING, dst_group);
	BIND_PROPERTY(INT, state);
}

HaulerBrain::~HaulerBrain() {
	release_claims();
	std::erase_if(spots, [this](const Spot &spot) { return spot.owner == this; });
}

void HaulerBrain::release_claims() {
	for (const Ref<ZoneCore> &zone : { _from, _to })
		if (zone.is_valid())
			zone->unclaim(this);
}

void HaulerBrain::set_zones(const Array &v) {
	zones = v;
	_classified = -1;
}

void HaulerBrain::set_kinds(const Array &v) {
	kinds = v;
	_classified = -1;
}

void HaulerBrain::set_dst_group(const String &v) {
	dst_group = v;
	_classified = -1;
}

void HaulerBrain::think(float dt) {
	if (walker->lod(dt) == 0 || !walker->stack_core)
		return;
	if (walker->rest_step(dt)) {
		_stuck_t = 0; // he waits anew after a break
		return;
	}
	if (state >= TO_SOURCE && state <= DROP && (_from.is_null() || _to.is_null()))
		state = PLAN; // the state was set without a trip
	_classify();
	const auto one_by_one = [this](State now, void (HaulerBrain::*move_one)()) {
		while (_timer >= kGood_s && state == now) {
			_timer -= kGood_s;
			(this->*move_one)();
		}
	};
	switch (state) {
		case PLAN:
			_plan();
			break;
		case TO_SOURCE:
			if (walker->arrived()) {
				state = PICK;
				_timer = 0;
			}
			break;
		case PICK:
			_timer += dt;
			one_by_one(PICK, &HaulerBrain::_pick);
			break;
		case TO_DESTINATION:
			if (walker->arrived()) {
				state = DROP;
				_retarget_t = _stuck_t = 0;
			}
			break;
		case DROP:
			_timer += dt;
			one_by_one(DROP, &HaulerBrain::_drop);
			break;
		case IDLE:
			_timer += dt;
			if (_timer >= 0)
				state = PLAN;
			break;
		case BRING_BACK:
			if (!walker->arrived())
				break;
			_timer += dt;
			one_by_one(BRING_BACK, &HaulerBrain::_bring_back);
			break;
	}
	if (walker->core_step(dt))
		walker->core_animate(dt, false);
}

Vector3 HaulerBrain::take_spot(const Vector3 &place) {
	std::vector<Vector3> taken; // around that place
	Spot *mine = nullptr;
	for (Spot &spot : spots)
		if (spot.owner == this)
			mine = &spot;
		else if (std::abs(spot.at.x - place.x) < kAside + kOneBody)
			taken.push_back(spot.at);
	const auto is_free = [&](const Vector3 &at) {
		const auto stands_there = [&](const Vector3 &other) { return ground_distance(other, at) < kOneBody; };
		const auto is_wall = [&](const Rect2 &building) { return building.grow(kShoulder).has_point(from_above(at)); };
		return std::ranges::none_of(taken, stands_there) && (at == place || !buildings || std::ranges::none_of(*buildings, is_wall));
	};
	const auto first_free = [&] {
		for (const float behind : { 0.0f, 0.5f, -0.5f })
			for (const float beside : { 0.0f, kAside / 2, -kAside / 2, kAside, -kAside })
				if (const Vector3 at = place + Vector3(beside, 0, behind); is_free(at))
					return at;
		return place;
	};
	const Vector3 at = first_free();
	if (mine)
		mine->at = at;
	else
		spots.push_back({ this, at });
	return at;
}

// Straight to the road line, along it, and straight to the zone, past buildings on the side that is on the way. From the field
// behind a coop to the trough in front of it, the road would be a detour.
void HaulerBrain::_go(const Vector3 &place) {
	const Vector3 at = walker->get_position(), to = take_spot(place);
	if (ground_distance(at, to) < 1) // already there, and waiting for more goods
		return walker->walk_by({ to });
	const auto corner = [this](const Vector3 &end, const Vector3 &other) { return buildings ? corner_behind(end, road_z, other.x, *buildings) : end; };
	const Vector3 out = corner(at, to), in = corner(to, at);
	if (out.x != at.x || in.x != to.x) {
		const float across_z = std::abs(out.x - in.x) < kNextDoor ? std::min(std::max(out.z, in.z), road_z) : road_z;
		walker->walk_by({ Vector3(at.x, 0, out.z), out, Vector3(out.x, 0, across_z), Vector3(in.x, 0, across_z), in, Vector3(to.x, 0, in.z), to });
	} else if ((buildings || std::abs(at.z - road_z) >= 0.5f) && std::abs(at.x - to.x) >= 1)
		walker->walk_by({ Vector3(at.x, 0, road_z), Vector3(to.x, 0, road_z), to });
	else
		walker->walk_by({ to });
}

void HaulerBrain::_sfx(const StringName &sound) const {
	const Vector3 at = walker->get_global_position();
	if (Quorvel::in_view(at, 20))
		play_at(sfx, sound, at, walker);
}

// --- Zones

void HaulerBrain::_classify() {
	if (_classified == zones.size())
		return;
	// A farm only appends zones, and hundreds of haulers do this in the same frame: only the new ones are classified.
	const int64_t kept = _classified > 0 && _classified < zones.size() && zones[_classified - 1] == _last_classified ? _classified : 0;
	_classified = zones.size();
	_last_classified = zones.is_empty() ? Variant() : zones.back();
	if (kept == 0) {
		_feed.clear();
		_sources.clear();
		for (Zones *list : { &_destinations, &_troughs, &_machines })
			list->clear();
	}
	const PackedStringArray names = dst_group.split("|");
	for (int64_t i = kept; i < zones.size(); i++) {
		const Ref<ZoneCore> zone = zones[i];
		if (zone.is_null())
			continue;
		if (_is_dst(**zone, names))
			_destinations.push_back(zone);
		if (const int64_t kind = zone->mode == "take" ? kinds.find(zone->makes) : -1; kind >= 0)
			_sources.push_back({ zone, int32_t(kind) });
		if (zone->awaits_feed()) {
			_troughs.push_back(zone);
			_feed.merge(zone->accepts);
		}
		if (std::any_of(std::begin(kRawGoods), std::end(kRawGoods), [&](const RawGood &raw) { return belongs_to(**zone, raw); }))
			_machines.push_back(zone);
	}
}

bool HaulerBrain::_is_dst(const ZoneCore &zone, const PackedStringArray &names) const {
	if (_feeds())
		return zone.awaits_feed();
	return names.has(zone.group) || (!zone.station.is_empty() && names.has(zone.station));
}

bool HaulerBrain::_feeds() const {
	return dst_group == "@feed";
}

bool HaulerBrain::_troughs_want(const String &kind) const {
	return std::any_of(_troughs.begin(), _troughs.end(), [&](const Ref<ZoneCore> &trough) { return trough->room(kind) > trough_half; });
}

bool HaulerBrain::feed_needed() {
	if (!_feeds())
		return false;
	_classify();
	for (int i = 0; i < kinds.size(); i++)
		if (_troughs_want(kinds[i]))
			return true;
	return false;
}

// Goods of a source that this hauler has to leave to those who feed the animals.
int32_t HaulerBrain::_feed_reserve(const String &kind) const {
	return _feed.has(kind) && !_feeds() && _troughs_want(kind) ? kFeedReserve : 0;
}

// Goods there that nobody else has claimed.
int32_t HaulerBrain::_available(ZoneCore &zone, const String &kind) const {
	return zone.pile ? zone.pile->count_kind(kind) - zone.claimed(kind, this) : 0;
}

// Whether the few goods `there` are reserved for a machine.
bool HaulerBrain::_machine_wants(const String &kind, int32_t there) const {
	for (const RawGood &raw : kRawGoods)
		if (kind == raw.kind)
			return there < raw.plenty && dst_group != raw.machine && std::any_of(_machines.begin(), _machines.end(), [&](const Ref<ZoneCore> &zone) {
				return belongs_to(**zone, raw) && zone->room(kind) > 0;
			});
	return false;
}

// Notes that the stall waits for hens. The plant's lead over it is limited to 20.
void HaulerBrain::_note_stall_plan() {
	stall_planned_ms = std::max(Time::get_singleton()->get_ticks_msec(), uint64_t(1));
	hens_to_plant = std::min(hens_to_plant, hens_to_stall + 20);
}

// The poultry plant leaves hens to a stall that waits for them, as long as it has had more and there are few.
bool HaulerBrain::_may_take(const String &kind, const Offer &offer) const {
	if (kind != "hen" || dst_group != "poultry_plant" || hens_to_plant <= hens_to_stall)
		return true;
	const uint64_t now_ms = Time::get_singleton()->get_ticks_msec();
	const bool stall_waits = stall_planned_ms > 0 && now_ms - stall_planned_ms < kStallIsWaiting_ms;
	return !stall_waits || offer.from->pile->count_kind(kind) >= 20;
}

// The one with many goods, not far away. Of two that are equally good, the first.
const HaulerBrain::Offer *HaulerBrain::_best_src(const std::vector<Offer> &offers, const HaulCandidate &trip) const {
	const Vector3 at = walker->get_position();
	const Offer *best = nullptr;
	float best_score = 0;
	for (const Offer &offer : offers) {
		if (offer.kind != trip.kind)
			continue;
		const Vector3 from = offer.from->pos;
		const float score = offer.there - 0.15f * (from.distance_to(at) + trip.to->pos.distance_to(from));
		if (!best || score > best_score) {
			best = &offer;
			best_score = score;
		}
	}
	return best;
}

// Where to take the goods that it carries. The claims of others don't count.
Ref<ZoneCore> HaulerBrain::_best_dst() const {
	Ref<ZoneCore> best;
	int32_t most = 0;
	for (const Ref<ZoneCore> &zone : _destinations)
		for (int i = 0; i < kinds.size(); i++) {
			const int32_t room = walker->stack_core->has_kind(kinds[i]) ? zone->room(kinds[i]) : 0;
			if (room > most) {
				best = zone;
				most = room;
			}
		}
	return best;
}

// --- Planning

void HaulerBrain::_plan() {
	static std::vector<Offer> offers; // static to reuse the memory; shared by all haulers
	static std::vector<HaulCandidate> trips; // those with the most room first
	offers.clear();
	trips.clear();
	for (const auto &[zone, kind] : _sources)
		if (const int32_t there = zone->active ? _available(**zone, zone->makes) : 0; there > 0)
			offers.push_back({ zone.ptr(), kind, there });
	for (int32_t k = 0; k < kinds.size(); k++) {
		const String kind = kinds[k];
		for (const Ref<ZoneCore> &zone : _destinations) {
			const int32_t room = zone->room(kind) - zone->claimed(kind, this);
			if (room > 0)
				trips.insert(std::ranges::upper_bound(trips, room, std::greater(), &HaulCandidate::room), { zone.ptr(), k, room });
		}
	}
	for (const HaulCandidate &trip : trips)
		if (_set_off(trip, _best_src(offers, trip)))
			return;
	_give_up();
}

bool HaulerBrain::_set_off(const HaulCandidate &trip, const Offer *offer) {
	const String kind = kinds[trip.kind];
	const bool to_stall = kind == "hen" && dst_group == "stall_hen";
	if (to_stall)
		_note_stall_plan();
	if (!offer || !_may_take(kind, *offer))
		return false;
	const bool stalls_turn = to_stall && hens_to_plant >= hens_to_stall;
	if (!stalls_turn && _machine_wants(kind, offer->there))
		return false;
	int32_t n = std::min(walker->stack_core->capacity, trip.room);
	if (const int32_t reserve = _feed_reserve(kind); reserve > 0)
		n = std::min(n, offer->there - reserve);
	if (n < 1)
		return false;

	release_claims(); // of a trip that was broken off
	_from = Ref<ZoneCore>(offer->from);
	_to = Ref<ZoneCore>(trip.to);
	_kind = kind;
	_from->claim(this, _kind, std::min(n, offer->there)); // claiming goods that aren't there yet would only keep others away
	_to->claim(this, _kind, n);
	state = TO_SOURCE;
	_go(_from->pos);
	return true;
}

void HaulerBrain::_give_up() {
	release_claims();
	state = IDLE;
	_timer = -1; // plans again in a second
	if (_from.is_valid() || _sources.empty())
		return;
	// Newly hired: he waits where there will be something to carry, not on the price tile of the next helper.
	const Vector3 at = walker->get_position();
	_from = std::ranges::min_element(_sources, {}, [&](const Source &source) { return ground_distance(source.zone->pos, at); })->zone;
	_go(_from->pos);
}

// --- One good at a time

void HaulerBrain::_pick() {
	StackCore *stack = walker->stack_core;
	const int32_t wanted = _to->room(_kind) - _to->claimed(_kind, this) - stack->count_kind(_kind);
	if (wanted > 0 && !stack->is_full() && _available(**_from, _kind) > _feed_reserve(_kind)) {
		stack->add(_from->pile->take(_kind));
		_from->use_claim(this);
		_to->claim_at_least(this, _kind, stack->count_kind(_kind)); // there may be more to take than he had planned with
		_sfx(INTERNED("worker_pick"));
		return;
	}
	if (stack->count() == 0) {
		_give_up();
		return;
	}
	_from->unclaim(this);
	_to->claim(this, _kind, stack->count_kind(_kind)); // more or fewer than it had planned with
	state = TO_DESTINATION;
	_go(_to->pos);
}

void HaulerBrain::_drop() {
	StackCore *stack = walker->stack_core;
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		if (!stack->has_kind(kind) || _to->room(kind) <= 0)
			continue;
		_to->pile->add(stack->take(kind), 0.25f);
		_to->use_claim(this);
		_delivered++;
		_stuck_t = 0;
		if (kind == "hen") {
			hens_to_stall += dst_group == "stall_hen";
			hens_to_plant += dst_group == "poultry_plant";
		}
		_sfx(INTERNED("worker_drop"));
		if (stack->count() == 0)
			_finish();
		return;
	}
	if (stack->count() == 0)
		_finish();
	else
		_drop_blocked();
}

void HaulerBrain::_drop_blocked() {
	_retarget_t += kGood_s;
	_stuck_t += kGood_s;
	if (_stuck_t >= (_to->active ? 10 : 25)) { // the next truck comes within 21
		_to->unclaim(this);
		state = BRING_BACK;
		_timer = 0;
		if (_source_lives())
			_go(_from->pos);
		else
			walker->path.clear();
		return;
	}
	if (_retarget_t <= 2.5f)
		return;
	_retarget_t = 0;
	const Ref<ZoneCore> other = _best_dst();
	if (other.is_null() || other == _to)
		return;
	_to->unclaim(this);
	_to = other;
	state = TO_DESTINATION;
	_go(_to->pos);
}

void HaulerBrain::_finish() {
	_to->unclaim(this);
	state = PLAN;
	const int32_t delivered = _delivered;
	_delivered = 0;
	walker->call(INTERNED("work_done"), delivered);
}

void HaulerBrain::_bring_back() {
	ItemCore *it = walker->stack_core->take();
	if (!it) {
		_give_up();
	} else if (_source_lives()) {
		_from->pile->add(it, 0.25f);
		_sfx(INTERNED("worker_drop"));
	} else {
		it->queue_free();
	}
}

} // namespace godot
