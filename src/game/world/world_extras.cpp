// What the player adds to the fixed catalogue: copies of buildings, helpers, and the annexes that the farm offers by
// itself when its staff run short of beds or seats. Each is a small saved record, from which entries are made.

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/hud/hud.h"
#include "game/management/farm_schedule.h"
#include "game/models/canteen_models.h"
#include "game/profile/save.h"
#include "game/world/world_own.h"
#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

#include <algorithm>

namespace godot {

namespace {

// The entry ids of the records of one type, in their order
std::vector<String> ids_of_type(const Array &extras, const String &type) {
	std::vector<String> ids;
	for (int i = 0; i < extras.size(); i++)
		if (read_text(extras[i], KEY("type")) == type)
			ids.push_back(FarmData::extra_id(extras[i]));
	return ids;
}

} // namespace

const Dictionary &World::kind_of_extra_type() {
	return FarmData::kind_of_extra_type();
}

Array World::register_extra(const Dictionary &record) {
	const String type = read_text(record, "type");
	const auto build_entries = type == "helper" ? FarmData::build_extra_helper : kind_of_extra_type().has(type) ? FarmData::build_extra_home : FarmData::build_extra;
	const Array entries = build_entries(record);
	for (int i = 0; i < entries.size(); i++)
		entries_by_id[read_text(entries[i], "id")] = entries[i];
	extras.push_back(record);
	return entries;
}

int World::extra_count(const String &type) const {
	return ids_of_type(extras, type).size();
}

int World::next_extra_n() const {
	int highest = 0;
	for (int i = 0; i < extras.size(); i++)
		highest = std::max(highest, read_int(extras[i], KEY("n")));
	return highest + 1;
}

String World::unbuilt_annex(const String &type) const {
	for (const String &id : ids_of_type(extras, type))
		if (level_of(id) == 0)
			return id;
	return String();
}

String World::cheapest_upgrade(const String &type) const {
	std::vector<String> houses = ids_of_type(extras, type);
	houses.insert(houses.begin(), read_text(kind_of_extra_type(), type));
	String cheapest;
	int64_t lowest = INT64_MAX;
	for (const String &id : houses) {
		const int level = level_of(id);
		const Dictionary house = read_dictionary(entries_by_id, id);
		const int64_t cost = next_cost(house);
		const bool holds_more = type == "homes" || CanteenModels::tables(level + 1) > CanteenModels::tables(level);
		if (level > 0 && holds_more && cost > 0 && cost < lowest && !is_mortgaged(read_text(house, "region"))) {
			cheapest = id;
			lowest = cost;
		}
	}
	return cheapest;
}

// An annex is on offer while the staff lack room that no upgrade can give.
void World::check_annexes() {
	if (visiting || building || !schedule->has_homes())
		return;
	const bool forced = Save::switches().has("--annex");
	for (const char *type : { "homes", "canteen" }) {
		const bool needed = schedule->needs_more(type) && cheapest_upgrade(type).is_empty();
		const String pending = unbuilt_annex(type);
		if (pending.is_empty() && (needed || (forced && extra_count(type) == 0)))
			own->offer_annex(type, forced);
		else if (!pending.is_empty() && !needed && !forced)
			drop_annex(pending);
	}
}

void World::Own::offer_annex(const String &type, bool build_at_once) {
	const Array site = world->free_slot("eggs");
	if (site.is_empty())
		return;
	const Dictionary record = dictionary_of({ { "type", type }, { "n", world->next_extra_n() }, { "region", site[0] }, { "slot", site[1] }, { "k", world->extra_count(type) + 1 } });
	const Array entries = world->register_extra(record);
	if (build_at_once)
		world->apply_level(entries[0], 1, true);
	world->_refresh_tiles();
	world->_save();
	world->hud->toast(type == "homes" ? "ROOM FOR ANOTHER WORKERS' HOME BEHIND THE FARM" : "ROOM FOR ANOTHER CANTEEN BEHIND THE FARM", Hud::INFO);
	UtilityFunctions::print("KESTOVA annex ", record, " beds=", world->schedule->bed_count(), " sleep=", world->schedule->bed_demand(), " seats=", world->schedule->seat_count(), " lunch=", world->schedule->seat_demand());
}

void World::drop_annex(const String &id) {
	for (int i = extras.size() - 1; i >= 0; i--)
		if (kind_of_extra_type().has(read_text(extras[i], "type")) && FarmData::extra_id(extras[i]) == id)
			extras.remove_at(i);
	entries_by_id.erase(id);
	Array catalog = FarmData::catalog();
	for (int i = catalog.size() - 1; i >= 0; i--)
		if (read_text(catalog[i], KEY("id")) == id)
			catalog.remove_at(i);

	drop_tile(id);
	own->refund(id, 0);
	paid.erase(id); // the next annex may get the same id
	_mark_free_sites();
	_save();
	UtilityFunctions::print("KESTOVA annex dropped ", id);
}

// For developers: every entry at its top level, and three more helpers at every post. No land is open yet, so there is
// no site for a copy of a building.
void World::_max_farm() {
	Array catalog = FarmData::catalog();
	int n = 2000;
	for (int i = 0; i < catalog.size(); i++) {
		const Entry entry = catalog[i];
		if (entry.kind() != "hauler" || entry.extra())
			continue;
		for (int copy = 0; copy < 3; copy++) {
			const Dictionary record = dictionary_of({ { "type", "helper" }, { "of", entry.id() }, { "n", n++ } });
			if (!entries_by_id.has(FarmData::extra_id(record))) // from an earlier run
				register_extra(record);
		}
	}
	for (int i = 0; i < catalog.size(); i++)
		levels[read_text(catalog[i], "id")] = read_array(catalog[i], "costs").size();
	Save::instance->farm["levels"] = levels.duplicate();
	UtilityFunctions::print("MAXFARM nodes=", catalog.size(), " extras=", extras.size());
}

} // namespace godot
