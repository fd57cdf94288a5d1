#include "game/economy/region_goals.h"

#include "game/data/entry.h"
#include "game/data/farm_data.h"
#include "game/data/goods.h"
#include "game/data/regions.h"
#include "game/economy/achievements.h"
#include "game/economy/farm_gifts.h"
#include "game/economy/rewards.h"
#include "game/hud/hud.h"
#include "game/net/net.h"
#include "game/sound/sfx.h"
#include "game/world/world.h"
#include "support/counted.h"
#include "support/fn_callable.h"
#include "support/lasting.h"
#include "support/random.h"
#include "support/records.h"
#include "support/timer.h"

#include <godot_cpp/classes/time.hpp>

#include <algorithm>
#include <cmath>

namespace godot {

namespace {

constexpr int kBuildingsAsked = 5, kOrdersAsked = 3, kLevelAsked = 5;
constexpr double kSalesAsked = 1200; // at the base price
constexpr double kCheckEvery_s = 2;

const Color kConfetti[] = { "ffd54f"_c, "f06292"_c, "4fc3f7"_c, "81c784"_c, "ff8a65"_c };

// A region's own buildings, wherever they stand now: those that the player added don't count.
struct RegionBuildings {
	int count = 0, built = 0;
	int highest = 0; // level
	bool factory = false; // for this, an added one counts too
};

RegionBuildings buildings_among(const Array &entries, const World &world) {
	static const Array &counted = lasting(Array::make("producer", "stall", "factory", "restaurant", "machine", "field", "harvester"));
	RegionBuildings buildings;
	for (int i = 0; i < entries.size(); i++) {
		const Entry entry = entries[i];
		const String kind = entry.kind();
		buildings.factory |= kind == WORD("factory");
		if (entry.extra() || !counted.has(kind))
			continue;
		const int level = world.level_of(entry.id());
		buildings.count++;
		buildings.built += level >= 1;
		if (FarmData::upgrade_kinds().has(kind))
			buildings.highest = std::max(buildings.highest, level);
	}
	return buildings;
}

String first_stall_product(const String &region) {
	for (const Entry &entry : Entry::all()) {
		const String product = entry.product();
		if (entry.region() == region && entry.kind() == "stall" && !entry.extra() && FarmData::prices().has(product))
			return product;
	}
	return String();
}

RegionGoals::Item item(const String &text, int64_t have, int need) {
	return { text, int(std::min<int64_t>(have, need)), need };
}

} // namespace

bool RegionGoals::is_bought_land(const String &region) {
	const int i = Region::named(region);
	return i >= 0 && Region::all()[i].land_level > 0;
}

String RegionGoals::product_of(const String &region) {
	static Dictionary &known = lasting<Dictionary>(); // stalls never move, so it holds for every farm
	if (!known.has(region))
		known[region] = first_stall_product(region);
	return known[region];
}

String RegionGoals::region_at_x(float x) {
	return Region::all()[Region::nearest(x)].id;
}

// --- Openings

void RegionGoals::attach(bool knows_openings) {
	for (Checklist &list : state)
		if (is_bought_land(list.region) && !world->open_regions.has(list.region))
			list.at = kLost;
	for (size_t i = 0; i < Region::all().size(); i++) {
		const String region = Region::all()[i].id;
		if (!world->open_regions.has(region) || !is_bought_land(region))
			continue;
		const Checklist *list = list_of(region);
		if (knows_openings && (!list || list->at == kLost)) // the player left before it was celebrated
			_on_opened(region);
		else
			begin(region, i);
	}
	world->connect("land_cinematic_done", fn_call(this, [this](const Variant **region, int) {
		_on_opened(*region[0]);
		return Variant();
	}));
}

const RegionGoals::Checklist *RegionGoals::list_of(const String &region) const {
	const auto found = std::ranges::find(state, region, &Checklist::region);
	return found == state.end() ? nullptr : &*found;
}

void RegionGoals::begin(const String &region, int64_t at) {
	if (const auto list = std::ranges::find(state, region, &Checklist::region); list == state.end())
		state.push_back({ .region = region, .at = at });
	else if (list->at == kLost)
		list->at = at;
}

void RegionGoals::_on_opened(const String &region) {
	if (is_bought_land(region))
		after(this, 0.3, [this, region] { celebrate(region); });
}

void RegionGoals::celebrate(const String &region) {
	if (!world || world->visiting)
		return;
	begin(region, int64_t(Time::get_singleton()->get_unix_time_from_system()));
	for (int i = 0; i < 7; i++) {
		const Vector3 at(FarmData::region_x(region) + random_between(-8, 8), random_between(2, 4.5f), random_between(-12, -2));
		after(this, i * 0.14, [this, at, i] { world->_burst(at, kConfetti[i % std::size(kConfetti)]); });
	}
	const int64_t gift = pay_by_farm_size(world, 200, 40, 5);
	world->hud->push_note_texture(Hud::region_icon(region), vformat("%s IS OPEN!", Region::title_of(region)), vformat("GRAND OPENING +$%d", gift));
	Sfx::instance->play("ui_open");
	Sfx::instance->buzz(120);
	if (progress(region).count > 0)
		after(this, 4, [this] { world->hud->toast("NEW AREA GOALS: SEE GOALS > AREA"); });
	check_in_s = 0;
}

// --- Checklists

void RegionGoals::note_sale(const String &product, int64_t n) {
	for (Checklist &list : state)
		if (!list.done && product_of(list.region) == product)
			list.sold += n;
}

void RegionGoals::note_order(Node3D *depot) {
	const String region = region_at_x(depot->get_global_position().x);
	for (Checklist &list : state)
		if (!list.done && list.region == region)
			list.orders++;
}

// Sorted once: buildings that come and go while a farm runs count for no checklist, and a move loads the farm again.
Array RegionGoals::entries_in(const String &region) const {
	if (entries_by_region.is_empty()) {
		const Array catalog = FarmData::catalog();
		for (int i = 0; i < catalog.size(); i++)
			Array(entries_by_region.get_or_add(Entry(catalog[i]).home_region(), Array())).push_back(catalog[i]);
	}
	return entries_by_region.get(region, Array());
}

std::vector<RegionGoals::Item> RegionGoals::items(const String &region) const {
	if (!world->open_regions.has(region)) // the bank has taken it
		return {};
	const Checklist *list = list_of(region);
	const RegionBuildings buildings = buildings_among(entries_in(region), *world);
	std::vector<Item> all;
	if (const int need = std::min(buildings.count, kBuildingsAsked); need > 0)
		all.push_back(item(counted("BUILD %d BUILDING(S)", need), buildings.built, need));
	if (const String product = product_of(region); !product.is_empty()) {
		const int need = std::clamp(int(std::lround(kSalesAsked / read_int(FarmData::prices(), product) / 5)) * 5, 10, 60);
		all.push_back(item(vformat("SELL %d %s", need, Good::name_of(product)), list ? list->sold : 0, need));
	}
	if (buildings.factory)
		all.push_back(item(vformat("FINISH %d TRUCK ORDERS", kOrdersAsked), list ? list->orders : 0, kOrdersAsked));
	if (buildings.count > 0)
		all.push_back(item(vformat("A BUILDING AT LV%d", kLevelAsked), buildings.highest, kLevelAsked));
	return all;
}

RegionGoals::Progress RegionGoals::progress(const String &region) const {
	const std::vector<Item> all = items(region);
	return { int(std::ranges::count_if(all, &Item::met)), int(all.size()) };
}

String RegionGoals::current() const {
	const Checklist *newest = nullptr;
	for (const Checklist &list : state)
		if (!list.done && (!newest || list.at > newest->at) && progress(list.region).count > 0)
			newest = &list;
	return newest ? newest->region : String();
}

void RegionGoals::_process(double delta) {
	if (!plays_at_home(world) || (check_in_s -= delta) > 0)
		return;
	check_in_s = kCheckEvery_s;
	for (Checklist &list : state) {
		if (list.done)
			continue;
		if (const auto [met, count] = progress(list.region); count > 0 && met >= count)
			complete(list);
	}
	show_line();
}

void RegionGoals::complete(Checklist &list) {
	list.done = true;
	const String title = Region::title_of(list.region);
	const int64_t reward = pay_by_farm_size(world, 300, 50, 10);
	world->achievements->add_banked(1);
	world->gifts->grant("region", 0, true);
	world->hud->toast(vformat("%s CHECKLIST DONE! +$%d + 1 STAR", title, reward), Hud::GOOD);
	world->_burst(above_farmer(world, 2.5f), "ffd54f"_c);
	Sfx::instance->play("jingle_big");
	UtilityFunctions::print("KESTOVA region checklist ", list.region, " +", reward);
	Net::instance->post_act(vformat("FINISHED THE %s CHECKLIST", title), 2, "");
	world->hud->refresh_goals();
	world->save_soon();
}

void RegionGoals::show_line() {
	String now;
	if (const String region = current(); !region.is_empty()) {
		const auto [met, count] = progress(region);
		now = vformat("%s  %d/%d", Region::title_of(region), met, count);
	}
	if (now == line)
		return;
	line = now;
	world->hud->set_region_line(line);
}

// --- The save

void RegionGoals::load_from(const Dictionary &saved) {
	state.clear();
	const Array regions = saved.keys();
	for (int i = 0; i < regions.size(); i++) {
		const Variant list = saved[regions[i]];
		const auto count = [&](const char *key) { return read_int(list, key, 0, 0); };
		if (list.get_type() == Variant::DICTIONARY)
			state.push_back({ regions[i], read_int64(list, "at"), count("sold"), count("orders"), read_flag(list, "done") });
	}
}

Dictionary RegionGoals::to_save() const {
	Dictionary saved;
	for (const Checklist &list : state)
		saved[list.region] = dictionary_of({ { "sold", list.sold }, { "orders", list.orders }, { "done", list.done }, { "at", list.at } });
	return saved;
}

} // namespace godot
