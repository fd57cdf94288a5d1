#include "game/data/farm_data.h"

#include "support/lasting.h"
#include "support/records.h"

#include <godot_cpp/variant/utility_functions.hpp>

namespace godot {

namespace {

// The house needs room around it, more on its right and in front.
constexpr float kHouseLeft = 4, kHouseBehind = 4.5f, kHouseWidth = 8.5f, kHouseDepth = 9.5f;

Array add_to(Array catalog, const Array &made) {
	catalog.append_array(made);
	return made;
}

// A record's serial number: 0 when it has none, -1 when the game can't have given it.
int serial_of(const Dictionary &record) {
	const int64_t n = record.has("n") ? read_int64(record, "n", -1) : 0;
	return n >= 0 && n <= INT32_MAX ? int(n) : -1;
}

struct Site {
	String region;
	int slot = -1;
	int n = 0;
	float x = 0, z = 0;
};

bool read_site(const Dictionary &record, const String &type, Site &site) {
	site.region = read_text(record, "region");
	site.slot = read_int(record, "slot", -1);
	site.n = serial_of(record);
	if (FarmData::region_by_id(site.region).is_empty() || site.slot < 0 || site.slot >= FarmData::kMostSlots || site.n < 0) {
		UtilityFunctions::print("KESTOVA extra ", type, ": bad record ", record);
		return false;
	}
	site.x = FarmData::slot_x(site.region, site.slot);
	site.z = FarmData::row_z(site.slot);
	return true;
}

// The first level was paid when the player bought the copy.
Array costs_after_first(const Dictionary &model) {
	Array costs = Array(model["costs"]).duplicate();
	costs[0] = 0;
	return costs;
}

} // namespace

const Dictionary &FarmData::kind_of_extra_type() {
	static const Dictionary &table = lasting(dictionary_of({ { "homes", "worker_homes" }, { "canteen", "canteen" } }));
	return table;
}

String FarmData::extra_id(const Dictionary &record) {
	return vformat("x_%s_%d", read_text(record, KEY("type")), read_int(record, KEY("n")));
}

Array FarmData::build_extra(const Dictionary &record) {
	const String type = record.get("type", "");
	if (!kinds().has(type)) {
		UtilityFunctions::print("KESTOVA unknown extra type ", type, ": skipped");
		return Array();
	}
	const Array kind = kinds().get(type, Array());
	if (kind.size() <= ORIGINAL) {
		UtilityFunctions::print("KESTOVA extra ", type, ": bad template");
		return Array();
	}
	const Dictionary original = entry_by_id(kind[ORIGINAL]);
	if (original.is_empty()) {
		log_line("KESTOVA extra ", type, ": template node ", kind[ORIGINAL], " missing");
		return Array();
	}
	Site site;
	if (!read_site(record, type, site))
		return Array();

	const String id = extra_id(record);
	const Vector2 pos(site.x, site.z);
	const Vector2 pad = slot_pad(site.region, site.slot);
	const Array costs = costs_after_first(original);
	const String entry_kind = kind[ENTRY_KIND];

	if (entry_kind == "producer")
		return add_to(entries(), Array::make(dictionary_of({
			{ "id", id }, { "kind", "producer" }, { "title", kind[TITLE] }, { "region", site.region }, { "pos", pos }, { "costs", costs }, { "req", Array() },
			{ "product", kind[PRODUCT] }, { "pad", pad },
			{ "extra", true }, { "base", 0 },
		})));

	if (entry_kind == "machine") {
		const Dictionary recipe = original["recipe"];
		const Dictionary flavors = original.get("flavors", Dictionary());
		return add_to(entries(), Array::make(dictionary_of({
			{ "id", id }, { "kind", "machine" }, { "title", kind[TITLE] }, { "region", site.region }, { "pos", pos }, { "costs", costs }, { "req", Array() },
			{ "recipe", recipe }, { "product", original["product"] }, { "roof", original["roof"] }, { "yield", original.get("yield", 1) }, { "flavors", flavors },
			{ "pad", pad }, { "alias", original["id"] }, { "feed_kinds", recipe.keys() },
			{ "out_kinds", flavors.is_empty() ? Array::make(original["product"]) : flavors.keys() }, { "carry_to", kind[CARRY_TO] },
			{ "extra", true }, { "base", 0 },
		})));
	}

	// A field has no further costs; its workers have the levels.
	const Dictionary field = dictionary_of({
		{ "id", id }, { "kind", "field" }, { "title", kind[TITLE] }, { "region", site.region }, { "pos", pos }, { "costs", Array::make(0) }, { "req", Array() },
		{ "crop", kind[PRODUCT] }, { "rect", slot_pos(site.region, site.slot) }, { "pallet", Vector2(site.x - 1.4f, site.z + 5.2f) }, { "bed", crop_colors().get(kind[PRODUCT], Color()) },
		{ "extra", true }, { "base", 0 },
	});
	const Dictionary workers = dictionary_of({
		{ "id", id + String("_w") }, { "kind", "workers" }, { "title", "WORKERS" }, { "region", site.region }, { "pos", Vector2(site.x + 2.0f, site.z + 5.3f) }, { "costs", costs }, { "req", Array::make(id) },
		{ "field", id },
		{ "extra", true }, { "base", 0 },
	});
	return add_to(entries(), Array::make(field, workers));
}

Array FarmData::build_extra_home(const Dictionary &record) {
	const String type = record.get("type", "");
	const bool homes = type == "homes";
	const Dictionary model = entry_by_id(read_text(kind_of_extra_type(), type));
	Site site;
	if (!read_site(record, type, site))
		return Array();
	const int k = read_int(record, "k", 1, 1); // its number among those of its type: each costs more than the last

	Array costs = Array(model["costs"]).duplicate();
	costs[0] = to_hundreds((1 + 0.5 * k) * double(costs[0]));
	const Vector2 pad = slot_pad(site.region, site.slot);
	return add_to(entries(), Array::make(dictionary_of({
		{ "id", extra_id(record) }, { "kind", model["kind"] }, { "title", homes ? "ANOTHER WORKERS' HOME" : "ANOTHER CANTEEN" }, { "region", site.region },
		{ "pos", pad }, { "pad", pad }, { "at", Vector2(site.x, site.z) }, { "costs", costs }, { "req", Array::make(model["id"]) },
		{ "extra", true }, { "annex", true }, { "base", 0 },
	})));
}

Array FarmData::build_extra_helper(const Dictionary &record) {
	const String of = read_text(record, "of");
	const Dictionary model = entry_by_id(of);
	if (model.is_empty()) {
		log_line("KESTOVA extra ", "helper", ": template node ", of, " missing");
		return Array();
	}
	const int n = serial_of(record);
	if (n < 0) {
		UtilityFunctions::print("KESTOVA extra helper: bad record ", record);
		return Array();
	}
	Dictionary helper = model.duplicate(true);
	helper["id"] = vformat("x_helper_%d", n);
	helper["costs"] = Array::make(0);
	helper["req"] = Array();
	helper["extra"] = true;
	helper["base"] = 0;
	return add_to(entries(), Array::make(helper));
}

bool FarmData::slot_blocked(const String &region, int slot) {
	const Rect2 building = slot_pos(region, slot).grow(1.5f);
	const Rect2 tile = Rect2(slot_pad(region, slot), Vector2()).grow(1.4f);
	const auto overlaps = [&](const Rect2 &area) { return area.intersects(building) || area.intersects(tile); };

	const Vector3 house = house_pos();
	if (overlaps(Rect2(house.x - kHouseLeft, house.z - kHouseBehind, kHouseWidth, kHouseDepth)))
		return true;
	const Variant rect = "rect", block = "block"; // made once, not for each entry
	const Array all = catalog();
	for (int i = 0; i < all.size(); i++) {
		const Dictionary entry = all[i];
		// the player's own fields lie in slots, and the world knows which of those are taken
		if (entry.has(rect) && overlaps(entry[rect]) && String(entry["kind"]) == "field" && !bool(entry.get("extra", false)))
			return true;
		if (entry.has(block) && overlaps(entry[block]))
			return true;
	}
	return false;
}

} // namespace godot
