// The farm's progress is the sum of all its levels. What is on offer follows from that and from each entry's needs.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/economy/farm_gifts.h"
#include "game/hud/hud.h"
#include "game/management/farm_security.h"
#include "game/management/farm_water.h"
#include "game/net/net.h"
#include "game/people/player.h"
#include "game/sound/sfx.h"
#include "game/world/unlock_tile.h"
#include "game/world/world_own.h"
#include "support/color.h"
#include "support/lasting.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/engine.hpp>
#include <godot_cpp/classes/time.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

constexpr float kNextTileAfter_s = 0.45f; // the one that was paid has shrunk away by then

bool is_building(const String &kind) {
	return kind == "producer" || kind == "machine" || kind == "factory" || kind == "restaurant" || kind == "stall";
}

} // namespace

int World::level_sum() const {
	const Array all = levels.values();
	int sum = 0;
	for (int i = 0; i < all.size(); i++)
		sum += int(all[i]);
	return sum;
}

int World::farm_level() const {
	return FarmData::level_for_xp(level_sum());
}

int64_t World::next_cost(const Entry &entry) const {
	const Array costs = entry.costs();
	const int level = level_of(entry.id());
	return level < costs.size() ? int64_t(costs[level]) : -1;
}

// Each is an id, or an id and a level: "coop_a@2".
std::optional<World::Own::Need> World::Own::unmet_need(const Entry &entry) const {
	const Array needs = entry.req();
	for (int i = 0; i < needs.size(); i++) {
		const String text = needs[i];
		const int at = text.find(WORD("@"));
		const Need need = at < 0 ? Need{ text, 1 } : Need{ text.substr(0, at), int(text.substr(at + 1).to_int()) };
		if (world->level_of(need.id) < need.level)
			return need;
	}
	return std::nullopt;
}

bool World::reqs_met(const Entry &entry) const {
	return !own->unmet_need(entry);
}

bool World::is_offered(const Entry &entry) const {
	const int needed = FarmData::land_level(entry.id());
	return (needed == 0 || farm_level() >= needed) && reqs_met(entry);
}

// For loops over the catalogue, which sum the levels once
bool World::Own::is_offered_at(const Entry &entry, int level_of_farm) const {
	return level_of_farm >= FarmData::land_level(entry.id()) && world->reqs_met(entry);
}

// Guards and water workers have a tile only while the farm has work for another. Land that the bank has frozen sells
// nothing but the next land. A house sells nothing while some of its animals are on offer, because they may come back.
bool World::Own::is_held_back(const Entry &entry) const {
	const String kind = entry.kind();
	if (kind == WORD("guards") && !world->security->has_guard_room())
		return true;
	if (kind == WORD("waterman") && !world->water->shortage())
		return true;
	if (kind != WORD("land") && world->is_mortgaged(entry.region()))
		return true;
	return kind == WORD("producer") && has_animals_on_offer(entry.id());
}

bool World::is_for_sale(const Entry &entry) const {
	return next_cost(entry) > 0 && is_offered(entry) && !own->is_held_back(entry);
}

bool World::_auto_build_free() {
	bool any = false;
	for (bool granted = true; granted;) {
		granted = false;
		for (const Entry &entry : Entry::all()) {
			if (next_cost(entry) != 0 || !is_offered(entry))
				continue;
			apply_level(entry, level_of(entry.id()) + 1, building);
			any = granted = true;
		}
	}
	return any;
}

void World::_refresh_tiles() {
	if (closed) // the catalogue may be the next farm's by now
		return;
	if (_auto_build_free()) {
		_tune_stations();
		_update_progress();
	}
	const int level = farm_level();
	for (const Entry &entry : Entry::all()) {
		const String id = entry.id();
		const int64_t cost = next_cost(entry);
		const bool due = cost > 0 && reqs_met(entry), too_early = FarmData::land_level(id) > level;
		_lock_sign(entry, due && too_early);
		if (!due || too_early || own->is_held_back(entry))
			drop_tile(id);
		else if (!tiles.has(id))
			_make_tile(entry, cost);
	}
	_mark_free_sites();
}

void World::_on_tile_done(UnlockTile *t) {
	const Entry entry = t->d;
	const String id = entry.id(), kind = entry.kind();
	purchases++;
	own->guide.free_site_at.reset();
	own->hold_off_under_foot(t);
	tiles.erase(id);
	own->tile_cache.clear();
	paid.erase(id);
	if (kind == "producer" && t->lvl > 0) // the first level is the house itself
		note_bought_place(id, t->price);
	_burst(t->get_global_position() + Vector3(0, 0.5f, 0), "ffd54f"_c);

	const int level = level_of(id) + 1;
	apply_level(entry, level, false);
	_tune_stations();
	if (UnlockTile *served = kind == "hauler" ? tile_of(entry.dst()) : nullptr)
		served->set_title(tile_text(served->d, level_of(entry.dst())));

	Sfx::instance->buzz(40);
	mission_event("upgrade", "", 1);
	if (kind == "land")
		mission_event("land", "", 1);
	_post_build(entry, level);
	const int64_t played_s = Time::get_singleton()->get_ticks_msec() / 1000 * Engine::get_singleton()->get_time_scale();
	UtilityFunctions::print("KESTOVA bought ", id, " lv", level, " money_left=", money, " t=", played_s);
	_update_progress();
	_save();
	hud->request_refresh(); // an open card may show a price or a loan that depends on what is built
	after(this, kNextTileAfter_s, [this] { _refresh_tiles(); });
}

void World::_update_progress() {
	const FarmData::Progress progress = FarmData::progress(levels);
	hud->set_progress(progress.built, progress.total);
	built_percent = progress.percent();
	if (!building && !visiting)
		gifts->on_farm_progress(built_percent);
	const int level = farm_level(), told = own->level_told.value_or(level);
	own->level_told = std::max(told, level); // a level that was lost is no news when it comes back
	if (told < level && !building)
		_level_up_news();
}

// The next land, if only the farm's level keeps it shut
std::optional<World::LandToCome> World::land_to_come() const {
	for (const Entry &entry : Entry::all())
		if (const int opens_at = FarmData::land_level(entry.id()); opens_at > 0 && level_of(entry.id()) == 0 && reqs_met(entry)) {
			const int missing = FarmData::xp_for_level(opens_at) - level_sum();
			return missing > 0 ? std::optional(LandToCome{ entry.title(), opens_at, missing }) : std::nullopt;
		}
	return std::nullopt;
}

// Names the next land, unless it only waits for a building.
void World::_level_up_news() {
	const int level = farm_level();
	String text = vformat("LEVEL %d!", level);
	for (const Entry &entry : Entry::all())
		if (const int opens_at = FarmData::land_level(entry.id()); opens_at > 0 && level_of(entry.id()) == 0) {
			if (is_offered(entry))
				text += vformat(" %s IS FOR SALE", entry.title());
			else if (opens_at > level)
				text += vformat(" NEXT: %s AT LEVEL %d", entry.title(), opens_at);
			break;
		}
	hud->toast(text, Hud::GOOD);
	_refresh_tiles();
}

// For the friends' feed, with how much it matters
void World::_post_build(const Entry &entry, int level) {
	Net *net = Net::instance;
	if (!net->online())
		return;
	const String kind = entry.kind(), title = entry.title();
	if (kind == "land")
		net->post_act("BOUGHT NEW LAND: " + title, 2, "");
	else if (level == 1 && is_building(kind))
		net->post_act("BUILT " + title, 1, "");
	else if (level % 10 == 0)
		net->post_act(vformat("%s REACHED LV%d", title, level), 1, "");
	else
		net->post_act("UPGRADED " + title, 0, "");
}

} // namespace godot
