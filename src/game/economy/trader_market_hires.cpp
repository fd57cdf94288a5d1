// What the trader sells that stays: more buildings, more helpers, better tools.

#include "game/economy/trader_market.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/hud/hud.h"
#include "game/management/farm_security.h"
#include "game/people/hauler.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/lasting.h"
#include "support/records.h"

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

// clang-format off
constexpr MarketTool kTools[] = {
	{ "stack", "BIGGER STACK +6",  1500, 1.6, 12 },
	{ "shoes", "FASTER SHOES +8%", 1200, 1.8, 6 },
};
// clang-format on

// Each copy that the farm already has makes the next one dearer by half the first cost.
int64_t copy_price(const Entry &entry, int copies, int factor = 1) {
	const Array costs = entry.costs();
	return FarmData::to_hundreds((1 + 0.5 * copies) * factor * (costs.is_empty() ? 0 : double(costs[0])));
}

bool is_post(const Entry &entry) {
	return entry.kind() == WORD("hauler") && !entry.extra();
}

} // namespace

// --- Buildings

Array TraderMarket::extra_kinds() const {
	Array open;
	const Array kinds = FarmData::kinds().keys();
	for (int i = 0; i < kinds.size(); i++) {
		const String kind = kinds[i];
		if (world->open_regions.has(FarmData::about_kind(kind, FarmData::REGION)) && (FarmData::about_kind(kind, FarmData::ENTRY_KIND) != "machine" || world->level_of(FarmData::about_kind(kind, FarmData::ORIGINAL)) > 0))
			open.append(kind);
	}
	return open;
}

int64_t TraderMarket::extra_price(const String &kind) const {
	return copy_price(FarmData::entry_by_id(FarmData::about_kind(kind, FarmData::ORIGINAL)), world->extra_count(kind), FarmData::about_kind(kind, FarmData::ENTRY_KIND) == "field" ? 3 : 1);
}

String TraderMarket::buy_extra(const String &kind) {
	if (!FarmData::kinds().has(kind))
		return "NOT AVAILABLE";
	if (world->free_slot(FarmData::about_kind(kind, FarmData::REGION)).is_empty())
		return world->no_free_land(true);
	if (!pay(extra_price(kind)))
		return "NOT ENOUGH MONEY";
	world->place_extra(kind);
	emit_signal("changed");
	return String();
}

// --- Helpers

std::vector<HelperOffer> TraderMarket::helper_offers() const {
	Dictionary hired; // post: how many
	for (int i = 0; i < world->extras.size(); i++)
		if (const Dictionary extra = world->extras[i]; read_text(extra, KEY("type")) == WORD("helper")) {
			const String post = read_text(extra, KEY("of"));
			hired[post] = read_int(hired, post) + 1;
		}

	std::vector<HelperOffer> helpers;
	for (const Entry &entry : Entry::all()) {
		const String id = entry.id();
		if (!is_post(entry) || world->level_of(id) == 0 || world->is_mortgaged(entry.region())) // a helper would stand idle there
			continue;
		const int count = read_int(hired, id);
		helpers.push_back({ id, entry.title(), std::max<int64_t>(100, copy_price(entry, count)), count, entry });
	}
	return helpers;
}

int TraderMarket::unopened_posts() const {
	int count = 0;
	for (const Entry &entry : Entry::all())
		count += is_post(entry) && world->level_of(entry.id()) == 0;
	return count;
}

String TraderMarket::helper_role_text(const Dictionary &job) {
	const String target = read_text(job, "dst"), role = Hauler::role_of(target);
	if (role == "loader")
		return "LOADS THE TRUCK FOR THE TRADER";

	const Array kinds = read_array(job, "kinds");
	PackedStringArray titles;
	for (int i = 0; i < kinds.size(); i++)
		titles.append(Good::title(kinds[i]));
	const String goods = String(" + ").join(titles);
	if (role == "feed")
		return vformat("BRINGS %s TO THE ANIMALS", goods);
	if (role == "seller")
		return vformat("PUTS %s ON THE STALL FOR CUSTOMERS", goods);
	return vformat("BRINGS %s TO THE %s", goods, Entry::of(target).title(target.to_upper()));
}

bool TraderMarket::hire(const String &id, int64_t price) {
	if (id == "guards")
		return world->security->hire_missing(price);
	if (!pay(price))
		return false;
	world->add_helper(id);
	world->purchases++;
	world->recent_fixes[id] = clock_s();
	emit_signal("changed");
	return true;
}

// --- Tools

std::span<const MarketTool> TraderMarket::tools() {
	return kTools;
}

const MarketTool *TraderMarket::_tool(const String &kind) {
	for (const MarketTool &tool : kTools)
		if (kind == tool.kind)
			return &tool;
	return nullptr;
}

int TraderMarket::tool_level(const String &tool) const {
	return read_int(world->tools, tool);
}

bool TraderMarket::tool_maxed(const String &tool) const {
	const MarketTool *row = _tool(tool);
	return !row || tool_level(tool) >= row->cap;
}

int64_t TraderMarket::tool_price(const String &tool) const {
	const MarketTool *row = _tool(tool);
	return row ? FarmData::to_hundreds(std::pow(row->growth, tool_level(tool)) * row->base_price) : 0;
}

bool TraderMarket::buy_tool(const String &tool) {
	if (tool_maxed(tool) || !pay(tool_price(tool)))
		return false;
	_add_tool(tool);
	emit_signal("changed");
	return true;
}

void TraderMarket::_add_tool(const String &tool) {
	world->add_tool(tool);
	world->hud->toast(vformat("%s!", _tool(tool)->title), Hud::GOOD);
}

} // namespace godot
