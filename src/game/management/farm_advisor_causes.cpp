// Following a good that is short up its chain of makers, and what to build so that there is more of it.

#include "game/management/farm_advisor.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/economy/farm_bank.h"
#include "game/economy/trader_market.h"
#include "game/stations/machine.h"
#include "game/stations/producer.h"
#include "game/world/world.h"
#include "support/clock.h"
#include "support/lasting.h"
#include "support/records.h"

#include <algorithm>

namespace godot {

namespace {

constexpr int kMostSteps = 3; // up the chain
constexpr size_t kMostFixes = 3;
constexpr float kStarved_s = 3;
constexpr double kLongShortage_s = 300;
constexpr double kSnapshot_s = 30, kLeastMeasured_s = 60;
constexpr size_t kSnapshotsKept = 5;

constexpr const char *kMakerKinds[] = { "producer", "machine", "factory", "field", "restaurant" };

// Built or not, in the catalogue's order. Stalls and crews name a product too, but make none.
std::vector<Dictionary> makers_of(const String &good) {
	std::vector<Dictionary> makers;
	for (const Entry &entry : Entry::all()) {
		if (entry.good() != good && !entry.flavors().has(good))
			continue;
		if (const String kind = entry.kind(); std::ranges::any_of(kMakerKinds, [&](const char *maker) { return kind == maker; }))
			makers.push_back(entry);
	}
	return makers;
}

// Empty for anything that isn't a machine, or has all that it needs
String first_missing(const Node *station) {
	const auto *machine = Object::cast_to<Machine>(station);
	const Array missing = machine ? machine->missing() : Array();
	return missing.is_empty() ? String() : String(missing[0]);
}

Producer *starved_house(Node *station) {
	auto *house = Object::cast_to<Producer>(station);
	return house && house->trough && house->hunger > kStarved_s && house->can_process() ? house : nullptr;
}

} // namespace

// --- The chain

FarmAdvisor::Cause FarmAdvisor::trace_cause(const String &kind, const String &dst) {
	Cause chain = _follow_chain(kind, dst);
	const std::vector<String> &why = chain.why;
	Fixes &picked = chain.fixes;
	const String root = why.back();
	const bool scarce = take_stock(root) < kPlenty;

	Fixes fixes;
	if (scarce)
		if (const auto own = market_fix(kind, dst), market = own ? own : market_fix(root, String()); market)
			fixes.push_back(*market);
	picked.resize(std::min(picked.size(), kMostFixes - 1 - fixes.size())); // the last place is for making more
	const auto is_picked = [&](const AlertFix &fix) { return std::ranges::find(picked, fix.text, &AlertFix::text) != picked.end(); };
	if (scarce) {
		if (const AlertFix supply = supply_fix(root); !is_picked(build_fix(root))) // else it might say that there is nothing to build
			picked.push_back(supply);
	} else if (picked.empty()) {
		const String taker = why.size() > 1 ? supplier_of(why[why.size() - 2]) : dst;
		// A restaurant's counter is no building of its own: a belt fills it.
		const bool is_hauled = !world->entries_by_id.has(taker) || world->is_hauled(root, _helpers_name(taker));
		picked.push_back({ is_hauled ? vformat("%s READY - THE HELPERS ARE ON IT", Good::name_of(root)) : vformat("%s READY - BRING SOME TO THE %s", Good::name_of(root), _title_of(taker)) });
	}

	for (const AlertFix &fix : picked)
		if (std::ranges::find(fixes, fix.text, &AlertFix::text) == fixes.end())
			fixes.insert(fix.action == AlertFix::HIRE ? fixes.begin() : fixes.end(), fix);
	return { why, fixes };
}

// Includes every fix for carrying and feeding that turns up on the way
FarmAdvisor::Cause FarmAdvisor::_follow_chain(const String &kind, const String &dst) {
	Cause chain = { { kind }, {} };
	haul_fixes(kind, dst, chain.fixes);
	for (int step = 0; step < kMostSteps; step++) {
		const String supplier = supplier_of(chain.why.back());
		Node *station = world->station<Node>(supplier);
		if (Producer *house = starved_house(station); house && take_stock(chain.why.back()) < kPlenty)
			_add_feed_fixes(house, chain.fixes);
		const String next = first_missing(station);
		if (next.is_empty() || std::ranges::find(chain.why, next) != chain.why.end())
			break;
		chain.why.push_back(next);
		haul_fixes(next, supplier, chain.fixes);
	}
	return chain;
}

// A maker that lacks something itself, or else the first. Never a field: it lacks nothing and can't be moved closer.
String FarmAdvisor::supplier_of(const String &kind) const {
	String first;
	for (const Dictionary &maker : makers_of(kind)) {
		if (_is_frozen(maker))
			continue;
		const String id = maker[KEY("id")];
		Node *station = world->station<Node>(id);
		if (starved_house(station) || !first_missing(station).is_empty())
			return id;
		if (station && first.is_empty())
			first = id;
	}
	return first;
}

// --- Making more

AlertFix FarmAdvisor::supply_fix(const String &kind) {
	const double short_for_s = clock_s() - short_since.try_emplace(kind, clock_s()).first->second;
	const std::optional<double> made = rate_per_min("made:" + kind);
	if (maker_count(kind) == 0 || made == 0.0 || (short_for_s >= kLongShortage_s && rate_per_min("sold:" + kind) > made))
		return build_fix(kind);
	return { vformat("MORE %s ON THE WAY - NOTHING TO BUILD", Good::name_of(kind)) };
}

AlertFix FarmAdvisor::build_fix(const String &kind) const {
	String unbuilt, upgrade;
	int lowest_level = INT32_MAX;
	bool has_maker = false;
	for (const Dictionary &maker : makers_of(kind)) {
		const int level = world->level_of(maker[KEY("id")]);
		if (level > 0 && _is_frozen(maker))
			return _pay_fix();
		has_maker |= level > 0;
		if (level == 0) {
			if (unbuilt.is_empty() && world->open_regions.has(maker[KEY("region")]) && world->is_for_sale(maker))
				unbuilt = maker[KEY("id")];
		} else if (const String target = upgrade_target(maker); !target.is_empty() && level < lowest_level) {
			upgrade = target;
			lowest_level = level;
		}
	}
	if (!upgrade.is_empty())
		return { vformat("UPGRADE THE %s (MORE %s)", _title_of(upgrade), Good::name_of(kind)), pad_pos(upgrade) };
	if (!unbuilt.is_empty())
		return { vformat("BUILD ANOTHER %s", _title_of(unbuilt)), pad_pos(unbuilt) };
	if (const auto extra = _extra_fix(kind))
		return *extra;
	return { has_maker ? vformat("MAKE MORE %s", Good::name_of(kind)) : TraderMarket::gate_text(kind, *world) };
}

// A field gives more through its workers.
String FarmAdvisor::upgrade_target(const Entry &entry) const {
	const String id = entry.id();
	if (entry.kind() != WORD("field"))
		return world->is_for_sale(entry) ? id : String();
	for (const Entry &other : Entry::all())
		if (other.field() == id && other.kind() == WORD("workers") && world->is_for_sale(other))
			return other.id();
	return String();
}

std::optional<AlertFix> FarmAdvisor::_extra_fix(const String &kind) const {
	const Array on_sale = world->market ? world->market->extra_kinds() : Array();
	for (int i = 0; i < on_sale.size(); i++)
		if (const Array row = read_array(FarmData::kinds(), on_sale[i]); String(row[FarmData::PRODUCT]) == kind && extra_ready(row))
			return AlertFix{ vformat("BUILD ANOTHER %s", row[FarmData::TITLE]), nowhere(), AlertFix::EXTRA, on_sale[i] };
	return {};
}

// A second machine helps only where the first can't keep up with what it is brought.
bool FarmAdvisor::extra_ready(const Array &row) const {
	if (String(row[FarmData::ENTRY_KIND]) != "machine")
		return true;
	const Machine *machine = world->station<Machine>(row[FarmData::ORIGINAL]);
	if (!machine)
		return false;
	const Dictionary accepts = machine->in_zone->accepts;
	const Array inputs = accepts.keys();
	for (int i = 0; i < inputs.size(); i++)
		if (2 * machine->in_zone->room(inputs[i]) > read_int(accepts, inputs[i]))
			return false;
	return true;
}

// --- What the farm has

int FarmAdvisor::maker_count(const String &kind) const {
	return int(std::ranges::count_if(makers_of(kind), [this](const Dictionary &maker) { return world->stations.has(maker[KEY("id")]) && !_is_frozen(maker); }));
}

bool FarmAdvisor::_is_frozen(const Entry &entry) const {
	return world->is_mortgaged(entry.region());
}

AlertFix FarmAdvisor::_pay_fix() const {
	return { world->bank->call_to_pay(), nowhere(), AlertFix::PAY };
}

int FarmAdvisor::take_stock(const String &kind) const {
	int stock = 0;
	for (int i = 0; i < world->zones.size(); i++)
		if (const Zone *zone = Object::cast_to<Zone>(world->zones[i]); zone->active && zone->pile && zone->mode == WORD("take"))
			stock += zone->pile->count_kind(kind);
	return stock;
}

Vector3 FarmAdvisor::pad_pos(const String &id) const {
	const Entry entry = read_dictionary(world->entries_by_id, id);
	return world->is_for_sale(entry) ? world->tile_place(entry) : nowhere();
}

String FarmAdvisor::_title_of(const String &id) const {
	return Entry(read_dictionary(world->entries_by_id, id)).title(id);
}

// --- How fast goods are made and sold

void FarmAdvisor::snapshot_flow() {
	if (!history.empty() && clock_s() - history.back().at < kSnapshot_s)
		return;
	Dictionary counts = world->flow_total.duplicate();
	const Array keys = World::flow().keys();
	for (int i = 0; i < keys.size(); i++)
		counts[keys[i]] = flow_count(keys[i]);
	history.push_back({ clock_s(), counts });
	if (history.size() > kSnapshotsKept)
		history.pop_front();
}

int64_t FarmAdvisor::flow_count(const String &key) const {
	return read_int64(World::flow(), key) + read_int64(world->flow_total, key);
}

std::optional<double> FarmAdvisor::rate_per_min(const String &key) const {
	const double measured_s = history.empty() ? 0 : clock_s() - history.front().at;
	if (measured_s < kLeastMeasured_s)
		return {};
	return double(flow_count(key) - read_int64(history.front().counts, key)) * 60 / measured_s;
}

} // namespace godot
