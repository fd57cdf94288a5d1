// Where the farmer should go next: shown to the player by two markers, and walked to by the bot.

#include "game/world/world_own.h"

#include "game/data/farm_data.h"
#include "game/economy/farm_bank.h"
#include "game/economy/tutorial.h"
#include "game/management/farm_events.h"
#include "game/management/farm_security.h"
#include "game/management/farm_wolves.h"
#include "game/people/hauler.h"
#include "game/people/player.h"
#include "game/people/stack_carrier.h"
#include "game/stations/cash_tile.h"
#include "game/stations/crop_field.h"
#include "game/stations/customer.h"
#include "game/stations/sell_counter.h"
#include "game/world/launch.h"
#include "game/world/unlock_tile.h"
#include "game/world/zone.h"
#include "support/clock.h"
#include "support/lasting.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>
#include <limits>

namespace godot {

namespace {

constexpr float kLookEvery_s = 0.2f, kSitesEvery_s = 30;
constexpr int64_t kCashWorthADetour = 80;
constexpr float kLongWait_s = 10; // leaves time for a purchase when the farmer alone feeds a busy stall
constexpr float kWayToTile_s = 15; // on his way to a tile, during which customers don't call him back
constexpr float kTrayNear = 15, kStallNear = 30; // metres that he walks for customers who wait
constexpr float kArrowSinks = 3.5f; // metres to the target; nearer, the arrow sinks and the pointer at his feet disappears
constexpr float kArrowLeans = -0.8f; // radians, away from the camera, which would see a lump from above
constexpr float kMarkOrbit = 1.8f, kMarkBehind = 1; // metres; the camera sees his body over the ground behind him
constexpr float kArrived = 0.6f; // metres, for the bot
constexpr float kPace_m = 0.5f; // the steps of its ways round buildings
constexpr float kFromWalls_m = 0.25f; // less than the farmer needs, who slides along walls: or narrow passages would fall between two steps

// The candidate with the highest score; of equal ones the first
template <class T>
struct Best {
	T *found = nullptr;
	double score = -std::numeric_limits<double>::infinity();

	void offer(T *candidate, double its_score) {
		if (its_score > score)
			*this = { candidate, its_score };
	}
};

// How many metres a delivery there is worth walking: trucks wait, and machines make more of a good than a stall does.
float urgency(const Zone *zone) {
	if (zone->group.begins_with(WORD("truck")) || zone->group.begins_with(WORD("dock_")))
		return 30;
	return zone->group.begins_with(WORD("stall_")) ? 0 : 12;
}

Vector3 plant_to_pick(const CropField *field, const Vector3 &p) {
	return !field || field->contains(p) ? nowhere() : field->random_alive(p, 6);
}

Vector3 place_of(const Node3D *node) {
	return node ? node->get_global_position() : nowhere();
}

// Of the first customer
float waited_s(const SellCounter *stall) {
	if (stall->queue.is_empty())
		return stall->ghost_count() > 0 ? float(read_number(stall->peek_ghost(), "wait")) : 0;
	const Customer *first = Object::cast_to<Customer>(stall->queue[0]);
	return first ? first->mind->wait : 0;
}

// Where the farmer should take the good: at the tray in front of him, once he has begun, or else at a full one nearby.
const Zone *tray_of(const World &farm, const String &kind, const Vector3 &p) {
	const StackCore *stack = farm.player->stack;
	const bool loading = stack->has_kind(kind);
	Best<const Zone> nearest;
	for (int i = 0; i < farm.zones.size() && !stack->is_full(); i++) {
		const Zone *zone = Object::cast_to<Zone>(farm.zones[i]);
		if (!zone->active || !zone->pile || zone->makes != kind)
			continue;
		const float distance = ground_distance(zone->pos, p);
		if (loading ? zone->has_point(p) && zone->pile->count() > 0 : zone->pile->is_full() && distance <= kTrayNear)
			nearest.offer(zone, -distance);
	}
	return nearest.found;
}

// Customers wait at an empty stall, and nobody but the farmer brings them its good: he fetches some and hands all of it over.
const Zone *errand_for_customers(World &farm, const Vector3 &p) {
	Best<const Zone> best;
	for (const SellCounter *stall : farm.counters) {
		if (ground_distance(place_of(stall), p) > kStallNear)
			continue;
		const Ref<Zone> counter = stall->get_meta(INTERNED("zone"));
		const bool unloading = counter->has_point(p);
		if (!unloading && (stall->stocked() > 0 || waited_s(stall) < kLongWait_s))
			continue;
		for (int i = 0; i < stall->products.size(); i++) {
			const String kind = stall->products[i];
			if (counter->room(kind) <= 0)
				continue;
			const bool has_it = farm.player->stack->has_kind(kind);
			const Zone *next = unloading ? nullptr : tray_of(farm, kind, p);
			if (!next && has_it)
				next = farm.drop_target(p); // hungry animals come before customers who want their feed
			if (next && !farm.is_hauled(kind, counter->group))
				best.offer(next, (has_it ? kStallNear : 0) - ground_distance(next->pos, p)); // what he has begun comes first
		}
	}
	return best.found;
}

} // namespace

// --- What is worth buying

int64_t World::Own::money_to_spend() const {
	const int64_t owed = world->bank->has_loan() ? world->bank->loan->installment + world->bank->overdue() : 0;
	return std::max<int64_t>(world->money - owed, 0);
}

bool World::has_free_site() {
	if (!own->guide.free_site_at || clock_s() - *own->guide.free_site_at >= kSitesEvery_s) {
		own->guide.free_site_at = clock_s();
		own->guide.free_site = !free_slot("eggs").is_empty();
	}
	return own->guide.free_site;
}

bool World::hold_ext_land(const UnlockTile *tile) {
	return tile->sells_land() && tile->entry().target().begins_with(WORD("ext")) && has_free_site();
}

UnlockTile *World::next_buy_tile() {
	return own->next_buy_tile(false);
}

UnlockTile *World::Own::next_buy_tile(bool on_foot) {
	double land_price = std::numeric_limits<double>::infinity();
	for (const UnlockTile *tile : all_tiles())
		if (!tile->done && tile->sells_land() && !world->hold_ext_land(tile))
			land_price = std::min(land_price, double(tile->remaining()));

	const int64_t budget = money_to_spend();
	const bool saving_for_land = double(budget) >= 0.5 * land_price;
	Best<UnlockTile> cheapest;
	for (UnlockTile *tile : all_tiles()) {
		if (tile->done || tile->remaining() > budget || world->hold_ext_land(tile) || waits_for_helper(tile) || (on_foot && is_apart(place_of(tile))))
			continue;
		if (saving_for_land && tile->lvl > 0 && (tile->entry().extra() || tile->remaining() > 0.15 * land_price))
			continue;
		cheapest.offer(tile, -double(tile->remaining()));
	}
	return cheapest.found;
}

// --- What is worth carrying

void World::_refresh_wanted() {
	own->guide.wanted.clear();
}

bool World::Own::is_wanted(const String &kind) {
	for (const auto &[known, wanted] : guide.wanted)
		if (known == kind)
			return wanted;
	bool wanted = false;
	for (int i = 0; i < world->zones.size() && !wanted; i++)
		wanted = Object::cast_to<Zone>(world->zones[i])->room(kind) > 0;
	guide.wanted.emplace_back(kind, wanted);
	return wanted;
}

bool World::is_hauled(const String &kind, const String &place) const {
	for (int i = 0; i < get_child_count(); i++)
		if (const Hauler *hauler = Object::cast_to<Hauler>(get_child(i)); hauler && hauler->kinds.has(kind) && hauler->target.split("|").has(place))
			return true;
	return false;
}

Zone *World::drop_target(const Vector3 &p) {
	const Array &goods = player->stack->items;
	own->guide.carried.clear();
	for (int i = 0; i < goods.size(); i++)
		if (const String &kind = good_at(goods, i)->kind; std::ranges::find(own->guide.carried, kind) == own->guide.carried.end())
			own->guide.carried.push_back(kind);

	Best<Zone> best;
	for (int i = 0; i < zones.size(); i++) {
		Zone *zone = Object::cast_to<Zone>(zones[i]);
		if (std::ranges::any_of(own->guide.carried, [zone](const String &kind) { return zone->room(kind) > 0; }))
			best.offer(zone, urgency(zone) - ground_distance(zone->pos, p));
	}
	return best.found;
}

Zone *World::pick_target(const Vector3 &p) {
	Best<Zone> best;
	for (int i = 0; i < zones.size(); i++) {
		Zone *zone = Object::cast_to<Zone>(zones[i]);
		const int goods = zone->active && zone->pile && zone->mode == WORD("take") ? zone->pile->count() : 0;
		const float distance = ground_distance(zone->pos, p), score = goods - 0.4f * distance;
		if (goods > (distance <= 8 ? 0 : 2) && score > best.score && own->is_wanted(zone->makes))
			best.offer(zone, score);
	}
	return best.found;
}

// --- The target

// The services lie apart from the farm.
bool World::Own::is_apart(const Vector3 &place) const {
	constexpr float kOverTheEdge = 1.5f; // where a price tile may stand
	const Rect2 &here = world->player->own_land();
	return world->player->second_home_area.has_area() && (place.x < here.position.x - kOverTheEdge || place.x > here.get_end().x + kOverTheEdge);
}

Vector3 World::guide_target() {
	const bool on_foot = !launch.bot_mode; // the bot travels, so its farms grow as usual
	const bool off_farm = on_foot && own->is_apart(house_pos()); // there he can only buy
	if (const String step = tutorial ? tutorial->step_id() : String(); !step.is_empty() && step != WORD("wait"))
		return off_farm ? nowhere() : tutorial_target(step);
	const Vector3 p = player->get_position();
	if (const Vector3 hazard = own->hazard_near(p); hazard.is_finite() && !(on_foot && own->is_apart(hazard)))
		return hazard;
	const Vector3 purchase = place_of(own->next_buy_tile(on_foot));
	if (const Zone *errand = on_foot && !off_farm ? errand_for_customers(*this, p) : nullptr) {
		const bool is_begun = errand->mode != WORD("take") || player->stack->has_kind(errand->makes);
		if (is_begun || own->guide.at != purchase || own->guide.led_s >= kWayToTile_s)
			return errand->pos;
	}
	if (purchase.is_finite())
		return purchase;
	if (off_farm)
		return nowhere();
	if (const Vector3 cash = own->cash_target(p); cash.is_finite())
		return cash;

	_refresh_wanted();
	const StackCore *stack = player->stack;
	const Zone *drop = stack->count() > 0 ? drop_target(p) : nullptr;
	const Zone *pick = stack->is_full() ? nullptr : pick_target(p);
	if (pick && (!drop || stack->count() * 10 < stack->total_cap() * 7))
		return pick->pos;
	if (drop)
		return drop->pos;

	for (const Own::Field &field : own->all_fields())
		if (!stack->is_full() && field.crop->alive_ratio() > 0.08f && own->is_wanted(field.crop->kind))
			return plant_to_pick(field.crop, p);

	const int64_t budget = own->money_to_spend();
	for (const UnlockTile *tile : own->all_tiles())
		if (!tile->done && budget > 0 && tile->remaining() * 0.6 <= double(budget) && !(on_foot && own->is_apart(place_of(tile)))) // worth paying something into
			return place_of(tile);
	return nowhere();
}

Vector3 World::guide_at() const {
	return own->guide.at.value_or(nowhere());
}

Vector3 World::Own::hazard_near(const Vector3 &p) const {
	// clang-format off
	const struct { Vector3 at; float within; } hazards[] = {
		{ world->events->fox_pos(),        24 },
		{ world->wolves->wolf_pos(),       24 },
		{ world->security->thief_pos(),    40 },
		{ world->events->golden_egg_pos(), 16 },
	};
	// clang-format on
	for (const auto &hazard : hazards)
		if (hazard.at.is_finite() && ground_distance(hazard.at, p) <= hazard.within)
			return hazard.at;
	return nowhere();
}

Vector3 World::Own::cash_target(const Vector3 &p) const {
	Best<CashTile> best;
	int64_t in_all = 0;
	for (int i = 0; i < world->cash_tiles.size(); i++) {
		CashTile *tile = live_in<CashTile>(world->cash_tiles[i]);
		if (const int64_t cash = tile ? tile->total() : 0; cash > 0) {
			in_all += cash;
			best.offer(tile, double(cash) - 3 * ground_distance(place_of(tile), p));
		}
	}
	return world->player->stack->count() == 0 || in_all >= kCashWorthADetour ? place_of(best.found) : nowhere();
}

Vector3 World::tutorial_target(const String &step) {
	const Vector3 p = player->get_position();
	if (step == WORD("upgrade")) // without money: one more round that earns some
		return money > 0 ? place_of(tile_of(WORD("coop_a"))) : tutorial_target("cash");
	if (step == WORD("pick"))
		return plant_to_pick(live_in<CropField>(crop_fields.get(KEY("field_corn"), Variant())), p);
	if (step == WORD("give")) {
		if (player->stack->count() == 0)
			return tutorial_target("pick");
		const bool has_feed = player->stack->has_kind(WORD("corn"));
		for (int i = 0; i < zones.size() && has_feed; i++)
			if (const Zone *zone = Object::cast_to<Zone>(zones[i]); zone->group == WORD("stall_corn") && zone->room(WORD("corn")) > 0)
				return zone->pos;
		const Zone *taker = drop_target(p);
		return taker ? taker->pos : nowhere();
	}
	if (step == WORD("cash")) {
		const Vector3 till = own->till_nearby(p);
		return till.is_finite() ? till : tutorial_target("give");
	}
	return nowhere();
}

// The nearest with money on it, or else where the next customers will pay
Vector3 World::Own::till_nearby(const Vector3 &p) const {
	Best<CashTile> full, next;
	for (int i = 0; i < world->cash_tiles.size(); i++)
		if (CashTile *tile = live_in<CashTile>(world->cash_tiles[i]); tile && tile->total() > 0)
			full.offer(tile, -ground_distance(place_of(tile), p));
	for (const SellCounter *stall : world->counters)
		if (stall->stocked() > 0)
			next.offer(stall->cash_tile, -ground_distance(place_of(stall), p));
	return place_of(full.found ? full.found : next.found);
}

// Whether he stands on the target's ground. An intruder has none, and in a field there is no target.
bool World::Own::is_at_work(const Vector3 &target, const Vector3 &p) {
	for (const UnlockTile *tile : all_tiles())
		if (place_of(tile) == target)
			return tile_at(p) == tile;
	for (int i = 0; i < world->zones.size(); i++)
		if (const Zone *zone = Object::cast_to<Zone>(world->zones[i]); zone->pos == target)
			return zone->has_point(p);
	for (int i = 0; i < world->cash_tiles.size(); i++)
		if (place_of(live_in<CashTile>(world->cash_tiles[i])) == target)
			return ground_distance(target, p) <= kCashReach;
	return false;
}

void World::_guide_tick(float dt) {
	own->guide.bob_s += dt;
	own->guide.led_s += dt;
	own->guide.look_in_s -= dt;
	const Vector3 p = player->get_position();
	if (own->guide.look_in_s <= 0) {
		own->guide.look_in_s = kLookEvery_s;
		const Vector3 target = guide_target();
		const std::optional<Vector3> at = target.is_finite() ? std::optional(target) : std::nullopt;
		if (at != own->guide.at)
			own->guide.led_s = 0;
		own->guide.at = at;
		guide_arrow->set_visible(at && !own->is_at_work(*at, p));
	}
	const float distance = own->guide.at ? ground_distance(*own->guide.at, p) : 0;
	guide_mark->set_visible(distance > kArrowSinks && player->is_visible());
	if (distance <= 0)
		return;

	const bool is_low = distance <= kArrowSinks && !own->hazard_near(p).is_finite(); // seen from above, a high one seems to hang over the ground behind
	const float height = is_low ? 0.8f : 2.4f;
	const Vector3 hover = *own->guide.at + Vector3(0, height + 0.25f * std::sin(5 * own->guide.bob_s), 0);
	guide_arrow->set_position(guide_arrow->get_position().lerp(hover, eased(10, dt)));
	const Basis turn(Vector3(0, 1, 0), std::fmod(2 * own->guide.bob_s, float(Math_TAU)));
	guide_arrow->set_rotation((Basis(Vector3(1, 0, 0), kArrowLeans) * turn).get_euler());
	const Vector2 way = from_above(player->turn_towards(*own->guide.at) - p).normalized();
	guide_mark->set_position(p + on_ground(way * kMarkOrbit - Vector2(0, kMarkBehind), 0.08f));
	guide_mark->set_rotation(Vector3(0, std::atan2(-way.x, -way.y), 0)); // its tip is at -z
}

// --- The bot

Vector2 World::_bot_steer(float dt) {
	own->bot_drop_unwanted(dt);
	if (own->guide.at && own->bot_travel(*own->guide.at))
		return Vector2();
	const std::optional<Vector3> target = own->guide.at ? own->guide.at : own->bot_wander(dt);
	if (!target)
		return Vector2();
	own->bot_check_progress(*target, dt);

	const Vector3 p = player->get_position();
	if (own->step_lock && own->bot.detour.empty() && ground_distance(*target, p) <= kArrived) // it takes nothing until the bot has stepped off
		own->bot.detour = { *target + Vector3(0, 0, p.z > FarmData::kRoadZ ? -3 : 3) };
	while (!own->bot.detour.empty() && ground_distance(own->bot.detour.front(), p) <= kArrived)
		own->bot.detour.erase(own->bot.detour.begin());
	const Vector2 offset = from_above((own->bot.detour.empty() ? *target : own->bot.detour.front()) - p);
	const float distance = offset.length(), stride = std::max(player->speed * player->speed_factor * dt, 0.001f);
	return distance < 0.3f ? Vector2() : offset / distance * std::clamp(distance / stride, 0.05f, 1.0f);
}

void World::Own::bot_drop_unwanted(float dt) {
	bot.idle_s = !guide.at && world->player->stack->count() > 0 ? bot.idle_s + dt : 0;
	if (bot.idle_s <= 15)
		return;
	bot.idle_s = 0;
	while (ItemCore *good = world->player->stack->take())
		good->queue_free();
}

bool World::Own::bot_travel(const Vector3 &target) {
	if (!is_apart(target))
		return false;
	const std::vector<String> nearest = regions_by_distance(world->open_regions, target.x);
	if (nearest.empty())
		return false;
	UtilityFunctions::print("KESTOVA BOT travel ", nearest.front());
	world->travel(nearest.front());
	bot.detour.clear();
	return true;
}

// In a field the guide is silent, and the bot goes from plant to plant.
std::optional<Vector3> World::Own::bot_wander(float dt) {
	const Vector3 p = world->player->get_position();
	const CropField *under_foot = nullptr;
	for (const Field &field : all_fields())
		if (field.crop->contains(p))
			under_foot = field.crop;
	if (!under_foot)
		return std::nullopt;
	bot.wander_s -= dt;
	if (bot.wander_s <= 0 || ground_distance(bot.wander_at, p) <= kArrived) {
		bot.wander_s = 2;
		bot.wander_at = under_foot->random_alive(p, 4);
	}
	return bot.wander_at;
}

// If the bot is caught behind a building, it looks for a way round; in the end it is put on the road.
void World::Own::bot_check_progress(const Vector3 &target, float dt) {
	const Vector3 p = world->player->get_position();
	if ((bot.check_s += dt) < 2)
		return;
	bot.stuck = ground_distance(p, bot.check_at) < kArrived && ground_distance(p, target) > kArrived && !is_at_work(target, p) ? bot.stuck + 1 : 0;
	if (bot.stuck >= 3) {
		world->player->stand_at(Vector3(p.x, 0, FarmData::kRoadZ));
		bot.stuck = 0;
		bot.detour.clear();
	} else if (bot.stuck > 0) {
		bot.detour = bot_way_round(target);
	}
	bot.check_s = 0;
	bot.check_at = world->player->get_position();
}

// Step by step, to the place nearest to the target that can be reached on foot. The buildings are marked first: looking for
// one at every place would take half a frame.
std::vector<Vector3> World::Own::bot_way_round(const Vector3 &target) const {
	const Player *farmer = world->player;
	const Rect2 &land = farmer->own_land();
	const Vector2i corner(land.size / kPace_m), size = corner + Vector2i(1, 1);
	const auto place = [&](int cell) { return on_ground(land.position + Vector2(cell % size.x, cell / size.x) * kPace_m); };
	constexpr int kNew = -1, kWall = -2;
	std::vector<int> came_from(size_t(size.x) * size.y, kNew);
	for (const Rect2 &building : farmer->blockers) {
		const Rect2 walls = building.grow(kFromWalls_m).intersection(land);
		const Vector2i first(((walls.position - land.position) / kPace_m).ceil()), last((walls.get_end() - land.position) / kPace_m);
		for (int row = first.y; row <= std::min(last.y, corner.y) && walls.has_area(); row++)
			for (int column = first.x; column <= std::min(last.x, corner.x); column++)
				came_from[row * size.x + column] = kWall;
	}

	const Vector2i start(((from_above(farmer->get_position()) - land.position) / kPace_m).clamp(Vector2(), Vector2(corner)).round());
	std::vector<int> reached = { start.y * size.x + start.x };
	came_from[reached[0]] = reached[0];
	int nearest = reached[0];
	for (size_t i = 0; i < reached.size() && ground_distance(place(nearest), target) > kPace_m; i++) {
		const int cell = reached[i], column = cell % size.x;
		if (ground_distance(place(cell), target) < ground_distance(place(nearest), target))
			nearest = cell;
		for (const int next : { column > 0 ? cell - 1 : -1, column < size.x - 1 ? cell + 1 : -1, cell - size.x, cell + size.x })
			if (next >= 0 && next < int(came_from.size()) && came_from[next] == kNew) {
				came_from[next] = cell;
				reached.push_back(next);
			}
	}
	std::vector<Vector3> way;
	for (int cell = nearest; cell != reached[0]; cell = came_from[cell])
		way.insert(way.begin(), place(cell));
	return way;
}

} // namespace godot
