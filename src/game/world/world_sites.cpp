// The building sites at the back of each region: which are free, and how a building moves to one.

#include "game/world/world_own.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/regions.h"
#include "game/economy/farm_bank.h"
#include "game/hud/hud.h"
#include "game/people/player.h"
#include "game/profile/save.h"
#include "support/maths.h"
#include "support/records.h"

#include <godot_cpp/classes/camera3d.hpp>
#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr float kTapReach = 3.6f;
constexpr float kMoveOffer_s = 6;

// clang-format off
// Built in another region than the one that they belong to
struct HomeRegion { const char *id, *home; };
constexpr HomeRegion kHomeRegionOverrides[] = {
	{ "pond_d",     "fish"  },
	{ "calf_pen_c", "ranch" },
};
// clang-format on

String site_name(const String &region, int slot) {
	return vformat("%s:%d", region, slot);
}

bool site_exists(const String &region, int slot) {
	return region != "service" && Region::named(region) >= 0 && slot >= 0 && slot < FarmData::ext_slots(region);
}

bool is_free(const Array &taken, const String &region, int slot) {
	return site_exists(region, slot) && !taken.has(site_name(region, slot)) && !FarmData::slot_blocked(region, slot);
}

// -1 when the region has none
int first_free(const Array &taken, const String &region, std::initializer_list<int> slots = { 0, 1, 2, 3 }) {
	for (int slot : slots)
		if (is_free(taken, region, slot))
			return slot;
	return -1;
}

// The key of a saved pile, after the building `id` has moved by `offset` metres
String key_after_move(const String &key, const String &id, const Vector2 &offset) {
	const int64_t at = key.rfind("@");
	const String owner = key.left(at);
	const PackedStringArray place = key.substr(at + 1).split(",");
	if (at < 0 || place.size() != 2 || (owner != id && !owner.begins_with(id + String("_"))))
		return key;
	return vformat("%s@%d,%d", owner, place[0].to_int() + std::lround(offset.x * 10), place[1].to_int() + std::lround(offset.y * 10));
}

void move_saved_piles(const String &id, const Vector2 &offset) {
	Dictionary state = read_dictionary(Save::instance->farm, "state");
	const Dictionary piles = read_dictionary(state, "piles");
	const Array keys = piles.keys();
	Dictionary moved;
	for (int i = 0; i < keys.size(); i++)
		moved[key_after_move(keys[i], id, offset)] = piles[keys[i]];
	state["piles"] = moved;
	Save::instance->write_file();
}

} // namespace

// --- When a farm is loaded

void World::_relot(const Array &saved_extras) {
	Dictionary open = dictionary_of({ { "eggs", true } });
	const Dictionary bought = read_dictionary(Save::instance->farm, "levels");
	for (const Entry &entry : Entry::all())
		if (entry.kind() == "land" && read_int(bought, entry.id()) > 0)
			open[entry.target()] = true;

	Array taken, placed;
	for (int i = 0; i < saved_extras.size(); i++) {
		Dictionary extra = as_dictionary(saved_extras[i]);
		if (!extra.has("region"))
			continue;
		const Array site = Own::renumbered(taken, open, read_text(extra, "region"), read_int(extra, "slot"));
		extra["region"] = site[0];
		extra["slot"] = site[1];
		placed.append(vformat("%s@%s:%d", read_text(extra, "type"), site[0], site[1]));
	}
	const Array moved = moves.keys();
	for (int i = 0; i < moved.size(); i++)
		if (const Array site = as_array(moves[moved[i]]); site.size() >= 2)
			moves[moved[i]] = Own::renumbered(taken, open, as_text(site[0]), as_int(site[1]));
	UtilityFunctions::print("KESTOVA relot ", placed, " moves=", moves);
}

// Regions once had four sites each. Finds one of today's sites for one of those, and takes it.
Array World::Own::renumbered(Array &taken, const Dictionary &open, const String &region, int old_slot) {
	const int side = old_slot >= 2 ? 1 : 0;
	Dictionary among = open.duplicate();
	among[region] = true;
	for (const String &id : regions_by_distance(among, FarmData::region_x(region))) {
		const bool still_there = side == 1 && FarmData::ext_slots(id) > 2;
		const int slot = still_there ? first_free(taken, id, { old_slot, 0, 1, 2, 3 }) : first_free(taken, id, { side, 1 - side, 2, 3 });
		if (slot >= 0) {
			taken.append(site_name(id, slot));
			return Array::make(id, slot);
		}
	}
	return Array::make(region, side);
}

// The catalogue is the same for all farms of a run: this also undoes the moves of the previous one.
void World::apply_moves() {
	const Array catalog = FarmData::catalog();
	for (int i = 0; i < catalog.size(); i++) {
		Dictionary entry = catalog[i];
		const Array site = read_array(moves, entry["id"]);
		if (site.size() >= 2 && site_exists(as_text(site[0]), as_int(site[1], -1))) {
			if (!entry.has("home_pos")) {
				entry["home_pos"] = entry.get("pos", Vector2());
				entry["home_pad"] = entry.get("pad", entry["home_pos"]);
				entry["home_region"] = entry.get("region", "");
			}
			entry["pos"] = FarmData::slot_middle(site[0], as_int(site[1]));
			entry["pad"] = FarmData::slot_pad(site[0], as_int(site[1]));
			entry["region"] = site[0];
		} else if (entry.has("home_pos")) {
			entry["pos"] = entry.get("home_pos", Variant());
			entry["pad"] = entry.get("home_pad", Variant());
			entry["region"] = entry.get("home_region", Variant());
		}
	}
}

// --- Free sites

// Of two at the same distance, the western one comes first.
std::vector<String> World::Own::regions_by_distance(const Dictionary &among, float x) {
	std::vector<String> ids;
	for (const Region &region : Region::all())
		if (among.has(region.id))
			ids.push_back(region.id);
	std::ranges::stable_sort(ids, {}, [x](const String &id) { return std::abs(FarmData::region_x(id) - x); });
	return ids;
}

Array World::Own::taken_sites() const {
	Array taken;
	for (int i = 0; i < world->extras.size(); i++)
		if (const Dictionary extra = as_dictionary(world->extras[i]); extra.has("region"))
			taken.append(site_name(read_text(extra, "region"), read_int(extra, "slot")));
	const Array sites = world->moves.values();
	for (int i = 0; i < sites.size(); i++)
		if (const Array site = as_array(sites[i]); site.size() >= 2)
			taken.append(site_name(as_text(site[0]), as_int(site[1])));
	return taken;
}

// -1 when the region has none, is closed or is frozen by the bank
int World::Own::free_site_in(const String &region, const Array &taken) const {
	return world->open_regions.has(region) && !world->is_mortgaged(region) ? first_free(taken, region) : -1;
}

Array World::Own::free_site_rects() const {
	const Array taken = taken_sites(), open = world->open_regions.keys();
	Array rects;
	for (int i = 0; i < open.size(); i++)
		for (int slot = 0; slot < FarmData::ext_slots(open[i]); slot++)
			if (!world->is_mortgaged(open[i]) && is_free(taken, open[i], slot))
				rects.append(FarmData::slot_pos(open[i], slot));
	return rects;
}

Array World::free_slot(const String &region) const {
	const Array taken = own->taken_sites();
	for (const String &id : Own::regions_by_distance(open_regions, FarmData::region_x(region)))
		if (const int slot = own->free_site_in(id, taken); slot >= 0)
			return Array::make(id, slot);
	return Array();
}

bool World::place_extra(const String &type) {
	const String home = FarmData::about_kind(type, FarmData::REGION);
	const Array site = home.is_empty() ? Array() : free_slot(home);
	if (site.is_empty())
		return false;
	own->add_extra(dictionary_of({ { "type", type }, { "n", next_extra_n() }, { "region", site[0] }, { "slot", site[1] } }));
	return true;
}

void World::Own::add_extra(const Dictionary &record) {
	world->register_extra(record);
	guide.free_site_at.reset();
	world->_refresh_tiles(); // builds it: its first level is free
	world->_save();
}

// --- Moving

Dictionary World::extra_of(const String &id) const {
	for (int i = 0; i < extras.size(); i++) {
		const Dictionary extra = as_dictionary(extras[i]);
		if (String building = FarmData::extra_id(extra); id == building || id == building + "_w") // a field's workers
			return extra;
	}
	return Dictionary();
}

bool World::in_site(const String &id) const {
	return moves.has(id) || !extra_of(id).is_empty();
}

String World::home_region_of(const String &id) const {
	const Entry entry = read_dictionary(entries_by_id, id);
	if (entry.extra())
		return FarmData::about_kind(read_text(extra_of(id), "type"), FarmData::REGION);
	if (const String kind = entry.kind(); kind != "producer" && kind != "machine")
		return String();
	for (const HomeRegion &stray : kHomeRegionOverrides)
		if (id == stray.id)
			return stray.home;
	return entry.home_region();
}

bool World::is_pledged(const String &id) const {
	return bank->has_loan() && Entry(read_dictionary(entries_by_id, id)).region() == bank->loan->region;
}

Dictionary World::move_targets(const String &id) const {
	Dictionary targets;
	if (is_pledged(id))
		return targets;
	const Array taken = own->taken_sites();
	const String stands_in = in_site(id) ? Entry(read_dictionary(entries_by_id, id)).region() : String();
	for (const Region &region : Region::all())
		if (const int slot = stands_in != region.id ? own->free_site_in(region.id, taken) : -1; slot >= 0)
			targets[region.id] = slot;
	return targets;
}

void World::move_building(const String &id, const String &region, int slot) {
	Dictionary extra = extra_of(id);
	const bool back_home = slot < 0;
	if (visiting || closed || is_pledged(id) || (back_home && !extra.is_empty())) // an extra has no place of its own
		return;
	if (!extra.is_empty()) {
		extra["region"] = region;
		extra["slot"] = slot;
	} else if (back_home) {
		moves.erase(id);
	} else {
		moves[id] = Array::make(region, slot);
	}
	own->feed_given.erase(id);
	UtilityFunctions::print("KESTOVA moved ", id, " to ", region, ":", slot);
	_save();

	if (const Entry entry = read_dictionary(entries_by_id, id); !entry.is_empty()) {
		const Vector2 from = entry.pos();
		move_saved_piles(id, (back_home ? entry.home_pos() : FarmData::slot_middle(region, slot)) - from);
	}
	emit_signal("go_reload");
}

void World::_on_tap(const Vector2 &sp) {
	if (visiting || !camera)
		return;
	const Vector3 from = camera->project_ray_origin(sp), direction = camera->project_ray_normal(sp);
	if (std::abs(direction.y) < 0.01f)
		return;
	const Vector2 tapped = from_above(from - direction * (from.y / direction.y));

	String chosen;
	float nearest = kTapReach;
	const Array ids = stations.keys();
	for (int i = 0; i < ids.size(); i++) {
		const Entry entry = read_dictionary(entries_by_id, ids[i]);
		const float distance = entry.pos().distance_to(tapped);
		if (distance < nearest && !home_region_of(ids[i]).is_empty()) {
			nearest = distance;
			chosen = ids[i];
		}
	}
	offer_move(chosen);
}

void World::offer_move(const String &id) {
	own->move_pending = id;
	own->move_t = kMoveOffer_s;
	hud->show_move(own->move_pending, this);
}

void World::_move_tick(float dt) {
	if (own->move_pending.is_empty())
		return;
	own->move_t -= dt;
	if (own->move_t > 0 && player->move_input.length() <= 0.3f)
		return;
	own->move_pending = String();
	hud->show_move(own->move_pending, this);
}

} // namespace godot
