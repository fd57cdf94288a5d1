#include "game/data/farm_data.h"

#include "support/lasting.h"

#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

constexpr int kLevels = 20; // of everything that can be upgraded
constexpr int kGuardLevels = 20; // the rest of the guards' ladder doesn't count for the farm's completion

// They keep their price although their region is scaled.
constexpr const char *kUnscaled[] = { "bread_factory", "bread_factory_crew", "land_food", "final" };

// A hauler listed with two levels gets a third, unless it serves a stall, the animals ("@feed") or a dock.
constexpr const char *kTwoLevelPlaces[] = { "stall", "@", "dock" };

void scale_to_region(Dictionary &entry) {
	const String id = entry["id"];
	for (const char *unscaled : kUnscaled)
		if (id == unscaled)
			return;
	const float factor = FarmData::region_cost_mult().get(entry["region"], 1.0);
	if (factor == 1.0f)
		return;
	const Array written = entry["costs"];
	Array costs;
	for (int i = 0; i < written.size(); i++) {
		const float cost = float(int(written[i])) * factor; // a float, not a double: that decides which way a half is rounded
		costs.append(FarmData::to_hundreds(cost));
	}
	entry["costs"] = costs;
}

void add_hauler_level(Dictionary &entry) {
	Array costs = entry["costs"];
	if (String(entry["kind"]) != "hauler" || costs.size() != 2)
		return;
	const String place = entry.get("dst", "");
	if (place == "ahwa")
		return;
	for (const char *start : kTwoLevelPlaces)
		if (place.begins_with(start))
			return;
	costs.append(int(costs[1]) * 2);
}

void extend_ladder(Dictionary &entry) {
	const String kind = entry["kind"];
	Array costs = entry["costs"];
	entry["base"] = kind == "service" ? 0 : kind == "guards" ? kGuardLevels : int(costs.size());
	if (!FarmData::upgrade_kinds().has(kind) || costs.is_empty())
		return;
	const double growth = kind == "harvester" ? 1.12 : 1.3;
	double cost = int(costs[costs.size() - 1]) * 1.5; // grows unrounded
	for (; costs.size() < kLevels; cost *= growth)
		costs.append(FarmData::to_hundreds(cost));
}

Dictionary kitchen_entry(const Dictionary &recipe, const String &product, const Color &roof, float x) {
	Dictionary own;
	own["recipe"] = recipe;
	own["product"] = product;
	own["roof"] = roof;
	own["pad"] = Vector2(x, -2.2f);
	return own;
}

Dictionary crew_entry(const String &factory, const Dictionary &recipe, const String &product) {
	Dictionary own;
	own["factory"] = factory;
	own["kinds"] = recipe.keys();
	own["product"] = product;
	return own;
}

} // namespace

// --- the catalogue and its readers ---

Array &FarmData::entries() {
	static Array &catalog = lasting<Array>();
	return catalog;
}

void FarmData::reset_catalog() {
	entries() = Array();
}

Array FarmData::catalog() {
	if (entries().is_empty())
		build_catalog();
	return entries();
}

Dictionary FarmData::entry_by_id(const String &id) {
	static Dictionary &last_seen = lasting<Dictionary>(); // id: where it was last found; entries come and go
	const Array all = catalog();
	const auto is_at = [&](int64_t i) { return String(Dictionary(all[i]).get(KEY("id"), Variant())) == id; };
	if (const int64_t i = last_seen.get(id, 0); i < all.size() && is_at(i))
		return all[i];
	for (int i = 0; i < all.size(); i++)
		if (is_at(i)) {
			last_seen[id] = i;
			return all[i];
		}
	return Dictionary();
}

bool FarmData::entry_in_region(const Dictionary &entry, const String &region) {
	const bool land = String(entry.get("kind", "")) == "land";
	return String(entry.get(land ? "target" : "region", "")) == region;
}

void FarmData::drop_extras() {
	const Array all = catalog();
	Array kept;
	for (int i = 0; i < all.size(); i++) {
		const Dictionary entry = all[i];
		if (!bool(entry.get("extra", false)))
			kept.append(entry);
	}
	entries() = kept;
}

// --- building it ---

void FarmData::build_catalog() {
	catalog_first();
	Array &all = entries();
	// a hauler's third level follows from its scaled cost
	for (int i = 0; i < all.size(); i++) {
		Dictionary entry = all[i];
		scale_to_region(entry);
		add_hauler_level(entry);
		extend_ladder(entry);
	}
}

void FarmData::add_entry(const String &id, const String &kind, const String &title, const String &region, const Vector2 &pos, const Array &costs, const Array &req, const Dictionary &extra) {
	Dictionary entry;
	entry["id"] = id;
	entry["kind"] = kind;
	entry["title"] = title;
	entry["region"] = region;
	entry["pos"] = pos;
	entry["costs"] = costs;
	entry["req"] = req;
	entry.merge(extra);
	entries().append(entry);
}

void FarmData::add_factory(const String &id, const String &title, const String &region, float x, const Dictionary &recipe, const String &product, const Color &roof, const Array &costs, const Array &crew_costs, const Array &req, int yield) {
	Dictionary own = kitchen_entry(recipe, product, roof, x);
	own["yield"] = yield;
	add_entry(id, "factory", title, region, Vector2(x, -8.5f), costs, req, own);
	add_entry(id + String("_crew"), "crew", title + String(" CREW"), region, Vector2(x, 1.2f), crew_costs, Array::make(id), crew_entry(id, recipe, product));
}

void FarmData::add_restaurant(const String &id, const String &title, const String &region, float x, const Dictionary &recipe, const String &product, const Color &roof, const Array &costs, const Array &crew_costs, const Array &req) {
	add_entry(id, "restaurant", title, region, Vector2(x, -8.5f), costs, req, kitchen_entry(recipe, product, roof, x));
	Dictionary crew = crew_entry(id, recipe, product);
	crew["feed_only"] = true; // a factory's crew carries the product to the dock as well
	add_entry(id + String("_crew"), "crew", title + String(" CREW"), region, Vector2(x, 1.2f), crew_costs, Array::make(id), crew);
}

void FarmData::add_belt(const String &factory, const String &factory_title, const String &region, const Vector2 &tile, const String &depot, const Array &costs) {
	Dictionary own;
	own["factory"] = factory;
	own["depot"] = depot;
	add_entry(factory + String("_belt"), "belt", factory_title + String(" BELTS"), region, tile, costs, Array::make(factory, depot), own);
}

void FarmData::log_line(const Variant &a, const String &b, const String &c, const Variant &d, const String &e) {
	UtilityFunctions::print(a, b, c, d, e);
}

} // namespace godot
